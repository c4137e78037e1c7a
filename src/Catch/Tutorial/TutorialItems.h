#pragma once

#include "Catch/Tutorial/Tutorial.h"
#include "Engine/Core/Event.h"

namespace Kelbo {

class VoidEvent;

// Lets some game time pass.
class TutorialItemWait : public TutorialItemBase {
 public:
  float waitSeconds = 1;
  void Activate() override;

 private:
  Engine::Routine Wait();
};

// A step that does one thing and is over.
class TutorialItemAction : public TutorialItemBase {
 public:
  void Activate() final;

 private:
  virtual void Do() = 0;
};

class TutorialItemEvent : public TutorialItemAction {
 public:
  Engine::Event<> event;

 private:
  void Do() override { event(); }
};

// These show or hide their own object.
class TutorialItemShow : public TutorialItemAction {
  void Do() override;
};
class TutorialItemHide : public TutorialItemAction {
  void Do() override;
};

class TutorialItemHideWithTag : public TutorialItemAction {
 public:
  std::string tag;

 private:
  void Do() override;
};

// These one that a `TutorialKeyItem` has made known. Without it they go on.
class TutorialItemRemote : public TutorialItemAction {
 public:
  std::shared_ptr<ObjectID> objectID;

 protected:
  explicit TutorialItemRemote(bool shows) : _shows(shows) {}

 private:
  void Do() override;
  bool _shows;
};
class TutorialItemRemoteShow : public TutorialItemRemote {
 public:
  TutorialItemRemoteShow() : TutorialItemRemote(true) {}
};
class TutorialItemRemoteHide : public TutorialItemRemote {
 public:
  TutorialItemRemoteHide() : TutorialItemRemote(false) {}
};

// Until the scene tells it.
class TutorialItemWaitForEvent : public TutorialItemBase {
 public:
  void OnReceivedEvent() { Complete(); }
};

// Until a channel is raised.
class TutorialItemVoidEventResponder : public TutorialItemBase {
 public:
  std::shared_ptr<VoidEvent> event;
  Engine::Event<> onCompleted;

  void Activate() override;
  void Deactivate() override;
  void Complete() override;

 private:
  Engine::Subscription _subscription = 0;
};

}  // namespace Kelbo

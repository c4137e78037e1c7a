#pragma once

#include "App/Home/FeedPageElement.h"
#include "Engine/Core/Event.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class TextField;
}

// With these, editors choose what everybody is offered. Nobody else sees them; what
// they may do, the database decides.
namespace Kelbo {

class CurrentGameQueue;

class AdminFeedPageElement : public FeedPageElement {
 public:
 protected:
  void OnDataSet() override { Activate().Detach(); }
  // It shows to an editor now; the queue is loaded.
  virtual void OnActivated() {}

  SharedState<CurrentGameQueue> queue;

 private:
  Engine::Task<> Activate();
  SharedState<CurrentUser> _currentUser;
};

// Opens the game's draft.
class EditGameAdmin final : public AdminFeedPageElement {
 public:
  void ExecuteAction();
};

// Switches something about the game.
class ToggleGameAdmin : public AdminFeedPageElement {
 public:
  Engine::Ref<Engine::Toggle> toggle;

  virtual void OnGamePicked(bool isPicked) = 0;
  void OnCreated() override;
};

class EnqueueGameAdmin final : public ToggleGameAdmin {
 public:
  void OnGamePicked(bool isPicked) override;

 protected:
  void OnActivated() override;
};

class PickGameAdmin final : public ToggleGameAdmin {
 public:
  void OnGamePicked(bool isPicked) override;

 protected:
  void OnActivated() override;
};

// The game's place in the queue, counted from 1, and a way to change it.
class ShowIndexGameAdmin final : public AdminFeedPageElement {
 public:
  Engine::Ref<Engine::Label> text;
  Engine::Ref<Engine::TextField> inputField;
  Engine::Ref<Engine::Toggle> toggle;  // opens the field

  void ExecuteMove();

 protected:
  void OnActivated() override;
};

class MainAdminButtons final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> adminOnlyButtons;
  Engine::Event<> onSceneReset;

  void CopyUserGuid() const;
  void OnResetQueueTapped() { ResetQueue().Detach(); }
  // The player gets the games that everybody is offered, as if they were new.
  Engine::Task<> ResetQueue();

  void OnStart() override;

 private:
  Engine::Task<> ShowToAdmin();
  SharedState<CurrentUser> _currentUser;
  SharedState<CurrentGameQueue> _currentGameQueue;
};

}  // namespace Kelbo

#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class ObjectID;

// One step of a tutorial. It says when it is complete; what reaches a step that has
// not its turn changes nothing.
class TutorialItemBase : public Engine::Component {
 public:
  void Initialize(std::function<void()> onComplete) { _onComplete = std::move(onComplete); }
  virtual void Activate() { _isActive = true; }
  virtual void Deactivate() { _isActive = false; }
  virtual void Complete();

 protected:
  bool _isActive = false;

 private:
  std::function<void()> _onComplete;
};

// Leads the player through the screens, step by step; once, and never again.
class Tutorial : public Engine::Component {
 public:
  std::string guid;
  std::vector<Engine::Ref<TutorialItemBase>> tutorialItems;
  bool autoStart = false;

  // Not one that was completed, or that runs already.
  void StartTutorial();
  bool isRunning() const { return _isRunning; }
  int currentStepIndex() const { return _currentStepIndex; }

  void OnStart() override;

 private:
  void ActivateItem(int index);
  void NextStep();
  void EndTutorial();

  int _currentStepIndex = 0;
  bool _isRunning = false;
};

// Makes its object known to the steps of all tutorials.
class TutorialKeyItem : public Engine::Component {
 public:
  std::shared_ptr<ObjectID> id;

  // Null where none is known.
  static Engine::SceneObject* Find(const ObjectID& id);

  void OnCreated() override;
  void OnDestroyed() override;
};

// A mark by which steps find several objects, or one that is made later.
class TutorialTag : public Engine::Component {
 public:
  std::string tag;
  static std::vector<Engine::SceneObject*> FindAll(const std::string& tag);
};

}  // namespace Kelbo

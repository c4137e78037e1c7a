/*
 * Runs a tutorial as a chain of items, and lets items find scene objects by ObjectID or by tag. An
 * item gets NextStep as its callback and is then activated; its Complete leads to the next item or
 * to EndTutorial, which records the guid in PlayerMetaData. Progress between items is not stored,
 * so a tutorial left halfway begins at item 0 again.
 */
#include "Catch/Tutorial/Tutorial.h"

#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Collections.h"
#include "Foundation/ObjectID.h"

namespace Kelbo {

using Engine::SceneObject;

void TutorialItemBase::Complete() {
  if (_isActive && _onComplete) _onComplete();
}

// ---- The run

void Tutorial::OnStart() {
  if (autoStart) StartTutorial();
}

void Tutorial::StartTutorial() {
  if (_isRunning) return;
  if (Contains(SaveLoadController::Get<PlayerMetaData>()->completedTutorials, guid))
    return Engine::Log::Info(guid + " tutorial already shown", this);
  _isRunning = true;
  _currentStepIndex = 0;
  ActivateItem(0);
}

// The list needs at least one item, since StartTutorial asks for index 0 whatever its size.
void Tutorial::ActivateItem(int index) {
  if (index > 0) tutorialItems[size_t(index - 1)]->Deactivate();
  TutorialItemBase& item = *At(tutorialItems, index);
  // The callback must be set before Activate, because an item may complete within that call;
  // NextStep then runs nested in here.
  item.Initialize([this] { NextStep(); });
  item.Activate();
}

void Tutorial::NextStep() {
  // With three items the index goes to 1, 2 and then 3, which ends the run.
  if (++_currentStepIndex < int(tutorialItems.size()))
    ActivateItem(_currentStepIndex);
  else
    EndTutorial();
}

void Tutorial::EndTutorial() {
  tutorialItems.back()->Deactivate();
  _isRunning = false;
  AddUnique(SaveLoadController::Get<PlayerMetaData>()->Edit()->completedTutorials, guid);
}

// ---- What steps find

static auto& TutorialObjects() {
  struct Registry {
    Engine::OrderedMap<const ObjectID*, Engine::Ref<SceneObject>> objects;
  };
  // The registry belongs to the App and is made at first use, so it does not matter which key item
  // comes first.
  Engine::App& app = Engine::App::Current();
  Registry* registry = app.FindSystem<Registry>();
  return (registry ? *registry : app.AddSystem<Registry>()).objects;
}

// The key is the address of the ObjectID, not its content: Find needs the very same object, not an
// equal copy.
void TutorialKeyItem::OnCreated() { TutorialObjects().Set(id.get(), &Object()); }
void TutorialKeyItem::OnDestroyed() { TutorialObjects().Erase(id.get()); }

SceneObject* TutorialKeyItem::Find(const ObjectID& id) {
  const auto* object = TutorialObjects().Find(&id);
  return object ? object->Get() : nullptr;
}

std::vector<SceneObject*> TutorialTag::FindAll(const std::string& tag) {
  std::vector<SceneObject*> found;
  for (const auto* mark : Engine::App::Current().scenes.FindAll<TutorialTag>())
    if (mark->tag == tag) found.push_back(&mark->Object());
  return found;
}

}  // namespace Kelbo

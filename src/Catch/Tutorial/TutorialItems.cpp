/*
 * Carries out the small tutorial steps: those that wait for time or an event, and those that act
 * once and are over. They mark themselves active before they complete, since the base ignores
 * Complete otherwise. Steps that act once complete within Activate, so several in a row run nested
 * in one call.
 */
#include "Catch/Tutorial/TutorialItems.h"

#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Events/Events.h"
#include "Foundation/ObjectID.h"

namespace Kelbo {

void TutorialItemWait::Activate() {
  TutorialItemBase::Activate();
  StartRoutine(Wait());
}

Engine::Routine TutorialItemWait::Wait() {
  co_await Engine::Wait::Seconds(double(waitSeconds));
  // Does nothing if the step was deactivated during the wait.
  Complete();
}

void TutorialItemAction::Activate() {
  TutorialItemBase::Activate();
  Do();
  Complete();
}

void TutorialItemShow::Do() { Object().SetActive(true); }
void TutorialItemHide::Do() { Object().SetActive(false); }

void TutorialItemHideWithTag::Do() {
  for (Engine::SceneObject* object : TutorialTag::FindAll(tag)) object->SetActive(false);
}

void TutorialItemRemote::Do() {
  if (auto* object = TutorialKeyItem::Find(*objectID))
    object->SetActive(_shows);
  else
    Engine::Log::Error("The tutorial does not find " + objectID->name + ".", this);
}

void TutorialItemVoidEventResponder::Activate() {
  TutorialItemBase::Activate();
  _subscription = event->AddListener(*this, [this] { Complete(); });
}

void TutorialItemVoidEventResponder::Deactivate() {
  TutorialItemBase::Deactivate();
  // When the event completes the step, this runs while the event's callback is still under way.
  event->RemoveListener(_subscription);
}

void TutorialItemVoidEventResponder::Complete() {
  // Comes first, because the base call may already activate the next step.
  onCompleted();
  TutorialItemBase::Complete();
}

}  // namespace Kelbo

/*
 * Turns the switches of a component and its object into callbacks. RefreshActivity compares what
 * they say with what was last called and makes up the difference; OnStart is left to the runner.
 * Flags change before the callback they belong to, so that a callback which leads back here finds
 * the new state.
 */
#include "Engine/Scene/Component.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

Transform& Component::GetTransform() const { return _object->transform; }
Scene& Component::GetScene() const { return _object->GetScene(); }

bool Component::IsLive() const { return _on && !_dying && !_object->IsDying(); }
bool Component::IsDying() const { return _dying || _object->IsDying(); }

void Component::SetEnabled(bool enabled) {
  _enabled = enabled;
  if (_object) RefreshActivity();
}

// Brings the callbacks in line with what the switches say now; a callback may
// change them again.
void Component::RefreshActivity() {
  if (IsDying()) return;
  if (!_created && _object->IsActiveInHierarchy()) Create();
  bool on = _created && _enabled && _object->IsActiveInHierarchy();
  // Asked again, since OnCreated may have destroyed the component, which then must not be switched
  // on.
  if (on == _on || IsDying()) return;
  if (!on) return SwitchOff();
  _on = true;
  if (!_started) App::Current().scenes.Runner().AddUnstarted(*this);
  Guarded([&] { OnEnabled(); });
}

void Component::Create() {
  _created = true;
  App::Current().scenes.Runner().Add(*this);
  Guarded([&] { OnCreated(); });
}

void Component::SwitchOff() {
  // Returns if it is off already, so that OnDisabled comes once for each OnEnabled.
  if (!std::exchange(_on, false)) return;
  StopRoutines();
  Guarded([&] { OnDisabled(); });
}

void Component::CallDestroyed() {
  if (std::exchange(_created, false)) Guarded([&] { OnDestroyed(); });
}

void Component::LogCurrentException() const { Log::CurrentException(this); }

void Component::Destroy() {
  if (IsDying()) return;
  _dying = true;
  App::Current().scenes.QueueDestruction(*this);
}

void Component::DestroyNow() { App::Current().scenes.EndComponent(*this); }

Routine Component::StartRoutine(Routine routine) {
  if (!IsLive()) throw ArgumentError("A routine was started on something that is not active.");
  std::erase_if(_routines, [](const auto& running) { return running->IsDone(); });
  // Listed and owned before it runs, because its first part may already disable this component and
  // so has to be stopped with it.
  _routines.push_back(routine.State());
  routine.State()->_owner = this;
  routine.State()->Continue();
  return routine;
}

void Component::StopRoutines() {
  auto routines = std::exchange(_routines, {});
  for (const auto& routine : routines) routine->Stop();
}

}  // namespace Engine

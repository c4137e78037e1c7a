/*
 * Keeps plain pointers to created components, in lists by phase and order number. A phase first
 * starts what was switched on since the last one, then walks its lists by rising number.
 * Components that are off stay listed and are passed over.
 */
#include "Engine/Scene/ComponentRunner.h"

#include <algorithm>

#include "Engine/Scene/Component.h"

namespace Engine {

void ComponentRunner::Add(Component& component) {
  component._serial = ++_lastSerial;
  if (component._phases & Component::StepPhase) _steps[component._updateOrder].push_back(&component);
  if (component._phases & Component::UpdatePhase) _updates[component._updateOrder].push_back(&component);
  // The late phase sorts by its own order, not by the number that the other two use.
  if (component._phases & Component::LatePhase) _lateUpdates[int(component._lateOrder)].push_back(&component);
}

void ComponentRunner::AddUnstarted(Component& component) { _unstarted.push_back(&component); }

void ComponentRunner::Sweep() {
  auto ended = [](Component* component) { return !component->GetLife().IsAlive(); };
  for (Phase* phase : {&_steps, &_updates, &_lateUpdates})
    for (auto& [order, list] : *phase) std::erase_if(list, ended);
  std::erase_if(_unstarted, ended);
}

void ComponentRunner::StartNew() {
  // OnStart may switch on further components; they are started in another round, still before the
  // phase itself.
  while (!_unstarted.empty()) {
    List starting;
    starting.swap(_unstarted);
    std::stable_sort(starting.begin(), starting.end(), [](Component* a, Component* b) {
      // Order -5 with serial 9 comes before order 0 with serial 3; the serial decides only between
      // equal orders.
      return std::pair(a->_updateOrder, a->_serial) < std::pair(b->_updateOrder, b->_serial);
    });
    for (Component* component : starting) {
      // One that was switched off meanwhile is announced again when it is switched on.
      if (component->_started || !component->IsLive()) continue;
      // Set before the call, so that a component listed twice, after off and on again, starts
      // once.
      component->_started = true;
      component->Guarded([&] { component->OnStart(); });
    }
  }
}

// By index: callbacks add components, which wait for the next phase because
// they have not started.
void ComponentRunner::Run(Phase& phase, void (Component::*callback)()) {
  StartNew();
  for (auto& [order, list] : phase) {
    for (size_t i = 0; i < list.size(); ++i) {
      Component& component = *list[i];
      if (component._started && component.IsLive()) component.Guarded([&] { (component.*callback)(); });
    }
  }
}

void ComponentRunner::RunPhysicsStep() { Run(_steps, &Component::OnPhysicsStep); }
void ComponentRunner::RunUpdate() { Run(_updates, &Component::OnUpdate); }
void ComponentRunner::RunLateUpdate() { Run(_lateUpdates, &Component::OnLateUpdate); }

}  // namespace Engine

#pragma once

#include <array>
#include <deque>
#include <functional>

namespace Engine {

// The road of one frame. Systems hook in where their turn is; components are
// called by the phases that bear their callbacks' names.
enum class FramePhase {
  Input,        // pointer and touch events
  PhysicsStep,  // 0 to n times: OnPhysicsStep of components
  Simulate,     // right after each PhysicsStep: simulation and contacts
  Update,       // OnUpdate of components
  Routines,     // routines and delays that are due, results from other threads
  Animate,      // clips, tweens, particles
  LateUpdate,   // OnLateUpdate of components, by LateOrder
  Cameras,      // camera rigs
  Layout,       // interface layout, then "after layout"
  Draw,
  EndOfFrame,  // routines that wait for the end of the frame
  Destroy,     // what was destroyed in this frame goes
  Count
};

// Components' OnLateUpdate runs in this order.
enum class LateOrder {
  ClearContacts,  // contact sets and one-frame button flags
  StageRemoval,
  PlayLoop,
  LevelRebuild,
  NavigationRebuild,
  Sounds,
  Lines,
  RuleEvents,
  GestureSwap,
  Others,
  Autosave,
  AppReload
};

// What systems do in each phase, in the order in which they hooked in.
class Frame {
 public:
  using Hook = std::function<void()>;
  void Add(FramePhase phase, Hook hook) { _hooks[size_t(phase)].push_back(std::move(hook)); }
  // Each hook's error is logged and stops only that hook.
  void Run(FramePhase phase);

 private:
  // A deque: a hook may add another one while it runs.
  std::array<std::deque<Hook>, size_t(FramePhase::Count)> _hooks;
};

}  // namespace Engine

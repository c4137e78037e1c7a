#pragma once

#include <vector>

#include "Catch/Core/Ids.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Scene/Component.h"

// How a scene follows the state of the catching game.
namespace Kelbo {

// Its object is shown in this state only; with several marks, in each of them.
class StateObject : public Engine::Component {
 public:
  CatchState state = CatchState::None;
};

// Shows and hides all marked objects that were in its scene when it was created,
// also hidden ones.
class CatchStateObjectHandler : public Engine::Component {
 public:
  void OnCreated() override;

 private:
  void Show() const;

  Engine::OrderedMap<CatchState, std::vector<Engine::Ref<Engine::SceneObject>>> _objects;
};

// Tells its scene when a state begins and ends, while it is enabled.
class CatchStateHandler : public Engine::Component {
 public:
  CatchState state = CatchState::None;
  Engine::Event<> onChangeState, onExitState;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Engine::Subscription _change = 0, _exit = 0;
};

// For buttons that only lead to another state.
class CatchStateChanger : public Engine::Component {
 public:
  CatchState state = CatchState::None;
  void ChangeState() const;
};

}  // namespace Kelbo

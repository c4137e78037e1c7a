/*
 * Keeps the current state and its two events in one object owned by the running app, made on first
 * use. A change tells the listeners of the old state, switches, then tells those of the new one.
 */
#include "Catch/Core/State/CatchFSM.h"

#include "Engine/Core/App.h"

namespace Kelbo {
namespace {

struct Machine {
  CatchState state = CatchState::None;
  Engine::Event<CatchState> onExit, onChange;
};

Machine& Current() {
  Engine::App& app = Engine::App::Current();
  Machine* machine = app.FindSystem<Machine>();
  return machine ? *machine : app.AddSystem<Machine>();
}

}  // namespace

CatchState CatchFSM::currentState() { return Current().state; }
Engine::Event<CatchState>& CatchFSM::onExitState() { return Current().onExit; }
Engine::Event<CatchState>& CatchFSM::onChangeState() { return Current().onChange; }

void CatchFSM::ChangeState(CatchState state) {
  Machine& machine = Current();
  // Asking for the current state raises no event, so listeners may repeat a request without
  // starting a loop.
  if (state == machine.state) return;
  machine.onExit(machine.state);
  machine.state = state;
  machine.onChange(state);
}

}  // namespace Kelbo

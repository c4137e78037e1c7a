#include "Catch/Core/State/CatchFSM.h"

#include <deque>

#include "Engine/Core/App.h"

namespace Kelbo {
namespace {

struct Machine {
  CatchState state = CatchState::None;
  CatchFSM::StateEvent onExit, onChange;
  std::deque<CatchState> wishes;  // the first one is being carried out
};

Machine& Current() {
  Engine::App& app = Engine::App::Current();
  Machine* machine = app.FindSystem<Machine>();
  return machine ? *machine : app.AddSystem<Machine>();
}

}  // namespace

CatchState CatchFSM::currentState() { return Current().state; }
CatchFSM::StateEvent& CatchFSM::onExitState() { return Current().onExit; }
CatchFSM::StateEvent& CatchFSM::onChangeState() { return Current().onChange; }

void CatchFSM::ChangeState(CatchState state) {
  Machine& machine = Current();
  machine.wishes.push_back(state);
  if (machine.wishes.size() > 1) return;
  // Also where a listener fails.
  struct End {
    std::deque<CatchState>& wishes;
    ~End() { wishes.clear(); }
  } end{machine.wishes};
  for (; !machine.wishes.empty(); machine.wishes.pop_front()) {
    const CatchState next = machine.wishes.front();
    if (next == machine.state) continue;
    machine.onExit._event(machine.state);
    machine.state = next;
    machine.onChange._event(next);
  }
}

}  // namespace Kelbo

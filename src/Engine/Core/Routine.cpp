/*
 * Runs a component's coroutine from wait to wait and frees its frame when it has ended or was
 * stopped. At each wait the state goes to the scheduler, which later calls Continue.
 */
#include "Engine/Core/Routine.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Scheduler.h"
#include "Engine/Scene/Component.h"

namespace Engine {

bool RoutineState::IsEnding() const { return IsDone() || _stopped || (_owner && _owner->IsDying()); }

void RoutineState::Continue() {
  if (IsEnding() || _running) return;
  // The resumed code may drop the last other reference, which would destroy the frame while it
  // runs.
  auto keep = shared_from_this();
  _running = true;
  _frame.resume();
  _running = false;
  if (_stopped || _frame.done()) Free();
}

void RoutineState::Stop() {
  _stopped = true;
  // A running frame must not be destroyed; Continue frees it once it is suspended.
  if (!_running) Free();
}

void RoutineState::Free() {
  // Cleared first: the locals' clean-up may ask whether the routine is done.
  if (auto frame = std::exchange(_frame, nullptr)) frame.destroy();
}

void Routine::promise_type::unhandled_exception() { Log::CurrentException(); }

void Routine::promise_type::Awaiter::await_suspend(std::coroutine_handle<>) {
  App::Current().scheduler.WaitFor(wait, std::move(routine));
}

}  // namespace Engine

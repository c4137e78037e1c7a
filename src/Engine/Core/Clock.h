#pragma once

#include <cstdint>

namespace Engine {

// The times of the running frame. They are fixed when the frame starts; a new
// time scale acts from the next frame on.
class Clock {
 public:
  Clock() { _workedBefore = WorkedSeconds(); }

  // Scaled: 0 while the time scale is 0. Seconds.
  float DeltaTime() const { return _delta; }
  // Never 0.
  float UnscaledDeltaTime() const { return _unscaledDelta; }
  // Scaled and unscaled seconds since the start of the run.
  double Time() const { return _time; }
  double UnscaledTime() const { return _unscaledTime; }
  int64_t FrameCount() const { return _frame; }
  // Seconds that this thread has worked in the frame so far, however busy the machine is.
  double WorkedSeconds() const;

  float timeScale = 1;
  // Length of one physics step, in scaled seconds.
  float physicsStep = 0.02f;

  // Starts a frame that follows the last one by so many seconds.
  void Advance(float seconds);
  // How many physics steps this frame owes; counts them as done.
  int TakePhysicsSteps();
  // How far the time is past the last step that was taken, as a share of a step.
  float PhysicsStepShare() const { return float(_physicsDebt / physicsStep); }

 private:
  float _delta = 0;
  float _unscaledDelta = 1e-5f;
  double _time = 0;
  double _unscaledTime = 0;
  double _physicsDebt = 0;
  int64_t _frame = 0;
  double _workedBefore = 0;
};

}  // namespace Engine

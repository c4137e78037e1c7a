#pragma once

namespace Engine {

// What the physics steps of a frame have taken so far, in things looked at: unlike time,
// it is the same on every machine. Beyond Limits::stepWork the frame leaves out the steps that
// it still owes; the game slows down instead of standing still.
struct StepBudget {
  int work = 0;
};

}  // namespace Engine

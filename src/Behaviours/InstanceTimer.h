#pragma once

#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/App.h"
#include "Runtime/Setting.h"

namespace Kelbo {

// Counts the seconds for all that happens after a while, or again and again. It begins
// with its instance and runs in the game's time, but only while the instance is on. It
// is stored with the instance: after a checkpoint, or back in its world, it goes on from
// where it was.
//
//   InstanceTimer timer;  // among the settings
//   if (timer.IsOver(interval.Value())) Strike();
class InstanceTimer final : public Setting<Number> {
 public:
  InstanceTimer() : Setting("timer", "Seconds so far", SetUp) {}
  // Players never see it.
  static void SetUp(NumberParameterType& type) {
    type.maxValue = 1e6f;
    Memory(0)(type);
  }

  float Seconds() const { return Value(); }
  void Begin() { SetValue(0); }
  // One of these is called once in each frame. The second begins anew when the time is over.
  bool Runs(Number interval) {
    SetValue(Seconds() + Engine::App::Current().clock.DeltaTime());
    return Number(Seconds()) < interval;
  }
  bool IsOver(Number interval) {
    if (Runs(interval)) return false;
    Begin();
    return true;
  }
};

}  // namespace Kelbo

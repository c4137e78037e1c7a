#pragma once

#include <memory>
#include <typeinfo>

#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/App.h"
#include "Runtime/InstanceParameter.h"
#include "Storage/Number.h"

namespace Kelbo {

// Counts the seconds for all that happens after a while, or again and again. It begins
// with its instance and runs in the game's time, but only while the instance is on. It
// is stored with the instance: after a checkpoint, or back in its world, it goes on from
// where it was.
//
//   if (_timer.IsOver(_interval.Value())) Strike();
class InstanceTimer final : public InstanceParameterLink {
 public:
  // The hidden setting that remembers it: `AddParameter<NumberParameterType>("timer",
  // "Seconds so far", InstanceTimer::Setting)`, joined by `Bind` on both sides.
  static void Setting(NumberParameterType& type) {
    type.maxValue = 1e6f;
    Memory(0)(type);
  }

  float Seconds() const { return *static_cast<const Number*>(HeldValue()); }
  void Begin() { Set(0); }
  // One of these is called once in each frame. The second begins anew when the time is over.
  bool Runs(Number interval) {
    Set(Seconds() + Engine::App::Current().clock.DeltaTime());
    return Number(Seconds()) < interval;
  }
  bool IsOver(Number interval) {
    if (Runs(interval)) return false;
    Begin();
    return true;
  }

 private:
  void Set(Number seconds) { Write(RuleValue::Create(seconds)); }
  const std::type_info& ValueType() const override { return typeid(Number); }
};

}  // namespace Kelbo

#pragma once

#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Draws less often while nobody touches the screen. All frames are still played.
class BatterySaver : public Engine::Component {
 public:
  float reduceFrameRateAfter = 5;  // real seconds
  int targetFrameRate = 60;
  int regularFrameInterval = 1;
  int reducedFrameInterval = 3;
  bool enableSaver = true;

  void ToggleBatterySaver(bool enable);
  void EnterPlayMode() { ToggleBatterySaver(false); }
  void ExitPlayMode() { ToggleBatterySaver(true); }
  void RestoreFrameRate();
  // After the delay, unless that runs already.
  void ReduceFrameRate();

  void OnCreated() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDisabled() override;

 private:
  Engine::Routine ReduceLater();

  Engine::Routine _delay;
  bool _delayStarted = false;
  bool _touchStarted = false;
};

class FPSLimiter : public Engine::Component {
 public:
  // Really 60, which is what saves enough.
  bool limitTo30 = false;
  void OnStart() override;
};

}  // namespace Kelbo

/*
 * Lowers the drawing rate after a while without touches and restores it at the next one. With the
 * default values, five idle seconds take 60 draws per second down to 20. An open keyboard counts
 * as a touch.
 */
#include "Foundation/BatterySaver.h"

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Foundation/Device.h"
#include "Foundation/InterfaceUtils.h"

namespace Kelbo {

void BatterySaver::OnCreated() { Device::Get().targetFrameRate = targetFrameRate; }

void BatterySaver::OnStart() {
  if (!enableSaver) RestoreFrameRate();
}

void BatterySaver::OnUpdate() {
  if (!enableSaver) return;
  const bool isTouched = PlatformUtils::GetKeyboardHeight() > 0 ||
                         !Engine::App::Current().System<Engine::Input>().Fingers().empty();
  if (!isTouched)
    ReduceFrameRate();
  else if (!_touchStarted)
    RestoreFrameRate();
  _touchStarted = isTouched;
}

// Its delay ends with it, and nobody else would speed the drawing up again.
void BatterySaver::OnDisabled() { RestoreFrameRate(); }

void BatterySaver::ToggleBatterySaver(bool enable) {
  enableSaver = enable;
  if (enable)
    ReduceFrameRate();
  else
    RestoreFrameRate();
}

// Stopping the delay matters as much as the interval: a delay still running would slow the drawing
// down in the middle of a touch.
void BatterySaver::RestoreFrameRate() {
  Device::Get().renderFrameInterval = regularFrameInterval;
  _delay.Stop();
  _delayStarted = false;
}

void BatterySaver::ReduceFrameRate() {
  // OnUpdate calls this on every idle frame. The flag stays set even after the delay has ended,
  // until RestoreFrameRate clears it, so only one delay is started.
  if (_delayStarted) return;
  _delayStarted = true;
  _delay = StartRoutine(ReduceLater());
}

Engine::Routine BatterySaver::ReduceLater() {
  co_await Engine::Wait::RealSeconds(reduceFrameRateAfter);
  Device::Get().renderFrameInterval = reducedFrameInterval;
}

void FPSLimiter::OnStart() { Device::Get().targetFrameRate = limitTo30 ? 60 : -1; }

}  // namespace Kelbo

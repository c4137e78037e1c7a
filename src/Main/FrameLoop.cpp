#include "Main/FrameLoop.h"

#include <thread>

#include "App/GamePlayUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/SdlInput.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Device.h"
#include "Runtime/GameController.h"

namespace Kelbo {

FrameLoop::FrameLoop(Engine::App& app, bool hasFixedStep)
    : _app(app), _input(app.FindSystem<Engine::SdlInput>()), _hasFixedStep(hasFixedStep) {
  // After the updates: the first touch is answered in its own frame.
  _app.frame.Add(Engine::FramePhase::Layout,
                 [this] { _app.System<Engine::Renderer>().drawEvery = Device::Get().renderFrameInterval; });
  if (hasFixedStep) return;
  // Drawing doesn't count: a game can't help it if the device is slow at that.
  _app.frame.Add(Engine::FramePhase::Layout, [this] { Judge(_app.clock.WorkedSeconds()); });
}

void FrameLoop::RunFrame() {
  if (!_hasFixedStep) {
    if (_input) Rest();
    AwaitNext();
  }
  if (_input && !_input->Poll()) _app.Quit();
  if (_hasFixedStep) return _app.RunFrame(1.0f / 60);
  // A game that can't keep up goes on slowly; catching up would take it even longer.
  constexpr float Slowest = 1.0f / 30;
  const float seconds = Lap();
  _app.RunFrame(_overtime > 0 ? std::min(seconds, Slowest) : seconds);
}

// Each frame counts in a game that runs. All else needs few of them as long as neither the
// player nor anything on the screen moves. Whatever the player does ends the rest.
void FrameLoop::Rest() {
  constexpr float Length = 0.05f;
  constexpr int Patience = 30;
  if (_input->Await(0)) _quietFrames = 0;
  const int stillFrames = std::min(++_quietFrames, _app.System<Engine::Renderer>().StillFrames());
  if (stillFrames < Patience || IsPlaying() || !_input->Await(Length)) return;
  // The rest was before the touch: what this one starts has lasted no time yet.
  _app.RunFrame(Lap());
}

bool FrameLoop::IsPlaying() const {
  const GameController* game = _app.assets.Get<GameControllerReference>()->Reference().Get();
  return game && game->IsRunning();
}

// A game that has grown too heavy pauses, or the player could hardly leave it.
void FrameLoop::Judge(double seconds) {
  constexpr double Longest = 0.1, Patience = 1;
  _overtime = IsPlaying() ? std::max(_overtime + seconds - Longest, 0.0) : 0;
  if (_overtime < Patience) return;
  _overtime = 0;
  if (auto* panels = _app.scenes.FindFirst<GamePlayUI>()) panels->endGamePanel->ShowTooHeavy();
}

void FrameLoop::AwaitNext() {
  const int rate = Device::Get().targetFrameRate;
  const std::chrono::duration<float> length(1.0f / float(rate > 0 ? rate : 60));
  // Counted from when the last one was due, so that waking up late does not add up.
  _due = std::max(_due + std::chrono::duration_cast<Clock::duration>(length), Clock::now());
  std::this_thread::sleep_until(_due);
}

// The time since it was last asked for.
float FrameLoop::Lap() {
  const auto now = Clock::now();
  return std::chrono::duration<float>(now - std::exchange(_last, now)).count();
}

}  // namespace Kelbo

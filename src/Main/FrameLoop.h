#pragma once

#include <chrono>

namespace Engine {
class App;
class SdlInput;
}  // namespace Engine

namespace Kelbo {

// Runs the app's frames for somebody who looks at a window.
class FrameLoop {
 public:
  // With fixed steps frames follow each other at once, and each counts as long as any other.
  FrameLoop(Engine::App& app, bool hasFixedStep);

  // Sleeps until the next frame is due, takes the input and runs it.
  void RunFrame();

 private:
  using Clock = std::chrono::steady_clock;

  void Rest();
  bool IsPlaying() const;
  void Judge(double seconds);
  void AwaitNext();
  float Lap();

  Engine::App& _app;
  Engine::SdlInput* _input;  // null without a window
  const bool _hasFixedStep;
  Clock::time_point _last = Clock::now();
  Clock::time_point _due = _last;
  int _quietFrames = 0;  // since the last input
  double _overtime = 0;
};

}  // namespace Kelbo

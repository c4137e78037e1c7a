#pragma once

#include <memory>
#include <vector>

namespace Engine {

class App;
class Trackable;
struct TweenState;

// Runs all tweens in `FramePhase::Animate`. An app system, there from the first
// tween on.
class TweenRunner {
 public:
  explicit TweenRunner(App& app);
  static TweenRunner& Current();

  void Add(std::shared_ptr<TweenState> tween) { _tweens.push_back(std::move(tween)); }
  // Present tweens, also paused ones; a copy, as callbacks may add more.
  std::vector<std::shared_ptr<TweenState>> OwnedBy(const Trackable& owner) const;

 private:
  void Run();

  App& _app;
  std::vector<std::shared_ptr<TweenState>> _tweens;
};

}  // namespace Engine

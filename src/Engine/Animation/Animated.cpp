/*
 * Calls OnAnimate once a frame through one runner for each App. The first component constructed
 * adds that runner, and later ones find it and join its list.
 */
#include "Engine/Animation/Animated.h"

#include "Engine/Animation/LiveList.h"
#include "Engine/Core/App.h"

namespace Engine {
namespace {

struct AnimatedRunner {
  explicit AnimatedRunner(App& app) {
    // The callback keeps the runner's address, so the runner must not move once it is made.
    app.frame.Add(FramePhase::Animate, [this, &clock = app.clock] {
      components.ForEach([&](Animated& component) { component.OnAnimate(clock.DeltaTime()); });
    });
  }
  LiveList<Animated> components;
};

}  // namespace

Animated::Animated() {
  App& app = App::Current();
  auto* runner = app.FindSystem<AnimatedRunner>();
  (runner ? *runner : app.AddSystem<AnimatedRunner>(app)).components.Add(*this);
}

}  // namespace Engine

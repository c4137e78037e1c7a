#include "Engine/Animation/Animated.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"

namespace Engine {
namespace {

// Calls them in the order in which they were made.
class AnimatedRunner {
 public:
  explicit AnimatedRunner(App& app) : _clock(app.clock) {
    app.frame.Add(FramePhase::Animate, [this] { Run(); });
  }
  void Add(Animated& component) { _components.emplace_back(&component); }

 private:
  void Run() {
    // By index: callbacks may create more.
    for (size_t i = 0; i < _components.size(); ++i) {
      Animated* component = _components[i].Get();
      if (!component || !component->IsLive()) continue;
      try {
        component->OnAnimate(_clock.DeltaTime());
      } catch (...) {
        Log::CurrentException(component);
      }
    }
    std::erase_if(_components, [](const Ref<Animated>& component) { return !component; });
  }

  const Clock& _clock;
  std::vector<Ref<Animated>> _components;
};

}  // namespace

Animated::Animated() {
  App& app = App::Current();
  auto* runner = app.FindSystem<AnimatedRunner>();
  (runner ? *runner : app.AddSystem<AnimatedRunner>(app)).Add(*this);
}

}  // namespace Engine

#pragma once

#include <utility>
#include <vector>

#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class ClipPlayer;
class ParticleSystem;
}  // namespace Engine

namespace Kelbo {

class Stage;

// Creatures breathe and blink as long as somebody builds. Later they hold still, so that an
// open editor costs next to nothing.
class RestingThings final : public Engine::Component {
 public:
  static constexpr double patience = 4;  // seconds without a touch

  Engine::Ref<Stage> stage;  // set by the scene

  void OnUpdate() override;

 private:
  bool IsTouched();
  void Hold();
  void Release();

  Engine::Vector2 _pointer;
  double _lastTouch = 0;
  double _nextLook = 0;
  bool _isResting = false;
  std::vector<Engine::Ref<Engine::ClipPlayer>> _held;
  std::vector<std::pair<Engine::Ref<Engine::ParticleSystem>, float>> _hanging;  // and their speeds
};

}  // namespace Kelbo

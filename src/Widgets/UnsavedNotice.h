#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Scene;
}

namespace Kelbo {

// Says so for as long as this device keeps nothing of what the player reaches.
class UnsavedNotice final : public Engine::Component {
 public:
  static void AddTo(Engine::Scene& scene);

  Engine::Ref<Engine::SceneObject> sentence;

  void OnUpdate() override;
};

}  // namespace Kelbo

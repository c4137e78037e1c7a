#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Ray.h"
#include "Foundation/RuleObject.h"

namespace Kelbo {

class Instance;

// A ray that rules cast and draw.
class WorldRay final : public RuleObject {
 public:
  static constexpr float defaultWidth = 0.03f;

  WorldRay(Engine::Vector3 start, Engine::Vector3 end)
      : ray{start, (end - start).Normalized()}, length((end - start).Length()) {}

  Engine::Ray ray;
  float length;  // how far it reaches
  Engine::Color color = Engine::Color::White;
  float width = defaultWidth;

  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<WorldRay>(*this); }
};

struct WorldRayHitResult {
  bool hit = false;
  Engine::Vector3 hitLocation;
  Engine::Vector3 hitNormal;
  Engine::Ref<Instance> instance;
};

}  // namespace Kelbo

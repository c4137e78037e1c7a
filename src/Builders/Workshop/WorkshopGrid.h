#pragma once

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Vector3.h"

namespace Kelbo {

// What shapes in the workshop snap to.
class WorkshopGrid final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  float stride = 0.25f;       // of positions and sizes
  float rotationStride = 15;  // degrees

  // Halves go to the even neighbour.
  static float SnapToStride(float value, float stride) { return std::nearbyint(value / stride) * stride; }

  Engine::Vector3 SnapPosition(Engine::Vector3 position) const { return Snap(position, stride); }
  // At least one step.
  float SnapSize(float size) const { return std::max(SnapToStride(size, stride), stride); }
  Engine::Vector3 SnapSize(Engine::Vector3 size) const {
    return {SnapSize(size.x), SnapSize(size.y), SnapSize(size.z)};
  }
  float SnapRotation(float degrees) const { return SnapToStride(degrees, rotationStride); }
  Engine::Vector3 SnapRotationAngles(Engine::Vector3 degrees) const { return Snap(degrees, rotationStride); }

 private:
  static Engine::Vector3 Snap(Engine::Vector3 v, float stride) {
    return {SnapToStride(v.x, stride), SnapToStride(v.y, stride), SnapToStride(v.z, stride)};
  }
};

}  // namespace Kelbo

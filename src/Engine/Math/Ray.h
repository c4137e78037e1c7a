/*
 * Gives points along a half-line; the constructor normalises the direction, so distances along it
 * are in plain length.
 */
#pragma once

#include "Engine/Math/Vector3.h"

namespace Engine {

struct Ray {
  Vector3 origin, direction = Vector3::Forward;

  Ray() = default;
  Ray(Vector3 origin, Vector3 direction) : origin(origin), direction(direction.Normalized()) {}
  constexpr Vector3 At(float distance) const { return origin + direction * distance; }
};

}  // namespace Engine

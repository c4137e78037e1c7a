/*
 * Describes an upright rectangle by its lower corner and its size, and tests it against points and
 * other rectangles.
 */
#pragma once

#include "Engine/Math/Vector2.h"

namespace Engine {

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;

  constexpr Rect() = default;
  constexpr Rect(float x, float y, float width, float height) : x(x), y(y), width(width), height(height) {}
  constexpr Rect(Vector2 position, Vector2 size) : Rect(position.x, position.y, size.x, size.y) {}
  // Needs min below max on both axes: a negative size leaves Contains nothing to find.
  static constexpr Rect FromMinMax(Vector2 min, Vector2 max) { return {min, max - min}; }

  constexpr Vector2 Min() const { return {x, y}; }
  constexpr Vector2 Max() const { return {x + width, y + height}; }
  constexpr Vector2 Size() const { return {width, height}; }
  constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }

  // The lower edges belong to the rectangle, the upper ones do not, so neighbours share no point.
  constexpr bool Contains(Vector2 p) const {
    return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height;
  }
  // Strict on both axes, so rectangles that merely touch do not overlap.
  constexpr bool Overlaps(const Rect& r) const {
    return r.x < x + width && x < r.x + r.width && r.y < y + height && y < r.y + r.height;
  }
  constexpr bool operator==(const Rect&) const = default;
};

}  // namespace Engine

/*
 * Holds the longer number functions: a spring that follows a target, and gradient noise on a grid
 * of unit cells.
 */
#include "Engine/Math/Functions.h"

#include <cstdint>

namespace Engine {

// Solves a critically damped spring exactly for the time step. The caller keeps the velocity
// between calls, as it is read and written here.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime,
                 float maxSpeed) {
  smoothTime = std::fmax(smoothTime, 1e-4f);
  const float stiffness = 2 / smoothTime;
  const float decay = std::exp(-stiffness * deltaTime);
  // Limits the speed by acting as if the target were at most this far away.
  const float reach = maxSpeed * smoothTime;
  const float offset = Clamp(current - target, -reach, reach);
  const float pull = velocity + stiffness * offset;
  const float result = current - offset + (offset + pull * deltaTime) * decay;
  velocity = (velocity - stiffness * pull * deltaTime) * decay;
  // The product is negative only if the step went past the target; then it stops there.
  if ((target - current) * (target - result) >= 0) return result;
  velocity = 0;
  return target;
}

namespace {

// The distance (x, y) measured along a direction that belongs to the grid point.
float Slope(std::uint32_t column, std::uint32_t row, float x, float y) {
  std::uint32_t hash = column * 0x9E3779B1u ^ row * 0x85EBCA77u;
  hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
  hash = (hash ^ hash >> 12) * 0x297A2D39u;
  constexpr float Diagonal = 0.70710678f;
  constexpr float directions[8][2] = {{1, 0},  {Diagonal, Diagonal},   {0, 1},  {-Diagonal, Diagonal},
                                      {-1, 0}, {-Diagonal, -Diagonal}, {0, -1}, {Diagonal, -Diagonal}};
  // The top three bits pick one of the eight directions, all of length 1.
  const auto& direction = directions[hash >> 29];
  return direction[0] * x + direction[1] * y;
}

// Flat at 0 and 1 in slope and curvature, so that no seams show between cells.
float Ease(float t) { return t * t * t * (t * (t * 6 - 15) + 10); }

}  // namespace

float Noise(float x, float y) {
  // Unsigned, so that negative cells and the + 1 below wrap instead of overflowing.
  const auto column = static_cast<std::uint32_t>(FloorToInt(x));
  const auto row = static_cast<std::uint32_t>(FloorToInt(y));
  x -= std::floor(x);
  y -= std::floor(y);
  const float low = Lerp(Slope(column, row, x, y), Slope(column + 1, row, x - 1, y), Ease(x));
  const float high =
      Lerp(Slope(column, row + 1, x, y - 1), Slope(column + 1, row + 1, x - 1, y - 1), Ease(x));
  // The blend reaches 0.7071 at most, in the middle of a cell whose four directions point there.
  // Scaled, that is 0.5, so the result fills 0 to 1. On grid points it is 0.5.
  return Clamp01(0.5f + Lerp(low, high, Ease(y)) * 0.70710678f);
}

}  // namespace Engine

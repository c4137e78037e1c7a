#pragma once

#include <optional>

#include "Engine/Core/Fields.h"
#include "Engine/Math/Ray.h"

namespace Kelbo {

class WorldRaycaster;

// Feels for what lies ahead of a walker.
namespace NavigationUtility {

struct NavigationOptions {
  static void Describe(Engine::Fields<NavigationOptions>& f);

  float maxObstacleDistance = 0.8f;  // how far ahead it feels
  float raycastDownHeight = 0.9f;    // from where it looks down there
  float minObstacleHeight = 0.3f;    // lower steps, up or down, stop nobody
  // Seconds between turns of those who wander about.
  float randomTimerMin = 1.5f;
  float randomTimerMax = 4;

  // Who is large feels further ahead, or it would not reach past itself.
  NavigationOptions ForSize(Engine::Vector3 scale) const;
};

// For a position at the walker's feet and a direction of length 1.
Engine::Ray GetForwardRay(Engine::Vector3 position, Engine::Vector3 direction,
                          const NavigationOptions& options);
Engine::Ray GetDownwardRay(Engine::Vector3 position, Engine::Vector3 direction,
                           const NavigationOptions& options);

// Nothing if the way is free, else the direction in which what blocks it faces. Walls block, and
// so do steps up and down; where there is no ground at all the way is free.
std::optional<Engine::Vector3> IsPathBlocked(Engine::Vector3 position, Engine::Vector3 direction,
                                             const NavigationOptions& options,
                                             const WorldRaycaster& raycaster);

}  // namespace NavigationUtility

}  // namespace Kelbo

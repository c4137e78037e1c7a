#include "Behaviours/NavigationUtility.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::NavigationUtility {

using Engine::Ray;
using Engine::Vector3;

void NavigationOptions::Describe(Engine::Fields<NavigationOptions>& f) {
  f.Field("maxObstacleDistance", &NavigationOptions::maxObstacleDistance)
      .Field("raycastDownHeight", &NavigationOptions::raycastDownHeight)
      .Field("minObstacleHeight", &NavigationOptions::minObstacleHeight)
      .Field("randomTimerMin", &NavigationOptions::randomTimerMin)
      .Field("randomTimerMax", &NavigationOptions::randomTimerMax);
}

NavigationOptions NavigationOptions::ForSize(Vector3 scale) const {
  NavigationOptions options = *this;
  options.maxObstacleDistance *= std::max({1.0f, scale.x, scale.z});
  return options;
}

Ray GetForwardRay(Vector3 position, Vector3 direction, const NavigationOptions& options) {
  return {position + Vector3::Up * options.minObstacleHeight, direction.Normalized()};
}

Ray GetDownwardRay(Vector3 position, Vector3 direction, const NavigationOptions& options) {
  return {position + direction * options.maxObstacleDistance + Vector3::Up * options.raycastDownHeight,
          Vector3::Down};
}

std::optional<Vector3> IsPathBlocked(Vector3 position, Vector3 direction, const NavigationOptions& options,
                                     const WorldRaycaster& raycaster) {
  // Who walks on without looking still stops at walls.
  if (!Engine::App::Current().System<Engine::PhysicsWorld>().HasTimeToLook()) return std::nullopt;
  const Ray forward = GetForwardRay(position, direction, options);
  const auto wall = raycaster.RaycastObstacles(forward);
  if (wall && Vector3::Distance(wall->position, forward.origin) < options.maxObstacleDistance)
    return wall->normal;
  const auto ground = raycaster.RaycastObstacles(GetDownwardRay(position, direction, options));
  if (!ground || std::abs(ground->position.y - position.y) <= options.minObstacleHeight) return std::nullopt;
  // The face of the step lies between the two. Thin ground over a gap has none: there one turns back.
  const auto face = raycaster.RaycastObstacles(GetForwardRay(ground->position, -direction, options));
  return face ? -face->normal : -direction;
}

}  // namespace Kelbo::NavigationUtility

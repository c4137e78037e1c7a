#include "Behaviours/NavigationUtility.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::NavigationUtility {

using Engine::Ray;
using Engine::Vector3;

namespace {

// Who walks on meanwhile still stops at walls. In a crowd each ray meets all others, so that
// thousands could not look in every frame.
class LookingTurns {
 public:
  // They ask in the same order in each frame.
  bool Take(int64_t frame) {
    if (frame != _frame) {
      _before = frame == _frame + 1 ? _asked : 0;
      _frame = frame;
      _asked = _looked = 0;
    }
    const size_t rounds = (std::max(_before, size_t(1)) - 1) / PlayLimits::lookingAhead + 1;
    const bool isNext = (_asked++ + size_t(frame)) % rounds == 0;
    return isNext && _looked++ < PlayLimits::lookingAhead;
  }

 private:
  int64_t _frame = -1;
  size_t _before = 0, _asked = 0, _looked = 0;
};

}  // namespace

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

bool IsTurnToLook() {
  auto& app = Engine::App::Current();
  auto* turns = app.FindSystem<LookingTurns>();
  return (turns ? turns : &app.AddSystem<LookingTurns>())->Take(app.clock.FrameCount());
}

std::optional<Vector3> IsPathBlocked(Vector3 position, Vector3 direction, const NavigationOptions& options,
                                     const WorldRaycaster& raycaster) {
  if (!IsTurnToLook()) return std::nullopt;
  const Ray forward = GetForwardRay(position, direction, options);
  const auto wall = raycaster.RaycastObstacles(forward);
  if (wall && Vector3::Distance(wall->position, forward.origin) < options.maxObstacleDistance)
    return wall->normal;
  const auto ground = raycaster.RaycastObstacles(GetDownwardRay(position, direction, options));
  if (!ground || std::abs(ground->position.y - position.y) <= options.minObstacleHeight) return std::nullopt;
  // The face of the step lies between the two.
  const auto face = raycaster.RaycastObstacles(GetForwardRay(ground->position, -direction, options));
  if (face) return -face->normal;
  return wall ? wall->normal : Vector3();
}

}  // namespace Kelbo::NavigationUtility

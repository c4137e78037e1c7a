#include "Behaviours/TurretProperty.h"

#include "Behaviours/Presence.h"
#include "Engine/Core/App.h"
#include "Runtime/Game.h"

namespace Kelbo {

namespace {

// Only what one sees and touches of it grows: whoever stores the shot meanwhile stores
// its full size.
Engine::Routine Grow(Engine::Ref<Instance> projectile, float fullSize, float speed) {
  std::vector<std::pair<Engine::Ref<Engine::SceneObject>, Engine::Vector3>> parts;
  for (Engine::SceneObject* part : projectile->Object().Children())
    parts.emplace_back(part, part->transform.LocalScale());
  const auto show = [&parts](float share) {
    for (const auto& [part, scale] : parts)
      if (part) part->transform.SetLocalScale(scale * share);
  };
  for (float size = 0; size < fullSize; size += speed * Engine::App::Current().clock.DeltaTime()) {
    show(size / fullSize);
    co_await Engine::Wait::Frame();
  }
  show(1);
}

}  // namespace

PropertyTurret::PropertyTurret()
    : PropertyFor("ac5c0752-3a2e-4047-bf51-abc902db0b96", "Cannon",
                  "Shoots in front of it, again and again.") {}

void InstancePropertyTurret::UpdateProperty(Game& game) {
  const float perSecond = rate.Value();
  const double now = Engine::App::Current().clock.Time();
  if (!projectile.Value() || perSecond <= 0 || now <= _lastShot + 1 / perSecond || game.IsCrowded()) return;
  _lastShot = now;
  const Engine::Transform& transform = GetTransform();
  Instance& shot =
      game.Spawn(*projectile.Value(), transform.TransformPoint(spawnOffset), transform.LocalEuler());
  shot.SetSize(projectileSize.Value());
  // The shot grows by itself: the cannon may be hidden or gone meanwhile.
  if (PresenceOf(shot).canWait) shot.StartRoutine(Grow(&shot, projectileSize.Value(), scaleSpeed));
}

}  // namespace Kelbo

#include "Behaviours/TurretProperty.h"

#include "Behaviours/ParameterSetup.h"
#include "Behaviours/Presence.h"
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

void PropertyTurret::Describe(Engine::Fields<PropertyTurret>& f) {
  f.Base<Property>()
      .Bind("rate", &PropertyTurret::_rate)
      .Bind("projectileSize", &PropertyTurret::_projectileSize)
      .Bind("projectile", &PropertyTurret::_projectile)
      .Bind("timer", &PropertyTurret::_timer)
      .Bind("spawnOffset", &PropertyTurret::spawnOffset)
      .Bind("scaleSpeed", &PropertyTurret::scaleSpeed);
}
void InstancePropertyTurret::Describe(Engine::Fields<InstancePropertyTurret>& f) {
  f.Bind("rate", &InstancePropertyTurret::_rate)
      .Bind("projectileSize", &InstancePropertyTurret::_projectileSize)
      .Bind("projectile", &InstancePropertyTurret::_projectile)
      .Bind("timer", &InstancePropertyTurret::_timer)
      .Bind("spawnOffset", &InstancePropertyTurret::_spawnOffset)
      .Bind("scaleSpeed", &InstancePropertyTurret::_scaleSpeed);
}

PropertyTurret::PropertyTurret() {
  guid = "ac5c0752-3a2e-4047-bf51-abc902db0b96";
  handlerName = "Cannon";
  description = "Shoots in front of it, again and again.";
  _projectile = AddParameter<EntityParameterType>("projectile", "Shoots", PerInstance);
  _rate = AddParameter<NumberParameterType>("rate", "Shots per second", NumberBetween(0, 10, 0.5f));
  _projectileSize = AddParameter<NumberParameterType>("projectileSize", "Size", NumberBetween(0.1f, 5, 1));
  _timer = AddParameter<NumberParameterType>("timer", "Seconds so far", InstanceTimer::SetUp);
}

void InstancePropertyTurret::UpdateProperty(Game& game) {
  const float rate = _rate.Value();
  if (!_projectile.Value() || rate <= 0 || !_timer.IsOver(1 / rate) || game.IsCrowded()) return;
  const Engine::Transform& transform = GetTransform();
  Instance& projectile =
      game.Spawn(*_projectile.Value(), transform.TransformPoint(_spawnOffset), transform.LocalEuler());
  projectile.SetSize(_projectileSize.Value());
  // The shot grows by itself: the cannon may be hidden or gone meanwhile.
  if (PresenceOf(projectile).canWait)
    projectile.StartRoutine(Grow(&projectile, _projectileSize.Value(), _scaleSpeed));
}

}  // namespace Kelbo

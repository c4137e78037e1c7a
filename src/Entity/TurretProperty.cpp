/*
 * Fires copies of a chosen entity from an instance at a steady rate. PropertyTurret declares the
 * parameters, and InstancePropertyTurret checks on each update whether a shot is due, spawns it
 * and sets its size. Where the projectile can wait, the Grow routine runs on the projectile and
 * scales it up over several frames; otherwise it gets its full size at once.
 */
#include "Entity/TurretProperty.h"

#include "Entity/ParameterSetup.h"
#include "Entity/Presence.h"
#include "Runtime/Game.h"

namespace Kelbo {

namespace {

Engine::Routine Grow(Engine::Ref<Instance> projectile, float fullSize, float speed) {
  // With a full size of 1, a speed of 2 and frames of 0.25 seconds, the scale is 0, then 0.5, and
  // the loop ends as size reaches 1.
  for (float size = 0; size < fullSize; size += speed * Engine::App::Current().clock.DeltaTime()) {
    projectile->GetTransform().SetLocalScale(Engine::Vector3::One * size);
    co_await Engine::Wait::Frame();
  }
  // The steps seldom land on the full size exactly, so it is set once more at the end.
  projectile->SetSize(fullSize);
}

}  // namespace

void PropertyTurret::Describe(Engine::Fields<PropertyTurret>& f) {
  f.Base<Property>()
      .Bind("rate", &PropertyTurret::_rate)
      .Bind("projectileSize", &PropertyTurret::_projectileSize)
      .Bind("projectile", &PropertyTurret::_projectile)
      .Bind("spawnOffset", &PropertyTurret::spawnOffset)
      .Bind("scaleSpeed", &PropertyTurret::scaleSpeed);
}
void InstancePropertyTurret::Describe(Engine::Fields<InstancePropertyTurret>& f) {
  f.Bind("rate", &InstancePropertyTurret::_rate)
      .Bind("projectileSize", &InstancePropertyTurret::_projectileSize)
      .Bind("projectile", &InstancePropertyTurret::_projectile)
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
}

void InstancePropertyTurret::UpdateProperty(Game& game) {
  const double now = Engine::App::Current().clock.Time();
  const float rate = _rate.Value();
  // A rate of 4 allows a shot once more than 0.25 seconds have passed. The rate is tested before
  // the division, so 0 simply stops the firing.
  if (!_projectile.Value() || game.IsCrowded() || rate <= 0 || now <= _lastShootTime + 1 / rate) return;
  // Counts from now and not from when the shot was due, so time lost to a crowded game or a slow
  // frame is not made up with a burst.
  _lastShootTime = now;
  // TransformPoint takes the offset as local to the cannon, so it turns along with it.
  const Engine::Transform& transform = GetTransform();
  Instance& projectile =
      game.Spawn(*_projectile.Value(), transform.TransformPoint(_spawnOffset), transform.LocalEuler());
  // The shot grows by itself: the cannon may be hidden or gone meanwhile.
  if (PresenceOf(projectile).canWait)
    projectile.StartRoutine(Grow(&projectile, _projectileSize.Value(), _scaleSpeed));
  else
    projectile.SetSize(_projectileSize.Value());
}

}  // namespace Kelbo

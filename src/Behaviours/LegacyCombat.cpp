#include "Behaviours/LegacyCombat.h"

#include <algorithm>
#include <cmath>

#include "Behaviours/EffectProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Template.h"
#include "Runtime/Game.h"
#include "Storage/PropertyState.h"

namespace Kelbo {

using Engine::Vector3;

// ---- Touching

void LegacyPropertyDamager::Describe(Engine::Fields<LegacyPropertyDamager>& f) {
  f.Base<Property>()
      .Bind("sound", &LegacyPropertyDamager::_sound)
      .Bind("damage", &LegacyPropertyDamager::_damage)
      .Bind("effectGuid", &LegacyPropertyDamager::_effectGuid);
}
void LegacyInstancePropertyDamager::Describe(Engine::Fields<LegacyInstancePropertyDamager>& f) {
  f.Bind("sound", &LegacyInstancePropertyDamager::_sound)
      .Bind("damage", &LegacyInstancePropertyDamager::_damage)
      .Bind("effectGuid", &LegacyInstancePropertyDamager::_effectGuid)
      .Require<CollisionsProperty>(&LegacyInstancePropertyDamager::_collisions)
      .Require<PropertyAudio>(&LegacyInstancePropertyDamager::_audio)
      .Require<PropertyEffects>(&LegacyInstancePropertyDamager::_effects);
}

LegacyPropertyDamager::LegacyPropertyDamager() {
  guid = "3588f7e9-e4a2-4eee-bac3-3f7815357048";
  handlerName = "Hurts (older)";
  description = "Takes health from all who touch it.";
  SetHidden(true);
  _sound = AddParameter<AudioParameterType>("sound", "Sound", [](AudioParameterType& type) {
    type.defaultValue = Engine::App::Current().assets.Find<Engine::AudioClip>("Hurt");
  });
  _damage = AddParameter<NumberParameterType>("damage", "Health taken", NumberBetween(1, 100, 1));
  _effectGuid = AddParameter<StringParameterType>("effectGuid", "Effect");
}
int LegacyPropertyDamager::GetDamage(const PropertyState& state) const {
  return state.GetParameter(*_damage)->Get<Number>().ToInt();
}

void LegacyInstancePropertyDamager::UpdateProperty(Game&) {
  if (_collisions->GetCollided().empty()) return;
  _audio->PlayAtPoint(_sound, GetTransform().Position());
  const auto victims = _collisions->GetCollidedInstanceByProperty<PropertyHealth>();
  if (victims.empty()) return;
  std::shared_ptr<EffectAsset> effect;
  for (const auto& known : Engine::App::Current().assets.Get<EffectsLibrary>()->effects)
    if (known->guid == _effectGuid) effect = known;
  for (const Instance* victim : victims) {
    if (auto* health = victim->GetProperty<InstancePropertyHealth>())
      health->SetHealth(health->Health() - _damage.Value());
    _effects->PlayEffect(effect.get());
  }
}

// ---- Shots

void LegacyProjectileController::Init(float speed, float damage) {
  _damage = damage;
  rigidBody->SetVelocity(GetTransform().Forward() * speed);
  if (projectileParticles)
    projectileParticles->InstantiateAt(GetTransform().Position(), GetTransform().Rotation(), &Object());
  Object().Destroy(lifespan);
}

void LegacyProjectileController::OnContactEnter(const Engine::Contact& contact) {
  if (_hasExploded) return;
  auto* instance = contact.other.Object().GetComponent<Instance>();
  if (!instance) instance = InstanceCollisionDetector::FindInstance(contact.other);
  if (auto* health = instance ? instance->GetProperty<InstancePropertyHealth>() : nullptr)
    Damage(*instance, *health);
  Explode();
}

void LegacyProjectileController::Damage(Instance& instance, InstancePropertyHealth& health) const {
  auto* physics = instance.GetProperty<LegacyInstancePhysics>();
  if (physics && health.MaxHealth() > 0)
    physics->Push(GetTransform().Forward() * (maxPushForce * _damage / health.MaxHealth()));
  health.SetHealth(health.Health() - _damage);
}

void LegacyProjectileController::Explode() {
  _hasExploded = true;
  const Vector3 place = GetTransform().Position();
  if (impactParticles) impactParticles->InstantiateAt(place, {}).Destroy(1);
  Engine::Audio::Current().PlayAt(hitSound, place);
  Object().Destroy();
}

void LegacyProjectiles::Fire(const Engine::Template& projectile, const Engine::Transform& from,
                             Vector3 offset, float speed, float damage) {
  std::erase_if(_projectiles, [](const auto& fired) { return !fired; });
  Engine::SceneObject& shot = projectile.InstantiateAt(from.TransformPoint(offset), from.Rotation());
  auto& controller = shot.Require<LegacyProjectileController>();
  controller.Init(speed, damage);
  _projectiles.emplace_back(&controller);
}

void LegacyProjectiles::Clear() {
  for (const auto& fired : _projectiles)
    if (fired) fired->Object().Destroy();
  _projectiles.clear();
}

// ---- Who shoots

void LegacyPropertyShootProjectile::Describe(Engine::Fields<LegacyPropertyShootProjectile>& f) {
  f.Base<PropertyAttack>()
      .Bind("projectile", &LegacyPropertyShootProjectile::projectile)
      .Bind("spawnOffset", &LegacyPropertyShootProjectile::spawnOffset);
}
void LegacyInstancePropertyShootProjectile::Describe(
    Engine::Fields<LegacyInstancePropertyShootProjectile>& f) {
  f.Base<InstancePropertyAttack>()
      .Bind("projectile", &LegacyInstancePropertyShootProjectile::_projectile)
      .Bind("spawnOffset", &LegacyInstancePropertyShootProjectile::_spawnOffset);
}

LegacyPropertyShootProjectile::LegacyPropertyShootProjectile() {
  guid = "08ab9701-581a-479a-8772-dec3dc9fc508";
  handlerName = "Can Shoot (older)";
  description = "Shoots, with a blaster in hand.";
  SetHidden(true);
  options.weaponType = WeaponType::Gun;
  options.attackDistance = 12;
  options.attackAngle = 90;
}

void LegacyInstancePropertyShootProjectile::Attack(Game&, const Targets& targets) {
  Engine::Transform& transform = GetTransform();
  if (GetWeapon().aimType == WeaponAim::AutoAim && !targets.empty()) {
    const auto nearest = std::ranges::min_element(
        targets, {}, [&](const auto& target) { return VectorTo(*target).SquaredLength(); });
    const Vector3 way = VectorTo(**nearest);
    if (const Vector3 aim = Vector3(way.x, 0, way.z).Normalized(); aim != Vector3::Zero)
      transform.SetRotation(Engine::Quaternion::LookRotation(aim));
  }
  _projectiles.Fire(*_projectile, transform, _spawnOffset, speed, GetWeapon().damage);
}

void LegacyPropertyTurret::Describe(Engine::Fields<LegacyPropertyTurret>& f) {
  f.Base<Property>()
      .Bind("damage", &LegacyPropertyTurret::_damage)
      .Bind("speed", &LegacyPropertyTurret::_speed)
      .Bind("rate", &LegacyPropertyTurret::_rate)
      .Bind("projectilePrefab", &LegacyPropertyTurret::projectilePrefab)
      .Bind("spawnOffset", &LegacyPropertyTurret::spawnOffset);
}
void LegacyInstancePropertyTurret::Describe(Engine::Fields<LegacyInstancePropertyTurret>& f) {
  f.Bind("damage", &LegacyInstancePropertyTurret::_damage)
      .Bind("speed", &LegacyInstancePropertyTurret::_speed)
      .Bind("rate", &LegacyInstancePropertyTurret::_rate)
      .Bind("projectilePrefab", &LegacyInstancePropertyTurret::_projectilePrefab)
      .Bind("spawnOffset", &LegacyInstancePropertyTurret::_spawnOffset);
}

LegacyPropertyTurret::LegacyPropertyTurret() {
  guid = "f783f233-0566-486b-a336-bcefa05cde11";
  handlerName = "Cannon (older)";
  description = "Shoots in front of it, again and again.";
  SetHidden(true);
  _damage = AddParameter<NumberParameterType>("damage", "Health taken", NumberBetween(0, 100, 10));
  _speed = AddParameter<NumberParameterType>("speed", "Speed", NumberBetween(0, 50, 10));
  _rate = AddParameter<NumberParameterType>("rate", "Shots per second", NumberBetween(0, 10, 1));
}

void LegacyInstancePropertyTurret::UpdateProperty(Game& game) {
  const double now = Engine::App::Current().clock.Time();
  const float rate = _rate.Value(), speed = _speed.Value();
  // More than one each frame would fill the world.
  if (!(rate > 0) || !std::isfinite(speed) || game.IsCrowded() || now <= _lastShootTime + 1 / rate) return;
  _lastShootTime = now;
  _projectiles.Fire(*_projectilePrefab, GetTransform(), _spawnOffset, std::clamp(speed, -1000.0f, 1000.0f),
                    _damage.Value());
}

// ---- Sizes

void LegacyPropertyWorldSize::Describe(Engine::Fields<LegacyPropertyWorldSize>& f) {
  f.Base<Property>()
      .Bind("width", &LegacyPropertyWorldSize::_width)
      .Bind("length", &LegacyPropertyWorldSize::_length);
}
void LegacyInstancePropertyWorldSize::Describe(Engine::Fields<LegacyInstancePropertyWorldSize>& f) {
  f.Bind("width", &LegacyInstancePropertyWorldSize::_width)
      .Bind("length", &LegacyInstancePropertyWorldSize::_length);
}

LegacyPropertyWorldSize::LegacyPropertyWorldSize() {
  guid = "b4a94299-974e-44a1-996b-98f374cff8d3";
  handlerName = "World size (older)";
  description = "How large the worlds of older games were.";
  SetHidden(true);
  _width = AddParameter<NumberParameterType>("width", "Width", NumberBetween(1, 1000, 32));
  _length = AddParameter<NumberParameterType>("length", "Length", NumberBetween(1, 1000, 32));
}
void LegacyPropertyWorldSize::SetSize(const PropertyState& state, Engine::Vector2Int size) const {
  state.GetParameter(*_width)->SetValue(RuleValue::Create(Number(float(size.x))));
  state.GetParameter(*_length)->SetValue(RuleValue::Create(Number(float(size.y))));
}

// ---- Registration

static std::shared_ptr<Engine::Template> DeclareProjectile(Engine::AssetStore& assets) {
  struct Look {
    std::shared_ptr<Engine::Mesh> mesh = Engine::Mesh::Sphere();
    std::shared_ptr<Engine::Material> material =
        std::make_shared<Engine::Material>(Engine::Color(1, 0.8f, 0.3f));
  };
  return assets.Declare<Engine::Template>("projectile/older", [&](Engine::Template& made) {
    made.builder = [look = std::make_shared<Look>(), burst = assets.Find<Engine::Template>("effect/hit"),
                    sound = assets.Find<Engine::AudioClip>("Hurt")](Engine::SceneObject& object) {
      auto& controller = object.AddComponent<LegacyProjectileController>();
      controller.impactParticles = burst;
      controller.hitSound = sound;
      controller.rigidBody = &object.AddComponentWith<Engine::RigidBody>([](Engine::RigidBody& body) {
        body.useGravity = false;
        body.isContinuous = true;
      });
      object.AddComponent<Engine::SphereCollider>().SetRadius(0.15f);
      Engine::SceneObject& ball = object.AddChild("Ball");
      ball.transform.SetLocalScale(Vector3::One * 0.3f);
      auto& renderer = ball.AddComponent<Engine::MeshRenderer>();
      renderer.mesh = look->mesh;
      renderer.materials = {look->material};
    };
  });
}

void RegisterLegacyCombat(Engine::AssetStore& assets) {
  const auto projectile = DeclareProjectile(assets);
  assets.Declare<LegacyPropertyDamager>("LegacyDamager");
  assets.Declare<LegacyPropertyShootProjectile>("LegacyShootProjectile",
                                                [&](auto& kind) { kind.projectile = projectile; });
  assets.Declare<LegacyPropertyTurret>("LegacyTurret",
                                       [&](auto& kind) { kind.projectilePrefab = projectile; });
  assets.Declare<LegacyPropertyWorldSize>("LegacyWorldSize");
}

}  // namespace Kelbo

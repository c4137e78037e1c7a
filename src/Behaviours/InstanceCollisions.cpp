#include "Behaviours/InstanceCollisions.h"

#include <algorithm>
#include <array>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/OwnParts.h"
#include "Behaviours/Presence.h"
#include "Behaviours/PushableProperty.h"
#include "Content/InstancePropSlot.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Runtime/LayerData.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

constexpr float usualFriction = 0.6f;
constexpr float pointRadius = 0.01f;
// Whoever was off the ground for a shorter time has only walked.
constexpr double shortestFall = 0.3;
constexpr uint32_t solidLayers = LayerData::MaskOf(LayerData::Terrain) | LayerData::MaskOf(LayerData::Walls);

int64_t Frame() { return Engine::App::Current().clock.FrameCount(); }
double Time() { return Engine::App::Current().clock.Time(); }

bool FallsByItself(const Instance& instance) {
  return instance.GetProperty<InstancePropertyControllable>() ||
         instance.GetProperty<InstancePropertyPushable>();
}

}  // namespace

// ---- Detectors

Instance* InstanceCollisionDetector::FindInstance(const Engine::Collider& collider) {
  // A crowd asks thousands of times in each step: comparing classes is much faster than casting.
  for (const auto& component : collider.Object().Components())
    if (typeid(*component) == typeid(InstanceCollisionDetector) && !component->IsDying())
      return static_cast<const InstanceCollisionDetector&>(*component).instance.Get();
  return nullptr;
}

void InstanceCollisionDetector::OnContactEnter(const Engine::Contact& contact) {
  Forward(InstanceCollisions::Phase::Enter, contact);
}
void InstanceCollisionDetector::OnContactStay(const Engine::Contact& contact) {
  Forward(InstanceCollisions::Phase::Stay, contact);
}
void InstanceCollisionDetector::OnContactExit(const Engine::Contact& contact) {
  Forward(InstanceCollisions::Phase::Exit, contact);
}

// A body also hears of the colliders below it, which have detectors of their own
// or belong to another instance.
void InstanceCollisionDetector::Forward(InstanceCollisions::Phase phase, const Engine::Contact& contact) {
  if (collisions && &contact.collider.Object() == &Object()) collisions->Record(phase, contact.other);
}

// ---- Recording

void InstanceCollisions::Record(Phase phase, const Engine::Collider& other) {
  if (!IsLive()) return;
  if (!IsOfThisFrame()) Forget();
  _frame = Frame();
  if (Instance* instance = InstanceCollisionDetector::FindInstance(other)) {
    auto& contacts = _contacts[size_t(phase)];
    if (std::ranges::find(contacts, instance) == contacts.end()) contacts.emplace_back(instance);
  } else if (phase != Phase::Exit && other.Object().Layer() == LayerData::Terrain) {
    _collidesWithTerrain = _collidesWithTerrain || phase == Phase::Enter;
    _hasHitTerrain = _hasHitTerrain || IsHit(phase);
    _lastOnTerrain = Time();
    _stepsOffTerrain = 0;
  }
}

// Of a contact with the terrain. The ground on which something was put is no hit.
bool InstanceCollisions::IsHit(Phase phase) const {
  if (_falls) return phase == Phase::Enter && Time() - _lastOnTerrain > shortestFall;
  const bool arrives = phase == Phase::Enter && _stepsOffTerrain > 1;
  const auto* body = Object().GetComponent<Engine::RigidBody>();
  if (body && !body->isKinematic && !_isGhost) return arrives;
  if (_colliders.empty() || !_colliders.front()) return false;
  const Engine::Bounds box = _colliders.front()->WorldBounds();
  auto& physics = Engine::App::Current().System<Engine::PhysicsWorld>();
  const Engine::QueryFilter terrain{.layers = LayerData::MaskOf(LayerData::Terrain)};
  // What slides along loses and finds the ground all the time.
  if (arrives &&
      !physics.Raycast(Engine::Ray(box.center, Engine::Vector3::Down), box.extents.y + 0.1f, terrain))
    return true;
  // Ground and wall may be one collider, so what slides on the one feels the other in its middle.
  const float radius = 0.7f * std::min({box.extents.x, box.extents.y, box.extents.z});
  std::array<Engine::Ref<Engine::Collider>, 1> found;
  return physics.OverlapSphere(box.center, radius, found, terrain) > 0;
}

void InstanceCollisions::Forget() {
  for (auto& contacts : _contacts) contacts.clear();
  _collidesWithTerrain = _hasHitTerrain = false;
}

bool InstanceCollisions::IsOfThisFrame() const { return _frame == Frame(); }

const std::vector<Engine::Ref<Instance>>& InstanceCollisions::Contacts(Phase phase) const {
  static const std::vector<Engine::Ref<Instance>> none;
  return IsOfThisFrame() ? _contacts[size_t(phase)] : none;
}

// ---- Questions

std::vector<Instance*> InstanceCollisions::GetCollided(Phase phase) const {
  std::vector<Instance*> found;
  for (const auto& each : Contacts(phase))
    if (each) found.push_back(each.Get());
  return found;
}

Instance* InstanceCollisions::GetCollided(const Entity& entity, Phase phase) const {
  return FindCollided([&](const Instance& other) { return &other.GetEntity() == &entity; }, phase);
}

Instance* InstanceCollisions::GetCollided(const Tags& tags, Phase phase) const {
  return FindCollided([&](const Instance& other) { return InstancePropertyTags::Matches(tags, other); },
                      phase);
}

std::vector<Instance*> InstanceCollisions::GetCollided(
    const std::vector<Engine::Ref<Entity>>& entities) const {
  std::vector<Instance*> found = GetCollided();
  std::erase_if(found, [&](const Instance* other) {
    return std::ranges::none_of(entities, [&](const auto& meant) { return meant == &other->GetEntity(); });
  });
  return found;
}

bool InstanceCollisions::HasCollided() const {
  return HasCollidedWithTerrain() || FindCollided([](const Instance&) { return true; });
}

bool InstanceCollisions::HasCollidedWithSolid() const {
  return HasHitTerrain() || FindCollided([](const Instance& other) {
           const auto* collisions = other.GetProperty<InstanceCollisions>();
           return collisions && !collisions->IsTrigger();
         });
}

bool InstanceCollisions::CollidesWithPlayer() const {
  return FindCollided(
      [](const Instance& other) { return other.GetEntity().HasProperty<PropertyTagPlayer>(); });
}

bool InstanceCollisions::IsOverlappingPoint(Engine::Vector3 point) const {
  std::array<Engine::Ref<Engine::Collider>, 100> found;
  auto& physics = Engine::App::Current().System<Engine::PhysicsWorld>();
  const size_t count = physics.OverlapSphere(point, pointRadius, found);
  return std::any_of(found.begin(), found.begin() + long(count),
                     [&](const auto& collider) { return collider->Object().IsUnder(Object()); });
}

// ---- Its colliders

void InstanceCollisions::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  _colliders.clear();
  // What somebody carries must not touch anything.
  for (auto* collider : FindOwn<Engine::Collider>(GetInstance()))
    if (!collider->Object().GetInParents<InstancePropSlot>()) _colliders.emplace_back(collider);
  for (const auto& collider : _colliders) {
    Watch(collider->Object());
    if (!IsEnabled()) collider->SetEnabled(false);
  }
  Watch(Object());
  SetTrigger(IsTrigger());
  SetBouncinessFriction(_bounciness, _friction);
}

void InstanceCollisions::Watch(Engine::SceneObject& object) {
  auto& detector = object.GetOrAdd<InstanceCollisionDetector>();
  detector.instance = &GetInstance();
  detector.collisions = this;
}

void InstanceCollisions::SetTrigger(bool trigger) {
  _falls = FallsByItself(GetInstance());
  _isGhost = trigger && !_falls;
  for (const auto& collider : _colliders)
    if (collider) collider->SetTrigger(_isGhost);
  if (!_falls) return;
  if (auto* body = Object().GetComponent<Engine::RigidBody>())
    body->passableLayers = trigger ? ~solidLayers : 0;
}

void InstanceCollisions::SetBouncinessFriction(float bounciness, float friction) {
  if (Engine::Approximately(bounciness, 0) && Engine::Approximately(friction, usualFriction)) return;
  _bounciness = Engine::Clamp(bounciness, 0, 1);
  _friction = friction;
  for (const auto& collider : _colliders) {
    if (!collider) continue;
    collider->SetBounciness(_bounciness);
    collider->SetFriction(_friction);
  }
}

void InstanceCollisions::DestroyCollider(Engine::SceneObject& object) {
  DestroyCollider(object.GetComponent<Engine::Collider>());
}
void InstanceCollisions::DestroyCollider(Engine::Collider* collider) {
  if (collider) collider->Destroy();
}

void InstanceCollisions::StartProperty(Game&) {
  SetTrigger(IsTrigger());
  _lastOnTerrain = Time();
  _stepsOffTerrain = 0;
}
void InstanceCollisions::OnParameterUpdated() { SetTrigger(IsTrigger()); }

void InstanceCollisions::TogglePropertyEnabled(bool) {
  const bool hasColliders = PresenceOf(GetInstance()).hasColliders;
  SetEnabled(hasColliders);
  for (const auto& collider : _colliders)
    if (collider) collider->SetEnabled(hasColliders);
}

// ---- The kind

CollisionsProperty::CollisionsProperty()
    : PropertyFor("148aa067-34d6-46fd-aba9-24cb9418b4cd", "Touch", "Notices what it touches.") {}

}  // namespace Kelbo

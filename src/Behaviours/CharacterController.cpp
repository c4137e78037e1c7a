#include "Behaviours/CharacterController.h"

#include <algorithm>
#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LayerData.h"

namespace Kelbo {

using Engine::Vector3;

namespace {

// From here rays look for the ground: the feet may stand a little deep in it.
constexpr float feetDepth = 0.1f;

Engine::PhysicsWorld& Physics() { return Engine::App::Current().System<Engine::PhysicsWorld>(); }

Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal) {
  const float squared = normal.SquaredLength();
  return squared > 0 ? v - normal * (Vector3::Dot(v, normal) / squared) : v;
}

// A way on level ground, turned along the slope; as long as before.
Vector3 AlongGround(const Vector3& way, const Vector3& normal) {
  return ProjectOnPlane(way, normal).Normalized() * way.Length();
}

// The same speed, but not off the ground.
Vector3 CalculateAlignToGround(const Vector3& velocity, const Vector3& normal) {
  return Vector3::Dot(velocity, normal) > 0 ? AlongGround(velocity, normal) : velocity;
}

Vector3 CalculateMovement(const Vector3& velocity, const Vector3& target, const Vector3& normal,
                          float maxChange) {
  const Vector3 current = AlongGround({velocity.x, 0, velocity.z}, normal);
  const Vector3 wanted = AlongGround({target.x, 0, target.z}, normal);
  return Vector3::MoveTowards(current, wanted, maxChange) - current;
}

// Whether somebody in water or another liquid walks against a bank that is one block high.
bool IsBelowBank(const Vector3& feet, const Vector3& way) {
  constexpr float reach = 0.9f, top = 1.1f;
  const Engine::QueryFilter terrain{.layers = LayerData::MaskOf(LayerData::Terrain), .withTriggers = false};
  const auto isFree = [&](float height) {
    return !Physics().Raycast({feet + Vector3::Up * height, way}, reach, terrain);
  };
  if (isFree(top / 2) || !isFree(top)) return false;
  // Blocks that nobody can stand on are triggers.
  Engine::Ref<Engine::Collider> found[8];
  const Engine::QueryFilter all{.layers = LayerData::MaskOf(LayerData::Terrain)};
  const size_t count = Physics().OverlapSphere(feet + Vector3::Up * (top / 2), feetDepth, found, all);
  return std::any_of(found, found + count, [](const auto& collider) { return collider->IsTrigger(); });
}

}  // namespace

void CharacterControllerData::Describe(Engine::Fields<CharacterControllerData>& f) {
  f.Base<Engine::Asset>()
      .Field("maxGroundAngle", &CharacterControllerData::maxGroundAngle)
      .Field("snapToGroundDistance", &CharacterControllerData::snapToGroundDistance)
      .Field("drag", &CharacterControllerData::drag)
      .Field("acceleration", &CharacterControllerData::acceleration)
      .Field("airAcceleration", &CharacterControllerData::airAcceleration)
      .Field("moveSpeed", &CharacterControllerData::moveSpeed)
      .Field("turnSpeed", &CharacterControllerData::turnSpeed)
      .Field("fallMultiplier", &CharacterControllerData::fallMultiplier);
}

void CharacterController::Initialize(Engine::RigidBody& body,
                                     std::shared_ptr<const CharacterControllerData> data) {
  _rigidbody = &body;
  _data = std::move(data);
  _normalYThreshold = std::cos(_data->maxGroundAngle * Engine::RadiansPerDegree);
}

void CharacterController::Move(Engine::Vector2 direction) {
  _velocityTarget = Vector3(direction.x, 0, direction.y) * _data->moveSpeed;
}

void CharacterController::Jump(float height) {
  _jumpHeight = std::max(height, 0.0f);
  _doJump = true;
}

void CharacterController::DoFixedUpdate() {
  const float seconds = Engine::App::Current().clock.physicsStep;
  const Vector3 gravity = Physics().gravity;
  Vector3 velocity = _rigidbody->Velocity();

  ++_stepsSinceLastGrounded;
  ++_stepsSinceLastJump;
  const bool staysOnGround = _stepsSinceLastGrounded <= 1 && _stepsSinceLastJump >= 3;
  if (staysOnGround && _contactCount == 0 && Physics().HasTimeToLook()) FindSnapContact();
  _isGrounded = _contactCount > 0;
  if (_isGrounded) _stepsSinceLastGrounded = 0;
  const Vector3 ground = _isGrounded ? _contactNormal.Normalized() : Vector3::Up;
  if (staysOnGround) velocity = CalculateAlignToGround(velocity, ground);

  // Without this, who can't jump would never get out again.
  const float wish = _velocityTarget.Length();
  if (_isGrounded && staysOnGround && wish > 0 &&
      Vector3::Dot(velocity, _velocityTarget) < wish * wish * 0.6f &&
      IsBelowBank(_rigidbody->Position(), _velocityTarget / wish))
    Jump(1.2f);

  // Its body has no friction, so nothing else keeps it on a slope or an edge.
  if (_isGrounded && !_doJump)
    _rigidbody->AddForce(-ProjectOnPlane(gravity, ground), Engine::ForceMode::Acceleration);
  if (std::exchange(_doJump, false)) {
    _stepsSinceLastJump = 0;
    velocity.y = std::sqrt(std::max(-2 * gravity.y * _jumpHeight, 0.0f));
  }
  const float acceleration = _isGrounded ? _data->acceleration : _data->airAcceleration;
  velocity += CalculateMovement(velocity, _velocityTarget, ground, acceleration * seconds);
  _velocityTarget = Vector3::MoveTowards(_velocityTarget, {}, _data->drag * seconds);
  _rigidbody->SetVelocity(velocity);
  if (!_isGrounded && _rigidbody->Velocity().y < 0)
    _rigidbody->AddForce(gravity * std::max(_data->fallMultiplier - 1, 0.0f),
                         Engine::ForceMode::Acceleration);

  Turn(seconds);
  _contactCount = 0;
  _contactNormal = {};
}

// Towards the wanted direction, by the shorter way. Whoever turned it meanwhile wants it
// to stay so.
void CharacterController::Turn(float seconds) {
  const Vector3 forward = GetTransform().Forward();
  if (_ownForward != Vector3() && (forward - _ownForward).SquaredLength() > 1e-7f)
    _forwardTarget = {forward.x, 0, forward.z};
  TurnTowardsTarget(forward, seconds);
  _ownForward = GetTransform().Forward();
}

void CharacterController::TurnTowardsTarget(const Vector3& forward, float seconds) {
  const float angle = Vector3::SignedAngle({forward.x, 0, forward.z}, _forwardTarget, Vector3::Up);
  const float most = _data->turnSpeed * seconds * Engine::DegreesPerRadian;
  if (angle == 0) return;
  GetTransform().SetForward(Engine::Quaternion::AngleAxis(Engine::Clamp(angle, -most, most), Vector3::Up) *
                            forward);
}

void CharacterController::UpdateCollisions(const Engine::Contact& contact) {
  for (const Engine::ContactPoint& point : contact.points) {
    if (point.normal.y < _normalYThreshold) continue;
    ++_contactCount;
    _contactNormal += point.normal;
  }
}

void CharacterController::FindSnapContact() {
  const Engine::Ray down{_rigidbody->Position() + Vector3::Up * feetDepth, Vector3::Down};
  const Engine::QueryFilter filter{.layers = LayerData::GetMask(LayerData::RaycastMask::Normal),
                                   .withTriggers = false};
  const auto hit = Physics().Raycast(down, _data->snapToGroundDistance + feetDepth, filter);
  if (!hit || hit->normal.y <= _normalYThreshold) return;
  _contactCount = 1;
  _contactNormal = hit->normal;
}

}  // namespace Kelbo

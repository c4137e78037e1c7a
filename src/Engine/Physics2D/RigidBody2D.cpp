/*
 * Gives access to a body's place and speed, whether or not it is in the simulation. While enabled,
 * the Box2D body holds both; otherwise the transform holds the place and _firstVelocity the speed
 * it will start with.
 */
#include "Engine/Physics2D/RigidBody2D.h"

#include "Engine/Core/App.h"
#include "Engine/Physics2D/Simulation2D.h"

namespace Engine {
namespace {

Simulation2D& World() { return App::Current().System<PhysicsWorld2D>().GetSimulation(); }

}  // namespace

void RigidBody2D::OnEnabled() {
  if (App::Current().FindSystem<PhysicsWorld2D>()) World().Add(*this);
}

void RigidBody2D::OnDisabled() {
  if (_body) World().Remove(*this);
  // A body that is switched on again starts at rest, unless SetVelocity is called before.
  _firstVelocity = {};
}

Vector2 RigidBody2D::Position() const {
  if (!_body) return GetTransform().Position().XY();
  World().FollowTransform(const_cast<RigidBody2D&>(*this));
  return {_body->GetPosition().x, _body->GetPosition().y};
}

void RigidBody2D::SetPosition(const Vector2& position) {
  if (!_body) return GetTransform().SetPosition({position.x, position.y, GetTransform().Position().z});
  // An earlier write to the transform must be taken over first, or the next FollowTransform would
  // find it and undo this placement.
  World().FollowTransform(*this);
  World().Place(*this, position);
}

Vector2 RigidBody2D::Velocity() const {
  if (!_body) return _firstVelocity;
  return {_body->GetLinearVelocity().x, _body->GetLinearVelocity().y};
}

void RigidBody2D::SetVelocity(const Vector2& velocity) {
  if (_body)
    _body->SetLinearVelocity({velocity.x, velocity.y});
  else
    _firstVelocity = velocity;
}

}  // namespace Engine

/*
 * Gives a body component its pose, speed and forces, whether or not the simulation holds a record
 * for it. With _simulated set, poses and velocities are read and written after that record has
 * caught up with the transform, and for velocities with the settings too. Without it, poses go
 * straight to the transform, and velocities wait in the first-velocity fields until the simulation
 * takes the body on. Moves and lasting forces are noted here and used up by the next step.
 */
#include "Engine/Physics/RigidBody.h"

#include "Engine/Core/App.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/Simulation.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

Simulation& World() { return App::Current().System<PhysicsWorld>().GetSimulation(); }

// With what was written to its transform.
SimulatedBody* Placed(SimulatedBody* body) {
  if (body) World().FollowTransform(*body);
  return body;
}

// With its settings, too.
SimulatedBody* UpToDate(SimulatedBody* body) {
  if (body) World().Sync(*body);
  return body;
}

}  // namespace

void RigidBody::OnEnabled() {
  // Without a PhysicsWorld, _simulated stays null, and the methods below take their other branch.
  if (App::Current().FindSystem<PhysicsWorld>()) World().Add(*this);
}

void RigidBody::OnDisabled() {
  if (_simulated) World().Remove(*this);
  // Enabled again, it starts at rest unless a velocity is set before that.
  _firstVelocity = _firstAngularVelocity = {};
}

Vector3 RigidBody::Position() const {
  SimulatedBody* body = Placed(_simulated);
  return body ? body->pose.position : GetTransform().Position();
}

Quaternion RigidBody::Rotation() const {
  SimulatedBody* body = Placed(_simulated);
  return body ? body->pose.rotation : GetTransform().Rotation();
}

void RigidBody::SetPosition(const Vector3& position) {
  // Place wants a whole pose, so the rotation comes from the body, which Placed has just matched
  // with the transform.
  if (SimulatedBody* body = Placed(_simulated))
    World().Place(*body, {position, body->pose.rotation});
  else
    GetTransform().SetPosition(position);
}

void RigidBody::SetRotation(const Quaternion& rotation) {
  if (SimulatedBody* body = Placed(_simulated))
    World().Place(*body, {body->pose.position, rotation.Normalized()});
  else
    GetTransform().SetRotation(rotation);
}

void RigidBody::MoveTo(const Vector3& position) {
  if (_simulated) _simulated->moveTo = position;
}

void RigidBody::TurnTo(const Quaternion& rotation) {
  if (_simulated) _simulated->turnTo = rotation.Normalized();
}

Vector3 RigidBody::Velocity() const {
  SimulatedBody* body = UpToDate(_simulated);
  return body ? FromBullet(body->bullet->getLinearVelocity()) : _firstVelocity;
}

Vector3 RigidBody::AngularVelocity() const {
  SimulatedBody* body = UpToDate(_simulated);
  return body ? FromBullet(body->bullet->getAngularVelocity()) : _firstAngularVelocity;
}

void RigidBody::SetVelocity(const Vector3& velocity) {
  SimulatedBody* body = UpToDate(_simulated);
  if (!body) {
    _firstVelocity = velocity;
  } else if (!isKinematic) {
    // Locked axes lose their share: with y locked, (3, 4, 0) becomes (3, 0, 0).
    body->bullet->setLinearVelocity(ToBullet(lockPosition.Free(velocity)));
    // Setting zero must not wake a body that sleeps.
    if (velocity != Vector3::Zero) body->bullet->activate();
  }
}

void RigidBody::SetAngularVelocity(const Vector3& velocity) {
  SimulatedBody* body = UpToDate(_simulated);
  if (!body) {
    _firstAngularVelocity = velocity;
  } else if (!isKinematic) {
    body->bullet->setAngularVelocity(ToBullet(lockRotation.Free(velocity)));
    if (velocity != Vector3::Zero) body->bullet->activate();
  }
}

void RigidBody::AddForce(const Vector3& force, ForceMode mode) {
  if (isKinematic) return;
  switch (mode) {
    case ForceMode::Force:
      // Forces of several calls add up until the step; without a simulated body they are lost.
      if (_simulated) _simulated->force += force;
      return;
    case ForceMode::Acceleration:
      if (_simulated) _simulated->acceleration += force;
      return;
    case ForceMode::Impulse:
      // An impulse of 6 on a mass of 2 adds a speed of 3. Before the simulation has the body, this
      // adds to the first velocity.
      return SetVelocity(Velocity() + force / mass);
    case ForceMode::VelocityChange:
      return SetVelocity(Velocity() + force);
  }
}

void RigidBody::AddTorque(const Vector3& torque, ForceMode mode) {
  if (isKinematic) return;
  switch (mode) {
    case ForceMode::Force:
      if (_simulated) _simulated->torque += torque;
      return;
    case ForceMode::Acceleration:
      if (_simulated) _simulated->angularAcceleration += torque;
      return;
    case ForceMode::Impulse:
      // The inverse inertia in world axes plays the part of 1 / mass. It belongs to the Bullet
      // body, so without one the impulse is dropped.
      if (SimulatedBody* body = UpToDate(_simulated))
        SetAngularVelocity(AngularVelocity() +
                           FromBullet(body->bullet->getInvInertiaTensorWorld() * ToBullet(torque)));
      return;
    case ForceMode::VelocityChange:
      return SetAngularVelocity(AngularVelocity() + torque);
  }
}

}  // namespace Engine

#pragma once

#include <cstdint>

#include "Engine/Math/Quaternion.h"
#include "Engine/Scene/Component.h"

namespace Engine {

struct SimulatedBody;

struct AxisLocks {
  bool x = false, y = false, z = false;
  bool operator==(const AxisLocks&) const = default;
  // What is left of a movement.
  Vector3 Free(const Vector3& v) const { return {x ? 0 : v.x, y ? 0 : v.y, z ? 0 : v.z}; }
};

struct BodySettings {
  float mass = 1;
  // The share of the velocity that is lost in a second.
  float drag = 0;
  float angularDrag = 0.05f;
  bool useGravity = true;
  // Moved by code alone: nothing pushes it, and it pushes others.
  bool isKinematic = false;
  // In world axes.
  AxisLocks lockPosition, lockRotation;
  // Between two steps the transform goes evenly from one pose to the next.
  bool isInterpolated = false;
  // For small, fast bodies of one collider, which must not pass through walls.
  bool isContinuous = false;
  // No friction: it does not stick to the walls that it is pressed against.
  bool isSlippery = false;
  // Colliders in these layers pass through it; contacts tell of them as of triggers.
  uint32_t passableLayers = 0;
  bool operator==(const BodySettings&) const = default;
};

enum class ForceMode {
  Force,         // until the next step is done; divided by the mass
  Acceleration,  // the same, whatever the mass
  Impulse,       // at once; divided by the mass
  VelocityChange
};

// Moves its object as physics says. The settings may be changed at any time.
// The body's pose is a state of its own: the transform follows at the next
// step, and what is written to the transform reaches the body before it.
class RigidBody : public Component, public BodySettings {
 public:
  Vector3 Position() const;
  Quaternion Rotation() const;
  // To another place at once, past all that lies between.
  void SetPosition(const Vector3& position);
  void SetRotation(const Quaternion& rotation);
  // In the next step. A kinematic body pushes others on its way.
  void MoveTo(const Vector3& position);
  void TurnTo(const Quaternion& rotation);

  // A kinematic body's velocity comes from its moves alone.
  Vector3 Velocity() const;
  void SetVelocity(const Vector3& velocity);
  // Radians per second.
  Vector3 AngularVelocity() const;
  void SetAngularVelocity(const Vector3& velocity);
  void AddForce(const Vector3& force, ForceMode mode = ForceMode::Force);
  void AddTorque(const Vector3& torque, ForceMode mode = ForceMode::Force);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class Simulation;

  // Before it takes part in the simulation.
  Vector3 _firstVelocity, _firstAngularVelocity;
  SimulatedBody* _simulated = nullptr;
};

}  // namespace Engine

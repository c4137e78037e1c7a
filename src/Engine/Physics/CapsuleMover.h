#pragma once

#include "Engine/Physics/Collider.h"

namespace Engine {

// A character without weight or momentum: it goes where it is told, slides along
// what is solid and climbs steps. Its object becomes a kinematic body.
class CapsuleMover : public CapsuleCollider {
 public:
  CapsuleMover() { SetHeight(2); }

  // What it keeps between itself and others.
  float skinWidth = 0.08f;
  float maxStep = 0.3f;
  float maxSlope = 45;  // degrees

  // At once, as far as it can.
  void Move(const Vector3& way);
  // Whether its last move ended on ground that it can stand on.
  bool IsGrounded() const { return _isGrounded; }
  // Of its last move, as it came out.
  const Vector3& Velocity() const { return _velocity; }

  void OnCreated() override;
  void OnDisabled() override;

 private:
  struct Sweep;

  Vector3 _velocity;
  bool _isGrounded = false;
};

}  // namespace Engine

#pragma once

#include <memory>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class RigidBody;
}

namespace Kelbo {

// How a character moves: in world units, seconds and degrees.
struct CharacterControllerData final : Engine::Asset {
  using StartsEmpty = void;

  static void Describe(Engine::Fields<CharacterControllerData>& f);

  float maxGroundAngle = 50;          // the steepest slope that it can stand on
  float snapToGroundDistance = 0.5f;  // how far down it looks for ground to stay on
  float drag = 20;                    // how fast a wish to move fades, unless it is repeated
  float acceleration = 40;
  float airAcceleration = 25;
  float moveSpeed = 1;          // what wishes are multiplied with
  float turnSpeed = 14;         // radians per second
  float fallMultiplier = 2.2f;  // of gravity: it falls faster than it rises
};

// Makes a body walk, turn and jump. It is told what is wanted; each physics step
// gets the body nearer to that.
class CharacterController final : public Engine::Component, public Engine::ContactListener {
 public:
  void Initialize(Engine::RigidBody& body, std::shared_ptr<const CharacterControllerData> data);

  // What it wants; the body may be held up.
  const Engine::Vector3& Velocity() const { return _velocityTarget; }
  const Engine::Vector3& Forward() const { return _forwardTarget; }
  // In the last step.
  bool IsGrounded() const { return _isGrounded; }

  // On the ground's plane: x and z.
  void Move(Engine::Vector2 direction);
  // Who stands still and looks nowhere keeps the direction that it was told last.
  void SetForward(Engine::Vector2 forward) {
    if (forward != Engine::Vector2()) _forwardTarget = {forward.x, 0, forward.y};
  }
  // In the next step, from wherever it is then.
  void Jump(float height);

  // Before the physics step.
  void DoFixedUpdate();

  void OnContactEnter(const Engine::Contact& contact) override { UpdateCollisions(contact); }
  void OnContactStay(const Engine::Contact& contact) override { UpdateCollisions(contact); }

 private:
  void UpdateCollisions(const Engine::Contact& contact);
  void FindSnapContact();
  void Turn(float seconds);
  void TurnTowardsTarget(const Engine::Vector3& forward, float seconds);

  Engine::Ref<Engine::RigidBody> _rigidbody;
  std::shared_ptr<const CharacterControllerData> _data;
  float _normalYThreshold = 0;

  Engine::Vector3 _velocityTarget;
  Engine::Vector3 _forwardTarget;
  Engine::Vector3 _ownForward;  // as its last step left it
  float _jumpHeight = 0;
  bool _doJump = false;

  bool _isGrounded = false;
  // Of the ground that it touched since the last step.
  Engine::Vector3 _contactNormal;
  int _contactCount = 0;
  int _stepsSinceLastGrounded = 0;
  int _stepsSinceLastJump = 0;
};

}  // namespace Kelbo

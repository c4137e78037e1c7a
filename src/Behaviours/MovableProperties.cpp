/*
 * Makes instances move by themselves: straight ahead, up and down, or round and round. The first
 * two never touch the body; they hand a velocity to InstancePropertyMovable, which carries it out
 * in the physics step. A velocity holds only while it is renewed, so a thing comes to rest when
 * nobody asks for more. Spinning does without all this and turns the transform in each frame.
 */
#include "Behaviours/MovableProperties.h"

#include "Behaviours/InstanceCollisions.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Runtime/LayerData.h"

namespace Kelbo {

using Engine::Vector3;

namespace {

const Engine::Clock& Clock() { return Engine::App::Current().clock; }

}  // namespace

// ---- Movable

PropertyMovable::PropertyMovable()
    : PropertyFor("4ac59d56-ada8-46a1-8476-82e8c07696a7", "Moving Thing",
                  "Nothing can stop it, and it pushes others out of its way.") {}

void InstancePropertyMovable::OnInitialized() {
  _rigidbody = &Object().GetOrAdd<Engine::RigidBody>();
  // It moves only in physics steps, so the frames between them are filled in to look smooth.
  _rigidbody->isInterpolated = true;
  _rigidbody->isKinematic = true;
}

void InstancePropertyMovable::Move(Vector3 newVelocity) {
  velocity = newVelocity;
  // The frame tells FixedUpdateProperty how old the velocity is, and the cleared flag grants it at
  // least one physics step.
  _movedInFrame = Clock().FrameCount();
  _hasMoved = false;
}

void InstancePropertyMovable::FixedUpdateProperty(Game&) {
  // Frames and physics steps do not come in pairs, so one frame of grace is given. A velocity from
  // frame 10 still holds in frame 11 and is dropped in the first step from frame 12 on, but not
  // before one step has used it.
  if (_hasMoved && Clock().FrameCount() > _movedInFrame + 1) velocity = {};
  _hasMoved = true;
  if (velocity != Vector3::Zero) _rigidbody->MoveTo(_rigidbody->Position() + velocity * Clock().physicsStep);
  if (angularVelocity != Vector3::Zero)
    _rigidbody->TurnTo(_rigidbody->Rotation() * Engine::Quaternion::Euler(angularVelocity));
  // A turn counts for one step, while the velocity stays until it is too old.
  angularVelocity = {};
}

// ---- MoveForward

PropertyMoveForward::PropertyMoveForward()
    : PropertyFor("db3cff15-0d15-4824-9ab6-970501477695", "Move Forward", "Keeps going where it looks.") {}
void InstancePropertyMoveForward::Describe(Engine::Fields<InstancePropertyMoveForward>& f) {
  f.Require<PropertyMovable>(&InstancePropertyMoveForward::_movable);
}

void InstancePropertyMoveForward::UpdateProperty(Game&) {
  // Renewed in every frame, or InstancePropertyMovable would drop it.
  _movable->Move(GetTransform().Forward() * speed.Value());
}

// ---- Yoyo

PropertyYoyo::PropertyYoyo()
    : PropertyFor("44bfa532-b193-4e2e-86f8-85e4537c8609", "Up and Down", "Moves up and down like a lift.") {}
void InstancePropertyYoyo::Describe(Engine::Fields<InstancePropertyYoyo>& f) {
  f.Require<PropertyMovable>(&InstancePropertyYoyo::_movable)
      .Require<CollisionsProperty>(&InstancePropertyYoyo::_collisions);
}

void InstancePropertyYoyo::StartProperty(Game&) {
  // Only the first start takes the present height as the middle. It is kept in the setting, so
  // later starts swing around the same height.
  if (middle.Value() == notStarted) middle.SetValue(GetTransform().Position().y);
  // Forgets the ground of an earlier start; the next update looks for it again.
  _lowest.reset();
  _collisions->SetTrigger(!pushPlayer.Value());
}

float InstancePropertyYoyo::FindLowest() const {
  constexpr float depth = 0.1f;  // in which a thing may stand in the ground
  Vector3 start = GetTransform().Position();
  start.y = middle.Value() + depth;
  auto& physics = Engine::App::Current().System<Engine::PhysicsWorld>();
  // The ray starts higher by depth and is longer by as much, so it still ends at the lowest point:
  // middle 5 and range 3 go from 5.1 down to 2.
  const auto ground = physics.Raycast({start, Vector3::Down}, range.Value() + depth,
                                      {.layers = LayerData::MaskOf(LayerData::Terrain)});
  // Without ground in reach, a value so low that the range decides in UpdateProperty.
  return ground ? ground->point.y : -1e6f;
}

void InstancePropertyYoyo::UpdateProperty(Game&) {
  if (!_lowest) _lowest = FindLowest();
  const Engine::Clock& clock = Clock();
  const float usual = speed.Value();
  const bool sinks = isSinking.Value();
  // During a pause no velocity is given, so the last one runs out and the lift stands still.
  if (clock.Time() > _pauseUntil) {
    // The change grows with the speed, so a slow lift needs as long to get going as a fast one.
    const float change = clock.DeltaTime() * speedFactor * usual;
    _movable->Move({0, Engine::MoveTowards(_movable->velocity.y, sinks ? -usual : usual, change), 0});
  }
  const Number y = GetTransform().Position().y;
  // Only the end it is heading for is tested, so turning round does not trigger again at once. On
  // the way down the ground may come first: with middle 5, range 3 and ground at 3 it turns at 3,
  // not at 2.
  const bool isAtEnd = sinks ? y <= std::max(float(middle.Value() - range.Value()), *_lowest)
                             : y >= middle.Value() + range.Value();
  if (!isAtEnd) return;
  isSinking.SetValue(!sinks);
  _pauseUntil = clock.Time() + delayAtEnds.Value();
}

// ---- Rotate

PropertyRotate::PropertyRotate()
    : PropertyFor("4afa6f86-bd87-4b07-8652-090360aba88b", "Spin", "Turns round and round.") {}

void InstancePropertyRotate::UpdateProperty(Game&) {
  const float turn = Clock().DeltaTime() * speed.Value();
  Engine::Transform& transform = GetTransform();
  Vector3 angles = transform.LocalEuler();
  angles.y += turn;
  transform.SetLocalEuler(angles);
  // A body has a rotation of its own, which could undo the turn if it were not set as well.
  if (auto* body = Object().GetComponent<Engine::RigidBody>()) body->SetRotation(transform.Rotation());
  // The transform was changed directly, so the listeners have to be told here.
  GetInstance().NotifyUpdateListeners();
}

void RegisterMovableProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyMovable>("Movable");
  assets.Declare<PropertyMoveForward>("MoveForward");
  assets.Declare<PropertyYoyo>("Yoyo");
  assets.Declare<PropertyRotate>("Rotate");
}

}  // namespace Kelbo

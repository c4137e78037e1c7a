#include "Behaviours/MovableProperties.h"

#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Runtime/LayerData.h"
#include "Storage/ParameterKinds.h"

namespace Kelbo {

using Engine::Vector3;

namespace {

// No level is that deep.
constexpr float notStarted = -1e6f;

const Engine::Clock& Clock() { return Engine::App::Current().clock; }

}  // namespace

// ---- Movable

PropertyMovable::PropertyMovable() {
  guid = "4ac59d56-ada8-46a1-8476-82e8c07696a7";
  handlerName = "Moving Thing";
  description = "Nothing can stop it, and it pushes others out of its way.";
}

void InstancePropertyMovable::OnInitialized() {
  _rigidbody = &Object().GetOrAdd<Engine::RigidBody>();
  _rigidbody->isInterpolated = true;
  _rigidbody->isKinematic = true;
}

void InstancePropertyMovable::Move(Vector3 newVelocity) {
  velocity = newVelocity;
  _movedInFrame = Clock().FrameCount();
  _hasMoved = false;
}

void InstancePropertyMovable::FixedUpdateProperty(Game&) {
  if (_hasMoved && Clock().FrameCount() > _movedInFrame + 1) velocity = {};
  _hasMoved = true;
  if (velocity != Vector3::Zero) _rigidbody->MoveTo(_rigidbody->Position() + velocity * Clock().physicsStep);
  if (angularVelocity != Vector3::Zero)
    _rigidbody->TurnTo(_rigidbody->Rotation() * Engine::Quaternion::Euler(angularVelocity));
  angularVelocity = {};
}

// ---- MoveForward

void PropertyMoveForward::Describe(Engine::Fields<PropertyMoveForward>& f) {
  f.Base<Property>().Bind("speed", &PropertyMoveForward::_speed);
}
void InstancePropertyMoveForward::Describe(Engine::Fields<InstancePropertyMoveForward>& f) {
  f.Bind("speed", &InstancePropertyMoveForward::_speed)
      .Require<PropertyMovable>(&InstancePropertyMoveForward::_movable);
}

PropertyMoveForward::PropertyMoveForward() {
  guid = "db3cff15-0d15-4824-9ab6-970501477695";
  handlerName = "Move Forward";
  description = "Keeps going where it looks.";
  _speed = AddParameter<NumberParameterType>("speed", "Speed", [](auto& type) {
    type.defaultValue = 3;
    type.maxValue = 20;
    type.isPerInstance = true;
  });
}

void InstancePropertyMoveForward::UpdateProperty(Game&) {
  _movable->Move(GetTransform().Forward() * _speed.Value());
}

// ---- Yoyo

void PropertyYoyo::Describe(Engine::Fields<PropertyYoyo>& f) {
  f.Base<Property>()
      .Bind("speed", &PropertyYoyo::_speed)
      .Bind("range", &PropertyYoyo::_range)
      .Bind("delayAtEnds", &PropertyYoyo::_delayAtEnds)
      .Bind("pushPlayer", &PropertyYoyo::_pushPlayer)
      .Bind("middle", &PropertyYoyo::_middle)
      .Bind("isSinking", &PropertyYoyo::_isSinking);
}
void InstancePropertyYoyo::Describe(Engine::Fields<InstancePropertyYoyo>& f) {
  f.Bind("speed", &InstancePropertyYoyo::_speed)
      .Bind("range", &InstancePropertyYoyo::_range)
      .Bind("delayAtEnds", &InstancePropertyYoyo::_delayAtEnds)
      .Bind("pushPlayer", &InstancePropertyYoyo::_pushPlayer)
      .Bind("middle", &InstancePropertyYoyo::_middle)
      .Bind("isSinking", &InstancePropertyYoyo::_isSinking)
      .Require<PropertyMovable>(&InstancePropertyYoyo::_movable)
      .Require<CollisionsProperty>(&InstancePropertyYoyo::_collisions);
}

PropertyYoyo::PropertyYoyo() {
  guid = "44bfa532-b193-4e2e-86f8-85e4537c8609";
  handlerName = "Up and Down";
  description = "Moves up and down like a lift.";
  _speed = AddParameter<NumberParameterType>("speed", "Speed", [](auto& type) {
    type.defaultValue = 2;
    type.maxValue = 10;
    type.isPerInstance = true;
  });
  _range = AddParameter<NumberParameterType>("range", "How far", [](auto& type) {
    type.defaultValue = 2;
    type.maxValue = 20;
    type.isPerInstance = true;
  });
  _delayAtEnds =
      AddParameter<NumberParameterType>("delayAtEnds", "Seconds to wait at the ends", [](auto& type) {
        type.defaultValue = 1;
        type.maxValue = 10;
      });
  _pushPlayer = AddParameter<BoolParameterType>("pushPlayer", "Carries others",
                                                [](auto& type) { type.defaultValue = true; });
  _middle = AddParameter<NumberParameterType>("middle", "Started at", Memory(notStarted));
  _isSinking = AddParameter<BoolParameterType>("isSinking", "Goes down", Memory(false));
}

void InstancePropertyYoyo::StartProperty(Game&) {
  if (_middle.Value() == notStarted) _middle.SetValue(FindMiddle());
  _collisions->SetTrigger(!_pushPlayer);
}

// Where it was placed, but so high that it does not sink into the ground.
float InstancePropertyYoyo::FindMiddle() const {
  constexpr float depth = 0.1f;  // in which a thing may stand in the ground
  const Vector3 place = GetTransform().Position();
  const float range = _range.Value();
  const auto ground = Engine::App::Current().System<Engine::PhysicsWorld>().Raycast(
      {place + Vector3::Up * depth, Vector3::Down}, range + depth,
      {.layers = LayerData::MaskOf(LayerData::Terrain)});
  return ground ? ground->point.y + range : place.y;
}

void InstancePropertyYoyo::UpdateProperty(Game&) {
  const Engine::Clock& clock = Clock();
  const float speed = _speed.Value();
  const bool isSinking = _isSinking.Value();
  if (clock.Time() > _pauseUntil) {
    const float change = clock.DeltaTime() * speedFactor * speed;
    _movable->Move({0, Engine::MoveTowards(_movable->velocity.y, isSinking ? -speed : speed, change), 0});
  }
  const Number y = GetTransform().Position().y;
  const bool isAtEnd =
      isSinking ? y <= _middle.Value() - _range.Value() : y >= _middle.Value() + _range.Value();
  if (!isAtEnd) return;
  _isSinking.SetValue(!isSinking);
  _pauseUntil = clock.Time() + _delayAtEnds;
}

// ---- Rotate

void PropertyRotate::Describe(Engine::Fields<PropertyRotate>& f) {
  f.Base<Property>().Bind("speed", &PropertyRotate::_speed);
}
void InstancePropertyRotate::Describe(Engine::Fields<InstancePropertyRotate>& f) {
  f.Bind("speed", &InstancePropertyRotate::_speed);
}

PropertyRotate::PropertyRotate() {
  guid = "4afa6f86-bd87-4b07-8652-090360aba88b";
  handlerName = "Spin";
  description = "Turns round and round.";
  _speed = AddParameter<NumberParameterType>("speed", "Degrees per second", [](auto& type) {
    type.defaultValue = 90;
    type.minValue = -720;
    type.maxValue = 720;
    type.isPerInstance = true;
  });
}

void InstancePropertyRotate::UpdateProperty(Game&) {
  const float turn = Clock().DeltaTime() * _speed.Value();
  Engine::Transform& transform = GetTransform();
  Vector3 angles = transform.LocalEuler();
  angles.y += turn;
  transform.SetLocalEuler(angles);
  if (auto* body = Object().GetComponent<Engine::RigidBody>()) body->SetRotation(transform.Rotation());
  GetInstance().NotifyUpdateListeners();
}

void RegisterMovableProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyMovable>("Movable");
  assets.Declare<PropertyMoveForward>("MoveForward");
  assets.Declare<PropertyYoyo>("Yoyo");
  assets.Declare<PropertyRotate>("Rotate");
}

}  // namespace Kelbo

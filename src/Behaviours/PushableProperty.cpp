#include "Behaviours/PushableProperty.h"

#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Physics/RigidBody.h"
#include "Storage/ParameterKinds.h"
#include "Storage/PropertyState.h"

namespace Kelbo {

using Engine::ForceMode;
using Engine::Vector3;

void PropertyPushable::Describe(Engine::Fields<PropertyPushable>& f) {
  f.Base<Property>()
      .Bind("direction", &PropertyPushable::_direction)
      .Bind("mass", &PropertyPushable::_mass)
      .Bind("bounciness", &PropertyPushable::_bounciness)
      .Bind("friction", &PropertyPushable::_friction)
      .Bind("useGravity", &PropertyPushable::_useGravity)
      .Bind("useContinuousPhysics", &PropertyPushable::_useContinuousPhysics);
}
void InstancePropertyPushable::Describe(Engine::Fields<InstancePropertyPushable>& f) {
  f.Bind("direction", &InstancePropertyPushable::_direction)
      .Bind("mass", &InstancePropertyPushable::_mass)
      .Bind("bounciness", &InstancePropertyPushable::_bounciness)
      .Bind("friction", &InstancePropertyPushable::_friction)
      .Bind("useGravity", &InstancePropertyPushable::_useGravity)
      .Bind("useContinuousPhysics", &InstancePropertyPushable::_useContinuousPhysics);
}

PropertyPushable::PropertyPushable() {
  guid = "505e6b9d-88f7-4bb3-91e5-0871fabd1321";
  handlerName = "Pushable";
  description = "Falls, rolls, and can be pushed around.";
  RequireProperties<CollisionsProperty>();  // which knows how it bounces and grips
  const auto number = [this](std::string_view key, std::string name, float usual, float most) {
    return AddParameter<NumberParameterType>(key, std::move(name), [&](auto& type) {
      type.defaultValue = usual;
      type.maxValue = most;
      type.isPerInstance = true;
    });
  };
  const auto toggle = [this](std::string_view key, std::string name, bool usual) {
    return AddParameter<BoolParameterType>(key, std::move(name), [&](auto& type) {
      type.defaultValue = usual;
      type.isPerInstance = true;
    });
  };
  _direction = AddParameter<TypedEnumParameterType<PushDirection>>("direction", "Moves", [](auto& type) {
    type.AddAll();
    type.defaultValue = type.FindValue(int64_t(PushDirection::Free));
    type.isPerInstance = true;
  });
  _mass = number("mass", "Weight", 1, 100);
  _mass->minValue = 0.1f;
  _bounciness = number("bounciness", "Bounce", 0, 1);
  _friction = number("friction", "Grip", 0.6f, 1);
  _useGravity = toggle("useGravity", "Falls down", true);
  _useContinuousPhysics = toggle("useContinuousPhysics", "Never flies through walls", false);
}

PushDirection PropertyPushable::GetDirection(const PropertyState& state) const {
  return state.GetParameter(*_direction)->Get<PushDirection>();
}

// ---- The component

void InstancePropertyPushable::OnInitialized() {
  _rigidBody = &Object().GetOrAdd<Engine::RigidBody>();
  _rigidBody->isKinematic = true;
  _rigidBody->isInterpolated = true;
}

void InstancePropertyPushable::Apply() {
  _rigidBody->mass = _mass.Value();
  _rigidBody->useGravity = _useGravity.Value();
  _rigidBody->isContinuous = _useContinuousPhysics.Value();
  if (!GetInstance().isStarted) return;
  const PushDirection direction = _direction.Value();
  const bool turns = direction == PushDirection::Ball;
  _rigidBody->lockRotation = {!turns, !turns, !turns};
  _rigidBody->lockPosition = {direction == PushDirection::ForwardBack, false,
                              direction == PushDirection::SideToSide};
  if (auto* collisions = GetInstance().GetProperty<InstanceCollisions>())
    collisions->SetBouncinessFriction(_bounciness.Value(), _friction.Value());
}

void InstancePropertyPushable::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  Apply();
}
void InstancePropertyPushable::OnParameterUpdated() { Apply(); }
void InstancePropertyPushable::StopProperty() { _rigidBody->isKinematic = true; }
void InstancePropertyPushable::StartProperty(Game&) {
  _rigidBody->isKinematic = false;
  Apply();
}

void InstancePropertyPushable::TogglePropertyEnabled(bool) {
  _rigidBody->isKinematic = !PresenceOf(GetInstance()).isMoved;
}

Vector3 InstancePropertyPushable::Velocity() const { return _rigidBody->Velocity(); }
void InstancePropertyPushable::SetVelocity(Vector3 velocity) { _rigidBody->SetVelocity(velocity); }
void InstancePropertyPushable::AddForce(Vector3 change) {
  _rigidBody->AddForce(change, ForceMode::VelocityChange);
}
// Only balls roll by themselves, but what is told to spin does.
void InstancePropertyPushable::AddTorque(Vector3 change) {
  auto& locked = _rigidBody->lockRotation;
  locked = {locked.x && change.x == 0, locked.y && change.y == 0, locked.z && change.z == 0};
  _rigidBody->AddTorque(change, ForceMode::VelocityChange);
}

void InstancePropertyPushable::AddConstantForce(Vector3 force) {
  ClearConstantForce();
  _constantForce += force;
}
// Once a step has felt it.
void InstancePropertyPushable::ClearConstantForce() {
  if (std::exchange(_isConstantForceClearPending, false)) _constantForce = {};
}
void InstancePropertyPushable::UpdateProperty(Game&) { ClearConstantForce(); }
void InstancePropertyPushable::FixedUpdateProperty(Game&) {
  _isConstantForceClearPending = true;
  _rigidBody->AddForce(_constantForce);
}

void RegisterPushableProperty(Engine::AssetStore& assets) { assets.Declare<PropertyPushable>("Pushable"); }

}  // namespace Kelbo

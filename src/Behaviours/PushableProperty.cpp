#include "Behaviours/PushableProperty.h"

#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Physics/RigidBody.h"

namespace Kelbo {

using Engine::ForceMode;
using Engine::Vector3;

PropertyPushable::PropertyPushable()
    : PropertyFor("505e6b9d-88f7-4bb3-91e5-0871fabd1321", "Pushable",
                  "Falls, rolls, and can be pushed around.") {
  RequireProperties<CollisionsProperty>();  // which knows how it bounces and grips
}

void InstancePropertyPushable::OnInitialized() {
  _rigidBody = &Object().GetOrAdd<Engine::RigidBody>();
  _rigidBody->isKinematic = true;
  _rigidBody->isInterpolated = true;
}

void InstancePropertyPushable::Apply() {
  _rigidBody->mass = mass.Value();
  _rigidBody->useGravity = useGravity.Value();
  _rigidBody->isContinuous = useContinuousPhysics.Value();
  if (!GetInstance().isStarted) return;
  const PushDirection ways = direction.Value();
  const bool turns = ways == PushDirection::Ball;
  _rigidBody->lockRotation = {!turns, !turns, !turns};
  _rigidBody->lockPosition = {ways == PushDirection::ForwardBack, false, ways == PushDirection::SideToSide};
  if (auto* collisions = GetInstance().GetProperty<InstanceCollisions>())
    collisions->SetBouncinessFriction(bounciness.Value(), friction.Value());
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
// Only balls turn.
void InstancePropertyPushable::AddTorque(Vector3 change) {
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

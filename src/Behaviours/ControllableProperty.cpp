#include "Behaviours/ControllableProperty.h"

#include "Behaviours/CharacterBody.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"

namespace Kelbo {

// ---- The kind

PropertyControllable::PropertyControllable()
    : PropertyFor("fcdcd3b3-50f4-4bb8-aeb5-65f8c79e69ff", "Can Walk", "Can walk, turn, jump and fall.") {}

// ---- Its body

void InstancePropertyControllable::OnInitialized() { AddCharacterBody(Object(), _rigidbody, _controller); }

void InstancePropertyControllable::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _controller->Initialize(*_rigidbody, data);
}

void InstancePropertyControllable::Switch(bool isOn) { SwitchCharacter(*_rigidbody, *_controller, isOn); }

void InstancePropertyControllable::ApplyConstraints() {
  _rigidbody->lockPosition = Locks();
  _rigidbody->isContinuous = useContinuousPhysics.Value();
}

void InstancePropertyControllable::KeepOnLine(bool isSeenFromSide) {
  if (std::exchange(_isOnLine, isSeenFromSide) != isSeenFromSide) ApplyConstraints();
}

void InstancePropertyControllable::StandStill(bool standsStill) {
  if (std::exchange(_standsStill, standsStill) != standsStill) ApplyConstraints();
}

void InstancePropertyControllable::OnParameterUpdated() { ApplyConstraints(); }
void InstancePropertyControllable::TogglePropertyEnabled(bool) { Switch(PresenceOf(GetInstance()).isMoved); }
void InstancePropertyControllable::StopProperty() { Switch(false); }
void InstancePropertyControllable::StartProperty(Game&) {
  Switch(true);
  ApplyConstraints();
}

void InstancePropertyControllable::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  _animation = GetInstance().GetProperty<InstanceAnimation>();
}

void InstancePropertyControllable::UpdateProperty(Game&) {
  if (_animation && GetInstance().IsInstanceEnabled())
    _animation->UpdateAnimation(Velocity().Length(), IsGrounded());
}

void InstancePropertyControllable::FixedUpdateProperty(Game&) {
  if (GetInstance().IsInstanceEnabled()) _controller->DoFixedUpdate();
}

// ---- What steers it

void ControllableAdapter::Describe(Engine::Fields<ControllableAdapter>& f) {
  f.Require<PropertyControllable>(&ControllableAdapter::_controllable);
}

void ControllableAdapter::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  _physics = GetInstance().GetProperty<LegacyInstancePhysics>();
}

bool ControllableAdapter::IsGrounded() const {
  if (HasOlderPhysics()) return _physics->IsGrounded();
  return _controllable && _controllable->IsGrounded();
}
Engine::Vector3 ControllableAdapter::Forward() const {
  if (HasOlderPhysics()) return _physics->Forward();
  return _controllable ? _controllable->Forward() : Engine::Vector3();
}
void ControllableAdapter::SetForward(const Engine::Vector3& forward) {
  if (HasOlderPhysics()) _physics->SetForward(forward);
  if (_controllable) _controllable->SetForward({forward.x, forward.z});
}
void ControllableAdapter::Move(const Engine::Vector3& velocity) {
  if (HasOlderPhysics()) _physics->Move(velocity);
  if (_controllable) _controllable->Move({velocity.x, velocity.z});
}
void ControllableAdapter::Jump(float height) {
  if (HasOlderPhysics()) _physics->Jump(height);
  if (_controllable) _controllable->Jump(height);
}

void ControllableAdapter::KeepOnLine(bool isSeenFromSide) {
  if (_controllable) _controllable->KeepOnLine(isSeenFromSide);
}

void ControllableAdapter::StandStill(bool standsStill) {
  if (_controllable) _controllable->StandStill(standsStill);
}

Engine::Vector3 ControllableAdapter::FreeWay(const Engine::Vector3& way) const {
  if (!_controllable) return way;
  const Engine::AxisLocks locks = _controllable->Locks();
  const Engine::Vector3 free = locks.Free(way);
  if (free.SquaredLength() > 1e-4f * way.SquaredLength()) return free.Normalized() * way.Length();
  // It looked across its line.
  return locks.Free(Engine::Vector3(1, 0, 1)) * way.Length();
}

void RegisterControllableProperty(Engine::AssetStore& assets) {
  assets.Declare<PropertyControllable>(
      "Controllable", [&](PropertyControllable& kind) { kind.data = assets.Get<CharacterControllerData>(); });
}

}  // namespace Kelbo

#include "Behaviours/ControllableProperty.h"

#include "Behaviours/CharacterBody.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"
#include "Storage/ParameterKinds.h"

namespace Kelbo {

// ---- The kind

void PropertyControllable::Describe(Engine::Fields<PropertyControllable>& f) {
  f.Base<Property>()
      .Bind("data", &PropertyControllable::data)
      .Bind("constrainX", &PropertyControllable::_constrainX)
      .Bind("constrainY", &PropertyControllable::_constrainY)
      .Bind("constrainZ", &PropertyControllable::_constrainZ)
      .Bind("useContinuousPhysics", &PropertyControllable::_useContinuousPhysics);
}
void InstancePropertyControllable::Describe(Engine::Fields<InstancePropertyControllable>& f) {
  f.Bind("data", &InstancePropertyControllable::_data)
      .Bind("constrainX", &InstancePropertyControllable::_constrainX)
      .Bind("constrainY", &InstancePropertyControllable::_constrainY)
      .Bind("constrainZ", &InstancePropertyControllable::_constrainZ)
      .Bind("useContinuousPhysics", &InstancePropertyControllable::_useContinuousPhysics);
}

PropertyControllable::PropertyControllable() {
  guid = "fcdcd3b3-50f4-4bb8-aeb5-65f8c79e69ff";
  handlerName = "Can Walk";
  description = "Can walk, turn, jump and fall.";
  const auto perInstance = [](auto& type) { type.isPerInstance = true; };
  _constrainX = AddParameter<BoolParameterType>("constrainX", "Never moves sideways", perInstance);
  _constrainY = AddParameter<BoolParameterType>("constrainY", "Never moves up or down", perInstance);
  _constrainZ = AddParameter<BoolParameterType>("constrainZ", "Never moves forward or back", perInstance);
  _useContinuousPhysics =
      AddParameter<BoolParameterType>("useContinuousPhysics", "Never flies through walls", perInstance);
}

// ---- Its body

void InstancePropertyControllable::OnInitialized() { AddCharacterBody(Object(), _rigidbody, _controller); }

void InstancePropertyControllable::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _controller->Initialize(*_rigidbody, _data);
}

void InstancePropertyControllable::Switch(bool isOn) { SwitchCharacter(*_rigidbody, *_controller, isOn); }

void InstancePropertyControllable::ApplyConstraints() {
  _rigidbody->lockPosition = Locks();
  _rigidbody->isContinuous = _useContinuousPhysics.Value();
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

Engine::Vector3 ControllableAdapter::Forward() const {
  return _controllable ? _controllable->Forward() : Engine::Vector3();
}
void ControllableAdapter::SetForward(const Engine::Vector3& forward) {
  if (_controllable) _controllable->SetForward({forward.x, forward.z});
}
void ControllableAdapter::Move(const Engine::Vector3& velocity) {
  if (_controllable) _controllable->Move({velocity.x, velocity.z});
}
void ControllableAdapter::Jump(float height) {
  if (_controllable) _controllable->Jump(height);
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

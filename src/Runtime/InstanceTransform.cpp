#include "Runtime/InstanceTransform.h"

#include "Engine/Physics/RigidBody.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

using Engine::Quaternion;
using Engine::Vector3;

namespace {

const Engine::Transform* ParentOf(const InstanceTransform& transform) {
  const Engine::SceneObject* parent = transform.Object().Parent();
  return parent ? &parent->transform : nullptr;
}

Quaternion ParentRotation(const InstanceTransform& transform) {
  const Engine::Transform* parent = ParentOf(transform);
  return parent ? parent->Rotation() : Quaternion::Identity;
}

}  // namespace

void InstanceTransform::Reload() { _rigidbody = Object().GetComponent<Engine::RigidBody>(); }

Vector3 InstanceTransform::Position() const {
  return _rigidbody ? _rigidbody->Position() : GetTransform().Position();
}

void InstanceTransform::SetPosition(Vector3 world) {
  if (_rigidbody)
    _rigidbody->SetPosition(world);
  else
    GetTransform().SetPosition(world);
}

Vector3 InstanceTransform::LocalPosition() const {
  if (!_rigidbody) return GetTransform().LocalPosition();
  const Engine::Transform* parent = ParentOf(*this);
  return parent ? parent->InverseTransformPoint(_rigidbody->Position()) : _rigidbody->Position();
}

void InstanceTransform::SetLocalPosition(Vector3 local) {
  const Engine::Transform* parent = ParentOf(*this);
  if (_rigidbody)
    _rigidbody->SetPosition(parent ? parent->TransformPoint(local) : local);
  else
    GetTransform().SetLocalPosition(local);
}

Quaternion InstanceTransform::Rotation() const {
  return _rigidbody ? _rigidbody->Rotation() : GetTransform().Rotation();
}

void InstanceTransform::SetRotation(Vector3 degrees) {
  GetTransform().SetLocalEuler(degrees);
  if (_rigidbody) _rigidbody->SetRotation(Quaternion::Euler(degrees));
}

// With a body the three angles are turned as if they were a direction; reading
// turns them back.
Vector3 InstanceTransform::LocalRotation() const {
  if (!_rigidbody) return GetTransform().LocalEuler();
  return ParentRotation(*this).Inverse() * _rigidbody->Rotation().ToEuler();
}

void InstanceTransform::SetLocalRotation(Vector3 degrees) {
  if (_rigidbody)
    _rigidbody->SetRotation(Quaternion::Euler(ParentRotation(*this) * degrees));
  else
    GetTransform().SetLocalEuler(degrees);
}

Vector3 InstanceTransform::TransformPoint(Vector3 local) const {
  return GetTransform().TransformPoint(local);
}

Vector3 InstanceTransform::InverseTransformPoint(Vector3 world) const {
  return GetTransform().InverseTransformPoint(world);
}

}  // namespace Kelbo

/*
 * Derives world poses from local ones on demand. Local setters store a value and mark the subtree
 * stale; the next read of a world value refreshes it, ancestors first. World setters convert into
 * the parent's space and end in the local setters, so the check for finite numbers covers them
 * too.
 */
#include "Engine/Scene/Transform.h"

#include <cmath>

#include "Engine/Scene/MovedObjects.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

const Transform* Transform::ParentTransform() const {
  const SceneObject* parent = _object.Parent();
  return parent ? &parent->transform : nullptr;
}

// Below a stale transform all others are stale too, so the walk ends there.
void Transform::MarkChanged() {
  if (_stale) return;
  _stale = true;
  // While a list is set, an object enters it once on going stale; further moves before the next
  // read add nothing.
  if (movedObjects) movedObjects->push_back(&_object);
  for (SceneObject* child : _object.Children()) child->transform.MarkChanged();
}

void Transform::Refresh() const {
  if (!_stale) return;
  const Transform* parent = ParentTransform();
  Matrix4 local = Matrix4::TRS(_position, _rotation, _scale);
  // LocalToWorld() refreshes the parent, so this must come before the next line, which reads the
  // parent's _worldRotation directly.
  _world = parent ? parent->LocalToWorld() * local : local;
  _worldRotation = parent ? parent->_worldRotation * _rotation : _rotation;
  ++_version;
  _stale = false;
}

const Matrix4& Transform::LocalToWorld() const {
  Refresh();
  return _world;
}

uint32_t Transform::Version() const {
  // Counts a pending change first. Two moves with no read between them raise the version by one,
  // not two.
  Refresh();
  return _version;
}

// Rules reckon with numbers that are none. Who went there would never come back, and most
// movements go on from where something is: so it stays as it was.

void Transform::SetLocalPosition(const Vector3& position) {
  // One test covers all three: an infinity or NaN in any of them makes the sum infinite or NaN.
  if (!std::isfinite(position.x + position.y + position.z)) return;
  _position = position;
  MarkChanged();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
  if (!std::isfinite(rotation.x + rotation.y + rotation.z + rotation.w)) return;
  _rotation = rotation;
  MarkChanged();
}

void Transform::SetLocalScale(const Vector3& scale) {
  if (!std::isfinite(scale.x + scale.y + scale.z)) return;
  _scale = scale;
  MarkChanged();
}

Vector3 Transform::Position() const { return LocalToWorld().MultiplyPoint(Vector3::Zero); }

Quaternion Transform::Rotation() const {
  Refresh();
  return _worldRotation;
}

Vector3 Transform::WorldScale() const {
  const Matrix4& world = LocalToWorld();
  // Turning the scaled axes back leaves each size on its own axis, sign included: x scaled by 3
  // under an unrotated parent scaled evenly by 2 gives 6, however the object is turned.
  Quaternion back = Rotation().Inverse();
  return {(back * world.MultiplyVector(Vector3::Right)).x, (back * world.MultiplyVector(Vector3::Up)).y,
          (back * world.MultiplyVector(Vector3::Forward)).z};
}

void Transform::SetPosition(const Vector3& position) {
  const Transform* parent = ParentTransform();
  SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
  const Transform* parent = ParentTransform();
  // World rotation is parent times local, so the parent's inverse goes on the left.
  SetLocalRotation(parent ? parent->Rotation().Inverse() * rotation : rotation);
}

void Transform::SetPose(const Vector3& position, const Quaternion& rotation) {
  SetPosition(position);
  SetRotation(rotation);
}

void Transform::SetForward(const Vector3& direction) {
  if (direction.Normalized() != Vector3::Zero) SetRotation(Quaternion::LookRotation(direction, Vector3::Up));
}

Vector3 Transform::TransformPoint(const Vector3& local) const { return LocalToWorld().MultiplyPoint(local); }
Vector3 Transform::TransformVector(const Vector3& local) const {
  return LocalToWorld().MultiplyVector(local);
}
// The inverse isn't cached; for many points, keep one WorldToLocal() result.
Vector3 Transform::InverseTransformPoint(const Vector3& world) const {
  return WorldToLocal().MultiplyPoint(world);
}
Vector3 Transform::InverseTransformVector(const Vector3& world) const {
  return WorldToLocal().MultiplyVector(world);
}

}  // namespace Engine

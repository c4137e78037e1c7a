#pragma once

// Only for .cpp files of this folder: Bullet's headers are heavy.
#include <btBulletDynamicsCommon.h>

#include "Engine/Math/Quaternion.h"

namespace Engine {

// Where something is that has no scale.
struct Pose {
  Vector3 position;
  Quaternion rotation;
  bool operator==(const Pose&) const = default;

  Pose operator*(const Pose& inner) const {
    return {position + rotation * inner.position, rotation * inner.rotation};
  }
  Pose Inverse() const {
    Quaternion back = rotation.Inverse();
    return {back * -position, back};
  }
};

// Both worlds share their formulas, so being left-handed needs no flip.
inline btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }
inline btTransform ToBullet(const Pose& pose) {
  return btTransform(ToBullet(pose.rotation), ToBullet(pose.position));
}
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Pose FromBullet(const btTransform& transform) {
  btQuaternion q = transform.getRotation();
  return {FromBullet(transform.getOrigin()), {q.x(), q.y(), q.z(), q.w()}};
}

}  // namespace Engine

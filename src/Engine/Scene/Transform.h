#pragma once

#include "Engine/Math/Matrix4.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Vector3.h"

namespace Engine {

class SceneObject;

// Where a scene object is: x right, y up, z forward, degrees.
class Transform {
 public:
  explicit Transform(SceneObject& object) : _object(object) {}
  Transform(const Transform&) = delete;

  SceneObject& Object() const { return _object; }

  const Vector3& LocalPosition() const { return _position; }
  const Quaternion& LocalRotation() const { return _rotation; }
  const Vector3& LocalScale() const { return _scale; }
  // 0 <= angle < 360.
  Vector3 LocalEuler() const { return _rotation.ToEuler(); }
  void SetLocalPosition(const Vector3& position);
  void SetLocalRotation(const Quaternion& rotation);
  void SetLocalScale(const Vector3& scale);
  void SetLocalEuler(const Vector3& degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }

  Vector3 Position() const;
  Quaternion Rotation() const;
  Vector3 Euler() const { return Rotation().ToEuler(); }
  // The sizes of the world's axes seen from here; exact where nothing is skewed.
  Vector3 WorldScale() const;
  void SetPosition(const Vector3& position);
  void SetRotation(const Quaternion& rotation);
  void SetEuler(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
  void SetPose(const Vector3& position, const Quaternion& rotation);

  Vector3 Right() const { return Rotation() * Vector3::Right; }
  Vector3 Up() const { return Rotation() * Vector3::Up; }
  Vector3 Forward() const { return Rotation() * Vector3::Forward; }
  // Keeps upright; a zero direction leaves the rotation as it is.
  void SetForward(const Vector3& direction);
  void LookAt(const Vector3& point) { SetForward(point - Position()); }

  const Matrix4& LocalToWorld() const;
  Matrix4 WorldToLocal() const { return LocalToWorld().Inverse(); }
  Vector3 TransformPoint(const Vector3& local) const;
  Vector3 InverseTransformPoint(const Vector3& world) const;
  // Vectors turn and scale, directions only turn.
  Vector3 TransformVector(const Vector3& local) const;
  Vector3 InverseTransformVector(const Vector3& world) const;
  Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
  Vector3 InverseTransformDirection(const Vector3& world) const { return Rotation().Inverse() * world; }

  // Grows whenever the world pose may have changed, also through a parent.
  uint32_t Version() const;

 private:
  friend class SceneObject;
  void MarkChanged();
  void Refresh() const;
  const Transform* ParentTransform() const;

  SceneObject& _object;
  Vector3 _position;
  Quaternion _rotation;
  Vector3 _scale = Vector3::One;

  mutable Matrix4 _world;
  mutable Quaternion _worldRotation;
  mutable uint32_t _version = 0;
  mutable bool _stale = true;
};

}  // namespace Engine

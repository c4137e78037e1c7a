#pragma once

#include <memory>
#include <vector>

#include "Engine/Math/Bounds.h"
#include "Engine/Navigation/NavigationSource.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class RigidBody;
struct ColliderShape;
struct SimulatedCollider;

// A shape that others touch and rays hit. It belongs to the nearest body on its
// object or above; without one it stands still, unless its transform is moved.
class Collider : public Component, public NavigationSource {
 public:
  const Vector3& Center() const { return _center; }
  void SetCenter(const Vector3& center) { Change(_center, center); }
  // Triggers report contacts but stop nothing.
  bool IsTrigger() const { return _trigger; }
  void SetTrigger(bool trigger) { Change(_trigger, trigger); }
  // What two colliders do to each other is the mean of their values.
  float Friction() const { return _friction; }
  void SetFriction(float friction) { Change(_friction, friction); }
  float Bounciness() const { return _bounciness; }
  void SetBounciness(float bounciness) { Change(_bounciness, bounciness); }

  // Null without one that is simulated.
  RigidBody* Body() const;
  Bounds WorldBounds() const;
  void AddTriangles(TriangleList& triangles) const override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 protected:
  template <class T>
  void Change(T& field, const T& value) {
    if (field == value) return;
    field = value;
    Reshape();
  }
  void Reshape();

 private:
  friend class Simulation;
  // For its object's scale; null where nothing is left of it.
  virtual std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale, bool onBody) const = 0;
  // The surface, in the object's own space.
  virtual void AddSurface(TriangleList& triangles) const = 0;
  virtual bool IsSolidInside() const { return true; }
  // Points in world space that hold the shape once they are made so thick.
  virtual float AddOutline(std::vector<Vector3>& points) const;

  Vector3 _center;
  float _friction = 0.6f;
  float _bounciness = 0;
  bool _trigger = false;
  int64_t _serial = 0;
  SimulatedCollider* _simulated = nullptr;
};

class BoxCollider : public Collider {
 public:
  const Vector3& Size() const { return _size; }
  void SetSize(const Vector3& size) { Change(_size, size); }

 private:
  std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale, bool onBody) const override;
  void AddSurface(TriangleList& triangles) const override;

  Vector3 _size = Vector3::One;
};

class SphereCollider : public Collider {
 public:
  float Radius() const { return _radius; }
  void SetRadius(float radius) { Change(_radius, radius); }

 private:
  std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale, bool onBody) const override;
  void AddSurface(TriangleList& triangles) const override;
  float AddOutline(std::vector<Vector3>& points) const override;

  float _radius = 0.5f;
};

// Upright in its object.
class CapsuleCollider : public Collider {
 public:
  float Radius() const { return _radius; }
  void SetRadius(float radius) { Change(_radius, radius); }
  // From tip to tip.
  float Height() const { return _height; }
  void SetHeight(float height) { Change(_height, height); }

 private:
  std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale, bool onBody) const override;
  void AddSurface(TriangleList& triangles) const override;
  float AddOutline(std::vector<Vector3>& points) const override;

  float _radius = 0.5f;
  float _height = 1;
};

// Triangles, clockwise when seen from outside. On a body others touch its
// convex hull; rays always meet the triangles.
class MeshCollider : public Collider {
 public:
  // Throws if an index has no vertex.
  void SetMesh(std::vector<Vector3> vertices, std::vector<int> indices);

 private:
  std::unique_ptr<ColliderShape> MakeShape(const Vector3& scale, bool onBody) const override;
  void AddSurface(TriangleList& triangles) const override;
  bool IsSolidInside() const override { return false; }

  TriangleList _mesh;
};

}  // namespace Engine

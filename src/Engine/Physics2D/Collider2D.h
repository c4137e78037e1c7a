#pragma once

#include <array>
#include <initializer_list>

#include "Engine/Math/Vector2.h"
#include "Engine/Navigation/NavigationSource.h"
#include "Engine/Scene/Component.h"

class b2Fixture;

namespace Engine {

class RigidBody2D;

// The corners of a shape, or the middle of a circle. Read in every step, so it
// needs no memory of its own.
class ColliderOutline {
 public:
  ColliderOutline() = default;
  ColliderOutline(std::initializer_list<Vector2> points) {
    for (const Vector2& point : points) _points[_count++] = point;
  }
  const Vector2* begin() const { return _points.data(); }
  const Vector2* end() const { return _points.data() + _count; }
  Vector2* begin() { return _points.data(); }
  Vector2* end() { return _points.data() + _count; }
  const Vector2& operator[](size_t i) const { return _points[i]; }
  size_t size() const { return _count; }

 private:
  std::array<Vector2, 4> _points;
  size_t _count = 0;
};

// A shape in the plane of x and y, wherever its object is in depth. It belongs
// to the nearest body on its object or above; without one it stands still,
// unless its transform is moved.
class Collider2D : public Component, public NavigationSource {
 public:
  // May be changed at any time.
  Vector2 center;

  // Triggers report contacts but stop nothing.
  bool IsTrigger() const { return _trigger; }
  void SetTrigger(bool trigger);

  // Null without one that is switched on.
  RigidBody2D* Body() const;
  void AddTriangles(TriangleList& triangles) const override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  friend class Simulation2D;
  // In the object's space.
  virtual ColliderOutline Corners() const = 0;
  virtual float WorldRadius() const { return 0; }

  bool _trigger = false;
  int64_t _serial = 0;

  // What the simulation made of it.
  b2Fixture* _fixture = nullptr;
  RigidBody2D* _owner = nullptr;
  ColliderOutline _outline;
  float _radius = 0;
};

class BoxCollider2D : public Collider2D {
 public:
  Vector2 size{1, 1};

 private:
  ColliderOutline Corners() const override;
};

class CircleCollider2D : public Collider2D {
 public:
  float radius = 0.5f;

 private:
  ColliderOutline Corners() const override { return {center}; }
  float WorldRadius() const override;
};

}  // namespace Engine

#pragma once

#include <vector>

#include "Engine/Math/Vector2.h"
#include "Engine/Navigation/NavigationSource.h"
#include "Engine/Scene/Component.h"

class b2Fixture;

namespace Engine {

class RigidBody2D;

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
  // Corners in the object's space; a single one is the middle of a circle.
  virtual std::vector<Vector2> Corners() const = 0;
  virtual float WorldRadius() const { return 0; }

  bool _trigger = false;
  int64_t _serial = 0;

  // What the simulation made of it.
  b2Fixture* _fixture = nullptr;
  RigidBody2D* _owner = nullptr;
  std::vector<Vector2> _outline;
  float _radius = 0;
};

class BoxCollider2D : public Collider2D {
 public:
  Vector2 size{1, 1};

 private:
  std::vector<Vector2> Corners() const override;
};

class CircleCollider2D : public Collider2D {
 public:
  float radius = 0.5f;

 private:
  std::vector<Vector2> Corners() const override { return {center}; }
  float WorldRadius() const override;
};

}  // namespace Engine

/*
 * Hands colliders of the plane to the simulation as they come and go, and works out their shapes.
 * A collider gets its serial when it is created, is in the simulation's list while enabled, and
 * has its contacts ended when it is destroyed; in an app without PhysicsWorld2D these calls do
 * nothing. The simulation reads Corners and WorldRadius anew in each Sync, so a changed center or
 * size needs no call. AddTriangles makes solids for navigation from the same corners.
 */
#include "Engine/Physics2D/Collider2D.h"

#include <algorithm>
#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Physics2D/Simulation2D.h"

namespace Engine {
namespace {

Simulation2D* World() {
  auto* world = App::Current().FindSystem<PhysicsWorld2D>();
  return world ? &world->GetSimulation() : nullptr;
}

}  // namespace

void Collider2D::OnCreated() {
  if (Simulation2D* world = World()) _serial = world->NextSerial();
}

void Collider2D::OnEnabled() {
  if (Simulation2D* world = World()) world->Add(*this);
}

void Collider2D::OnDisabled() {
  if (Simulation2D* world = World()) world->Remove(*this);
}

void Collider2D::OnDestroyed() {
  if (Simulation2D* world = World()) world->EndContacts(*this);
}

// The next Sync passes the flag on to the fixture.
void Collider2D::SetTrigger(bool trigger) { _trigger = trigger; }

RigidBody2D* Collider2D::Body() const {
  for (const SceneObject* object = &Object(); object; object = object->Parent())
    if (auto* body = object->GetComponent<RigidBody2D>(); body && body->IsLive()) return body;
  return nullptr;
}

// A wall across the plane, so high that nobody finds a way onto it.
void Collider2D::AddTriangles(TriangleList& triangles) const {
  if (_trigger || !IsLive() || Body()) return;
  std::vector<Vector2> outline;
  for (const Vector2& corner : Corners())
    outline.push_back(GetTransform().TransformPoint(Vector3(corner)).XY());
  // A circle gives only its middle, so it becomes twelve corners on its radius, 30 degrees apart.
  if (outline.size() == 1) {
    constexpr int sides = 12;
    Vector2 middle = outline[0];
    outline.clear();
    for (int i = 0; i < sides; ++i) {
      float turn = 2 * Pi * float(i) / sides;
      outline.push_back(middle + Vector2(std::cos(turn), std::sin(turn)) * WorldRadius());
    }
  }
  // Counter-clockwise, also when it is mirrored.
  Vector2 a = outline[1] - outline[0], b = outline[2] - outline[1];
  // The cross product of two sides is negative when the corners run clockwise. A unit box mirrored
  // in x has the sides (-1, 0) and (0, 1), which give -1 < 0, so it is reversed.
  if (a.x * b.y < a.y * b.x) std::reverse(outline.begin(), outline.end());
  int first = int(triangles.vertices.size()), count = int(outline.size());
  size_t start = triangles.indices.size();
  // The whole ring at -100 comes before the ring at 100, so the partner of vertex i is i + count.
  // For a box that starts at 0, the first side is 0, 1, 5 and 0, 5, 4.
  for (float depth : {-100.0f, 100.0f})
    for (const Vector2& corner : outline) triangles.vertices.push_back(Vector3(corner, depth));
  for (int i = 0; i < count; ++i) {
    int here = first + i, next = first + (i + 1) % count;
    triangles.indices.insert(triangles.indices.end(),
                             {here, next, next + count, here, next + count, here + count});
    // The two ends, as fans around the first corner.
    if (i > 0 && i + 1 < count)
      triangles.indices.insert(triangles.indices.end(),
                               {first, next, here, first + count, here + count, next + count});
  }
  triangles.solids.emplace_back(start, triangles.indices.size());
}

ColliderOutline BoxCollider2D::Corners() const {
  Vector2 half = size / 2;
  return {center + Vector2(-half.x, -half.y), center + Vector2(half.x, -half.y), center + half,
          center + Vector2(-half.x, half.y)};
}

float CircleCollider2D::WorldRadius() const {
  Vector3 scale = GetTransform().WorldScale();
  // It stays a circle under uneven scale, and the larger one counts: a radius of 0.5 at scale (2,
  // -3) gives 1.5.
  return std::abs(radius) * std::max(std::abs(scale.x), std::abs(scale.y));
}

}  // namespace Engine

/*
 * Ties colliders to the simulation and describes their form in three ways: as a shape that bodies
 * touch and rays hit, as triangles for navigation, and as points with a thickness for bounds. The
 * lifecycle methods fetch a serial number, enter and leave the simulation and end contacts, while
 * Reshape passes changes on only when the collider is simulated. Every kind supplies MakeShape and
 * AddSurface, and the round ones replace AddOutline, so AddTriangles and WorldBounds need not know
 * the kind.
 */
#include "Engine/Physics/Collider.h"

#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Physics/ColliderShape.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Physics/Simulation.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

void AddQuad(TriangleList& triangles, int a, int b, int c, int d) {
  triangles.indices.insert(triangles.indices.end(), {a, b, c, a, c, d});
}

// A sphere whose halves stand so far apart from the middle.
void AddRound(TriangleList& triangles, const Vector3& center, float radius, float half) {
  constexpr int rows = 8, sides = 8;
  for (int row = 0; row < rows; ++row) {
    // The two middle rows are the rims of the halves.
    bool upper = row < rows / 2;
    // Rows 3 and 4 both come out at Pi / 2, from 3 / 6 and (4 - 1) / 6. They differ just in
    // height, by twice half, which makes the tube of a capsule; for a sphere they coincide.
    float tilt = Pi * float(upper ? row : row - 1) / (rows - 2);
    for (int side = 0; side < sides; ++side) {
      float turn = 2 * Pi * float(side) / sides;
      triangles.vertices.push_back(center + Vector3{std::sin(tilt) * std::sin(turn) * radius,
                                                    std::cos(tilt) * radius + (upper ? half : -half),
                                                    std::sin(tilt) * std::cos(turn) * radius});
    }
  }
  for (int row = 0; row + 1 < rows; ++row)
    for (int side = 0; side < sides; ++side) {
      int here = row * sides + side, next = row * sides + (side + 1) % sides;
      AddQuad(triangles, here, here + sides, next + sides, next);
    }
}

float Widest(const Vector3& scale) {
  return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
}

float WidestFlat(const Vector3& scale) { return std::max(std::abs(scale.x), std::abs(scale.z)); }

}  // namespace

void Collider::OnCreated() {
  if (auto* world = App::Current().FindSystem<PhysicsWorld>()) _serial = world->GetSimulation().NextSerial();
}

void Collider::OnEnabled() {
  if (auto* world = App::Current().FindSystem<PhysicsWorld>()) world->GetSimulation().Add(*this);
}

void Collider::OnDisabled() {
  if (_simulated) App::Current().System<PhysicsWorld>().GetSimulation().Remove(*this);
}

void Collider::OnDestroyed() {
  if (auto* world = App::Current().FindSystem<PhysicsWorld>()) world->GetSimulation().EndContacts(*this);
}

void Collider::Reshape() {
  if (_simulated) App::Current().System<PhysicsWorld>().GetSimulation().Reshape(*this);
}

RigidBody* Collider::Body() const {
  auto* world = App::Current().FindSystem<PhysicsWorld>();
  SimulatedBody* body = world ? world->GetSimulation().FindBody(Object()) : nullptr;
  return body ? body->component : nullptr;
}

// Leaves out triggers, colliders that are not live and those on a body that is not kinematic. The
// list may already hold other triangles, so indices are shifted by the vertices in it: with 24
// there, index 2 becomes 26.
void Collider::AddTriangles(TriangleList& triangles) const {
  if (_trigger || !IsLive()) return;
  if (RigidBody* body = Body(); body && !body->isKinematic) return;
  TriangleList surface;
  AddSurface(surface);
  const Matrix4& world = GetTransform().LocalToWorld();
  int first = int(triangles.vertices.size());
  for (const Vector3& vertex : surface.vertices) triangles.vertices.push_back(world.MultiplyPoint(vertex));
  Vector3 scale = GetTransform().WorldScale();
  size_t start = triangles.indices.size();
  // An odd number of negative axes mirrors the surface and would turn its triangles inside out, so
  // two corners are swapped. A scale of (-1, -1, 1) is a mere rotation and needs no swap.
  bool mirrored = scale.x * scale.y * scale.z < 0;
  for (size_t i = 0; i < surface.indices.size(); i += 3) {
    int a = first + surface.indices[i], b = first + surface.indices[i + 1];
    if (mirrored) std::swap(a, b);
    triangles.indices.insert(triangles.indices.end(), {a, b, first + surface.indices[i + 2]});
  }
  // Marks this collider's stretch of the index list, its end excluded, as enclosing a solid.
  if (IsSolidInside()) triangles.solids.emplace_back(start, triangles.indices.size());
}

float Collider::AddOutline(std::vector<Vector3>& points) const {
  TriangleList surface;
  AddSurface(surface);
  for (const Vector3& vertex : surface.vertices) points.push_back(GetTransform().TransformPoint(vertex));
  return 0;
}

// Boxes the outline's points, then widens the box on both sides by the thickness. A sphere of
// radius 0.5 at scale 2 gives one point and a thickness of 1, so a size of 2. A mesh without
// vertices gives a box of no size.
Bounds Collider::WorldBounds() const {
  std::vector<Vector3> points;
  float thickness = AddOutline(points);
  if (points.empty()) return {GetTransform().TransformPoint(_center), {}};
  Bounds bounds(points[0], {});
  for (const Vector3& point : points) bounds.Encapsulate(point);
  return {bounds.center, bounds.Size() + Vector3::One * (2 * thickness)};
}

std::unique_ptr<ColliderShape> BoxCollider::MakeShape(const Vector3& scale, bool) const {
  return MakeBoxShape(Vector3::Scale(_size, scale), Vector3::Scale(Center(), scale));
}

void BoxCollider::AddSurface(TriangleList& triangles) const {
  for (int corner = 0; corner < 8; ++corner) {
    Vector3 side{corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f};
    triangles.vertices.push_back(Center() + Vector3::Scale(_size, side));
  }
  AddQuad(triangles, 0, 2, 3, 1);
  AddQuad(triangles, 4, 5, 7, 6);
  AddQuad(triangles, 0, 4, 6, 2);
  AddQuad(triangles, 1, 3, 7, 5);
  AddQuad(triangles, 0, 1, 5, 4);
  AddQuad(triangles, 2, 6, 7, 3);
}

std::unique_ptr<ColliderShape> SphereCollider::MakeShape(const Vector3& scale, bool) const {
  return MakeSphereShape(_radius * Widest(scale), Vector3::Scale(Center(), scale));
}

void SphereCollider::AddSurface(TriangleList& triangles) const { AddRound(triangles, Center(), _radius, 0); }

float SphereCollider::AddOutline(std::vector<Vector3>& points) const {
  points.push_back(GetTransform().TransformPoint(Center()));
  return std::abs(_radius) * Widest(GetTransform().WorldScale());
}

std::unique_ptr<ColliderShape> CapsuleCollider::MakeShape(const Vector3& scale, bool) const {
  return MakeCapsuleShape(_radius * WidestFlat(scale), _height * scale.y, Vector3::Scale(Center(), scale));
}

void CapsuleCollider::AddSurface(TriangleList& triangles) const {
  AddRound(triangles, Center(), _radius, std::max(_height / 2 - _radius, 0.0f));
}

// Height 2 and radius 0.5 at scale 1 put the points 0.5 above and below the middle, and the
// returned 0.5 reaches the tips. If the capsule is lower than it is wide, both points fall
// together and it is a sphere.
float CapsuleCollider::AddOutline(std::vector<Vector3>& points) const {
  Vector3 scale = GetTransform().WorldScale();
  float radius = std::abs(_radius) * WidestFlat(scale);
  Vector3 half = GetTransform().Up() * std::max(std::abs(_height * scale.y) / 2 - radius, 0.0f);
  Vector3 center = GetTransform().TransformPoint(Center());
  points.insert(points.end(), {center - half, center + half});
  return radius;
}

// Checks everything before it stores anything, so a throw leaves the old mesh in place.
void MeshCollider::SetMesh(std::vector<Vector3> vertices, std::vector<int> indices) {
  if (indices.size() % 3 != 0) throw ArgumentError("The indices of a mesh collider are no triangles.");
  for (int index : indices)
    if (index < 0 || size_t(index) >= vertices.size())
      throw IndexError("A mesh collider's triangle has a vertex that is not there.");
  _mesh = {std::move(vertices), std::move(indices), {}};
  Reshape();
}

std::unique_ptr<ColliderShape> MeshCollider::MakeShape(const Vector3& scale, bool onBody) const {
  return MakeMeshShape(_mesh.vertices, _mesh.indices, scale, Vector3::Scale(Center(), scale), onBody);
}

// Overwrites the list instead of adding to it, so callers must pass an empty one, as AddTriangles
// and AddOutline do.
void MeshCollider::AddSurface(TriangleList& triangles) const {
  triangles = _mesh;
  for (Vector3& vertex : triangles.vertices) vertex += Center();
}

}  // namespace Engine

/*
 * Builds the navigation mesh for a box in the world and discards it again. Rebuild notes the
 * object's pose, gathers triangles from the live objects of the loaded scenes and the survivors,
 * moves them into the surface's space and passes them to NavigationMesh::Build. RebuildWhenNeeded
 * only sets a mark, and the next call of Mesh() does the work.
 */
#include "Engine/Navigation/NavigationSurface.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Limits.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {

void NavigationSurface::OnEnabled() { App::Current().System<NavigationWorld>().surfaces.push_back(this); }
void NavigationSurface::OnDisabled() {
  std::erase(App::Current().System<NavigationWorld>().surfaces, this);
  Clear();
}

void NavigationSurface::Rebuild() {
  App& app = App::Current();
  const double start = app.clock.WorkedSeconds();
  Clear();
  // Noted first, as ToSurface below uses it. The mesh stays where it was built even if the object
  // moves on.
  _position = GetTransform().Position();
  _rotation = GetTransform().Rotation();
  TriangleList triangles;
  SceneManager& scenes = app.scenes;
  for (const Scene* scene : scenes.Loaded())
    for (const SceneObject* root : scene->Roots()) Collect(*root, triangles);
  for (const SceneObject* root : scenes.Survivors().Roots()) Collect(*root, triangles);
  for (Vector3& vertex : triangles.vertices) vertex = ToSurface(vertex);
  if (hasFloor) AddFloor(triangles);
  _isOverfull = triangles.solids.size() > Limits::solidsOfWays;
  if (!_isOverfull) _mesh = NavigationMesh::Build(triangles, {center, size}, settings);
  app.System<NavigationWorld>().secondsBuilding += app.clock.WorkedSeconds() - start;
  onRebuilt();
}

void NavigationSurface::AddFloor(TriangleList& triangles) const {
  int first = int(triangles.vertices.size());
  Vector3 half = size / 2;
  for (auto [x, z] : {std::pair(-1.0f, -1.0f), {-1, 1}, {1, 1}, {1, -1}})
    triangles.vertices.push_back({center.x + x * half.x, 0, center.z + z * half.z});
  // Clockwise from above, so the floor faces up.
  triangles.indices.insert(triangles.indices.end(),
                           {first, first + 1, first + 2, first, first + 2, first + 3});
}

void NavigationSurface::RebuildWhenNeeded() {
  Clear();
  // Has to follow Clear, which resets the mark.
  _isStale = true;
}

void NavigationSurface::Clear() {
  _isStale = _isOverfull = false;
  _mesh = nullptr;
  ++_version;
}

void NavigationSurface::Collect(const SceneObject& object, TriangleList& triangles) const {
  if (!object.IsLive()) return;
  // Returning here leaves out the children too.
  for (const auto* exclusion : object.GetComponents<NavigationExclusion>())
    if (exclusion->IsLive()) return;
  // Shifting by 32 or more would be undefined, hence the & 31.
  if (layers >> (object.Layer() & 31) & 1)
    for (const auto* source : object.GetComponents<NavigationSource>()) source->AddTriangles(triangles);
  for (const SceneObject* child : object.Children()) Collect(*child, triangles);
}

}  // namespace Engine

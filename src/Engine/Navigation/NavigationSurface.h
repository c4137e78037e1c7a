#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Navigation/NavigationMesh.h"
#include "Engine/Scene/Component.h"

namespace Engine {

// Keeps its object and all below it out of navigation meshes, while it is on.
class NavigationExclusion : public Component {};

// Where agents can go within a box. Its object's pose gives the plane: they walk
// on x and z, as seen from there, and y is up. The scale does not matter.
class NavigationSurface : public Component {
 public:
  NavigationSettings settings;
  // The box, in its own space.
  Vector3 center, size{10, 10, 10};
  // The plane itself can be walked on, as on a map.
  bool hasFloor = false;
  // Whose shapes count; one bit for each layer.
  uint32_t layers = ~0u;

  // After each rebuild.
  Event<> onRebuilt;

  // Makes a new mesh at once, from all that stands in the box now. It goes when
  // the surface is switched off.
  void Rebuild();
  // The same, but only once somebody asks for a way: most games have no path finders.
  void RebuildWhenNeeded();
  void Clear();

  // Null until it is built, or where nobody can walk.
  const NavigationMesh* Mesh() {
    if (_isStale) Rebuild();
    return _mesh.get();
  }
  // More stands in the box than ways are looked for in (Limits), so there is no mesh.
  bool IsOverfull() const { return _isOverfull; }
  // Grows with each change of the mesh.
  int Version() const { return _version; }
  // Between the world and the space of the mesh.
  Vector3 ToSurface(const Vector3& world) const { return _rotation.Inverse() * (world - _position); }
  Vector3 ToWorld(const Vector3& point) const { return _position + _rotation * point; }
  Vector3 DirectionToWorld(const Vector3& direction) const { return _rotation * direction; }

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Collect(const SceneObject& object, TriangleList& triangles) const;
  void AddFloor(TriangleList& triangles) const;

  std::unique_ptr<NavigationMesh> _mesh;
  // Of the object, when the mesh was built.
  Vector3 _position;
  Quaternion _rotation;
  int _version = 0;
  bool _isStale = false, _isOverfull = false;
};

}  // namespace Engine

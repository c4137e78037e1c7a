#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Engine/Rendering/Mesh.h"

namespace Engine {
class Material;
}

namespace Kelbo::Meshing {

// Makes one mesh out of many, with a sub-mesh for each material. What was added
// must live until then.
class MeshCombiner {
 public:
  using Materials = std::vector<std::shared_ptr<Engine::Material>>;

  // Material n belongs to sub-mesh n; throws if there are too few.
  void Add(const Engine::Mesh& mesh, const Engine::Matrix4& transform, const Materials& materials);
  // Replaces the target's content, and starts anew. Gives the materials of its
  // sub-meshes, which are ordered by name.
  Materials Combine(Engine::Mesh& target, bool applyTransforms);
  void Clear() { _materialToSubMesh.Clear(); }

 private:
  Engine::OrderedMap<std::shared_ptr<Engine::Material>, std::vector<Engine::Mesh::Part>> _materialToSubMesh;
};

// The same for colliders: one sub-mesh in all, made of the first one of each mesh.
class CollisionMeshCombiner {
 public:
  void Add(const Engine::Mesh& mesh, const Engine::Matrix4& transform);
  void Combine(Engine::Mesh& target, bool applyTransforms);
  void Clear() { _combineInstances.clear(); }

 private:
  std::vector<Engine::Mesh::Part> _combineInstances;
};

}  // namespace Kelbo::Meshing

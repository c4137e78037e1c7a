/*
 * Gathers parts by material, merges those of each material into one mesh, then joins these as
 * separate sub-meshes; colliders skip the materials.
 */
#include "Builders/Meshing/MeshCombiner.h"

#include <algorithm>
#include <utility>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Material.h"

namespace Kelbo::Meshing {

void MeshCombiner::Add(const Engine::Mesh& mesh, const Engine::Matrix4& transform,
                       const Materials& materials) {
  // Checked before the loop, so a mesh that is refused leaves nothing behind; surplus materials
  // are ignored.
  if (materials.size() < mesh.subMeshes.size())
    throw Engine::IndexError("A mesh has more sub-meshes than materials.");
  for (size_t i = 0; i < mesh.subMeshes.size(); ++i)
    _materialToSubMesh[materials[i]].push_back({&mesh, int(i), transform});
}

MeshCombiner::Materials MeshCombiner::Combine(Engine::Mesh& target, bool applyTransforms) {
  const auto gathered = std::exchange(_materialToSubMesh, {});
  Materials materials;
  for (const auto& [material, parts] : gathered) materials.push_back(material);
  // Null counts as an empty name and comes first; materials of the same name keep their order.
  std::ranges::stable_sort(materials, {}, [](const auto& material) {
    return material ? material->name : std::string();  // an empty slot
  });

  // Sized before the loop, so that the pointers to its elements in subMeshes stay valid.
  std::vector<Engine::Mesh> merged(materials.size());
  std::vector<Engine::Mesh::Part> subMeshes;
  for (size_t i = 0; i < materials.size(); ++i) {
    merged[i].Combine(gathered.At(materials[i]), true, applyTransforms);
    subMeshes.push_back({&merged[i], 0, {}});
  }
  // Sub-mesh n has to stay that of material n, so nothing is merged here, and the transforms were
  // dealt with above.
  target.Combine(subMeshes, false, false);
  return materials;
}

void CollisionMeshCombiner::Add(const Engine::Mesh& mesh, const Engine::Matrix4& transform) {
  _combineInstances.push_back({&mesh, 0, transform});
}

void CollisionMeshCombiner::Combine(Engine::Mesh& target, bool applyTransforms) {
  target.Combine(std::exchange(_combineInstances, {}), true, applyTransforms);
}

}  // namespace Kelbo::Meshing

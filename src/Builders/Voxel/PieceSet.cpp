#include "Builders/Voxel/PieceSet.h"

#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Mesh.h"

namespace Kelbo::VoxelLevelEditor {

Piece Piece::Create(const std::vector<std::shared_ptr<Engine::Mesh>>& meshes) {
  Piece piece;
  for (const auto& mesh : meshes) piece.variants.push_back({mesh, 1 / float(meshes.size())});
  return piece;
}

const Engine::Mesh* Piece::GetRandomMesh(float random) const {
  for (const PieceVariant& variant : variants)
    if ((random -= variant.probability) <= 0) return variant.mesh.get();
  return nullptr;
}

bool PieceSet::HidesWhatIsBehind() const {
  return isSolid && !materials.empty() && !materials[0]->IsTransparent();
}

}  // namespace Kelbo::VoxelLevelEditor

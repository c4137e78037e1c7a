#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Builders/Voxel/Chunks.h"
#include "Engine/Core/OrderedMap.h"
#include "Storage/Grids.h"

namespace Engine {
class Mesh;
}

namespace Kelbo::VoxelLevelEditor {

class PieceSet;
using Palette = std::vector<std::shared_ptr<PieceSet>>;  // by cell type

// Makes the meshes of a level in chunks: what is out of sight is not drawn, and an
// edit touches only what is near. Plain blocks join into one surface, whatever their
// types, and all darken what is next to them. Cells that the palette does not know stay empty.
class LevelMesher {
 public:
  // One for each type, with a sub-mesh for each material of its set.
  using TypeMeshes = Engine::OrderedMap<int, std::shared_ptr<Engine::Mesh>>;

  explicit LevelMesher(const Palette& palette);

  // Of all chunks, or of those wanted. Chunks without meshes are missing.
  Engine::OrderedMap<Engine::Vector3Int, TypeMeshes> Build(const IGrid3& grid,
                                                           const ChunkIds* wanted = nullptr) const;

 private:
  struct Chunk;
  class TypeMesher;
  using Corners = std::array<int, 8>;

  TypeMeshes BuildChunk(const Chunk& chunk) const;
  void AddPieces(Engine::Vector3Int cell, const Corners& types, std::vector<TypeMesher>& targets) const;

  const Palette& _palette;
  std::vector<bool> _isOpaque, _isPlain;  // by type
};

}  // namespace Kelbo::VoxelLevelEditor

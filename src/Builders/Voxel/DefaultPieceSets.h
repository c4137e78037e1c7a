#pragma once

#include "Builders/Voxel/PieceSet.h"

namespace Engine {
class AssetStore;
}

namespace Kelbo::VoxelLevelEditor {

// All blocks that there are without players' own ones.
class PieceSetCollection : public Engine::Asset {
 public:
  using StartsEmpty = void;
  std::vector<std::shared_ptr<PieceSet>> pieceSets;
  // The palette of a new game; the first one is the empty block.
  std::vector<std::shared_ptr<PieceSet>> defaultPieceSets;
  // Players' blocks take all but their texture from it.
  std::shared_ptr<PieceSet> customPieceSet;
};

// Comes after the sounds.
void RegisterPieceSets(Engine::AssetStore& assets);

}  // namespace Kelbo::VoxelLevelEditor

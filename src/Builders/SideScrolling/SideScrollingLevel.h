#pragma once

#include "Runtime/LevelBase.h"
#include "Storage/Grids.h"

namespace Kelbo {

// Tiles in the upright plane.
class SideScrollingLevel final : public LevelBase, public IConvertableToVoxelLevel {
 public:
  TileGrid tiles;

  std::unique_ptr<LevelData> Serialize() const override;
  void RestoreFromCache(const LevelData& data, RuntimeLibrary& library) override;
  LevelGround FindGround() const override;
  void WriteTo(VoxelLevelData& data) const override;
};

}  // namespace Kelbo

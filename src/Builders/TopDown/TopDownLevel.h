#pragma once

#include "Runtime/LevelBase.h"
#include "Storage/Grids.h"

namespace Kelbo {

// Tiles on the ground around the origin.
class TopDownLevel final : public LevelBase,
                           public ILevelWithWalls,
                           public ILevelWithTheme,
                           public ILevelWithHorizon,
                           public IConvertableToVoxelLevel {
 public:
  TileGrid tiles;

  // Of the smallest centred rectangle that holds all tiles.
  Engine::Vector2Int GetSize() const;
  std::unique_ptr<LevelData> Serialize() const override;
  void RestoreFromCache(const LevelData& data, RuntimeLibrary& library) override;
  LevelGround FindGround() const override;
  void WriteTo(VoxelLevelData& data) const override;
};

}  // namespace Kelbo

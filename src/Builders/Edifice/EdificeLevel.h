#pragma once

#include "Runtime/LevelBase.h"
#include "Storage/Grids.h"

namespace Kelbo {

// A building that is put together from modules around its blocks.
class EdificeLevel final : public LevelBase,
                           public ILevelWithSeed,
                           public ILevelWithWalls,
                           public ILevelWithHorizon {
 public:
  static constexpr int blockSize = 4;   // units
  static constexpr int maxSize = 1000;  // blocks

  Engine::Vector2Int size;  // of the footprint
  VoxelGrid blocks;

  // Clears what lies outside and gives new ground a floor.
  void Resize(Engine::Vector2Int newSize);
  std::unique_ptr<LevelData> Serialize() const override;
  void RestoreFromCache(const LevelData& data, RuntimeLibrary& library) override;
  LevelGround FindGround() const override;
};

}  // namespace Kelbo

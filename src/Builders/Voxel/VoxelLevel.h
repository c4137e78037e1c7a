/*
 * A level made of a voxel grid, which it saves, restores and searches for ground on which one can
 * stand.
 */
#pragma once

#include "Runtime/LevelBase.h"
#include "Storage/Grids.h"

namespace Kelbo {

// Blocks of one unit.
class VoxelLevel final : public LevelBase, public ILevelWithWalls, public ILevelWithHorizon {
 public:
  VoxelGrid voxels;

  std::unique_ptr<LevelData> Serialize() const override;
  void RestoreFromCache(const LevelData& data, RuntimeLibrary& library) override;
  LevelGround FindGround() const override;
};

}  // namespace Kelbo

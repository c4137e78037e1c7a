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
};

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
};

// Tiles on the ground around the origin.
class TopDownLevel final : public LevelBase,
                           public ILevelWithWalls,
                           public ILevelWithHorizon,
                           public IConvertableToVoxelLevel {
 public:
  std::string theme;  // its identifier
  TileGrid tiles;

  // Of the smallest centred rectangle that holds all tiles.
  Engine::Vector2Int GetSize() const;
  std::unique_ptr<LevelData> Serialize() const override;
  void RestoreFromCache(const LevelData& data, RuntimeLibrary& library) override;
  void WriteTo(VoxelLevelData& data) const override;
};

// Tiles in the upright plane.
class SideScrollingLevel final : public LevelBase, public IConvertableToVoxelLevel {
 public:
  TileGrid tiles;

  std::unique_ptr<LevelData> Serialize() const override;
  void RestoreFromCache(const LevelData& data, RuntimeLibrary& library) override;
  void WriteTo(VoxelLevelData& data) const override;
};

}  // namespace Kelbo

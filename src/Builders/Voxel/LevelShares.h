#pragma once

#include "Builders/Voxel/Chunks.h"
#include "Storage/Grids.h"

// Flat ground takes little work, edges and corners much. A level of tens of thousands of them,
// which nobody builds by hand, comes over several frames, so that the player can still leave.
namespace Kelbo::LevelShares {

inline constexpr int edgesAFrame = 24'000;
inline constexpr int edgesOfACorner = 4;
inline constexpr size_t wallsAFrame = 10'000;

// Leaves in `now` what one frame builds, and gives the others. Those around the middle come first.
VoxelLevelEditor::ChunkIds Postpone(const IGrid3& grid, VoxelLevelEditor::ChunkIds& now);
// Of a level that is built anew.
VoxelLevelEditor::ChunkIds AllChunks(const IGrid3& grid);

}  // namespace Kelbo::LevelShares

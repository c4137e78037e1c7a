#pragma once

#include "Builders/Voxel/Chunks.h"
#include "Storage/Grids.h"

// Flat ground takes little work, edges and corners much. A level of tens of thousands of them,
// which nobody builds by hand, comes over several frames, so that the player can still leave.
namespace Kelbo::LevelShares {

inline constexpr int edgesOfACorner = 4;
inline constexpr int edgesAFrame = 24'000;
inline constexpr size_t wallsAFrame = 10'000;
// More take seconds to leave: the level keeps what lies further out, but it is not built.
inline constexpr int mostEdges = 150'000;
inline constexpr size_t mostWalls = 40'000;

// Leaves in `now` the chunks that have so many edges together, and gives the others. Those around
// the middle come first.
VoxelLevelEditor::ChunkIds Postpone(const IGrid3& grid, VoxelLevelEditor::ChunkIds& now,
                                    int most = edgesAFrame);
// Of a level that is built anew.
VoxelLevelEditor::ChunkIds ChunksToBuild(const IGrid3& grid, bool& isCutShort);

}  // namespace Kelbo::LevelShares

/*
 * Saves and restores the blocks, horizon and wall setting of a level, and finds the cells in which
 * one can stand.
 */
#include "Builders/Voxel/VoxelLevel.h"

#include "Builders/Voxel/BlockPalette.h"
#include "Builders/Voxel/PieceSet.h"

namespace Kelbo {

std::unique_ptr<LevelData> VoxelLevel::Serialize() const {
  auto data = std::make_unique<VoxelLevelData>();
  SerializeInto(*data);
  data->wallsEnabled = wallsEnabled;
  horizon.WriteTo(data->horizon);
  voxels.WriteTo(data->voxels.voxels);
  return data;
}

void VoxelLevel::RestoreFromCache(const LevelData& data, RuntimeLibrary& library) {
  const auto& record = RecordOf<VoxelLevelData>(data);
  wallsEnabled = record.wallsEnabled;
  horizon.ReadFrom(record.horizon, library);
  voxels.ReadFrom(record.voxels.voxels);
}

LevelGround VoxelLevel::FindGround() const {
  // `walls` points into this level, so the result must not outlive it.
  LevelGround ground{.middle = {0.5f, 0, 0.5f}, .walls = &voxels};
  VoxelLevelEditor::BlockPalette palette;
  palette.Update();
  const Engine::Vector3Int up = Engine::Vector3Int::Up;
  // Needs a solid block with two empty cells above: one at height 0 gives the cell at 1 if 1 and 2
  // are empty.
  for (const Engine::Vector3Int& cell : voxels.GetCells())
    if (VoxelLevelEditor::IsLand(voxels.Get(cell), palette.PieceSets()) && !voxels.Get(cell + up) &&
        !voxels.Get(cell + up + up))
      ground.cells.push_back(cell + up);
  return ground;
}

}  // namespace Kelbo

#include "Builders/Voxel/VoxelLevel.h"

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

}  // namespace Kelbo

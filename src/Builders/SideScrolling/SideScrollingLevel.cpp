#include "Builders/SideScrolling/SideScrollingLevel.h"

namespace Kelbo {

std::unique_ptr<LevelData> SideScrollingLevel::Serialize() const {
  auto data = std::make_unique<SideScrollingLevelData>();
  SerializeInto(*data);
  tiles.WriteTo(data->tiles.tiles);
  return data;
}

void SideScrollingLevel::RestoreFromCache(const LevelData& data, RuntimeLibrary&) {
  tiles.ReadFrom(RecordOf<SideScrollingLevelData>(data).tiles.tiles);
}

void SideScrollingLevel::WriteTo(VoxelLevelData& data) const {
  VoxelConversionStatics::Start(data, *this);
  for (Engine::Vector2Int cell : tiles.GetCells())
    data.voxels.voxels.push_back({Engine::Vector3Int(cell.x, cell.y, 0), tiles.Get(cell)});
}

}  // namespace Kelbo

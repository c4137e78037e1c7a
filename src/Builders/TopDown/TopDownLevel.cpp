/*
 * Derives from the tile grid what others need of a level: a size, a record that can be read back,
 * ground cells and voxels. `Serialize` and `RestoreFromCache` must handle the same fields, or one
 * is lost on the way. The grid itself is changed only by the latter.
 */
#include "Builders/TopDown/TopDownLevel.h"

#include <algorithm>

#include "Foundation/CellUtils.h"

namespace Kelbo {

// The largest distance from the origin counts for both sides: a single tile at (3, -1) gives 7 by
// 3. Without tiles `furthest` stays negative and the size is zero.
Engine::Vector2Int TopDownLevel::GetSize() const {
  Engine::Vector2Int furthest(-1, -1);
  for (Engine::Vector2Int cell : tiles.GetCells())
    furthest = {std::max(furthest.x, std::abs(cell.x)), std::max(furthest.y, std::abs(cell.y))};
  return furthest.x < 0 ? Engine::Vector2Int() : furthest * 2 + Engine::Vector2Int::One;
}

std::unique_ptr<LevelData> TopDownLevel::Serialize() const {
  auto data = std::make_unique<TopDownLevelData>();
  SerializeInto(*data);
  data->wallsEnabled = wallsEnabled;
  data->theme = theme;
  horizon.WriteTo(data->horizon);
  tiles.WriteTo(data->tiles.tiles);
  return data;
}

void TopDownLevel::RestoreFromCache(const LevelData& data, RuntimeLibrary& library) {
  const auto& record = RecordOf<TopDownLevelData>(data);
  wallsEnabled = record.wallsEnabled;
  theme = record.theme;
  horizon.ReadFrom(record.horizon, library);
  tiles.ReadFrom(record.tiles.tiles);
}

void TopDownLevel::WriteTo(VoxelLevelData& data) const {
  VoxelConversionStatics::Start(data, *this);
  for (Engine::Vector2Int cell : tiles.GetCells()) {
    const int type = tiles.Get(cell);
    if (type == 0) continue;
    // Water lies lower than the ground; cliffs stand on it.
    const int bottom = type == 2 ? -2 : -1;
    // Type 3 fills heights -1 and 0, type 4 those from -1 to 1; other types get one voxel at
    // `bottom`.
    const int top = type == 3 ? 0 : type == 4 ? 1 : bottom;
    for (int height = bottom; height <= top; ++height)
      data.voxels.voxels.push_back({CombineY(cell, height), 1});
  }
}

LevelGround TopDownLevel::FindGround() const {
  constexpr int land = 1;  // others lie lower, or are in the way
  LevelGround ground;
  for (const Engine::Vector2Int& cell : tiles.GetCells())
    if (tiles.Get(cell) == land) ground.cells.push_back(CombineY(cell, 0));
  return ground;
}

}  // namespace Kelbo

/*
 * Keeps a block building as level data, fits it to a new footprint and finds its free ground.
 * Blocks live in one voxel grid, where 0 is empty, floors lie at height -1 and the ground level is
 * height 0. Saving and restoring must cover the same fields.
 */
#include "Builders/Edifice/EdificeLevel.h"

#include <algorithm>
#include <optional>

#include "Foundation/CellUtils.h"

namespace Kelbo {

std::unique_ptr<LevelData> EdificeLevel::Serialize() const {
  auto data = std::make_unique<EdificeLevelData>();
  SerializeInto(*data);
  data->seed = seed;
  data->wallsEnabled = wallsEnabled;
  data->size = size;
  horizon.WriteTo(data->horizon);
  blocks.WriteTo(data->blocks.voxels);
  return data;
}

void EdificeLevel::RestoreFromCache(const LevelData& data, RuntimeLibrary& library) {
  const auto& record = RecordOf<EdificeLevelData>(data);
  seed = record.seed;
  wallsEnabled = record.wallsEnabled;
  // A stored size of 1500 by -3 becomes 1000 by 0.
  size = {std::clamp(record.size.x, 0, maxSize), std::clamp(record.size.y, 0, maxSize)};
  horizon.ReadFrom(record.horizon, library);
  blocks.ReadFrom(record.blocks.voxels);
}

void EdificeLevel::Resize(Engine::Vector2Int newSize) {
  const auto cells = blocks.GetCells();
  // The box is measured before anything is cleared. Floor cells inside it count as old ground, so
  // holes there stay open. Without any blocks, each column gets a floor.
  std::optional<BoundsInt> before;
  for (Engine::Vector3Int cell : cells)
    before = before ? before->Encapsulate(cell) : BoundsInt::CreateMinMax(cell, cell);

  const auto ground = RectInt::CreateCenterSize({}, newSize);
  const Engine::Vector2Int last = ground.position + newSize - Engine::Vector2Int::One;
  for (Engine::Vector3Int cell : cells)
    if (!Vector2IntUtils::IsInRange(ground.position, last, XZ(cell))) blocks.Set(cell, 0);
  for (Engine::Vector2Int cell : Vector2IntUtils::Range(ground.position, last)) {
    const Engine::Vector3Int floor = CombineY(cell, -1);
    if (!before || !before->ContainsInclusive(floor)) blocks.Set(floor, 1);
  }
  size = newSize;
}

LevelGround EdificeLevel::FindGround() const {
  constexpr int mostBlocks = 64;  // along an edge; the same that are built
  constexpr float blockMiddle = blockSize / 2.0f;
  // `walls` points at this level's own grid, so the result must not outlive the level.
  LevelGround ground{.size = blockSize, .middle = {blockMiddle, 0, blockMiddle}, .walls = &blocks};
  for (int x = 0; x < std::min(size.x, mostBlocks); ++x)
    for (int z = 0; z < std::min(size.y, mostBlocks); ++z)
      if (!blocks.Get({x, 0, z})) ground.cells.emplace_back(x, 0, z);
  return ground;
}

}  // namespace Kelbo

#include "Runtime/Levels.h"

#include <algorithm>
#include <optional>

#include "Engine/Core/Class.h"
#include "Foundation/CellUtils.h"

namespace Kelbo {
namespace {

template <class Data>
const Data& RecordOf(const LevelData& data) {
  if (const auto* record = dynamic_cast<const Data*>(&data)) return *record;
  throw Engine::CastError("Level " + data.guid + " is no " + Engine::Class::Of<Data>().Name() + ".");
}

}  // namespace

// ---- Voxel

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

// ---- Edifice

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
  size = {std::clamp(record.size.x, 0, maxSize), std::clamp(record.size.y, 0, maxSize)};
  horizon.ReadFrom(record.horizon, library);
  blocks.ReadFrom(record.blocks.voxels);
}

void EdificeLevel::Resize(Engine::Vector2Int newSize) {
  const auto cells = blocks.GetCells();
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

// ---- Top-down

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

// ---- Side-scrolling

std::unique_ptr<LevelData> SideScrollingLevel::Serialize() const {
  auto data = std::make_unique<SideScrollingLevelData>();
  SerializeInto(*data);
  tiles.WriteTo(data->tiles.tiles);
  return data;
}

void SideScrollingLevel::RestoreFromCache(const LevelData& data, RuntimeLibrary&) {
  tiles.ReadFrom(RecordOf<SideScrollingLevelData>(data).tiles.tiles);
}

// ---- As a level of blocks

static void StartVoxelLevel(const LevelBase& level, VoxelLevelData& data) {
  data.guid = level.guid;
  data.typeGuid = VoxelConversionStatics::VoxelLevelTypeGuid;
  data.wallsEnabled = false;
  data.horizon = {};
  data.horizon.guid = VoxelConversionStatics::NoHorizonGuid;
  data.voxels.voxels.clear();
}

void SideScrollingLevel::WriteTo(VoxelLevelData& data) const {
  StartVoxelLevel(*this, data);
  for (Engine::Vector2Int cell : tiles.GetCells())
    data.voxels.voxels.push_back({Engine::Vector3Int(cell.x, cell.y, 0), tiles.Get(cell)});
}

void TopDownLevel::WriteTo(VoxelLevelData& data) const {
  StartVoxelLevel(*this, data);
  for (Engine::Vector2Int cell : tiles.GetCells()) {
    const int type = tiles.Get(cell);
    if (type == 0) continue;
    // Water lies lower than the ground; cliffs stand on it.
    const int bottom = type == 2 ? -2 : -1;
    const int top = type == 3 ? 0 : type == 4 ? 1 : bottom;
    for (int height = bottom; height <= top; ++height)
      data.voxels.voxels.push_back({CombineY(cell, height), 1});
  }
}

}  // namespace Kelbo

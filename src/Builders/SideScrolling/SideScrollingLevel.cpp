#include "Builders/SideScrolling/SideScrollingLevel.h"

#include "Builders/Voxel/DefaultPieceSets.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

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

LevelGround SideScrollingLevel::FindGround() const {
  LevelGround ground;
  const auto& sets = Engine::App::Current().assets.Get<VoxelLevelEditor::PieceSetCollection>()->pieceSets;
  for (const Engine::Vector2Int& cell : tiles.GetCells())
    if (VoxelLevelEditor::IsLand(tiles.Get(cell), sets) && !tiles.Get(cell + Engine::Vector2Int(0, 1)) &&
        !tiles.Get(cell + Engine::Vector2Int(0, 2)))
      ground.cells.emplace_back(cell.x, cell.y + 1, 0);
  return ground;
}

}  // namespace Kelbo

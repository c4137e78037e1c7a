#include "Storage/LevelData.h"

#include "Engine/Core/Log.h"

namespace Kelbo {

void HorizonData::Describe(Engine::Fields<HorizonData>& f) {
  f.Base<VersionedData>().Field("guid", &HorizonData::guid).Field("height", &HorizonData::height);
}

void VoxelData::Describe(Engine::Fields<VoxelData>& f) {
  f.Field("position", &VoxelData::position).Field("type", &VoxelData::type);
}

void VoxelGridData::Describe(Engine::Fields<VoxelGridData>& f) {
  f.Base<VersionedData>().Field("voxels", &VoxelGridData::voxels);
}

void TileData::Describe(Engine::Fields<TileData>& f) {
  f.Field("position", &TileData::position).Field("type", &TileData::type);
}

void TileGridData::Describe(Engine::Fields<TileGridData>& f) {
  f.Base<VersionedData>().Field("tiles", &TileGridData::tiles);
}

template <class Cell>
void CellCodec<Cell>::Read(Cell& cell, const Engine::Value& stored, const Engine::FieldContext& context) {
  try {
    Engine::FromValue(cell, stored, context);
  } catch (const Engine::Error&) {
    cell = {};
    cell.unread = std::make_shared<const Engine::Value>(stored);
  }
}
template struct CellCodec<VoxelData>;
template struct CellCodec<TileData>;

void LevelData::Describe(Engine::Fields<LevelData>& f) {
  f.Base<VersionedData>().Field("guid", &LevelData::guid).Field("typeGuid", &LevelData::typeGuid);
}

void VoxelLevelData::Describe(Engine::Fields<VoxelLevelData>& f) {
  f.Base<LevelData>()
      .Field("wallsEnabled", &VoxelLevelData::wallsEnabled)
      .Field("horizon", &VoxelLevelData::horizon)
      .Field("voxels", &VoxelLevelData::voxels);
}

void EdificeLevelData::Describe(Engine::Fields<EdificeLevelData>& f) {
  f.Base<LevelData>()
      .Field("seed", &EdificeLevelData::seed)
      .Field("wallsEnabled", &EdificeLevelData::wallsEnabled)
      .Field("size", &EdificeLevelData::size)
      .Field("horizon", &EdificeLevelData::horizon)
      .Field("blocks", &EdificeLevelData::blocks);
}

void TopDownLevelData::Describe(Engine::Fields<TopDownLevelData>& f) {
  f.Base<LevelData>()
      .Field("wallsEnabled", &TopDownLevelData::wallsEnabled)
      .Field("theme", &TopDownLevelData::theme)
      .Field("horizon", &TopDownLevelData::horizon)
      .Field("tiles", &TopDownLevelData::tiles);
}

void SideScrollingLevelData::Describe(Engine::Fields<SideScrollingLevelData>& f) {
  f.Base<LevelData>().Field("tiles", &SideScrollingLevelData::tiles);
}

static LevelDocumentConverter FindConverter(const Engine::Value& document,
                                            const ILevelDocumentConverterProvider& provider) {
  const Engine::Value* type = document.Find("typeGuid");
  return type && type->GetKind() == Engine::Value::Kind::Text ? provider.GetConverter(type->AsText())
                                                              : nullptr;
}

std::unique_ptr<LevelData> ConvertLevel(const Engine::Value& document,
                                        const ILevelDocumentConverterProvider& provider) {
  try {
    const auto convert = FindConverter(document, provider);
    return convert ? convert(document) : nullptr;
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
    return nullptr;
  }
}

}  // namespace Kelbo

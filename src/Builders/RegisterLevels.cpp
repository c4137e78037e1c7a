#include "Builders/RegisterLevels.h"

#include "Builders/Edifice/BuildingSet.h"
#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/SideScrolling/SideScrollingLevel.h"
#include "Builders/TopDown/DefaultThemes.h"
#include "Builders/TopDown/TopDownLevel.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Engine/Assets/AssetStore.h"

namespace Kelbo {

template <class Level, class Data>
static void DeclareLevelType(Engine::AssetStore& assets, const char* name, const char* displayName,
                             std::string_view guid) {
  assets.Declare<LevelType>(name, [&](LevelType& type) {
    type.guid = guid;
    type.displayName = displayName;
    type.documentConverter = ConvertLevel<Data>;
    type.factory = []() -> std::shared_ptr<LevelBase> { return std::make_shared<Level>(); };
  });
}

void RegisterLevelTypes(Engine::AssetStore& assets) {
  DeclareLevelType<VoxelLevel, VoxelLevelData>(assets, "Voxel", "Blocks",
                                               VoxelConversionStatics::VoxelLevelTypeGuid);
  DeclareLevelType<TopDownLevel, TopDownLevelData>(assets, "TopDown", "Top Down",
                                                   "b0a3e2f4-7c1d-4e58-9a36-5d2f8c6b1e07");
  DeclareLevelType<SideScrollingLevel, SideScrollingLevelData>(assets, "SideScrolling", "Side Scrolling",
                                                               "5e8d1c72-3f0b-4a69-b7e4-91c6a20d4f38");
  DeclareLevelType<EdificeLevel, EdificeLevelData>(assets, "Edifice", "Buildings",
                                                   "c94f6a1b-28e7-4d03-8f5c-e07b3d916a52");
}

void RegisterLevels(Engine::AssetStore& assets) {
  RegisterLevelTypes(assets);
  TopDownLevelEditor::RegisterThemes(assets);
  VoxelLevelEditor::RegisterPieceSets(assets);
  EdificeLevelEditor::RegisterBuildingSet(assets);
}

}  // namespace Kelbo

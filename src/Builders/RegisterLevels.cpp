#include "Builders/RegisterLevels.h"

#include "Builders/Edifice/BuildingSet.h"
#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Builders/SideScrolling/SideScrollingLevel.h"
#include "Builders/SideScrolling/SideScrollingLevelBuilder.h"
#include "Builders/TopDown/DefaultThemes.h"
#include "Builders/TopDown/TopDownLevel.h"
#include "Builders/TopDown/TopDownLevelBuilder.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Runtime/DeclareLevelType.h"

namespace Kelbo {

void RegisterLevelTypes(Engine::AssetStore& assets) {
  DeclareLevelType<VoxelLevel, VoxelLevelData, VoxelLevelEditor::VoxelLevelBuilder>(
      assets, "Voxel", "Blocks", VoxelConversionStatics::VoxelLevelTypeGuid,
      {.hasWalls = true, .hasOwnBlocks = true});
  DeclareLevelType<TopDownLevel, TopDownLevelData, TopDownLevelEditor::TopDownLevelBuilder>(
      assets, "TopDown", "Top Down", "b0a3e2f4-7c1d-4e58-9a36-5d2f8c6b1e07", {.hasWalls = true});
  DeclareLevelType<SideScrollingLevel, SideScrollingLevelData,
                   SideScrollingLevelEditor::SideScrollingLevelBuilder>(
      assets, "SideScrolling", "Side Scrolling", "5e8d1c72-3f0b-4a69-b7e4-91c6a20d4f38", {.isUpright = true});
  DeclareLevelType<EdificeLevel, EdificeLevelData, EdificeLevelEditor::EdificeLevelBuilder>(
      assets, "Edifice", "Buildings", "c94f6a1b-28e7-4d03-8f5c-e07b3d916a52", {});
}

void RegisterLevels(Engine::AssetStore& assets) {
  RegisterLevelTypes(assets);
  TopDownLevelEditor::RegisterThemes(assets);
  VoxelLevelEditor::RegisterPieceSets(assets);
  EdificeLevelEditor::RegisterBuildingSet(assets);
}

}  // namespace Kelbo

#include "Runtime/LevelBase.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Foundation/Collections.h"
#include "Runtime/Entity.h"
#include "Runtime/Levels.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/WorldSettings.h"
#include "Tables/MaterialData.h"

namespace Kelbo {

// ---- Kinds

void LevelType::Describe(Engine::Fields<LevelType>& f) {
  f.Base<RuntimeBase>().Field("displayName", &LevelType::displayName);
}

std::shared_ptr<LevelType> LevelTypeCollection::GetLevelType(std::string_view guid) const {
  return Find(Engine::App::Current().assets.All<LevelType>(),
              [&](const auto& type) { return type->guid == guid; });
}

LevelDocumentConverter LevelTypeCollection::GetConverter(std::string_view typeGuid) const {
  const auto type = GetLevelType(typeGuid);
  return type ? type->documentConverter : nullptr;
}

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
  assets.Declare<MaterialData>("horizon/none", [](MaterialData& data) {
    data.guid = VoxelConversionStatics::NoHorizonGuid;
    data.displayName = "None";
  });
}

// ---- Settings

void LevelBase::SerializeInto(LevelData& data) const {
  data.guid = guid;
  data.typeGuid = type ? type->guid : "";
}

void LevelBase::InjectDataInto(Entity& worldEntity) const {
  if (const auto* level = dynamic_cast<const ILevelWithWalls*>(this))
    if (PropertyState* state = worldEntity.GetPropertyState<IWorldWalls>())
      state->GetProperty<IWorldWalls>()->SetWallsEnabled(*state, level->wallsEnabled);
  if (const auto* level = dynamic_cast<const TopDownLevel*>(this))
    if (PropertyState* state = worldEntity.GetPropertyState<IWorldTheme>())
      state->GetProperty<IWorldTheme>()->SetTheme(*state, level->theme);
  if (const auto* level = dynamic_cast<const ILevelWithHorizon*>(this))
    if (PropertyState* state = worldEntity.GetPropertyState<IWorldHorizon>())
      state->GetProperty<IWorldHorizon>()->SetHorizon(*state, level->horizon);
}

void HorizonSettings::ReadFrom(const HorizonData& data, RuntimeLibrary& library) {
  unknownGuid.clear();
  try {
    horizon = GetHorizon(data.guid, library);
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
    unknownGuid = data.guid;
    horizon = standIn = GetHorizon("", library);
  }
  height = std::isfinite(data.height) ? data.height : 0;
}

void HorizonSettings::WriteTo(HorizonData& data) const {
  const bool isUnknown = !unknownGuid.empty() && horizon == standIn;
  data.guid = isUnknown ? unknownGuid : horizon ? horizon->guid : "";
  data.height = height;
}

std::shared_ptr<MaterialData> HorizonSettings::GetHorizon(std::string_view guid, RuntimeLibrary& library) {
  if (!guid.empty()) return library.GetRuntime<MaterialData>(guid);
  for (const auto& property : library.GetRuntimes<Property>())
    if (const auto* kind = dynamic_cast<const IWorldHorizon*>(property.get()))
      return kind->GetDefaultHorizon();
  return nullptr;
}

}  // namespace Kelbo

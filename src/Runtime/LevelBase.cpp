#include "Runtime/LevelBase.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Foundation/Collections.h"
#include "Runtime/Entity.h"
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

// ---- Settings

void LevelBase::SerializeInto(LevelData& data) const {
  data.guid = guid;
  data.typeGuid = type ? type->guid : "";
}

void LevelBase::InjectDataInto(Entity& worldEntity) const {
  if (const auto* level = dynamic_cast<const ILevelWithWalls*>(this))
    if (PropertyState* state = worldEntity.GetPropertyState<IWorldWalls>())
      state->GetProperty<IWorldWalls>()->SetWallsEnabled(*state, level->wallsEnabled);
  if (const auto* level = dynamic_cast<const ILevelWithTheme*>(this))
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

// ---- As a level of blocks

void VoxelConversionStatics::Start(VoxelLevelData& data, const LevelBase& level) {
  data.guid = level.guid;
  data.typeGuid = VoxelLevelTypeGuid;
  data.wallsEnabled = false;
  data.horizon = {};
  data.horizon.guid = NoHorizonGuid;
  data.voxels.voxels.clear();
}

}  // namespace Kelbo

#include "Runtime/RegisterRuntime.h"

#include "Engine/Assets/AssetStore.h"
#include "Runtime/CameraManager.h"
#include "Runtime/LevelBase.h"
#include "Runtime/PropertyUpdateConfig.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/WorldRaycaster.h"
#include "Tables/MaterialData.h"

namespace Kelbo {

void RegisterRuntime(Engine::AssetStore& assets) {
  assets.RegisterKind<CameraFilterPresetSO>("CameraFilterPresetSO");
  assets.RegisterKind<PropertyUpdateConfig>("PropertyUpdateConfig");
  assets.RegisterKind<WorldRaycaster>("WorldRaycaster");
  assets.Declare<MaterialData>("horizon/none", [](MaterialData& data) {
    data.guid = VoxelConversionStatics::NoHorizonGuid;
    data.displayName = "None";
  });
  assets.Declare<ScriptableCheckpoint>("Rule");
  // Rules start anew with the run.
  assets.Declare<ScriptableCheckpoint>(
      "Replay", [](auto& checkpoint) { checkpoint.defaultInstanceState = ExecutionState::Started; });
}

}  // namespace Kelbo

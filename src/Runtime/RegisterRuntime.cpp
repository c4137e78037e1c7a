#include "Runtime/RegisterRuntime.h"

#include "Engine/Assets/AssetStore.h"
#include "Runtime/LevelBase.h"
#include "Runtime/ScriptableCheckpoint.h"

namespace Kelbo {

void RegisterRuntime(Engine::AssetStore& assets) {
  RegisterLevelTypes(assets);
  assets.Declare<ScriptableCheckpoint>("Rule");
  // Rules start anew with the run.
  assets.Declare<ScriptableCheckpoint>(
      "Replay", [](auto& checkpoint) { checkpoint.defaultInstanceState = ExecutionState::Started; });
}

}  // namespace Kelbo

#include "Main/StartRuntime.h"

#include "Behaviours/Prototypes.h"
#include "Behaviours/RegisterBehaviours.h"
#include "Builders/RegisterLevels.h"
#include "Builders/Workshop/ShapeTypes.h"
#include "Content/Content.h"
#include "Database/GameDataLoader.h"
#include "Database/RegisterDatabase.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Paths.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Foundation/RegisterFoundation.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RegisterRuntime.h"
#include "Runtime/RegisterStorage.h"
#include "Runtime/RuntimeLibrary.h"
#include "Tables/RegisterTables.h"
#include "Tables/TierLibrary.h"
#include "Vocabulary/RegisterRuleSystem.h"

namespace Kelbo {

void StartRuntime(Engine::App& app) {
  Engine::AssetStore& assets = app.assets;
  Engine::InterfaceSystem::Get();  // knows the theme
  RegisterFoundation(assets);
  RegisterTables(assets);
  RegisterDatabase(assets);
  RegisterStorage(assets);
  RegisterRuleSystem(assets);
  RegisterRuntime(assets);
  RegisterContent(app);
  RegisterLevels(assets);
  RegisterBehaviours(assets);  // its kinds start with some of that content
  RegisterPrototypes(assets);
  RegisterShapeTypes(assets);
  assets.Get<GameDataCache>()->levelTypeCollection = assets.Get<LevelTypeCollection>();

  assets.LoadFolder(Engine::Paths::DataFolder());
  assets.Link();
  assets.Get<RuntimeLibrary>()->Initialize();
}

}  // namespace Kelbo

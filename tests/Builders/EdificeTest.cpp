#include <gmock/gmock.h>

#include "Builders/Edifice/BuildingSet.h"
#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Builders/Edifice/PieceSet.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Math/Random.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/LayerData.h"
#include "Runtime/Levels.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::EdificeLevelEditor {
namespace {

using Engine::Vector3;

enum { Empty, Cottage, Castle, Hall };

struct EdificeTest : testing::Test {
  Engine::App app;
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  std::shared_ptr<EdificeLevel> level = std::make_shared<EdificeLevel>();
  World world;
  std::string complaints;
  std::shared_ptr<void> listener = Engine::Log::Listen([this](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) complaints += line.text + "\n";
  });
  EdificeLevelBuilder* builder = nullptr;

  EdificeTest() {
    RegisterLevelTypes(app.assets);
    RegisterBuildingSet(app.assets);
    builder = &app.scenes.Active().Create("Builder").AddComponent<EdificeLevelBuilder>();
    auto library = app.assets.Get<RuntimeLibrary>();
    level->guid = "level";
    level->size = {7, 6};
    library->AddCustomRuntime(level);
    WorldData data;
    data.levelGuid = level->guid;
    world.ReadFrom(data, *library);
  }
  void Show() {
    builder->Initialize(world);
    builder->Rebuild();
  }
  int CountHoles() const {
    int holes = 0;
    for (Vector3Int slot : Vector3IntUtils::Range(builder->Structure()->Size()))
      holes += !builder->Structure()->GetModule(slot);
    return holes;
  }
};

TEST_F(EdificeTest, Sizes) {
  const auto set = app.assets.Get<ModuleCollection>();
  std::printf("%zu modules\n", set->modules.size());
  Show();
  EXPECT_EQ(CountHoles(), 0);
  EXPECT_EQ(complaints, "");
  builder->SetBlock({2, 0, 2}, Cottage);
  EXPECT_EQ(CountHoles(), 0);
  EXPECT_EQ(complaints, "");
}

}  // namespace
}  // namespace Kelbo::EdificeLevelEditor

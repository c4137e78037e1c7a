#pragma once

#include <gtest/gtest.h>

#include <set>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/HealthProperties.h"
#include "Editor/GameEditor.h"
#include "Editor/WorldGrid.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Storage/LevelData.h"
#include "tests/Editor/EditorGame.h"

namespace Kelbo {

using Engine::Vector3;
using EntityPtr = std::shared_ptr<Entity>;
using It = Engine::Ref<Instance>;

inline std::string Guid(const char* prototype) {
  return Engine::App::Current().assets.Get<Entity>(prototype)->guid;
}

// A flat level of each kind.
struct Ground {
  const char* kind;
  Vector3 middle;
};
inline const Ground grounds[] = {{"Voxel", {0.5f, 0, 0.5f}},
                                 {"TopDown", {0, 0, 0}},
                                 {"SideScrolling", {0, 0, 0}},
                                 {"Edifice", {17, 0, 17}}};

inline std::unique_ptr<LevelData> MakeLevel(std::string_view kind) {
  constexpr int reach = 16;
  if (kind == "TopDown") {
    auto level = std::make_unique<TopDownLevelData>();
    for (int x = -reach; x <= reach; ++x)
      for (int z = -reach; z <= reach; ++z) level->tiles.tiles.push_back({Engine::Vector2Int(x, z), 1});
    return level;
  }
  if (kind == "SideScrolling") {
    auto level = std::make_unique<SideScrollingLevelData>();
    for (int x = -reach; x <= reach; ++x) level->tiles.tiles.push_back({Engine::Vector2Int(x, -1), 1});
    return level;
  }
  auto level = std::make_unique<EdificeLevelData>();
  level->size = Engine::Vector2Int(reach / 2, reach / 2);
  return level;
}

// What is learned in the editor is tried in one test play, one after the other: each thing
// comes when it is its turn, three steps beside the hero.
class Play {
 public:
  explicit Play(const Ground& ground) : middle(ground.middle) {
    if (ground.kind != std::string_view("Voxel")) Open(ground.kind);
  }

  // ---- In the editor
  std::shared_ptr<Entity> Take(const char* thing) {
    return editor.CreateEntity(*game.app.assets.Get<Entity>(thing));
  }
  void Teach(const std::shared_ptr<Entity>& entity, const char* ability) {
    if (entity->HasProperty(*EntitySettings::FindKind(ability))) return;
    const bool isHero = entity->HasProperty<PropertyTagPlayer>();
    Instance& learner =
        isHero ? *game.Edited().FindFirst(*entity) : editor.SpawnInstance(entity, middle + Vector3(3, 0, 0));
    const auto learning = editor.AddProperty(EntitySettings::FindKind(ability), &learner);
    ASSERT_TRUE(game.RunUntil([&] { return learning.IsDone(); }, 5));
    EXPECT_FALSE(learning.HasFailed());
    if (!isHero) editor.DeleteInstance(learner);
  }
  void Begin() {
    game.Edited().FindFirst(*Hero())->SetPosition(middle);
    game.Rooms().CurrentWorld()->AddOrUpdateInfo(*game.Edited().FindFirst(*Hero()));
    game.TapButton("Try it");
    ASSERT_TRUE(game.RunUntil([this] { return controller.IsRunning(); }));
    game.Run(0.5f);
    for (const auto& each : Run().GetStage()->Instances()) _first.insert(each.Get());
    CleanUp();
  }
  std::shared_ptr<Entity> Hero() const {
    return editor.library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  }

  // With the same things.
  std::shared_ptr<World> CopyWorld(Engine::Vector2Int place, const std::string& levelGuid) {
    WorldData data;
    game.Rooms().CurrentWorld()->WriteTo(data);
    for (InstanceData& instance : data.instances) instance.guid = Engine::NewGuid();
    data.guid = Engine::NewGuid();
    data.levelGuid = levelGuid;
    data.position = place;
    const auto world = std::make_shared<World>();
    world->Initialize(data);
    world->ReadFrom(data, *game.app.assets.Get<RuntimeLibrary>());
    game.Rooms().AddWorld(world);
    return world;
  }

  // ---- In the test
  Game& Run() { return controller.GetGame(); }
  Instance& Player() { return *Run().Player(); }
  Instance& Place(const std::shared_ptr<Entity>& entity, float x = 3) {
    return Run().Spawn(entity, middle + Vector3(x, 0, 0));
  }
  void Wait(float seconds) { game.Run(seconds); }
  void PutHero(Vector3 place) {
    Player().SetPosition(place);
    Wait(0.15f);
  }
  void Touch(const Instance& it) { PutHero(it.GetTransform().Position()); }
  void Press(Engine::Key key, float seconds = 0.1f) {
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(key, seconds).Finish();
    Wait(0.2f);
  }
  static float HealthOf(const Instance& instance) {
    const auto* health = instance.GetProperty<InstancePropertyHealth>();
    return health ? health->Health() : 0;
  }
  int Count(const char* thing) {
    int count = 0;
    for (const auto& each : Run().GetStage()->Instances())
      count += each && !Run().GetStage()->IsDestroyed(each.Get()) &&
               each->GetEntity().Prototype() == game.app.assets.Get<Entity>(thing);
    return count;
  }
  // For the next one.
  void CleanUp() {
    const Stage::InstanceList all = Run().GetStage()->Instances();
    for (const auto& each : all)
      if (each && !_first.contains(each.Get())) Run().GetStage()->Destroy(*each);
    controller.checkpoint->Clear();
    Player().SetPosition(middle);
    Player().GetProperty<InstancePropertyHealth>()->SetHealth(3);
    Wait(0.3f);
  }
  EditorGame game;
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  GameController& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  const Vector3 middle;

 private:
  std::set<const Instance*> _first;  // what the game itself consists of

  void Open(const char* kind) {
    const auto library = game.app.assets.Get<RuntimeLibrary>();
    const auto level = MakeLevel(kind);
    level->guid = Engine::NewGuid();
    level->typeGuid = game.app.assets.Get<LevelType>(kind)->guid;
    library->AddCustomRuntime(game.Rooms().CreateLevel(*level, *library));
    const auto world = CopyWorld(Engine::Vector2Int(5, 5), level->guid);
    if (kind == std::string_view("SideScrolling"))
      EntitySettings::Apply({{"CameraConfig.type", "SideScrolling"}}, *world->CameraEntity());
    game.Rooms().CurrentWorld()->RemoveInstances(*Hero());
    game.app.scenes.FindFirst<WorldGrid>(true)->ChangeToWorld(Engine::Vector2Int(5, 5));
    game.Run(0.1f);
  }
};

}  // namespace Kelbo

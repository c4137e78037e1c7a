#pragma once

#include <map>

#include "Builders/RegisterLevels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PlayObjects.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/RegisterRuntime.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Runtime/TranslationManipulator.h"
#include "tests/RuleSystem/RuleRunner.h"

namespace Kelbo {

// What instances do, by the name of their entity; tests set it.
using Behaviour = std::function<void(Instance&, Game&)>;
struct Behaviours {
  std::map<std::string, Behaviour> onStart, onUpdate, onStep;
  static void Run(const std::map<std::string, Behaviour>& table, Instance& instance, Game& game) {
    const auto found = table.find(instance.GetEntity().entityName);
    if (found != table.end()) found->second(instance, game);
  }
};
inline Behaviours behaviours;

struct ScriptSettings {
  Setting<Number> number{"number", "Number"};
  SharedSetting<PortalLinksParameterType> links{"links", "Links"};
};
class InstanceScript final : public InstanceProperty, public ScriptSettings {
 public:
  void StartProperty(Game& game) override { Behaviours::Run(behaviours.onStart, GetInstance(), game); }
  void UpdateProperty(Game& game) override { Behaviours::Run(behaviours.onUpdate, GetInstance(), game); }
  void FixedUpdateProperty(Game& game) override { Behaviours::Run(behaviours.onStep, GetInstance(), game); }
};
class PropertyScript final : public PropertyFor<InstanceScript, ScriptSettings> {
 public:
  PropertyScript() : PropertyFor("a1000000-0000-4000-8000-000000000001", "") {}
};

// Shows nothing, but counts.
class BlankBuilder final : public LevelBuilderBase {
 public:
  std::string shown;
  bool isSlow = false;  // it comes until the test says otherwise

  void Initialize(World& world) override { _world = world.Guid(); }
  void Rebuild() override {
    shown = _world;
    _isComing = isSlow;
    NotifyRebuild();
  }
  void ShowChanges() override {
    if (isSlow) Rebuild();
  }
  void Clear() override { shown.clear(); }
  BoundsInt Bounds() const override { return {{}, {8, 1, 8}}; }
  const PieceSets& GetPieceSets() const override { return _pieceSets; }
  int GetCell(Vector3Int) const override { return 0; }
  bool SetCell(Vector3Int, int) override { return false; }
  std::optional<Engine::Vector3> Raycast(Engine::Vector2, const WorldRaycaster&) const override { return {}; }
  std::optional<Engine::Vector3> RaycastGrid(Engine::Vector2, const WorldRaycaster&) const override {
    return {};
  }
  std::optional<Engine::Vector3> RaycastLevel(Engine::Vector2, const WorldRaycaster&) const override {
    return {};
  }
  std::unique_ptr<ITranslationManipulator> CreateTranslationManipulator(const WorldRaycaster&, Instance&,
                                                                        std::vector<Engine::Ref<Instance>>,
                                                                        bool) override {
    return nullptr;
  }
  void SetPaintModeActive(bool) override {}

 protected:
  Vector3Int CalculatePaintCell(Engine::Vector3) const override { return {}; }

 private:
  std::string _world;
  PieceSets _pieceSets;
};

// A game with the worlds "meadow" and "cave" in a playing scene without a display.
// In the meadow stand a gate at x = 2, the hero at x = 1 and coins; in the cave a
// gate at x = 20 and a coin.
class PlayGame {
 public:
  PlayGame() {
    behaviours = {};
    app.AddSystem<Engine::Input>(app);
    app.AddSystem<Engine::Audio>(app, Engine::Audio::Output::None);
    app.AddSystem<Engine::PhysicsWorld>(app);
    app.AddSystem<Engine::NavigationWorld>();
    Engine::InterfaceSystem::Get();
    RegisterRuntime(app.assets);
    RegisterLevelTypes(app.assets);
    RegisterTagProperties(app.assets);
    script = app.assets.Declare<PropertyScript>("Script");
    library.Initialize();
    app.scenes.Declare("Play", [this](Engine::Scene& scene) {
      play = PlayObjects::Add(scene);
      builder = &scene.Create("Builder").AddComponent<BlankBuilder>();
      play.AddLevelBuilder(*builder);
    });
    app.scenes.Load("Play").Detach();
    app.RunFrame();
    MakeGame();
  }

  template <class... Markers>
  std::shared_ptr<Entity> AddEntity(const std::string& name) {
    auto entity = Entity::Create();
    entity->guid = entity->entityName = name;
    entity->AddProperty(script);
    (entity->AddProperty(app.assets.All<Markers>().front()), ...);
    library.entities.AddEntity(entity);
    return entity;
  }
  static InstanceData Place(const std::string& name, const std::string& entity, float x) {
    InstanceData data;
    data.guid = data.name = name;
    data.entityGuid = entity;
    data.position = Engine::Vector3(x, 0, 0);
    data.scale = Engine::Vector3::One;
    data.isVisible = true;
    return data;
  }

  void MakeGame() {
    hero = AddEntity<PropertyTagPlayer>("Hero");
    game = AddEntity<PropertyTagGame>("Game");
    gate = AddEntity<PropertyTagPortal>("Gate");
    coin = AddEntity<PropertyTags>("Coin");
    auto link = std::make_shared<PortalLinkData>();
    *link = {"link", "meadow", "gate in", "cave", "gate out", true};
    script->links.In(*gate->GetPropertyState<PropertyScript>()).Get()->Add(link);

    std::vector<WorldData> worlds(2);
    worlds[0].guid = "meadow";
    worlds[0].instances = {Place("hero", "Hero", 1), Place("gate in", "Gate", 2), Place("coin 1", "Coin", 3),
                           Place("coin 2", "Coin", 4)};
    worlds[1].guid = "cave";
    worlds[1].instances = {Place("gate out", "Gate", 20), Place("coin 3", "Coin", 21)};
    for (WorldData& world : worlds) {
      VoxelLevelData level;
      level.typeGuid = VoxelConversionStatics::VoxelLevelTypeGuid;
      level.horizon.guid = VoxelConversionStatics::NoHorizonGuid;
      level.guid = world.levelGuid = "level of " + world.guid;
      library.AddCustomRuntime(play.rooms->CreateLevel(level, library));
    }
    play.rooms->CreateWorlds(worlds);
    play.rooms->ReadFrom(worlds, library, "");
  }

  GameController& Controller() { return *play.controller; }
  Stage& GetStage() { return *play.stage; }
  // Starts it without waiting for a frame.
  void Start() {
    Controller().Play();
    if (!Controller().IsRunning()) throw Engine::Error("The game did not start.");
  }
  Instance& Find(std::string_view guid) {
    Instance* instance = GetStage().GetInstanceByGuid(guid);
    if (!instance) throw Engine::MissingObjectError("There is no " + std::string(guid));
    return *instance;
  }
  std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (const auto& instance : GetStage().Instances()) names.push_back(instance->Name());
    return names;
  }
  std::vector<std::string> TakeLog() { return std::exchange(_log, {}); }

  // Gives an entity a rule, written as `RuleRunner` says.
  void AddRule(Entity& entity, const std::string& page) {
    const auto rule = runner.NewRule(page);
    library.AddCustomRuntime(rule);
    entity.AddProperty(rule);
  }

  RuleRunner runner;
  Engine::App& app = runner.app;
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  std::shared_ptr<PropertyScript> script;
  PlayObjects play;
  Engine::Ref<BlankBuilder> builder;
  std::shared_ptr<Entity> hero, game, gate, coin;

 private:
  std::vector<std::string> _log;
  std::shared_ptr<void> _listener = Engine::Log::Listen([this](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) _log.push_back(line.text);
  });
};

}  // namespace Kelbo

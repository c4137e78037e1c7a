#include "Scenes/PlayScene.h"

#include "App/GamePlayUI.h"
#include "App/Map/NodeProvider.h"
#include "App/PlayNews.h"
#include "App/PlayPanels.h"
#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstancePropExperiments.h"
#include "Builders/PaintedContentLoader.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/Scene.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/CameraManager.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/GameController.h"
#include "Runtime/LevelBase.h"
#include "Runtime/PlayObjects.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Widgets/ScreenSounds.h"
#include "Widgets/UnsavedNotice.h"

namespace Kelbo::Scenes {

void AddLevelBuilders(Engine::Scene& scene, const PlayObjects& play) {
  for (const auto& type : Engine::App::Current().assets.All<LevelType>())
    play.AddLevelBuilder(type->addBuilder(scene.Create("Level: " + type->displayName)));
}

namespace {

// Whose pictures the game's signs and counters show.
std::vector<std::shared_ptr<Entity>> FindPictured(const PlayObjects& play) {
  const EntityLibrary& entities = StateOf<RuntimeLibrary>()->entities;
  std::vector<std::shared_ptr<Entity>> found;
  const auto add = [&](const IParameter* value) {
    const auto* chosen = dynamic_cast<const ParameterValue<Engine::Ref<Entity>>*>(value);
    const auto entity = chosen && chosen->Get() ? entities.GetByGuid(chosen->Get()->guid) : nullptr;
    if (entity && !entity->GetIcon() && std::ranges::find(found, entity) == found.end())
      found.push_back(entity);
  };
  std::vector<std::string> kinds;
  for (const char* kind : {"Image", "UIEntityIcon", "UIImageBar"})
    kinds.push_back(EntitySettings::FindKind(kind)->guid);
  const auto isOne = [&](const std::string& guid) { return std::ranges::find(kinds, guid) != kinds.end(); };
  for (const auto& [guid, entity] : entities)
    for (const auto& state : entity->Properties())
      if (isOne(state->Guid()))
        for (const auto& value : state->ParametersValues()) add(value.get());
  const auto addOwn = [&](const RuntimeInstanceList& list) {
    for (const InstanceDescriptor& descriptor : list.Descriptors())
      for (const ParameterOverride& each : descriptor.overrides)
        if (isOne(each.PropertyGuid())) add(each.Parameter().get());
  };
  for (const auto& world : play.rooms->GetWorlds()) addOwn(*world);
  addOwn(play.rooms->GetView());
  return found;
}

void Begin(const PlayObjects& play) {
  play.controller->Play();
  play.cameras->UpdateFromSettings();
}

// A game whose pictures fail can be played all the same.
Engine::Task<> BeginWithPictures(PlayObjects play, Engine::Task<> pictures, Engine::Ref<GamePlayUI> panels) {
  pictures.Detach();
  const Engine::TaskEnd end{pictures.State()};
  co_await end;
  if (!panels) co_return;
  try {
    Begin(play);
  } catch (const Engine::Error&) {
    Engine::Log::CurrentException(panels.Get());
    panels->endGamePanel->OnCannotOpen(true);
  }
}

}  // namespace

static GamePlayUI& AddPlay(Engine::Scene& scene) {
  const PlayObjects play = PlayObjects::Add(scene);
  ScreenSounds::AddTo(scene);
  AddLevelBuilders(scene, play);
  GamePlayUI& panels = AddPlayPanels(scene, play);
  UnsavedNotice::AddTo(scene);

  auto& loader = scene.Create("Bootstrapper").AddComponent<Bootstrapper>();
  Engine::AssetStore& assets = Engine::App::Current().assets;
  loader.loadStrategies = {assets.Get<SharedSinceLoadStrategy>(), assets.Get<LocalLoadStrategy>(),
                           assets.Get<RemoteLoadStrategy>()};
  AddPaintedContentLoaders(loader);
  loader.onLoadFailed.Add(panels, [&panels](const std::exception_ptr& failure) {
    panels.endGamePanel->OnCannotOpen(true, failure);
  });
  auto& camera = loader.Object().AddComponent<EntitySpriteGenerator>();
  camera.instanceFactory = play.stage->instanceFactory;
  loader.onDataProcessed.Add(*play.controller, [play, &camera, &panels] {
    // Few games need any.
    auto pictured = FindPictured(play);
    if (pictured.empty()) return Begin(play);
    BeginWithPictures(play, camera.GenerateEntitySprites(std::move(pictured)), &panels).Detach();
  });
  return panels;
}

static GamePlayUI& AddPlayWithCard(Engine::Scene& scene) {
  GamePlayUI& panels = AddPlay(scene);
  AddAchievements(panels);
  return panels;
}

void BuildPlay(Engine::Scene& scene) { AddPlayWithCard(scene); }

void BuildPlayWithoutCard(Engine::Scene& scene) { AddPlay(scene); }

void BuildPropBench(Engine::Scene& scene) {
  AddPlayWithCard(scene);
  scene.Create("Prop bench").AddComponent<InstancePropExperiments>();
}

void BuildMapPlay(Engine::Scene& scene) {
  GamePlayUI& panels = AddPlayWithCard(scene);
  if (const auto& map = StateOf<CurrentGame>()->Opened().map) AddQuestGoalPanel(panels, map);
}

}  // namespace Kelbo::Scenes

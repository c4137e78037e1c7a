#include "Runtime/PlayObjects.h"

#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Interface/Build.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Scene.h"
#include "RuleSystem/RuleEventBus.h"
#include "Runtime/BatchedLineRenderer.h"
#include "Runtime/CameraManager.h"
#include "Runtime/EffectsPool.h"
#include "Runtime/GameAudio.h"
#include "Runtime/GameController.h"
#include "Runtime/InputListener.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/LayerData.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RoomManager.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/UIContainer.h"

namespace Kelbo {
namespace {

constexpr int viewCount = 5;
constexpr int layersPerView = 5;

// Screens of the game's own interface, one before the other.
void AddViews(UIContainer& container, Engine::Ui canvas) {
  for (int index = 0; index < viewCount; ++index) {
    const Engine::Ui screen = canvas.AddPanel("View " + std::to_string(index));
    auto& view = screen.Get<UIView>();
    view.viewIndex = index;
    view.canvasGroup = &screen.Get<Engine::OpacityGroup>();
    for (int layer = 0; layer < layersPerView; ++layer)
      view.layers.emplace_back(&screen.AddPanel("Layer " + std::to_string(layer)).Object());
    container.views.emplace_back(&view);
  }
}

Engine::AudioSource& AddLoop(Engine::SceneObject& object) {
  auto& source = object.AddComponent<Engine::AudioSource>();
  source.loop = source.isBackground = true;
  return source;
}

RoomManager& AddRoom(Engine::Scene& scene) {
  Engine::SceneObject& object = scene.Create("Room");
  auto& rooms = object.AddComponent<RoomManager>();
  rooms.roomTransform = &object;
  rooms.effects = &object.AddComponent<CameraEffects>();
  auto& audio = object.AddComponent<RoomAudio>();
  audio.soundAmbience = &AddLoop(object);
  audio.soundMusic = &AddLoop(object);
  rooms.audio = &audio;

  Engine::SceneObject& horizon = object.AddChild("Horizon");
  auto& renderer = horizon.AddComponent<Engine::MeshRenderer>();
  renderer.mesh = Engine::Mesh::Quad(40);
  renderer.castsShadow = false;  // there is nothing below it
  horizon.transform.SetLocalEuler({90, 0, 0});
  horizon.transform.SetLocalScale(Engine::Vector3::One * 1000);
  renderer.SetEnabled(false);
  rooms.horizonBuilder = &horizon.AddComponent<HorizonBuilder>();
  rooms.horizonBuilder->renderer = &renderer;

  // Whoever walks about by himself turns round at an edge if there is ground below, however
  // deep. Nobody gets down to this one.
  constexpr float depth = 500, width = 10000;
  Engine::SceneObject& depths = object.AddChild("Depths");
  depths.SetLayer(LayerData::Walls);
  auto& floor = depths.AddComponent<Engine::BoxCollider>();
  floor.SetCenter({0, -depth, 0});
  floor.SetSize({width, 1, width});

  Engine::SceneObject& sun = scene.Create("Sun");
  sun.transform.SetEuler({50, -30, 0});
  rooms.directionalLight = &sun.AddComponent<Engine::Light>();
  return rooms;
}

// How near, usual and far each kind of view is.
void SetUpCamera(CameraManager& cameras, CameraType type, CameraManager::Ranges ranges) {
  auto& rig = cameras.Object().AddChild("Rig").AddComponent<Engine::CameraRig>();
  rig.framing.emplace();
  rig.offset.emplace();
  if (type == CameraType::FirstPerson) rig.heading.emplace();
  rig.Object().SetActive(false);
  cameras.rigs[size_t(type)] = &rig;
  cameras.parameters[size_t(type)] = ranges;
}

CameraManager& AddCameras(Engine::Scene& scene, Engine::SceneObject& room) {
  auto& cameras = scene.Create("Cameras").AddComponent<CameraManager>();
  using Range = CameraManager::ValueRange;
  SetUpCamera(cameras, CameraType::ThirdPerson,
              {.cameraDistance = Range{4, 10, 30}, .orthographicSize = Range{2.5f, 5, 15}});
  SetUpCamera(cameras, CameraType::TopDown,
              {.cameraDistance = Range{6, 16, 40}, .orthographicSize = Range{3, 8, 20}});
  SetUpCamera(cameras, CameraType::TwoHalfD,
              {.cameraDistance = Range{6, 14, 40}, .orthographicSize = Range{3, 7, 20}});
  SetUpCamera(cameras, CameraType::FirstPerson, {.cameraDistance = Range{0, 0, 0}});
  SetUpCamera(cameras, CameraType::SideScrolling,
              {.cameraDistance = Range{6, 14, 40}, .orthographicSize = Range{3, 7, 20}});
  Engine::SceneObject& eye = cameras.Object().AddChild("Main Camera");
  cameras.cameraMain = &eye.AddComponent<Engine::Camera>();
  eye.AddComponent<Engine::CameraBrain>().blendSeconds = 0;
  cameras.roomTarget = &room;
  return cameras;
}

NavigationRebuilder& AddNavigation(Engine::Scene& scene, RoomManager& rooms) {
  Engine::SceneObject& object = scene.Create("Navigation");
  auto& navigation = object.AddComponent<NavigationRebuilder>();
  navigation.surface = &object.AddComponent<Engine::NavigationSurface>();
  navigation.surface->layers =
      LayerData::MaskOf(LayerData::Terrain) | LayerData::MaskOf(LayerData::Instances);
  navigation.roomManager = &rooms;
  return navigation;
}

// Its end sounds the same wherever it is played.
void AddSounds(GameController& controller) {
  auto& audio = controller.Object().AddComponent<GameAudio>();
  controller.gameAudio = &audio;
  audio.winGame = Assets().Find<Engine::AudioClip>("Win");
  audio.loseGame = Assets().Find<Engine::AudioClip>("Lose");
  controller.onGameWon.Add(audio, [&audio] { audio.PlayWinSound(); });
  controller.onGameLost.Add(audio, [&audio] { audio.PlayLoseSound(); });
}

}  // namespace

Stage& PlayObjects::AddStage(Engine::Scene& scene, const std::string& name) {
  Engine::SceneObject& object = scene.Create(name);
  auto& stage = object.AddComponent<Stage>();
  stage.instanceFactory = &object.AddComponent<InstanceFactory>();
  stage.uiContainer = &object.AddComponent<UIContainer>();
  stage.instanceRoot = &object.AddChild("Instances");
  const Engine::Ui canvas = Engine::Ui::Screen(object, "Interface");
  stage.canvas = &canvas.Object();
  AddViews(*stage.uiContainer, canvas);
  stage.dialogueRoot = &canvas.AddPanel("Dialogues").Object();
  return stage;
}

PlayObjects PlayObjects::Add(Engine::Scene& scene) {
  PlayObjects made;
  RoomManager& rooms = AddRoom(scene);
  made.rooms = &rooms;
  made.stage = &AddStage(scene, "Stage");
  made.stage->isBounded = true;
  made.cameras = &AddCameras(scene, rooms.Object());
  made.navigation = &AddNavigation(scene, rooms);
  const Engine::Ui overlays = Engine::Ui::Screen(scene, "Overlays", 1);
  overlays.Get<Engine::OpacityGroup>().catchesPointers = false;
  made.overlays = &overlays.Object();

  Engine::SceneObject& game = scene.Create("Game");
  auto& controller = game.AddComponent<GameController>();
  controller.stage = made.stage;
  controller.roomManager = made.rooms;
  controller.eventBus = &game.AddComponent<RuleEventBus>();
  AddSounds(controller);
  controller.batchedLineRenderer = &game.AddComponent<BatchedLineRenderer>();
  game.AddComponent<InputListener>();
  controller.effectsPool = &scene.Create("Effects").AddComponent<EffectsPool>();
  controller.effectsPool->poolParent = &controller.effectsPool->Object().AddChild("Idle");
  made.controller = &controller;

  rooms.screenEffects = &made.overlays->AddComponent<ScreenEffectsManager>();
  rooms.screenEffects->overlayContainer = made.overlays;
  rooms.screenEffects->game = &controller;
  controller.onPlay.Add(*made.cameras, [cameras = made.cameras] { cameras->SetCameraEnabled(true); });
  // Nobody wants to see the way there.
  controller.onChangedWorld.Add(*made.cameras, [cameras = made.cameras](const std::string&) {
    if (Engine::CameraRig* rig = cameras->GetCurrentCamera()) rig->Cut();
  });
  return made;
}

void PlayObjects::AddLevelBuilder(LevelBuilderBase& builder) const {
  rooms->levelBuilders.emplace_back(&builder);
  if (!rooms->defaultLevelBuilder) rooms->defaultLevelBuilder = &builder;
  builder.onRebuild.Add(*navigation, [rebuilder = navigation] { rebuilder->RequestNavigationRebuild(); });
  builder.onRebuild.Add(*controller, [game = controller] { game->WaitForLevel(); });
}

}  // namespace Kelbo

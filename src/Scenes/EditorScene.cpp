#include "Scenes/EditorScene.h"

#include "Behaviours/InstanceSkin.h"
#include "Builders/PaintedContentLoader.h"
#include "Editor/Autosave.h"
#include "Editor/DraftLoadStrategy.h"
#include "Editor/EditorAudio.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorFacts.h"
#include "Editor/EditorKeys.h"
#include "Editor/EditorLoaderActions.h"
#include "Editor/EditorParts.h"
#include "Editor/EditorStateController.h"
#include "Editor/EmptyGameInitializer.h"
#include "Editor/EntityProxyController.h"
#include "Editor/ExitEditor.h"
#include "Editor/GameEditorCameraMovement.h"
#include "Editor/LibraryCopyStrategy.h"
#include "Editor/ManipulationController.h"
#include "Editor/ObjectsController.h"
#include "Editor/PlayController.h"
#include "Editor/RegisterEditor.h"
#include "Editor/RestingThings.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldController.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/RegisterEditorUI.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/CameraManager.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/GameController.h"
#include "Runtime/InputListener.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldTemplate.h"
#include "Scenes/PlayScene.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/ScreenSounds.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Ui;

// ---- The edited game

// Elements of the game's interface show only where they are edited, and never take
// the touches that select them.
void HideInterface(const EditorObjects& made) {
  auto& veil = made.stage->canvas->GetOrAdd<Engine::OpacityGroup>();
  veil.catchesPointers = false;
  veil.alpha = 0;
  StateOf<CurrentEditorState>()->onStateChanged.Add(veil, [&veil](GameEditorStateType state) {
    const bool isEdited = state == GameEditorStateType::View || state == GameEditorStateType::ViewRules;
    veil.alpha = isEdited ? 1 : 0;
  });
}

void AddGame(Engine::Scene& scene, EditorObjects& made) {
  made.play = PlayObjects::Add(scene);
  AddLevelBuilders(scene, made.play);
  made.stage = &PlayObjects::AddStage(scene, "Edited");
  HideInterface(made);
  made.stage->Object().AddComponent<RestingThings>().stage = made.stage;

  Engine::SceneObject& object = scene.Create("Editor");
  auto& editor = object.AddComponent<GameEditor>();
  editor.stage = made.stage;
  editor.roomManager = made.play.rooms;
  editor.blockDeleteProperties = {Assets().Get<PropertyTagPlayer>(), Assets().Get<PropertyTagPortal>()};
  auto& audio = object.AddComponent<EditorAudio>();
  audio.audioSource = &object.AddComponent<Engine::AudioSource>();
  audio.deleteEntity = Assets().Find<Engine::AudioClip>("Pop");
  audio.editEntity = Assets().Find<Engine::AudioClip>("Click");
  editor.editorAudio = &audio;
  made.editor = &editor;
  made.keys = &object.AddComponent<EditorKeys>();
  object.AddComponent<EditorLoaderActionHandler>().stage = made.stage;

  auto& paintMode = object.AddComponent<PaintModeController>();
  paintMode.roomManager = made.play.rooms;
  made.paintMode = &paintMode;
}

// ---- States

std::shared_ptr<Engine::Template> FillPreview() {
  return std::make_shared<Engine::Template>("Fill preview", [](Engine::SceneObject& object) {
    object.SetLayer(EditorToolsLayer);
    auto& box = object.AddComponent<Engine::MeshRenderer>();
    box.mesh = Engine::Mesh::Box();
    box.castsShadow = false;
    auto look = std::make_shared<Engine::Material>(Engine::Color(1, 1, 1, 0.35f), Engine::Shader::Unlit);
    look->blend = Engine::BlendMode::Alpha;
    box.materials = {look};
  });
}

template <class T>
T& AddState(const EditorObjects& made, const char* name) {
  T& controller = made.states->Object().AddChild(name).AddComponent<T>();
  controller.editor = made.editor;
  controller.paintModeController = made.paintMode;
  controller.SetEnabled(false);
  return controller;
}

void AddStates(Engine::Scene& scene, EditorObjects& made) {
  made.states = &scene.Create("States").AddComponent<EditorStateController>();
  AddState<WorldController>(made, "Ground").fillPreviewTemplate = FillPreview();
  AddState<ObjectsController>(made, "Things");
  made.playtest = &AddState<PlayController>(made, "Test");
  auto& rules = AddState<ManipulationController>(made, "Thing");
  rules.entitySpriteGenerator = &rules.Object().AddComponent<EntitySpriteGenerator>();
  rules.entitySpriteGenerator->instanceFactory = made.stage->instanceFactory;
  AddState<ViewSelectionController>(made, "Screen");
  auto& element = AddState<ViewManipulationController>(made, "Element");
  element.uiEntitySpriteGenerator = &element.Object().AddComponent<UIEntitySpriteGenerator>();

  const auto states = made.states;
  StateOf<CurrentEditorState>()->onStateChanged.Add(
      *states, [states](GameEditorStateType state) { states->UpdateControllerState(state); });
  made.play.controller->Object().GetComponent<InputListener>()->onGestureData.Add(
      *states, [states](const Gesture& gesture) {
        // A stroke must end, whatever else goes on.
        const bool isForView =
            gesture.type != InputGesture::Release && GameEditorCameraMovement::IsMouseMoving();
        if (!isForView) states->ProcessGesture(gesture);
      });

  Engine::SceneObject& proxies = scene.Create("Stand-ins");
  made.proxies = &proxies.AddComponent<EntityProxyController>();
  made.proxies->instanceFactory = made.stage->instanceFactory;
  made.proxies->proxyContainer = &proxies;
}

// ---- Views

void AddCamera(Engine::Scene& scene, EditorObjects& made) {
  made.cameraTarget = &scene.Create("Camera target");
  Engine::SceneObject& object = scene.Create("Editor camera");
  made.camera = &object.AddComponent<Engine::Camera>();
  object.AddComponent<Engine::CameraBrain>().blendSeconds = 0;
  auto& rig = object.AddChild("Orbit").AddComponent<Engine::CameraRig>();
  rig.follow = rig.lookAt = made.cameraTarget;
  rig.framing.emplace().distance = 22;
  rig.panTilt.emplace().pitch.value = 45;
  made.orbit = &rig;
}

// The game's camera takes over when the test has loaded, so that the picture never
// goes dark.
void JoinTestPlay(const EditorObjects& made) {
  const auto cameras = made.play.cameras;
  cameras->onCameraPreset.Add(*cameras, [cameras](const CameraPreset& preset) {
    Assets().Get<GameView>()->Initialize(*cameras, preset);
  });
  const auto eye = made.camera;
  const auto play = made.play;
  play.controller->onPlay.Add(*eye, [eye] { eye->Object().SetActive(false); });
  play.navigation->SetEnabled(false);
  made.editor->events->onPlaytest.Add(*made.editor, [eye, play](bool begins) {
    // Only tests need ways; while the level is built they would cost time. Each world has
    // a setting of its own for them.
    play.navigation->SetEnabled(begins);
    // What was mended since the last test must not be told again.
    if (begins) play.controller->log->Clear();
    play.controller->log->OnPlaytest(begins);
    play.controller->ToggleGame(begins);
    // Rules may ask for a way before this frame ends.
    if (begins) return play.navigation->OnLateUpdate();
    play.cameras->SetCameraEnabled(false);
    eye->Object().SetActive(true);
  });
}

// ---- Loading, saving, leaving

// Once in a run: what is built in does not change. What the game has just got looks
// like it.
void TakePicturesOfPrototypes(EntitySpriteGenerator& camera) {
  const auto library = StateOf<RuntimeLibrary>();
  std::vector<std::shared_ptr<Entity>> unseen;
  for (const auto& prototype : library->prototypes)
    if (prototype->HasProperty<SkinProperty>() && !prototype->GetIcon()) unseen.push_back(prototype);
  camera.GenerateEntitySprites(std::move(unseen)).Detach();
  for (const auto& [guid, entity] : library->entities)
    if (!entity->GetIcon() && entity->Prototype())
      entity->UpdateGeneratedIcon(entity->Prototype()->GetIcon());
}

void AddLoader(Engine::Scene& scene, EditorObjects& made) {
  Engine::SceneObject& object = scene.Create("Bootstrapper");
  auto& loader = object.AddComponent<Bootstrapper>();
  loader.loadStrategies = {Assets().Get<LibraryCopyStrategy>(), std::make_shared<DraftLoadStrategy>()};
  auto& pictures = object.AddComponent<EntitySpriteGenerator>();
  pictures.instanceFactory = made.stage->instanceFactory;
  loader.helpers.spriteGenerator = &pictures;
  AddPaintedContentLoaders(loader);
  auto& start = object.AddComponent<EmptyGameInitializer>();
  start.editor = made.editor;
  start.uiEntitySpriteGenerator = &object.AddComponent<UIEntitySpriteGenerator>();
  start.worldTemplate = Assets().Get<WorldTemplateCollection>()->templates.front();
  const auto stage = made.stage;
  const auto target = made.cameraTarget;
  loader.onDataProcessed.Add(start, [&start, &pictures, stage, target] {
    TakePicturesOfPrototypes(pictures);
    start.InitializeIfEmpty();
    LoadBlocksOfAll().Detach();
    LoadSpritesOfAll().Detach();
    if (stage->player) target->transform.SetPosition(stage->player->GetTransform().Position());
  });
  made.loader = &loader;
}

void AddSaving(Engine::Scene& scene, EditorObjects& made) {
  Engine::SceneObject& object = scene.Create("Saving");
  const Ui above = Ui::Screen(scene, "Above", 20);
  made.loading = &LoadingUI::AddTo(above);
  auto& autosave = object.AddComponent<AutosaveHandler>();
  autosave.playController = made.playtest;
  const Ui sign = above.AddPanel("Saves").Hidden().At({0.5f, 1}, {0, -20}).Size(24, 24);
  sign.AddIcon("cloud").color = Engine::InterfaceTheme::Get().onGlass;
  autosave.autoSaveUI = &sign.Object();
  const Ui notices = above.AddColumn().Spacing(8).FitContents(true, true).Named("Notices");
  notices.Get<Engine::ColumnLayout>().stretches = false;
  // Below the buttons at the upper edge; upright also below those at the right, which reach the middle.
  Kit::OnShape(above, [notices](ScreenShape shape) {
    notices.At({0.5f, 1}, {0, shape == ScreenShape::Upright ? -232.0f : -76.0f});
  });
  made.notices = &notices.Object();
  const Ui warning = Kit::AddGlass(notices).Named("Not saved").Hidden();
  autosave.problem = &warning.AddText("");
  autosave.problem->color = Engine::InterfaceTheme::Get().onGlass;
  Ui(*autosave.problem).Width(190);
  made.autosave = &autosave;
  auto& exit = object.AddComponent<ExitEditor>();
  exit.playController = made.playtest;
  exit.loadingUI = made.loading;
  made.exit = &exit;
}

}  // namespace

void BuildEditor(Engine::Scene& scene) {
  RegisterEditor(Assets());
  RegisterEditorUI(Assets());
  EditorObjects made;
  ScreenSounds::AddTo(scene);
  AddGame(scene, made);
  AddStates(scene, made);
  AddCamera(scene, made);
  JoinTestPlay(made);
  AddLoader(scene, made);
  AddSaving(scene, made);
  made.screen = &Ui::Screen(scene, "Pages", 10).Object();

  made.handles = &Ui::Screen(scene, "Handles", 5).Object();

  AddEditorView(scene, made);
  AddTransformWidgets(scene, made);
  AddEditorLooks(scene, made);
  AddWorldGrid(scene, made);
  AddPaintedAnew(scene, made);
  AddKits(scene, made);
  AddEditorPages(scene, made);
}

}  // namespace Kelbo::Scenes

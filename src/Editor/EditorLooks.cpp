#include "Behaviours/ContentKinds.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Builders/Meshing/Model/Resizable.h"
#include "Editor/BlockoutManager.h"
#include "Editor/Bounds.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorParts.h"
#include "Editor/ExitEditor.h"
#include "Editor/RenderInstances.h"
#include "Editor/ScreenshotCapture.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "Runtime/LayerData.h"
#include "Runtime/RoomManager.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Ui;

std::shared_ptr<Engine::Material> Veil(const Engine::Color& color) {
  auto look = std::make_shared<Engine::Material>(color, Engine::Shader::Unlit);
  look->blend = Engine::BlendMode::Alpha;
  return look;
}

template <class Shape>
std::shared_ptr<Engine::Template> BoundsShape(std::shared_ptr<Engine::Mesh> mesh = nullptr) {
  const auto look = Veil(Engine::Color(Engine::InterfaceTheme::Get().accent).WithAlpha(0.35f));
  return std::make_shared<Engine::Template>("Shape", [look, mesh](Engine::SceneObject& object) {
    auto& renderer = object.AddComponent<Engine::MeshRenderer>();
    renderer.mesh = mesh;
    renderer.materials = {look};
    renderer.castsShadow = false;
    object.AddComponent<Shape>().meshFilter = &renderer;
  });
}

void AddBounds(Engine::Scene& scene) {
  auto& assets = Engine::App::Current().assets;
  Engine::SceneObject& object = scene.Create("Bounds");
  auto& renderer = object.AddComponent<BoundsRenderer>();
  renderer.container = &object.AddChild("Shapes");
  renderer.container->SetLayer(EditorToolsLayer);
  renderer.boundsData = {
      {DynamicBounds::BoxOverride, BoundsShape<Meshing::SimpleScale>(Engine::Mesh::Box())},
      {DynamicBounds::SphereOverride, BoundsShape<Meshing::SimpleScale>(Engine::Mesh::Sphere())},
      {DynamicBounds::CapsuleOverride, BoundsShape<Meshing::Capsule>()}};
  auto& listener = object.AddComponent<BoundsSelectionListener>();
  listener.boundsRenderer = &renderer;
  listener.allowedAbilities = {assets.Get<PropertyModel>(), assets.Get<SkinPropertySprite>()};
  const auto selection = assets.Get<SelectedInstanceData>();
  selection->onAbilitySelected.Add(listener, [&listener] { listener.Show(); });
  selection->onInstanceSelected.Add(listener, [&listener] { listener.Show(); });
  const auto events = assets.Get<EditorEvents>();
  events->onParameterChanged.Add(listener, [&listener] { listener.Show(); });
  events->onParameterHidden.Add(listener, [&listener] { listener.Clear(); });
}

// A picture of a game shows nothing of the editor.
void HideDuringPictures(ScreenshotCapture& pictures, const Engine::Ref<Engine::SceneObject>& canvas) {
  auto& veil = canvas->GetOrAdd<Engine::OpacityGroup>();
  pictures.onCaptureScreenshotStart.Add(veil, [&veil] { veil.alpha = 0; });
  pictures.onCaptureScreenshotEnd.Add(veil, [&veil] { veil.alpha = 1; });
}

void AddPictures(Engine::Scene& scene, const EditorObjects& editor) {
  Engine::SceneObject& object = scene.Create("Pictures");
  auto& pictures = object.AddComponent<ScreenshotCapture>();
  pictures.editModeCamera = editor.camera;
  pictures.screenshotCullingMask = LayerData::MaskOf(EditorToolsLayer);
  pictures.lightTransform = &editor.play.rooms->directionalLight->Object();
  HideDuringPictures(pictures, editor.screen);
  HideDuringPictures(pictures, editor.handles);
  HideDuringPictures(pictures, &editor.loading->Object().Root());
  auto& worlds = object.AddComponent<CaptureWorldThumbnail>();
  worlds.stageRoot = editor.stage->instanceRoot;
  worlds.roomManager = editor.play.rooms;
  worlds.screenshotCapture = &pictures;
  editor.exit->pictures = &worlds;
}

}  // namespace

void AddEditorLooks(Engine::Scene& scene, const EditorObjects& editor) {
  Engine::SceneObject& object = scene.Create("Looks");
  auto& blockout = object.AddComponent<BlockoutManager>();
  blockout.stage = editor.stage;
  StateOf<CurrentEditorState>()->onFocusStateChanged.Add(
      blockout, [&blockout](const EditorFocusState& focus) { blockout.FocusInstance(focus); });
  object.AddComponent<InstanceVisibilityManager>(Veil({0.75f, 0.85f, 1, 0.6f})).stage = editor.stage;
  AddBounds(scene);
  AddPictures(scene, editor);
}

}  // namespace Kelbo::Scenes

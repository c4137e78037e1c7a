#include "Scenes/WorkshopScene.h"

#include "Editor/EditorLoader.h"
#include "Editor/EditorLoaderActions.h"
#include "EditorUI/Workshop/WorkshopCameraManager.h"
#include "EditorUI/Workshop/WorkshopGestures.h"
#include "EditorUI/Workshop/WorkshopPanel.h"
#include "EditorUI/Workshop/WorkshopScale.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "EditorUI/Workshop/WorkshopViews.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderTarget.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/Scenes.h"
#include "Runtime/InputListener.h"
#include "Runtime/LayerData.h"
#include "Runtime/Model.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::Color;
using Engine::Ref;
using Engine::SceneObject;
using Engine::Ui;
using Engine::Vector3;
using View = WorkshopCameraManager::ViewType;

constexpr float viewDistance = 20;
const Color paper(0.93f, 0.94f, 0.985f), gridLine(0.83f, 0.85f, 0.94f);

const Engine::InterfaceTheme& Look() { return Engine::InterfaceTheme::Get(); }

// ---- The world

Engine::Camera& AddCamera(SceneObject& object) {
  auto& camera = object.AddComponent<Engine::Camera>();
  camera.orthographic = true;
  camera.orthographicSize = 3.5f;
  camera.clear = Engine::Camera::Clear::Color;
  camera.background = paper;
  return camera;
}

WorkshopCameraManager& AddCameras(Engine::Scene& scene) {
  SceneObject& root = scene.Create("Cameras");
  auto& cameras = root.AddComponent<WorkshopCameraManager>();

  Engine::Camera& view = AddCamera(root.AddChild("View"));
  view.Object().AddComponent<Engine::CameraBrain>().blendSeconds = 0.35f;
  cameras.viewCamera = &view;
  const struct {
    const char* name;
    Vector3 position, angles;
  } views[] = {{"Front", {0, 2, -viewDistance}, {0, 0, 0}},
               {"Side", {viewDistance, 2, 0}, {0, 270, 0}},
               {"Top", {0, viewDistance, 0}, {90, 0, 0}}};
  for (const auto& [name, position, angles] : views) {
    SceneObject& object = root.AddChild(name);
    object.transform.SetPosition(position);
    object.transform.SetEuler(angles);
    auto& rig = object.AddComponent<Engine::CameraRig>();
    rig.orthographicSize = 3.5f;
    cameras.viewCameras.emplace_back(&rig);
  }

  Engine::Camera& preview = AddCamera(root.AddChild("Preview"));
  preview.GetTransform().SetEuler({25, 325, 0});
  preview.GetTransform().SetPosition(Vector3(0, 0.75f, 0) - preview.GetTransform().Forward() * viewDistance);
  preview.orthographicSize = 2.2f;
  preview.target = std::make_shared<Engine::RenderTarget>(192, 192);
  preview.cullingMask = LayerData::GetMask(LayerData::RaycastMask::Instance);
  preview.background = Look().surface;
  cameras.previewCamera = &preview;

  Engine::Camera& around = AddCamera(root.AddChild("Around"));
  around.cullingMask = preview.cullingMask;
  around.isMain = false;
  around.order = 1;
  around.Object().SetActive(false);
  cameras.modelViewCamera = &around;
  return cameras;
}

// The small picture always shows the whole model.
class PreviewFrame final : public Engine::Component {
 public:
  Ref<Engine::Camera> camera;
  Ref<SceneObject> stage;

  void OnLateUpdate() override {
    std::optional<Engine::Bounds> all;
    for (const auto* shape : stage->AllInChildren<Engine::MeshRenderer>()) {
      if (!all) all = shape->WorldBounds();
      all->Encapsulate(shape->WorldBounds());
    }
    if (!all) return;
    camera->orthographicSize = std::max(all->extents.Length(), 0.5f);
    Engine::Transform& place = camera->GetTransform();
    place.SetPosition(all->center - place.Forward() * viewDistance);
  }
};

// Squared paper behind the shapes, one square for each block of a game's world.
class SquaredPaper final : public Engine::Component {
 public:
  Ref<WorkshopCameraManager> cameras;

  void OnLateUpdate() override {
    const Engine::Transform& view = cameras->viewCamera->GetTransform();
    GetTransform().SetPose(view.Forward() * viewDistance, view.Rotation());
  }
  static std::shared_ptr<Engine::Mesh> MakeMesh() {
    constexpr float reach = 24;
    auto mesh = std::make_shared<Engine::Mesh>();
    Engine::SubMesh& lines = mesh->subMeshes.emplace_back();
    lines.topology = Engine::Topology::Lines;
    for (float at = -reach; at <= reach; ++at)
      for (const Vector3& end : {Vector3(at, -reach, 0), {at, reach, 0}, {-reach, at, 0}, {reach, at, 0}}) {
        lines.indices.push_back(uint32_t(mesh->positions.size()));
        mesh->positions.push_back(end);
      }
    mesh->Apply();
    return mesh;
  }
};

void AddPaper(Engine::Scene& scene, WorkshopCameraManager& cameras) {
  SceneObject& object = scene.Create("Squared paper");
  object.AddComponent<SquaredPaper>().cameras = &cameras;
  auto& renderer = object.AddComponent<Engine::MeshRenderer>();
  renderer.mesh = SquaredPaper::MakeMesh();
  renderer.materials = {std::make_shared<Engine::Material>(gridLine, Engine::Shader::Unlit)};
  renderer.castsShadow = false;
}

// For as long as the workshop is open, the selected shape has an outline, and shapes
// show their own colours: the game below may have night or a filter.
class OwnLooks final : public Engine::Component {
 public:
  void OnEnabled() override { Swap(); }
  void OnDisabled() override { Swap(); }

 private:
  void Swap() {
    Engine::RenderWorld& world = Engine::RenderWorld::Get();
    std::swap(world.outlineLayers, _outlineLayers);
    std::swap(world.environment, _environment);
    std::swap(world.grading, _grading);
  }
  uint32_t _outlineLayers = LayerData::MaskOf(LayerData::Outline);
  Engine::Environment _environment;
  Engine::ColorGrading _grading;
};

// ---- The screen

struct Parts {
  WorkshopStage& stage;
  WorkshopRaycaster& raycaster;
  WorkshopCameraManager& cameras;
};

Ui AddAxes(const Ui& screen, const Parts& workshop) {
  const Ui layer = screen.AddPanel("Axes");
  auto& axes = layer.Get<WorkshopAxes>();
  const auto addLine = [&](const char* name) {
    const Ui line = layer.AddPanel(name).Background(Look().accent);
    line.Get<Engine::Image>().catchesPointers = false;
    line.Get<Engine::Image>().color.a = 0.35f;
    return &line.Element();
  };
  axes.horizontalAxis = addLine("Horizontal");
  axes.horizontalAxis->SetAnchors({0, 0.5f}, {1, 0.5f});
  axes.horizontalAxis->SetSizeDelta({0, 2});
  axes.verticalAxis = addLine("Vertical");
  axes.verticalAxis->SetAnchors({0.5f, 0}, {0.5f, 1});
  axes.verticalAxis->SetSizeDelta({2, 0});
  const auto addCaption = [&](Engine::RectTransform& line, Engine::Vector2 corner, Engine::Vector2 offset) {
    Engine::Label& caption = Ui(line.Object()).AddSmallText("Height");
    caption.color = Look().accent;
    Ui(caption).Size(60, 20).At(corner, offset);
    return &caption;
  };
  axes.horizontalAxisCaption = addCaption(*axes.horizontalAxis, {1, 1}, {-4, 22});
  axes.verticalAxisCaption = addCaption(*axes.verticalAxis, {0, 1}, {8, -130});
  axes.cameras = &workshop.cameras;
  axes.stageOrigin = workshop.stage.stage;
  axes.axisNames = {{{"Width", "Height"}, {"Depth", "Height"}, {"Width", "Depth"}}};
  return layer;
}

Ui AddModelView(const Ui& screen, const Parts& workshop, std::vector<Ui> tools) {
  const Ui layer = screen.AddPanel("All around").Hidden();
  auto& view = layer.Get<WorkshopModelView>();
  view.cameras = &workshop.cameras;
  view.stage = workshop.stage.stage;
  const auto showTools = [tools = std::move(tools)](bool isShown) {
    for (const Ui& each : tools) each.Object().SetActive(isShown);
  };
  view.onShow.Add([showTools] { showTools(false); });
  view.onHide.Add([showTools] { showTools(true); });
  const Ui close(Kit::AddGlassButton(layer, "close", [&view] { view.Hide(); }));
  close.Named("Close view").At({0, 1}, {12, -12});
  return layer;
}

void AddViewTabs(const Ui& parent, WorkshopCameraManager& cameras) {
  const Ui row = parent.AddRow().Spacing(4).Named("Views");
  auto& group = row.Get<Engine::ToggleGroup>();
  for (const auto& [name, view] :
       {std::pair("Front", View::Front), {"Side", View::Side}, {"Top", View::Top}}) {
    Engine::Toggle& tab = row.AddTab(name, &group, [&cameras, view = view](bool isOn) {
      if (isOn) cameras.SetViewActive(view);
    });
    Ui(tab).Width(60).Padding({4, 0});
    if (view == View::Front) tab.SetOnSilently(true);
  }
}

// Says what to do with an empty stage, and how a save has ended.
class Hint final : public Engine::Component {
 public:
  Ref<WorkshopStage> stage;
  Ref<Engine::Label> text;

  void OnCreated() override {
    stage->onSaved.Add(*this, [this] { _news = "Your model is saved."; });
    stage->onSaveFailed.Add(*this, [this] { _news = "That could not be saved. Try again in a moment."; });
    // Whoever goes on building changes what was saved.
    Engine::App::Current().System<Engine::Input>().onFingerDown.Add(
        *this, [this](const Engine::Finger&) { _news = ""; });
  }
  void OnLateUpdate() override {
    const bool isEmpty = stage->GetModel() && stage->GetModel()->Shapes().empty();
    const char* said = isEmpty && !*_news ? "Drag a shape here." : _news;
    if (text->Text() != said) text->SetText(said);
    text->Object().Parent()->SetActive(*said != 0);
  }

 private:
  const char* _news = "";
};

void AskBeforeLeaving(const Ui& screen, WorkshopStage& stage) {
  if (!stage.HasChanges()) return stage.ExitWithoutSaving();
  const Ui card = screen.AddDialog();
  const Ref<SceneObject> dialog(card.Object().Parent());
  Cover::AddTo(*dialog, [dialog] { dialog->Destroy(); });
  card.AddTitle("Keep your model?");
  card.AddText("It has changes that are not saved yet.");
  card.AddButton(
      "Save",
      [&stage, dialog] {
        dialog->Destroy();
        stage.SaveAndExit().Detach();
      },
      ButtonLook::Primary);
  card.AddButton(
      "Go on building", [dialog] { dialog->Destroy(); }, ButtonLook::Quiet);
  card.AddButton(
      "Throw the changes away",
      [&stage, dialog] {
        dialog->Destroy();
        stage.ExitWithoutSaving();
      },
      ButtonLook::Danger);
}

// What works on the selected shape.
class ShowsWithSelection final : public Engine::Component {
 public:
  Ref<WorkshopStage> stage;
  Ref<SceneObject> shown;
  void OnLateUpdate() override { shown->SetActive(stage->Selected() != nullptr); }
};

void AddTools(const Ui& screen, const Parts& workshop, LoadingUI& loading, Engine::Image& colorPreview,
              WorkshopDrag& drag, const std::vector<Ui>& guides) {
  WorkshopStage& stage = workshop.stage;
  const Ui tools = screen.AddPanel("Tools");
  const Ui area = tools.AddPanel("Area");  // beside the palette

  const Ui top = area.AddRow().Spacing(8).Named("Top");
  top.Element().SetAnchors({0, 1}, {1, 1});
  top.Element().SetPivot({0.5f, 1});
  top.Element().SetSizeDelta({-24, 44});
  top.Element().SetAnchoredPosition({0, -12});
  const auto leave = [screen, &stage] { AskBeforeLeaving(screen, stage); };
  Ui(Kit::AddGlassButton(top, "back", leave)).Named("Leave");
  Cover::AddTo(tools, leave);
  top.AddSpace();
  AddViewTabs(top, workshop.cameras);
  top.AddSpace();
  top.AddButton(
      "check", "Done", [&stage] { stage.SaveAndExit().Detach(); }, ButtonLook::Primary);

  const Ui palette = tools.AddColumn().Spacing(12).Padding(16).Background(Look().surface).Named("Palette");
  WorkshopPanel::AddTo(palette, stage, workshop.raycaster, colorPreview);
  ShapeTransformInput& numbers = ShapeTransformInput::AddTo(palette, stage);

  // Opened once the rest is there, since they cover it.
  const Ui layers = screen.AddPanel("Layers");
  std::vector<Ui> hidden = guides;
  hidden.push_back(tools);
  auto& around = AddModelView(layers, workshop, std::move(hidden)).Get<WorkshopModelView>();
  WorkshopLibrary& library = WorkshopLibrary::AddTo(layers, stage, loading);

  const Ui side = area.AddColumn().Spacing(8).FitContents(true, true).Named("Side");
  side.At({1, 1}, {-12, -68});
  const Ui picture = side.AddRowButton([&around] { around.Show(); }).Named("Preview").Padding(0);
  picture.Background(Look().surface, Look().surfaceRadius).Size(96, 96);
  auto& image = picture.AddPanel("Picture").Fill(4).Get<Engine::RawImage>();
  image.texture = workshop.cameras.previewCamera->target;
  image.radius = Look().radius;
  image.catchesPointers = false;
  const Ui buttons = side.AddRow().Spacing(8).Named("Buttons");
  const Ui exact(Kit::AddGlassButton(buttons, "number", [&numbers] { numbers.ToggleInput(); }));
  exact.Named("Numbers button");
  side.Object().AddComponentWith<ShowsWithSelection>([&](ShowsWithSelection& made) {
    made.stage = &stage;
    made.shown = &exact.Object();
  });
  Ui(Kit::AddGlassButton(buttons, "people", [&library] { library.Show(); })).Named("Library button");
  side.AddButton("Save", [&stage] { stage.Save().Detach(); });

  const Ui said = Kit::AddGlass(area).Named("Hint").At({0.5f, 0}, {0, 24});
  Engine::Label& words = said.AddText("Drag a shape here.");
  words.color = Look().onGlass;
  area.Object().AddComponentWith<Hint>([&](Hint& hint) {
    hint.stage = &stage;
    hint.text = &words;
  });

  const Ui bin = area.AddPanel("Bin").Background(Look().danger, 36).Size(72, 72).At({0.5f, 0}, {0, 16});
  bin.Hidden();
  Engine::Icon& icon = bin.AddIcon("trash");
  icon.size = 32;
  icon.color = Look().onAccent;
  Ui(icon).Size(32, 32).At({0.5f, 0.5f});
  drag.bin = &bin.Element();

  // At the bottom or at the left edge; the picture keeps the rest.
  Kit::OnShape(screen, [screen, palette, area, camera = workshop.cameras.viewCamera](ScreenShape shape) {
    constexpr float height = 288, width = 280;
    const Engine::Vector2 size = screen.Element().Size();
    Engine::RectTransform& rect = palette.Element();
    const bool isUpright = shape == ScreenShape::Upright;
    rect.SetAnchors({0, 0}, isUpright ? Engine::Vector2(1, 0) : Engine::Vector2(0, 1));
    rect.SetPivot({0, 0});
    rect.SetSizeDelta(isUpright ? Engine::Vector2(0, height) : Engine::Vector2(width, 0));
    rect.SetAnchoredPosition({});
    area.Element().Fill(isUpright ? 0 : width, isUpright ? height : 0, 0, 0);
    const float x = isUpright ? 0 : width / size.x, y = isUpright ? height / size.y : 0;
    camera->viewport = {x, y, 1 - x, 1 - y};
  });
}

void Leave(const std::string& savedModel) {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  std::shared_ptr<UpdateModelInstancesEditorAction> action;
  if (!savedModel.empty()) {
    action = assets.Get<UpdateModelInstancesEditorAction>();
    action->SetUpdatedModel(savedModel);
  }
  Engine::SceneManager& scenes = Engine::App::Current().scenes;
  if (scenes.Loaded().size() > 1)
    assets.Get<EditorLoader>()->UnloadLastScene(action);
  else
    scenes.Load(Title).Detach();  // opened by itself, there is nothing below
}

}  // namespace

void BuildWorkshop(Engine::Scene& scene) {
  scene.Create("Looks").AddComponent<OwnLooks>();
  SceneObject& sun = scene.Create("Sun");
  sun.transform.SetEuler({50, 325, 0});
  sun.AddComponent<Engine::Light>();

  WorkshopCameraManager& cameras = AddCameras(scene);
  AddPaper(scene, cameras);
  SceneObject& root = scene.Create("Workshop");
  auto& stage = root.AddComponent<WorkshopStage>();
  stage.stage = &scene.Create("Stage");
  stage.mainCamera = cameras.viewCamera;
  auto& frame = root.AddComponent<PreviewFrame>();
  frame.camera = cameras.previewCamera;
  frame.stage = stage.stage;
  stage.onFinished.Add(Leave);
  auto& raycaster = root.AddComponent<WorkshopRaycaster>();
  raycaster.mainCamera = cameras.viewCamera;
  const Parts workshop{stage, raycaster, cameras};

  auto& select = root.AddComponent<ShapeSelect>();
  select.stage = &stage;
  select.raycaster = &raycaster;
  auto& drag = root.AddComponent<WorkshopDrag>();
  drag.stage = &stage;
  drag.raycaster = &raycaster;
  drag.cameras = &cameras;
  auto& clone = root.AddComponent<WorkshopClone>();
  clone.stage = &stage;
  clone.raycaster = &raycaster;
  auto& pinch = root.AddComponent<WorkshopPinch>();
  pinch.stage = &stage;
  pinch.cameras = &cameras;
  auto& listener = root.AddComponent<InputListener>();
  listener.onGestureData.Add(pinch, [&pinch](const Gesture& gesture) { pinch.ProcessGesture(gesture); });
  listener.onSlowTap.Add(select, [&select](const Gesture& tap) { select.SelectAt(tap.position); });

  const Ui screen = Ui::Screen(scene, "Workshop screen");
  const Ui axes = AddAxes(screen, workshop), handles = screen.AddPanel("Handles");
  WorkshopScale::AddTo(handles, stage, *cameras.viewCamera);
  const Ui front = Ui::Screen(scene, "In front", 10);
  LoadingUI& loading = LoadingUI::AddTo(front);
  stage.loadingUI = &loading;
  const Ui dragged = front.AddPanel("Colour").Background(Color::White, 22).Size(44, 44).At({0.5f, 0.5f});
  dragged.Hidden();
  auto& preview = dragged.Get<Engine::Image>();
  preview.catchesPointers = false;
  preview.borderWidth = 3;
  preview.borderColor = Look().surface;
  AddTools(screen, workshop, loading, preview, drag, {axes, handles});
}

}  // namespace Kelbo::Scenes

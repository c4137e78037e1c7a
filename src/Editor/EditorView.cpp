#include "Behaviours/CameraProperties.h"
#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkin.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorParts.h"
#include "Editor/EditorStateController.h"
#include "Editor/GameEditor.h"
#include "Editor/GameEditorCameraMovement.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaintPlaneController.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/PreviewTags.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/Scene.h"
#include "Runtime/CameraManager.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::Scenes {
namespace {

constexpr int gridCells = 100;
constexpr Engine::Vector3 gridOffset{0.02f, 0.02f, -0.02f};  // just before the faces of the blocks

// A cell of the grid: its lines run through the edges of the picture.
std::shared_ptr<Engine::Material> MakeGrid() {
  constexpr int size = 64, line = 2;
  auto cell = std::make_shared<Engine::Texture>(size, size);
  cell->wrap = Engine::TextureWrap::Repeat;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const int edge = std::min({x, y, size - 1 - x, size - 1 - y});
      cell->SetPixel(x, y, Engine::Color(1, 1, 1, edge < line ? 0.55f : 0.06f).ToColor32());
    }
  auto look = std::make_shared<Engine::Material>(Engine::Color::White, Engine::Shader::Unlit);
  look->blend = Engine::BlendMode::Alpha;
  look->doubleSided = true;
  look->mainTexture = cell;
  look->textureScale = {gridCells, gridCells};
  return look;
}

// A plane of cells in the level, hidden until somebody paints.
Engine::MeshRenderer& AddGrid(const LevelBuilderBase& builder, PlaneDirection direction,
                              Engine::Vector3 corner, const std::shared_ptr<Engine::Material>& look) {
  constexpr Engine::Vector3 turns[] = {{0, 90, 0}, {90, 0, 0}, {0, 0, 0}};
  Engine::SceneObject& object = builder.Object().AddChild("Grid");
  object.AddComponent<Engine::IgnoreRuntimePreviewGeneratorTag>();
  object.SetLayer(EditorToolsLayer);
  object.transform.SetLocalEuler(turns[size_t(direction)]);
  object.transform.SetLocalScale(Engine::Vector3::One * gridCells);
  object.transform.SetLocalPosition(gridOffset + corner);
  auto& renderer = object.AddComponent<Engine::MeshRenderer>();
  renderer.mesh = Engine::Mesh::Quad(10);
  renderer.materials = {look};
  renderer.castsShadow = false;
  renderer.SetEnabled(false);
  return renderer;
}

// Nobody else tells of a finger that began on the world and is lifted over a button;
// without it a stroke would go on with the next touch.
void EndStrokesOverButtons(const EditorObjects& editor, GameEditorCameraMovement& camera) {
  Engine::App::Current().System<Engine::Input>().onFingerUp.Add(
      camera, [&camera, states = editor.states](const Engine::Finger& finger) {
        if (finger.startedOverInterface || !finger.isOverInterface) return;
        const Gesture release{.type = InputGesture::Release,
                              .position = finger.position,
                              .startPosition = finger.startPosition,
                              .fingerCount = 1};
        states->ProcessGesture(release);
        camera.ProcessGesture(release);
      });
}

// While a game's camera is set, the player looks through it.
class CameraView final : public Engine::Component {
 public:
  EditorObjects editor;

  void SetFocus(const EditorFocusState& focus) {
    // A test has the cameras for itself.
    if (focus.entityFocusMode == EntityFocusMode::None) return;
    const bool isCamera = focus.instance && focus.instance->GetEntity().HasProperty<PropertyTagCamera>();
    if (isCamera)
      LookThrough(focus.instance->GetEntity());
    else if (_isLooking)
      LookBack();
  }
  void Refresh() {
    const auto selection = StateOf<SelectedInstanceData>();
    if (_isLooking && selection->IsCamera()) LookThrough(selection->GetEntity());
  }

 private:
  void LookThrough(const Entity& camera) {
    ShowFollowed(nullptr);
    const PropertyState* follows = camera.GetPropertyState(*EntitySettings::FindKind("CameraFollow"));
    const IParameter* who =
        follows ? follows->GetParameter(*EntitySettings::FindType("CameraFollow.followTarget")) : nullptr;
    const auto followed = who ? who->Get<Engine::Ref<Entity>>() : Engine::Ref<Entity>();
    ShowFollowed(followed ? editor.stage->FindFirst(*followed) : nullptr);
    editor.play.cameras->SetCameraEnabled(true);
    editor.camera->Object().SetActive(false);
    _isLooking = true;
  }

  void LookBack() {
    ShowFollowed(nullptr);
    editor.play.cameras->SetCameraEnabled(false);
    editor.camera->Object().SetActive(true);
    _isLooking = false;
  }

  void ShowFollowed(const Instance* instance) {
    if (_skinHidden) _skinHidden->HideFromItself(false);
    _skinHidden = nullptr;
    CameraManager& cameras = *editor.play.cameras;
    cameras.SetFollowTarget(nullptr);
    if (!instance) return;
    cameras.SetFollowTarget(&CameraTargetOf(*instance, cameras));
    // Nobody sees himself with his own eyes.
    if (cameras.GetPreset().type != CameraType::FirstPerson) return;
    _skinHidden = instance->GetProperty<InstanceSkin>();
    if (_skinHidden) _skinHidden->HideFromItself(true);
  }

  Engine::Ref<InstanceSkin> _skinHidden;
  bool _isLooking = false;
};

void AddCameraView(const EditorObjects& editor) {
  auto& view = editor.cameraTarget->AddComponent<CameraView>();
  view.editor = editor;
  StateOf<CurrentEditorState>()->onFocusStateChanged.Add(
      view, [&view](const EditorFocusState& focus) { view.SetFocus(focus); });
  editor.editor->events->onParameterChanged.Add(view, [&view] { view.Refresh(); });
}

}  // namespace

void AddEditorView(Engine::Scene&, const EditorObjects& editor) {
  auto& camera = editor.cameraTarget->AddComponent<GameEditorCameraMovement>();
  camera.target = editor.cameraTarget;
  camera.cameras = {editor.orbit};
  camera.orbitCamera = editor.orbit;
  camera.rooms = editor.play.rooms;
  Engine::RigAxis& pitch = editor.orbit->panTilt->pitch;
  // What lies nearer than the middle follows the fingers.
  pitch.speed = -1;
  pitch.min = -20;
  pitch.max = 89;

  auto& listener = *editor.play.controller->Object().GetComponent<InputListener>();
  listener.onGestureData.Add(camera, [&camera](const Gesture& gesture) { camera.ProcessGesture(gesture); });
  listener.onSlowTap.Add(*editor.states,
                         [states = editor.states](const Gesture& tap) { states->ProcessGesture(tap); });
  EndStrokesOverButtons(editor, camera);
  StateOf<CurrentEditorState>()->onFocusStateChanged.Add(
      camera, [&camera](const EditorFocusState& focus) { camera.SetFocus(focus); });
  editor.paintMode->onPaintModeToggled.Add(camera, [&camera](bool isOn) { camera.OnPaintModeChanged(isOn); });
  editor.editor->events->onPlaytest.Add(camera, [&camera](bool begins) { camera.OnPlaytest(begins); });

  AddCameraView(editor);
  auto& plane = editor.cameraTarget->AddComponent<PaintPlaneController>();
  plane.editCamera = &camera;
  const auto grid = MakeGrid();
  for (const auto& builder : editor.play.rooms->levelBuilders)
    builder->AddGrids([&](PlaneDirection direction, Engine::Vector3 corner) -> Engine::MeshRenderer& {
      return AddGrid(*builder, direction, corner, grid);
    });
}

}  // namespace Kelbo::Scenes

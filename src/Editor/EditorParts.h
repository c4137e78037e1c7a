#pragma once

#include "Engine/Core/Ref.h"
#include "Runtime/PlayObjects.h"

namespace Engine {
class Camera;
class CameraRig;
class Scene;
class SceneObject;
}  // namespace Engine

namespace Kelbo {
class AutosaveHandler;
class Bootstrapper;
class EditorKeys;
class EditorStateController;
class EntityProxyController;
class ExitEditor;
class GameEditor;
class KitManager;
class LoadingUI;
class PaintModeController;
class PlayController;
class WorldGridUI;
}  // namespace Kelbo

namespace Kelbo::Scenes {

// The editor's scene has two stages: one for what is edited, one for the test play.
// Both show the worlds of one room.
//
// Each further part of the editor has a file of its own with one function,
//
//   void AddTransformWidget(Engine::Scene& scene, const EditorObjects& editor);
//
// and one line in `BuildEditor`, at the place that is marked for it there. It makes
// its objects and joins them: sets fields of the objects below, which are inert
// until the builder returns, and listens to the state assets (`CurrentEditorState`,
// `SelectedInstanceData`, `EntityPaletteData`, …) and to `EditorEvents`.
struct EditorObjects {
  // What plays a test. `play.stage` is the test's own.
  PlayObjects play;
  // What is edited.
  Engine::Ref<Stage> stage;
  // Changes the game; `editor->tooltipManager` is set by whoever shows tooltips.
  Engine::Ref<GameEditor> editor;
  // Its object holds the controller of each state:
  // `states->Object().GetInChildren<ManipulationController>(true)->transformWidget = …`
  Engine::Ref<EditorStateController> states;
  Engine::Ref<PaintModeController> paintMode;
  Engine::Ref<PlayController> playtest;
  Engine::Ref<EntityProxyController> proxies;
  Engine::Ref<ExitEditor> exit;
  Engine::Ref<AutosaveHandler> autosave;
  Engine::Ref<EditorKeys> keys;
  Engine::Ref<Bootstrapper> loader;

  // The editor's eye, which is off during a test, and what it looks at.
  Engine::Ref<Engine::Camera> camera;
  Engine::Ref<Engine::CameraRig> orbit;
  Engine::Ref<Engine::SceneObject> cameraTarget;

  // A canvas for the handles of what is selected, below the pages.
  Engine::Ref<Engine::SceneObject> handles;
  // The map of worlds: `worldGrid->Object().SetActive(true)` opens it.
  Engine::Ref<WorldGridUI> worldGrid;
  // Packs things for other games, and unpacks them.
  Engine::Ref<KitManager> kits;
  // A canvas for the editor's pages, above the game's own interface, and the overlay
  // above everything.
  Engine::Ref<Engine::SceneObject> screen;
  Engine::Ref<LoadingUI> loading;
  // What the editor has to say, one below the other.
  Engine::Ref<Engine::SceneObject> notices;
};

// Grids, previews and the like lie on it: they are for whoever builds, and in no picture
// of the game.
constexpr int EditorToolsLayer = 14;

// ---- What the scene has beside its core; each part joins itself to that.

// The camera follows fingers, mouse and focus; the paint plane follows the camera.
void AddEditorView(Engine::Scene& scene, const EditorObjects& editor);
// Handles around the selected thing, and around the selected element of the screen.
void AddTransformWidgets(Engine::Scene& scene, const EditorObjects& editor);
// Outlines, ghosts and greys, bounds, and the pictures of worlds and drafts.
void AddEditorLooks(Engine::Scene& scene, const EditorObjects& editor);
// Sets `editor.worldGrid`. It needs the looks.
void AddWorldGrid(Engine::Scene& scene, EditorObjects& editor);
// What others paint again shows. It needs the loader.
void AddPaintedAnew(Engine::Scene& scene, const EditorObjects& editor);
// Sets `editor.kits`.
void AddKits(Engine::Scene& scene, EditorObjects& editor);

}  // namespace Kelbo::Scenes

#include "Editor/EditorParts.h"
#include "Editor/GameEditorCameraMovement.h"
#include "Editor/OpenGame.h"
#include "Editor/ScreenshotCapture.h"
#include "Editor/WorldGrid.h"
#include "Editor/WorldGridUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Scene.h"
#include "Runtime/Entity.h"

namespace Kelbo::Scenes {

void AddWorldGrid(Engine::Scene& scene, EditorObjects& editor) {
  auto& grid = scene.Create("World grid").AddComponent<WorldGrid>();
  grid.roomManager = editor.play.rooms;
  grid.paintModeController = editor.paintMode;
  grid.stage = editor.stage;
  grid.portalPrototype = Engine::App::Current().assets.Get<Entity>("Portal");
  StateOf<OpenGame>()->onNewsShown.Add(grid, [&grid] { grid.LinkNeighbors(); });

  auto& map = WorldGridUI::AddTo(Engine::Ui::Screen(scene, "Map", 12));
  map.worldGrid = &grid;
  map.roomManager = editor.play.rooms;
  map.captureWorldThumbnail = scene.Find<CaptureWorldThumbnail>(true);
  map.onWorldSelected.Add([&map, target = editor.cameraTarget] {
    target->GetComponent<GameEditorCameraMovement>()->LookAtLevel();
    map.Object().SetActive(false);
  });
  editor.worldGrid = &map;
}

}  // namespace Kelbo::Scenes

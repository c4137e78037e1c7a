#include "Scenes/PlayScene.h"

#include "App/GamePlayUI.h"
#include "App/Map/NodeProvider.h"
#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Builders/PaintedContentLoader.h"
#include "Builders/SideScrolling/SideScrollingLevelBuilder.h"
#include "Builders/TopDown/TopDownLevelBuilder.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Foundation/CurrentGame.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/CameraManager.h"
#include "Runtime/GameController.h"
#include "Runtime/PlayObjects.h"
#include "Scenes/PlayNews.h"
#include "Scenes/PlayPanels.h"
#include "Widgets/ScreenSounds.h"
#include "Widgets/UnsavedNotice.h"

namespace Kelbo::Scenes {

void AddLevelBuilders(Engine::Scene& scene, const PlayObjects& play) {
  play.AddLevelBuilder(scene.Create("Level").AddComponent<VoxelLevelEditor::VoxelLevelBuilder>());
  play.AddLevelBuilder(scene.Create("Buildings").AddComponent<EdificeLevelEditor::EdificeLevelBuilder>());
  play.AddLevelBuilder(
      scene.Create("Top-down level").AddComponent<TopDownLevelEditor::TopDownLevelBuilder>());
  play.AddLevelBuilder(scene.Create("Side-scrolling level")
                           .AddComponent<SideScrollingLevelEditor::SideScrollingLevelBuilder>());
}

static GamePlayUI& AddPlay(Engine::Scene& scene) {
  const PlayObjects play = PlayObjects::Add(scene);
  ScreenSounds::AddTo(scene);
  AddLevelBuilders(scene, play);
  GamePlayUI& panels = AddPlayPanels(scene, play);
  AddAchievements(panels, play);
  UnsavedNotice::AddTo(scene);

  auto& loader = scene.Create("Bootstrapper").AddComponent<Bootstrapper>();
  Engine::AssetStore& assets = Engine::App::Current().assets;
  loader.loadStrategies = {assets.Get<LocalLoadStrategy>(), assets.Get<RemoteLoadStrategy>()};
  AddPaintedContentLoaders(loader);
  loader.onLoadFailed.Add(panels, [&panels] { panels.endGamePanel->OnCannotOpen(true); });
  loader.onDataProcessed.Add(*play.controller, [play] {
    play.controller->Play();
    play.cameras->UpdateFromSettings();
  });
  return panels;
}

void BuildPlay(Engine::Scene& scene) { AddPlay(scene); }

void BuildMapPlay(Engine::Scene& scene) {
  GamePlayUI& panels = AddPlay(scene);
  if (const auto& map = Engine::App::Current().assets.Get<CurrentGame>()->Opened().map)
    AddQuestGoalPanel(panels, map);
}

}  // namespace Kelbo::Scenes

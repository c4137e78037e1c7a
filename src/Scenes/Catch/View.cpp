#include "Scenes/Catch/View.h"

#include "Catch/Ads/AdScreens.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Level/LevelHandler.h"
#include "Catch/Quests/QuestPreview.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Ship/CatchBase.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Scene.h"
#include "Scenes/Catch/ViewParts.h"

namespace Kelbo::Scenes {
namespace {

// What the world does by itself in this state.
template <class T>
T& AddSequence(Engine::Scene& scene, const char* name, CatchState state) {
  Engine::SceneObject& object = scene.Create(name);
  CatchKit::ShowIn(object, state);
  return object.AddComponent<T>();
}

}  // namespace

void AddCatchView(Engine::Scene& scene) {
  AddWorldCamera(scene, CatchSea);
  // Above all that stands in the world, and on its plane: stars fly to the level. Below the
  // other screens, which may cover it.
  const Engine::Ui screen = Engine::Ui::Screen(scene, "Catch controls", 90);
  screen.Get<Engine::Canvas>().mode = Engine::CanvasMode::Camera;
  const Engine::Ui canvas = AddAboveBanner(screen);
  AddWorldStick(canvas, CatchState::Hub);
  AddLevelBar(canvas);
  AddDeadPanel(canvas);
  AddAreaUnlockPanel(canvas);
  AddLevelUp(scene, canvas);
  CatchKit::AddClickSounds(canvas);
  AddSequence<AreaUnlockPreview>(scene, "Area preview", CatchState::AreaUnlockPreview);
  AddSequence<QuestPreview>(scene, "Quest preview", CatchState::QuestPreview).cameraManager =
      scene.Find<CatchCamera>(true);
  AddSequence<ShipTransformSequence>(scene, "Ship transformation", CatchState::ShipTransform);
}

}  // namespace Kelbo::Scenes

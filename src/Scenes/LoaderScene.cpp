#include "Scenes/LoaderScene.h"

#include "Database/CurrentGame.h"
#include "Database/Loader.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Collections.h"
#include "Foundation/INodeProvider.h"
#include "Foundation/ObjectID.h"
#include "Foundation/Scenes.h"
#include "Scenes/AppNotices.h"

namespace Kelbo::Scenes {

void BuildLoader(Engine::Scene& scene) {
  AddAppNotices(scene);
  Engine::AssetStore& assets = Engine::App::Current().assets;
  auto simple = assets.Get<SimpleLoaderStrategy>();
  auto single = assets.Get<SingleLoaderStrategy>();
  single->singleGameGuid = assets.Get<SingleGameGuid>();
  single->currentGame = assets.Get<CurrentGame>();
  auto advanced = assets.Get<AdvancedLoaderStrategy>();
  advanced->provider = FirstOrDefault(assets.All<INodeProvider>(), nullptr);
  advanced->currentGame = assets.Get<CurrentGame>();

  Kelbo::Loader& loader = scene.Create("Loader").AddComponent<Kelbo::Loader>();
  loader.selectedTarget = assets.Get<SelectedBuildTarget>();
  loader.loaders = {{KelboBuildTarget::Player, simple},
                    {KelboBuildTarget::Editor, simple},
                    {KelboBuildTarget::Playtest, simple},
                    {KelboBuildTarget::Single, single},
                    {KelboBuildTarget::Currency, advanced}};
  loader.sceneIndex = TitleSceneIndex;
  // An app about one game has that in place of the home screens.
  if (loader.selectedTarget->target == KelboBuildTarget::Single)
    Engine::App::Current().scenes.SetBuildIndices({Loader, PlayLevel});
}

}  // namespace Kelbo::Scenes

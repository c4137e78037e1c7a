/*
 * Gives the ways to leave the boot scene: load the given scene, open one fixed game first, or
 * start a new player in the map's first game. Where a game is opened, that happens before the
 * scene load is requested, so the choice is already made when the scene starts.
 */
#include "Database/LoaderStrategy.h"

#include "Database/CurrentGame.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/INodeProvider.h"
#include "Foundation/ObjectID.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

using Engine::App;
using Engine::Task;

Task<> SimpleLoaderStrategy::Load(int sceneIndex) { return App::Current().scenes.Load(sceneIndex); }

void SingleLoaderStrategy::Describe(Engine::Fields<SingleLoaderStrategy>& f) {
  f.Field("singleGameGuid", &SingleLoaderStrategy::singleGameGuid)
      .Field("currentGame", &SingleLoaderStrategy::currentGame);
}

Task<> SingleLoaderStrategy::Load(int sceneIndex) {
  currentGame->Open({singleGameGuid->guid, "public", singleGameGuid->worldGuid});
  return App::Current().scenes.Load(sceneIndex);
}

void AdvancedLoaderStrategy::Describe(Engine::Fields<AdvancedLoaderStrategy>& f) {
  f.Field("currentGame", &AdvancedLoaderStrategy::currentGame)
      .Field("hasPlayedKey", &AdvancedLoaderStrategy::hasPlayedKey);
}

Task<> AdvancedLoaderStrategy::Load(int sceneIndex) {
  App& app = App::Current();
  if (app.preferences.Has(hasPlayedKey)) return app.scenes.Load(sceneIndex);
  // Node 0 is selected first, so that the node asked for next is the map's first.
  if (provider) provider->SelectNode(0);
  const auto node = provider ? provider->GetSelectedNode() : nullptr;
  if (!node) return app.scenes.Load(sceneIndex);  // an app whose map is still empty
  // Set only once a node is found; with an empty map the first launch is still to come.
  app.preferences.SetInt(hasPlayedKey, 1);
  currentGame->Open(provider->GameOf(*node));
  return app.scenes.Load(Scenes::Play);
}

}  // namespace Kelbo

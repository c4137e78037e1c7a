/*
 * Brings the saved world into the scene and moves the player to another one. On creation it first
 * raises the player's level and skills to what the completed worlds grant, then instantiates the
 * current world. ChangeWorld writes the new world into the save and the shared state before it
 * loads the scene, because this component does not outlive the load.
 */
#include "Catch/Start/CatchWorldLoader.h"

#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

// Searched for on each call, as no pointer to it would stay valid across a load.
CatchWorldLoader* CatchWorldLoader::Instance() {
  return Engine::App::Current().scenes.FindFirst<CatchWorldLoader>();
}

void CatchWorldLoader::OnCreated() {
  _currentWorld = StateOf<CurrentCatchWorld>();
  // Comes before the world is made, so its objects meet the corrected level and skills.
  VerifyPlayerWorldData();
  _currentWorld->current()->worldPrefab->Instantiate();
}

// From the first on; a world counts once its ship is complete and leads on.
static std::vector<const CatchWorldData*> CompletedWorlds(const CatchWorldData& current) {
  std::vector<const CatchWorldData*> chain = current.Earlier();
  std::reverse(chain.begin(), chain.end());
  // A world that is already in the chain ends the walk, so links that lead back, such as 0 to 1 to
  // 0, cannot loop forever.
  for (const CatchWorldData* world = &current;
       world && std::find(chain.begin(), chain.end(), world) == chain.end(); world = world->next.get())
    chain.push_back(world);
  std::stable_sort(chain.begin(), chain.end(),
                   [](const auto* a, const auto* b) { return a->index < b->index; });
  auto isCompleted = [](const CatchWorldData* world) {
    return world->next && world->ship && world->ship->save->complete;
  };
  // Cuts at the first world that is not completed: of complete, complete, open, complete, only the
  // first two stay.
  chain.erase(std::find_if_not(chain.begin(), chain.end(), isCompleted), chain.end());
  return chain;
}

void CatchWorldLoader::VerifyPlayerWorldData() const {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto meta = SaveLoadController::Get<PlayerMetaData>();
  const auto config = assets.Get<PlayerDataConfig>();
  int level = 0;
  Engine::OrderedMap<DynamicSkillType, int> skillLevels;
  for (const CatchWorldData* world : CompletedWorlds(*_currentWorld->current())) {
    // Each completed world counts its playerLevels and one more: worlds with 4 and 6 give 5 + 7 =
    // 12.
    level += world->playerLevels + 1;
    // Only raises the tier: a completed world with index 2 lifts 1 to 3, but leaves 4 alone.
    if (meta->highestWorldTier < world->index + 1) meta->Edit()->highestWorldTier = world->index + 1;
    // Levels of the same skill add up over the worlds, so 2 and 3 make a minimum of 5.
    for (const auto& [skill, levels] : world->skillLevels) skillLevels[skill] += levels;
  }
  PlayerData& player = *SaveLoadController::Get<PlayerData>()->Edit();
  for (const auto& [skill, levels] : skillLevels)
    player.SetSkillMinLevel(*config->dynamicSkills.At(skill), levels);
  assets.Get<LevelManager>()->ForceLevel(level);
  player.Init(*config);
}

// The load ends this component, so it only hands over what is needed.
static Engine::Task<> LoadCatchScene([[maybe_unused]] LoadingBlock block) {
  // The block is held by this coroutine, so it lasts until the load has ended.
  const Engine::Task<> loading = Engine::App::Current().scenes.Load(Scenes::Catch);
  co_await loading;
}

void CatchWorldLoader::ChangeWorld(int index) {
  // Looked up before anything is written, so an unknown index leaves the save and the state as
  // they were.
  const auto next = CatchWorldData::WithIndex(uint32_t(index));
  if (!next) throw Engine::ArgumentError("There is no world " + std::to_string(index) + ".");
  // Its creatures are worth what they are in their own world.
  if (auto* player = PlayerController::Instance()) player->OnProcessCargo();
  SaveLoadController::Get<PlayerMetaData>()->Edit()->currentWorldTier = uint32_t(index);
  _currentWorld->SetCurrentWorld(uint32_t(index));
  Engine::App::Current().assets.Get<IntEvent>(CatchChannels::WorldChange)->Invoke(index);
  PlayerPositionSaver::SavePosition(next->playerSpawnPosition);
  _currentWorld->pendingWorldChange = true;
  LoadingBlock block = loadingUI ? loadingUI->CreateLoadingBlock("Loading") : LoadingBlock();
  CatchFSM::ChangeState(CatchState::Hub);
  LoadCatchScene(std::move(block)).Detach();
}

}  // namespace Kelbo

/*
 * Answers questions about a world's place in the chain of worlds and whether the player may move
 * on. The links between worlds come from the data, while progress is read from the quest save, the
 * ship and the bank on each call, so nothing here has to be refreshed. WithIndex turns a number
 * into a world, and CurrentCatchWorld uses it to set the current one.
 */
#include "Catch/Region/CatchWorldData.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void CatchWorldData::Describe(Engine::Fields<CatchWorldData>& f) {
  f.Field("guid", &CatchWorldData::guid)
      .Field("title", &CatchWorldData::title)
      .Field("index", &CatchWorldData::index)
      .Field("bgm", &CatchWorldData::bgm)
      .Field("icon", &CatchWorldData::icon)
      .Field("playerSpawnPosition", &CatchWorldData::playerSpawnPosition)
      .Field("worldPrefab", &CatchWorldData::worldPrefab)
      .Field("previous", &CatchWorldData::previous)
      .Field("next", &CatchWorldData::next)
      .Field("ship", &CatchWorldData::ship)
      .Field("questList", &CatchWorldData::questList)
      .Field("forecast", &CatchWorldData::forecast)
      .Field("playerLevels", &CatchWorldData::playerLevels)
      .Field("skillLevels", &CatchWorldData::skillLevels);
}

std::vector<const CatchWorldData*> CatchWorldData::Earlier() const {
  std::vector<const CatchWorldData*> worlds;
  // Worlds that lead to each other in a circle end where it closes.
  for (auto world = previous.get(); world && !Contains(worlds, world); world = world->previous.get())
    worlds.push_back(world);
  return worlds;
}

int CatchWorldData::SkillLevels(DynamicSkillType type) const { return GetOrDefault(skillLevels, type); }

bool CatchWorldData::AreQuestsDone() const {
  const auto save = SaveLoadController::Get<CatchQuestSave>();
  // A world without a quest list is not done, but one with an empty list is, as all_of holds for
  // no elements.
  return questList &&
         std::ranges::all_of(questList->quests, [&](const auto& quest) { return save->IsCompleted(*quest); });
}

bool CatchWorldData::CanSailOn() const {
  // The tier counts from 0, so a ship with 4 icons has to be at tier 3: at tier 2, 3 is less than
  // 4 and the answer is no.
  if (!next || !ship || ship->save->complete || ship->tier() + 1 < int(ship->shipIcons.size())) return false;
  const auto key = Engine::App::Current().assets.Find<Currency>("starKey");
  return key && StateOf<Bank>()->Get(key) > 0;
}

std::shared_ptr<CatchWorldData> CatchWorldData::WithIndex(uint32_t index) {
  // Asked for in every frame, and mostly for the one that the player is in.
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto here = assets.Get<CurrentCatchWorld>()->current();
  // Before a world has been chosen there is no current one, and the search below does the work.
  if (here && here->index == index) return here;
  for (const auto& world : assets.All<CatchWorldData>())
    if (world->index == index) return world;
  return nullptr;
}

}  // namespace Kelbo

/*
 * Keeps the player's level as one count across all worlds and derives from it the level within a
 * world and the price of the next. Loading, levelling up and forcing a level all recalculate the
 * derived values, which the price relies on. Only `LevelUp` tells others, through an event fetched
 * in `OnLoaded`, which must therefore have run before.
 */
#include "Catch/Level/LevelManager.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void CatchLevelData::Describe(Engine::Fields<CatchLevelData>& f) {
  f.Field("xpThreshold", &CatchLevelData::xpThreshold);
}
void LevelManager::Describe(Engine::Fields<LevelManager>& f) {
  f.Field("xpCurrency", &LevelManager::xpCurrency).Field("levelData", &LevelManager::levelData);
}

void LevelManager::OnLoaded() {
  _levelUpdated = Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::LevelUpdated);
}

void LevelManager::Load() {
  _currentLevel = SaveLoadController::Get<GeneralPlayerData>()->currentLevel;
  CalculateMaxLevel();
}

int LevelManager::resolvedLevel() const {
  int level = _currentLevel;
  // At level 25, with earlier worlds of 10 and 8 levels, this gives 7. Outside any world the whole
  // count stands.
  if (const auto world = StateOf<CurrentCatchWorld>()->current())
    for (const CatchWorldData* earlier : world->Earlier()) level -= earlier->playerLevels;
  return level;
}

void LevelManager::CalculateMaxLevel() {
  _highestWorldLevel = _currentLevel;
  const auto world = CatchWorldData::WithIndex(SaveLoadController::Get<PlayerMetaData>()->highestWorldTier);
  if (!world) return;
  const CatchWorldData* first = world.get();
  for (const CatchWorldData* earlier : world->Earlier()) {
    // The same subtraction as in `resolvedLevel`, but for the highest world reached, not the one
    // the player is in: revisiting an earlier world does not change the price.
    _highestWorldLevel -= earlier->playerLevels;
    first = earlier;
  }
  _isMaxLevel = _highestWorldLevel >= first->playerLevels;
}

IdleNum LevelManager::GetXPTotalForNextLevel() const {
  if (!HasIndex(levelData, _highestWorldLevel)) return 0;
  const uint32_t tier = SaveLoadController::Get<PlayerMetaData>()->highestWorldTier;
  // The second value is a power of ten: a threshold of 50 stays 50 in tier 0 and becomes 50,000 in
  // tier 1.
  return {double(levelData[size_t(_highestWorldLevel)].xpThreshold), 3 * tier};
}

void LevelManager::LevelUp() {
  ++_currentLevel;
  CalculateMaxLevel();
  Save();
  // Comes last, so that listeners already find the new level, its price and the saved value.
  _levelUpdated->Invoke();
}

void LevelManager::ForceLevel(int level) {
  _currentLevel = std::max(_currentLevel, level);
  CalculateMaxLevel();
  Save();
}

void LevelManager::Save() const {
  const auto data = SaveLoadController::Get<GeneralPlayerData>();
  // Forcing a level that is already reached changes nothing, and then the save is not opened for
  // editing.
  if (data->currentLevel != _currentLevel) data->Edit()->currentLevel = _currentLevel;
}

void LevelManager::Reload() { _currentLevel = _highestWorldLevel = 0; }

}  // namespace Kelbo

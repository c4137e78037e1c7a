/*
 * Keeps an area's lock state in two places, a flag for quick reading and the area's guid in the
 * saved list: Load derives the flag from the save, and Set writes both.
 */
#include "Catch/Region/AreaData.h"

#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void AreaData::Describe(Engine::Fields<AreaData>& f) {
  f.Field("guid", &AreaData::guid).Field("startUnlocked", &AreaData::startUnlocked);
}

void AreaData::Load() {
  _isUnlocked = startUnlocked || Contains(SaveLoadController::Get<GeneralPlayerData>()->unlockedAreas, guid);
}

void AreaData::Set(bool unlocked) {
  _isUnlocked = unlocked;
  auto& areas = SaveLoadController::Get<GeneralPlayerData>()->Edit()->unlockedAreas;
  if (unlocked)
    AddUnique(areas, guid);
  else
    std::erase(areas, guid);
}

}  // namespace Kelbo

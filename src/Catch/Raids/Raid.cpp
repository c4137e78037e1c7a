#include "Catch/Raids/Raid.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Core/StringHash.h"
#include "Engine/Text/Format.h"

namespace Kelbo {

void Raid::Describe(Engine::Fields<Raid>& f) {
  f.Base<Building>()
      .Field("totalLevels", &Raid::totalLevels)
      .Field("floorsPerRaid", &Raid::floorsPerRaid)
      .Field("floorTables", &Raid::floorTables)
      .Field("enemyTables", &Raid::enemyTables)
      .Field("rewards", &Raid::rewards)
      .Field("difficultyTiers", &Raid::difficultyTiers)
      .Field("raidTimes", &Raid::raidTimes);
}

int Raid::GetSeed(const BuildingSave& save) const {
  return StringHash(Engine::Format("raidseed_{0}_{1}", guid, save.node));
}

int Raid::GetFoorSeed(const BuildingSave& save, int floor) const {
  return StringHash(Engine::Format("raidseed_{0}_{1}_{2}", guid, save.node, floor));
}

RaidDifficulty Raid::GetDifficulty(const BuildingSave& save) const {
  RaidDifficulty difficulty = RaidDifficulty::VeryEasy;
  for (const auto& [next, firstLevel] : difficultyTiers) {
    if (save.node < firstLevel) break;
    difficulty = next;
  }
  return difficulty;
}

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>

#include "Catch/Buildings/Building.h"
#include "Engine/Core/OrderedMap.h"

namespace Kelbo {

class Chest;
class DropTable;

enum class RaidDifficulty { VeryEasy, Easy, Medium, Hard, VeryHard };

// A building that leads below the ground, from floor to floor against time. Each visit
// plays its next level; what is there depends on raid and level alone.
class Raid : public Building {
 public:
  static void Describe(Engine::Fields<Raid>& f);

  int totalLevels = 1;
  int floorsPerRaid = 1;
  Engine::OrderedMap<RaidDifficulty, std::shared_ptr<DropTable>> floorTables;  // of templates
  Engine::OrderedMap<RaidDifficulty, std::shared_ptr<DropTable>> enemyTables;  // of templates
  Engine::OrderedMap<RaidDifficulty, std::shared_ptr<Chest>> rewards;
  Engine::OrderedMap<RaidDifficulty, int> difficultyTiers;  // from which level on; the lowest first
  Engine::OrderedMap<RaidDifficulty, float> raidTimes;      // seconds

  CatchState destinationState() const override { return CatchState::RaidSummary; }

  // The record's `node` is the level, from 0.
  int GetSeed(const BuildingSave& save) const;
  int GetFoorSeed(const BuildingSave& save, int floor) const;
  RaidDifficulty GetDifficulty(const BuildingSave& save) const;
};

// The raid that is being played. Its place in the world is gone by then.
class CurrentRaid : public StatefulObject {
 public:
  std::shared_ptr<Raid> data;
  std::shared_ptr<const BuildingSave> save;

  RaidDifficulty Difficulty() const { return data->GetDifficulty(*save); }

  void Reload() override {
    data = nullptr;
    save = nullptr;
  }
};

}  // namespace Kelbo

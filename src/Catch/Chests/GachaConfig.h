#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Chests/DropTable.h"
#include "Catch/SaveLoad/SaveObject.h"
#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

enum class RollType { Small, Medium, Ad };

class GachaConfigSave : public Editable<GachaConfigSave> {
 public:
  static void Describe(Engine::Fields<GachaConfigSave>& f);
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  int level = 0;
  int progress = 0;  // summons towards the next level
  int lastDayAdUsedHash = 0;
  int usedAds = 0;  // on that day
};

class GachaCollection : public Editable<GachaCollection, SaveObject> {
 public:
  static void Describe(Engine::Fields<GachaCollection>& f);

  std::shared_ptr<const GachaConfigSave> GetData(const std::string& guid) const {
    return _saveData.GetOrAdd(*this, guid);
  }
  void VisitSubObjects(const Visitor& visitor) const override { _saveData.Visit(visitor); }

 private:
  SaveList<GachaConfigSave> _saveData;
};

// Summons heroes, from better tables the more it is used.
class GachaConfig : public StatefulObject {
 public:
  static void Describe(Engine::Fields<GachaConfig>& f);

  std::string guid;
  int adSummonsPerDay = 0;
  std::vector<std::shared_ptr<DropTable>> tables;  // by level: one more than thresholds
  std::vector<int> levelThresholds;                // a level ends with more summons than this
  Engine::OrderedMap<RollType, int> summonCounts;
  Engine::OrderedMap<RollType, Cost> summonCosts;  // which the caller spends
  std::shared_ptr<const GachaConfigSave> save;

  void Load();
  template <class T>
  std::vector<DropResult<T>> Summon(RollType type) {
    const int count = GetSummonCount(type);
    auto results = Table().template Roll<T>(count, 0, 0);
    AddRolls(count);
    return results;
  }
  int GetSummonCount(RollType type) const { return summonCounts.At(type); }
  const Cost& GetSummonCost(RollType type) const { return summonCosts.At(type); }
  bool isMaxLevel() const { return save->level >= int(levelThresholds.size()); }
  // From Common to Exotic.
  Engine::OrderedMap<Quality, float> GetDropWeights() const;
  void AddRolls(int count);
  int GetAdSummonsRemaining() const;
  void UseAd();
  void Reload() override { save = nullptr; }

 private:
  const DropTable& Table() const;
};

}  // namespace Kelbo

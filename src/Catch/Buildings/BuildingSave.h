#pragma once

#include <string>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class Building;

struct BuildingCost {
  static void Describe(Engine::Fields<BuildingCost>& f);

  std::string guid;  // of the currency
  IdleNum value;
};

// How far a building has come on its slot. Times are seconds of the game's clock.
class BuildingSave : public Editable<BuildingSave> {
 public:
  static void Describe(Engine::Fields<BuildingSave>& f);
  static auto Key(auto& record) { return std::tie(record.slotGuid, record.buildingGuid); }

  std::string slotGuid;
  std::string buildingGuid;
  // Levels and tiers, of the kinds that have them.
  int node = 0;
  int tier = 0;
  double placementTimestamp = 0;  // construction started; 0: finished long ago
  double decodeTimestamp = 0;
  double lastCollectedTimestamp = 0;
  double upgradeTimestamp = 0;
  double conversionBeginTime = 0;
  int conversionCount = 0;
  bool constructed = false;  // paid for; it may still be under construction
  int highestClaimedTier = 0;
  int highestClaimedNode = 0;
  std::vector<BuildingCost> paidCosts;

  // Ends the construction at once.
  void ForceConstruct() const { Edit()->placementTimestamp = 0; }
  // Nothing takes longer because the clock was set back.
  void AdjustToClock() const;
  // Notes what was paid towards its price.
  void Spend(const std::vector<CostIdleNum>& costs);
};

class BuildingDataStore : public Editable<BuildingDataStore, SaveObject> {
 public:
  static void Describe(Engine::Fields<BuildingDataStore>& f);

  // The machine level that is being played.
  int currentTier = 0;
  int currentNodeIndex = 0;
  std::shared_ptr<const BuildingSave> currentSave;

  const SaveList<BuildingSave>& allSaves() const { return _saveData; }
  // Makes the record if it is not there.
  std::shared_ptr<const BuildingSave> GetData(const std::string& slotGuid, const Building& building) const;

  void VisitSubObjects(const Visitor& visitor) const override { _saveData.Visit(visitor); }
  void Process() override;

 private:
  SaveList<BuildingSave> _saveData;
};

}  // namespace Kelbo

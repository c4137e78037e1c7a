#include "Catch/Buildings/BuildingSave.h"

#include "Catch/Buildings/Building.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Util/TimeUtility.h"

namespace Kelbo {

void BuildingCost::Describe(Engine::Fields<BuildingCost>& f) {
  f.Field("guid", &BuildingCost::guid).Field("value", &BuildingCost::value);
}

void BuildingSave::Describe(Engine::Fields<BuildingSave>& f) {
  f.Field("slotGuid", &BuildingSave::slotGuid)
      .Field("buildingGuid", &BuildingSave::buildingGuid)
      .Field("node", &BuildingSave::node)
      .Field("tier", &BuildingSave::tier)
      .Field("placementTimestamp", &BuildingSave::placementTimestamp)
      .Field("decodeTimestamp", &BuildingSave::decodeTimestamp)
      .Field("lastCollectedTimestamp", &BuildingSave::lastCollectedTimestamp)
      .Field("upgradeTimestamp", &BuildingSave::upgradeTimestamp)
      .Field("conversionBeginTime", &BuildingSave::conversionBeginTime)
      .Field("conversionCount", &BuildingSave::conversionCount)
      .Field("constructed", &BuildingSave::constructed)
      .Field("highestClaimedTier", &BuildingSave::highestClaimedTier)
      .Field("highestClaimedNode", &BuildingSave::highestClaimedNode)
      .Field("paidCosts", &BuildingSave::paidCosts);
}

void BuildingDataStore::Describe(Engine::Fields<BuildingDataStore>& f) {
  f.Field("_saveData", &BuildingDataStore::_saveData)
      .Field("currentTier", &BuildingDataStore::currentTier)
      .Field("currentNodeIndex", &BuildingDataStore::currentNodeIndex)
      .Field("currentSave", &BuildingDataStore::currentSave);
}

void BuildingSave::ForceConstruct() {
  placementTimestamp = 0;
  SetDirty();
}

void BuildingSave::AdjustToClock() {
  for (double* time : {&decodeTimestamp, &lastCollectedTimestamp, &upgradeTimestamp, &conversionBeginTime})
    if (const double past = TimeUtility::PastTime(*time); std::exchange(*time, past) != past) SetDirty();
}

void BuildingSave::Spend(const std::vector<CostIdleNum>& costs) {
  for (const CostIdleNum& cost : costs) {
    auto paid = std::find_if(paidCosts.begin(), paidCosts.end(),
                             [&](const BuildingCost& known) { return known.guid == cost.currency->guid; });
    if (paid == paidCosts.end()) paid = paidCosts.insert(paid, BuildingCost{cost.currency->guid, {}});
    paid->value += cost.amount;
  }
  SetDirty();
}

std::shared_ptr<BuildingSave> BuildingDataStore::Find(const std::string& slotGuid,
                                                      const std::string& buildingGuid) const {
  return _saveData.Find([&](const BuildingSave& save) {
    return save.slotGuid == slotGuid && save.buildingGuid == buildingGuid;
  });
}

std::shared_ptr<BuildingSave> BuildingDataStore::GetData(const std::string& slotGuid,
                                                         const Building& building) {
  if (auto known = Find(slotGuid, building.guid)) return known;
  auto save = std::make_shared<BuildingSave>();
  save->slotGuid = slotGuid;
  save->buildingGuid = building.guid;
  save->placementTimestamp = TimeUtility::GetTime();
  _saveData.push_back(save);
  SetDirty();
  return save;
}

// The file holds a copy of it; here it is the record itself again.
void BuildingDataStore::Process() {
  if (!currentSave) return;
  if (auto own = Find(currentSave->slotGuid, currentSave->buildingGuid)) currentSave = own;
}

}  // namespace Kelbo

/*
 * Names the saved fields of building records and keeps the records consistent. The store looks up
 * a record by slot and building and makes one, with construction starting now, if there is none.
 * Payments are added up by currency in the record, while changes to a record held as const go
 * through Edit. Process points currentSave back at the list's own record.
 */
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

// Compares each listed time with what PastTime makes of it and calls Edit only where they differ,
// so a record whose times are fine is left untouched. placementTimestamp is not among them.
void BuildingSave::AdjustToClock() const {
  for (double BuildingSave::*time : {&BuildingSave::decodeTimestamp, &BuildingSave::lastCollectedTimestamp,
                                     &BuildingSave::upgradeTimestamp, &BuildingSave::conversionBeginTime})
    if (const double past = TimeUtility::PastTime(this->*time); past != this->*time) Edit()->*time = past;
}

void BuildingSave::Spend(const std::vector<CostIdleNum>& costs) {
  for (const CostIdleNum& cost : costs) {
    auto paid = std::find_if(paidCosts.begin(), paidCosts.end(),
                             [&](const BuildingCost& known) { return known.guid == cost.currency->guid; });
    // Inserting can move the vector's contents, so the iterator is taken anew from the result.
    // Paying 30 and later 20 in one currency leaves a single entry of 50.
    if (paid == paidCosts.end()) paid = paidCosts.insert(paid, BuildingCost{cost.currency->guid, {}});
    paid->value += cost.amount;
  }
}

std::shared_ptr<const BuildingSave> BuildingDataStore::GetData(const std::string& slotGuid,
                                                               const Building& building) const {
  // A known record comes back as it is. Only a new one gets a placement time, so asking again does
  // not restart the construction.
  if (auto known = _saveData.Find(slotGuid, building.guid)) return known;
  const auto save = _saveData.GetOrAdd(*this, slotGuid, building.guid);
  save->Edit()->placementTimestamp = TimeUtility::GetTime();
  return save;
}

// The file holds a copy of it; here it is the record itself again.
void BuildingDataStore::Process() {
  if (!currentSave) return;
  // If the list has no record for these two keys, currentSave keeps the copy.
  if (auto own = _saveData.Find(currentSave->slotGuid, currentSave->buildingGuid)) currentSave = own;
}

}  // namespace Kelbo

/*
 * Counts catches per creature kind in a save object, one record per enemy guid. The config keeps
 * no counts itself: it fetches the save through SaveLoadController and reads or raises the numbers
 * there.
 */
#include "Catch/Characters/CreatureCollection.h"

#include "Catch/Characters/EnemyData.h"
#include "Catch/SaveLoad/SaveLoadController.h"

namespace Kelbo {

void CollectionSaveCreatureData::Describe(Engine::Fields<CollectionSaveCreatureData>& f) {
  f.Field("enemyGuid", &CollectionSaveCreatureData::enemyGuid)
      .Field("totalCount", &CollectionSaveCreatureData::totalCount);
}
void CreatureCollectionSave::Describe(Engine::Fields<CreatureCollectionSave>& f) {
  f.Field("data", &CreatureCollectionSave::data);
}

std::shared_ptr<const CollectionSaveCreatureData> CreatureCollectionSave::GetData(
    const EnemyData& enemy) const {
  // Even a mere look-up can add a record, with totalCount 0, which leaves the collected total
  // unchanged.
  return data.GetOrAdd(*this, enemy.guid);
}

std::shared_ptr<const CreatureCollectionSave> CreatureCollectionConfig::save() const {
  return SaveLoadController::Get<CreatureCollectionSave>();
}

std::shared_ptr<const CollectionSaveCreatureData> CreatureCollectionConfig::GetData(
    const EnemyData& enemy) const {
  return save()->GetData(enemy);
}

void CreatureCollectionConfig::AddToCollection(const EnemyData& enemy) const {
  const auto entry = GetData(enemy);
  // Records are handed out as const; Edit() gives the writable access.
  ++entry->Edit()->totalCount;
}

int CreatureCollectionConfig::totalCreaturesCollected() const {
  int total = 0;
  for (const auto& entry : save()->data) total += entry->totalCount;
  return total;
}

}  // namespace Kelbo

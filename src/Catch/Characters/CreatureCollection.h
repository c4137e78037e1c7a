#pragma once

#include <memory>
#include <string>

#include "Catch/SaveLoad/SaveObject.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class EnemyData;

class CollectionSaveCreatureData : public Editable<CollectionSaveCreatureData> {
 public:
  static void Describe(Engine::Fields<CollectionSaveCreatureData>& f);
  static auto Key(auto& record) { return std::tie(record.enemyGuid); }

  std::string enemyGuid;
  int totalCount = 0;
};

// How many of each kind the player has ever caught, in the order of the first ones.
class CreatureCollectionSave : public Editable<CreatureCollectionSave, SaveObject> {
 public:
  static void Describe(Engine::Fields<CreatureCollectionSave>& f);

  SaveList<CollectionSaveCreatureData> data;

  // Makes the entry if it is not there.
  std::shared_ptr<const CollectionSaveCreatureData> GetData(const EnemyData& enemy) const;
  void VisitSubObjects(const Visitor& visitor) const override { data.Visit(visitor); }
};

class CreatureCollectionConfig : public StatefulObject {
 public:
  std::shared_ptr<const CreatureCollectionSave> save() const;
  void AddToCollection(const EnemyData& enemy) const;
  std::shared_ptr<const CollectionSaveCreatureData> GetData(const EnemyData& enemy) const;
  int totalCreaturesCollected() const;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>

#include "Catch/SaveLoad/SaveObject.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class EnemyData;

class CollectionSaveCreatureData : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<CollectionSaveCreatureData>& f);

  std::string enemyGuid;
  int totalCount = 0;
};

// How many of each kind the player has ever caught, in the order of the first ones.
class CreatureCollectionSave : public SaveObject {
 public:
  static void Describe(Engine::Fields<CreatureCollectionSave>& f);

  SaveList<CollectionSaveCreatureData> data;

  // Makes the entry if it is not there.
  std::shared_ptr<CollectionSaveCreatureData> GetData(const EnemyData& enemy);
  void VisitSubObjects(const Visitor& visitor) const override { data.Visit(visitor); }
};

class CreatureCollectionConfig : public StatefulObject {
 public:
  std::shared_ptr<CreatureCollectionSave> save() const;
  void AddToCollection(const EnemyData& enemy) const;
  std::shared_ptr<CollectionSaveCreatureData> GetData(const EnemyData& enemy) const;
  int totalCreaturesCollected() const;
};

}  // namespace Kelbo

#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Storage/KitData.h"
#include "Storage/LevelData.h"
#include "Storage/RuleData.h"
#include "Storage/UnreadRecord.h"
#include "Storage/WorldData.h"

namespace Kelbo {

struct GameData;

// What a game holds beside its own document. Shared by all who opened the game.
struct GameDataStore {
  // All but the levels, whose records differ.
  static void Describe(Engine::Fields<GameDataStore>& f);
  std::vector<RuleData> rules;
  std::vector<EntityData> entities;
  std::vector<ModelData> models;
  std::vector<std::shared_ptr<LevelData>> levels;
  std::vector<WorldData> worlds;
  std::vector<ParameterTypeData> paramTypes;
  std::optional<ViewData> view;
  UnreadRecords unread;  // kept for the next save
  std::vector<RemovedRecord> removed;
};

using GameDataStoreTask = Engine::Task<std::shared_ptr<const GameDataStore>>;
// Knows the kinds of levels that the app can open.
using LevelTypes = std::shared_ptr<const ILevelDocumentConverterProvider>;

namespace GameDataLoader {
// Reads all parts at the same time; fails if one of them fails.
GameDataStoreTask RetrieveData(std::string gameGuid, std::string collection, LevelTypes levelTypes);
// None where there is no such game; fails where it cannot be read.
Engine::Task<std::optional<GameData>> RetrieveGameData(std::string gameGuid, std::string collection);
}  // namespace GameDataLoader

// Remembers what games hold. An entry goes when this program saves the game or
// could not load it; what others save meanwhile is not seen.
class GameDataCache : public StatefulObject {
 public:
  static void Describe(Engine::Fields<GameDataCache>& f);

  bool enabled = false;
  LevelTypes levelTypeCollection;

  GameDataStoreTask GetDataStore(std::string gameGuid, std::string collection);
  void Forget(const std::string& collection, const std::string& gameGuid);

 private:
  std::map<std::pair<std::string, std::string>, GameDataStoreTask> _cache;
};

}  // namespace Kelbo

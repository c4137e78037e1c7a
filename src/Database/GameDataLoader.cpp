#include "Database/GameDataLoader.h"

#include "Database/GameDataDbCommon.h"

namespace Kelbo {

void GameDataStore::Describe(Engine::Fields<GameDataStore>& f) {
  f.Field("rules", &GameDataStore::rules)
      .Field("entities", &GameDataStore::entities)
      .Field("models", &GameDataStore::models)
      .Field("worlds", &GameDataStore::worlds)
      .Field("paramTypes", &GameDataStore::paramTypes)
      .Field("view", &GameDataStore::view);
}

GameDataStoreTask GameDataLoader::RetrieveData(std::string gameGuid, std::string collection,
                                               LevelTypes levelTypes) {
  using namespace GameDataDbCommon;
  const auto unread = std::make_shared<UnreadRecords>();
  const auto rules = GetCustomRulesFromGameData(gameGuid, collection, unread);
  const auto types = GetCustomParameterTypesFromGameData(gameGuid, collection, unread);
  const auto entities = GetEntitiesListFromGameData(gameGuid, collection, unread);
  const auto models = GetModelsListFromGameData(gameGuid, collection, unread);
  const auto levels = GetLevels(gameGuid, collection, levelTypes, unread);
  const auto worlds = GetWorlds(gameGuid, collection, unread);
  const auto view = GetView(gameGuid, collection, unread);
  const auto all = Engine::WhenAll(rules, entities, models, levels, worlds, view, types);
  co_await all;
  co_return std::make_shared<const GameDataStore>(
      GameDataStore{rules.Result(), entities.Result(), models.Result(), levels.Result(), worlds.Result(),
                    types.Result(), view.Result(), *unread});
}

Engine::Task<std::optional<GameData>> GameDataLoader::RetrieveGameData(std::string gameGuid,
                                                                       std::string collection) {
  return GameDataDbCommon::GetGameDataByGuid(std::move(gameGuid), std::move(collection));
}

void GameDataCache::Describe(Engine::Fields<GameDataCache>& f) {
  f.Field("enabled", &GameDataCache::enabled);
}

GameDataStoreTask GameDataCache::GetDataStore(std::string gameGuid, std::string collection) {
  if (!enabled) return GameDataLoader::RetrieveData(gameGuid, collection, levelTypeCollection);
  GameDataStoreTask& load = _cache[{collection, gameGuid}];
  if (!load.IsSet() || (load.IsDone() && load.HasFailed()))
    load = GameDataLoader::RetrieveData(gameGuid, collection, levelTypeCollection);
  return load;
}

void GameDataCache::Forget(const std::string& collection, const std::string& gameGuid) {
  _cache.erase({collection, gameGuid});
}

}  // namespace Kelbo

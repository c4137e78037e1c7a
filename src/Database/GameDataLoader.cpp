/*
 * Loads what a game holds beside its own document and hands it out as one shared, read-only store.
 * RetrieveData has ReadParts fetch the parts, reads the game's document twice around them, and
 * starts over when the two save times differ. GameDataCache keeps the task rather than its result,
 * so callers who ask during a load join it.
 */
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

// The strings are taken by value because a coroutine outlives the call that started it, and
// references could dangle across the co_await.
static GameDataStoreTask ReadParts(std::string gameGuid, std::string collection, LevelTypes levelTypes) {
  using namespace GameDataDbCommon;
  // All the readers add to this one object, so it may be copied into the store only after every
  // one of them is done.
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
  // The values follow the order of the struct's fields, not the order of reading: types come after
  // worlds here. The removed list is not given and starts empty.
  co_return std::make_shared<const GameDataStore>(
      GameDataStore{rules.Result(), entities.Result(), models.Result(), levels.Result(), worlds.Result(),
                    types.Result(), view.Result(), *unread});
}

static Engine::Value SaveTimeOf(const Services::DocumentSnapshot& game) {
  // A game without a save time yields a default Value, so the caller can compare without testing
  // for null.
  const Engine::Value* time = game.Find(GameData::publishedAtFieldName);
  return time ? *time : Engine::Value();
}

// Somebody may save the game meanwhile: then a thing would be there without its kind. Friends who save
// without a pause hold nobody up; the next save joins what is missing.
GameDataStoreTask GameDataLoader::RetrieveData(std::string gameGuid, std::string collection,
                                               LevelTypes levelTypes) {
  // Tries run from 1 to 5. The fifth is returned even if the save times still differ, so constant
  // saving cannot keep a player waiting forever.
  constexpr int most = 5;
  const Services::StorePath game{collection, gameGuid};
  for (int i = 1;; ++i) {
    const auto before = GameDataDbCommon::Store().Get(game);
    const auto reading = ReadParts(gameGuid, collection, levelTypes);
    const auto after = GameDataDbCommon::Store().Get(game);
    const Engine::Task<> all = Engine::WhenAll(before, reading, after);
    co_await all;
    if (i == most || SaveTimeOf(before.Result()) == SaveTimeOf(after.Result())) co_return reading.Result();
  }
}

Engine::Task<std::optional<GameData>> GameDataLoader::RetrieveGameData(std::string gameGuid,
                                                                       std::string collection) {
  return GameDataDbCommon::GetGameDataByGuid(std::move(gameGuid), std::move(collection));
}

void GameDataCache::Describe(Engine::Fields<GameDataCache>& f) {
  f.Field("enabled", &GameDataCache::enabled);
}

GameDataStoreTask GameDataCache::GetDataStore(std::string gameGuid, std::string collection) {
  // With the cache off, entries are neither used nor made.
  if (!enabled) return GameDataLoader::RetrieveData(gameGuid, collection, levelTypeCollection);
  // Indexing creates an unset task for a new key. Collection comes first in the key, and Forget
  // must build it in the same order.
  GameDataStoreTask& load = _cache[{collection, gameGuid}];
  // A load that is still running is shared as it is. Only a missing or failed one is started anew,
  // so one failure does not stick to the game.
  if (!load.IsSet() || (load.IsDone() && load.HasFailed()))
    load = GameDataLoader::RetrieveData(gameGuid, collection, levelTypeCollection);
  return load;
}

void GameDataCache::Forget(const std::string& collection, const std::string& gameGuid) {
  // Forgetting an unknown game does nothing. Whoever already has the store keeps it, since it is
  // shared.
  _cache.erase({collection, gameGuid});
}

}  // namespace Kelbo

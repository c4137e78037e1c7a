#include "Database/GameDataDbCommon.h"

#include "Database/CloudCollections.h"
#include "Database/DatabaseInternal.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Storage/KitData.h"
#include "Storage/LevelData.h"

namespace Kelbo::GameDataDbCommon {

using namespace CloudCollections;
using Engine::Value;
using Services::DocumentSnapshot;
using Services::StorePath;

Services::DocumentStore& Store() { return DatabaseInternal::Store(); }

Query& OnlySupported(Query& query) {
  return query.WhereIn(
      "version", Value::List(std::begin(GameData::supportedVersions), std::end(GameData::supportedVersions)));
}

// A failed read is logged and ends the list, as does a document that cannot be read.
static Task<PaginatedGames> ReadPage(Task<Services::DocumentStore::Documents> read) {
  PaginatedGames page;
  try {
    const auto documents = co_await read;
    if (!documents.empty()) page.firstDocument = documents.front();
    for (const DocumentSnapshot& document : documents) {
      page.lastDocument = document;
      page.games.push_back(*TrafficStats::ConvertAndRecord<GameData>(document));
    }
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
  }
  co_return page;
}

static ListTask<GameData> GamesOf(Task<PaginatedGames> read) {
  const PaginatedGames page = co_await read;
  co_return page.games;
}

Task<PaginatedGames> GetGamesPaginated(Query query) { return ReadPage(Store().Get(std::move(query))); }

Task<PaginatedGames> GetGamesFromPaginatedQuery(Query query) {
  return GetGamesPaginated(std::move(OnlySupported(query)));
}

ListTask<GameData> GetGamesFromUnversionedQuery(Query query) {
  return GamesOf(GetGamesPaginated(std::move(query)));
}

ListTask<GameData> GetGamesFromQuery(Query query) {
  return GetGamesFromUnversionedQuery(std::move(OnlySupported(query)));
}

ListTask<GameData> GetGamesByGuids(std::vector<string> guids, string collection) {
  return GamesOf(ReadPage(DatabaseInternal::GetByGuids(std::move(collection), std::move(guids))));
}

ListTask<GameData> GetOrderedGames(int limit, string field, string collection) {
  Query query(StorePath{collection});
  query.OrderBy(std::move(field), true).Limit(limit);
  const auto read = GetGamesFromQuery(std::move(query));
  const auto games = co_await read;
  co_return games;
}

ListTask<GameData> GetMostRecentGames(int limit, string collection) {
  return GetOrderedGames(limit, string(GameData::publishedAtFieldName), std::move(collection));
}

ListTask<GameData> GetUserGames(string userId, string collection, int limit) {
  Query query(StorePath{collection});
  query.Where(string(GameData::userIdFieldName), std::move(userId)).Limit(limit);
  const auto read = GetGamesFromQuery(std::move(query));
  const auto games = co_await read;
  co_return games;
}

template <class T>
static Task<std::optional<T>> GetDocument(StorePath path) {
  const auto read = Store().Get(std::move(path));
  const DocumentSnapshot document = co_await read;
  co_return TrafficStats::ConvertAndRecord<T>(document);
}

Task<std::optional<GameData>> GetGameDataByGuid(string guid, string collection) {
  const auto read = GetDocument<GameData>(StorePath{collection, guid});
  const auto game = co_await read;
  co_return game;
}

ListTask<GameData> GetGamesData(std::vector<string> guids, string collection) {
  std::vector<GameData> games;
  for (const string& guid : guids) {
    const auto read = GetGameDataByGuid(guid, collection);
    if (auto game = co_await read)
      games.push_back(std::move(*game));
    else
      Engine::Log::Warning("[GameDataDbCommon] collection " + collection + " does not cotain game id " +
                           guid);
  }
  co_return games;
}

// ---- What a game holds

static Query ContentOf(const string& gameGuid, const string& collection, Name part) {
  return Query(StorePath{collection, gameGuid, part});
}

ListTask<WorldData> GetWorlds(string gameGuid, string collection) {
  const auto read = Store().Get(ContentOf(gameGuid, collection, RoomCollection));
  const auto documents = co_await read;
  std::vector<WorldData> worlds;
  for (const DocumentSnapshot& document : documents) try {
      worlds.push_back(*TrafficStats::ConvertAndRecord<WorldData>(document));
    } catch (const Engine::Error& error) {
      // The others can still be played.
      Engine::Log::Exception(error);
    }
  co_return worlds;
}

ListTask<std::shared_ptr<LevelData>> GetLevels(string gameGuid, string collection,
                                               std::shared_ptr<const ILevelDocumentConverterProvider> types) {
  if (!types) throw Engine::MissingObjectError("The kinds of levels are not set.");
  const auto read = Store().Get(ContentOf(gameGuid, collection, LevelCollection));
  const auto documents = co_await read;
  std::vector<std::shared_ptr<LevelData>> levels;
  for (const DocumentSnapshot& document : documents) {
    const Value* type = document.Find("typeGuid");
    const bool isText = type && type->GetKind() == Value::Kind::Text;
    if (const auto convert = isText ? types->GetConverter(type->AsText()) : nullptr)
      levels.push_back(convert(document.Data()));
  }
  co_return levels;
}

template <class T>
static ListTask<T> GetContent(string gameGuid, string collection, Name part) {
  const auto read = GetListFromQuery<T>(ContentOf(gameGuid, collection, part));
  const auto items = co_await read;
  co_return items;
}

ListTask<EntityData> GetEntitiesListFromGameData(string gameGuid, string collection) {
  return GetContent<EntityData>(std::move(gameGuid), std::move(collection), EntityCollection);
}
ListTask<ModelData> GetModelsListFromGameData(string gameGuid, string collection) {
  return GetContent<ModelData>(std::move(gameGuid), std::move(collection), ModelsCollection);
}
ListTask<RuleData> GetCustomRulesFromGameData(string gameGuid, string collection) {
  return GetContent<RuleData>(std::move(gameGuid), std::move(collection), RulesCollection);
}
ListTask<ParameterTypeData> GetCustomParameterTypesFromGameData(string gameGuid, string collection) {
  return GetContent<ParameterTypeData>(std::move(gameGuid), std::move(collection), ParameterTypeCollection);
}

Task<std::optional<ViewData>> GetView(string gameGuid, string collection) {
  const auto read = GetDocument<ViewData>(StorePath{collection, gameGuid, ViewCollection, ViewGuid});
  const auto view = co_await read;
  co_return view;
}

// ---- Listeners

Listener ListenToNewGamesUpdates(int limit, QueryCallback callback, const string& collection) {
  Query query(StorePath{collection});
  query.OrderBy(string(GameData::publishedAtFieldName), true).Limit(limit);
  return Store().Listen(std::move(query), std::move(callback));
}

Listener UserDataChangeListener(const string& userId, DocumentCallback callback) {
  return Store().Listen(StorePath{UserCollection, userId}, std::move(callback));
}

Listener AppDataChangeListener(const string& appId, DocumentCallback callback) {
  return Store().Listen(StorePath{AppCollection, appId}, std::move(callback));
}

// ---- Writes

void SaveGameDataToDb(Batch& batch, const GameData& game, const string& collection) {
  batch.Set({collection, game.guid}, game);
}
void SaveLevel(Batch& batch, const string& gameGuid, const LevelData& level, const string& collection) {
  batch.Set({collection, gameGuid, LevelCollection, level.guid}, level.ToDocument());
}
void SaveWorld(Batch& batch, const string& gameGuid, const WorldData& world, const string& collection) {
  batch.Set({collection, gameGuid, RoomCollection, world.guid}, world);
}
void SaveEntityInGameData(Batch& batch, const string& gameGuid, const EntityData& entity,
                          const string& collection) {
  batch.Set({collection, gameGuid, EntityCollection, entity.guid}, entity);
}
void SaveCustomRuleInGameData(Batch& batch, const string& gameGuid, const RuleData& rule,
                              const string& collection) {
  batch.Set({collection, gameGuid, RulesCollection, rule.guid}, rule);
}
void SaveCustomParameterTypeInGameData(Batch& batch, const string& gameGuid, const ParameterTypeData& type,
                                       const string& collection) {
  batch.Set({collection, gameGuid, ParameterTypeCollection, type.guid}, type);
}
void SaveModelInGameData(Batch& batch, const string& gameGuid, const ModelData& model,
                         const string& collection) {
  batch.Set({collection, gameGuid, ModelsCollection, model.guid}, model);
}
void SaveView(Batch& batch, const string& gameGuid, const ViewData& view, const string& collection) {
  batch.Set({collection, gameGuid, ViewCollection, ViewGuid}, view);
}
void RemoveRoomFromGameData(Batch& batch, const string& gameGuid, const string& worldGuid,
                            const string& collection) {
  batch.Delete({collection, gameGuid, RoomCollection, worldGuid});
}
void DeleteLevel(Batch& batch, const string& gameGuid, const string& levelGuid, const string& collection) {
  batch.Delete({collection, gameGuid, LevelCollection, levelGuid});
}
void DeleteEntityInGameData(Batch& batch, const string& gameGuid, const string& entityGuid) {
  batch.Delete({DraftCollection, gameGuid, EntityCollection, entityGuid});
}
void RemoveCustomParameterTypeFromGameData(Batch& batch, const string& gameGuid, const string& typeGuid,
                                           const string& collection) {
  batch.Delete({collection, gameGuid, ParameterTypeCollection, typeGuid});
}

Task<> IncrementGameDataIntegerField(string gameGuid, string collection, string field) {
  const auto update =
      DatabaseInternal::IncrementIntegerField(StorePath{collection, gameGuid}, std::move(field));
  co_await update;
}

GameData CreateGameDraft(const string& userId, const string& originGuid) {
  GameData game;
  game.guid = Engine::NewGuid();
  game.originGuid = originGuid;
  game.userId = userId;
  game.title = "Untitled";
  game.createdAt = game.publishedAt = Engine::DateTime::UtcNow();
  return game;
}

}  // namespace Kelbo::GameDataDbCommon

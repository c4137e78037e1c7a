#include "Database/GameDataDbCommon.h"

#include <set>

#include "Database/DatabaseInternal.h"
#include "Database/GameDataLoader.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Services/ServiceError.h"
#include "Storage/CloudCollections.h"
#include "Storage/KitData.h"
#include "Storage/LevelData.h"

namespace Kelbo::GameDataDbCommon {

using namespace CloudCollections;
using Engine::Value;
using Services::DocumentSnapshot;
using Services::StorePath;

string WhyNotOpened(const std::exception_ptr& failure, string ifOffline) {
  try {
    if (failure) std::rethrow_exception(failure);
  } catch (const NewerGameError& error) {
    return error.what();
  } catch (const GoneGameError& error) {
    return error.what();
  } catch (const WithdrawnGameError& error) {
    return error.what();
  } catch (const Services::ServiceError&) {
    return ifOffline;
  } catch (...) {
  }
  return "This game could not be opened.";
}

Services::DocumentStore& Store() { return DatabaseInternal::Store(); }

Query& OnlySupported(Query& query) {
  return query.WhereIn(
      "version", Value::List(std::begin(GameData::supportedVersions), std::end(GameData::supportedVersions)));
}

// A failed read is logged and gives an empty page.
static Task<PaginatedGames> ReadPage(Task<Services::DocumentStore::Documents> read) {
  PaginatedGames page;
  try {
    const auto documents = co_await read;
    if (!documents.empty()) page.firstDocument = documents.front();
    if (!documents.empty()) page.lastDocument = documents.back();
    for (const DocumentSnapshot& document : documents)
      page.games.push_back(GameData::ReadSound(document.Data(), document.Id()));
    TrafficStats::RecordDocumentsRead(documents);
  } catch (const Services::ServiceError& error) {
    Engine::Log::Exception(error);
    page.hasFailed = true;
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

static bool IsDenied(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const Services::ServiceError& error) {
    return error.kind == Services::ServiceError::Kind::Denied;
  } catch (...) {
    return false;
  }
}

Task<std::optional<GameData>> GetGameDataByGuid(string guid, string collection) {
  const auto read = Store().Get(StorePath{collection, guid});
  const Engine::TaskEnd end{read.State()};
  co_await end;
  if (read.HasFailed() && IsDenied(read.State()->Failure())) throw WithdrawnGameError();
  const DocumentSnapshot document = co_await read;
  if (!document.Exists()) co_return std::nullopt;
  TrafficStats::RecordDocumentRead(document);
  GameData game = GameData::ReadSound(document.Data(), document.Id());
  // Saving it would strip it of all that this version does not know.
  if (game.version > GameData::currentVersion) throw NewerGameError();
  // The next save writes all that this version knows.
  game.version = GameData::currentVersion;
  co_return game;
}

ListTask<GameData> GetGamesData(std::vector<string> guids, string collection) {
  std::vector<GameData> games;
  for (const string& guid : guids) {
    std::optional<GameData> game;
    try {
      const auto read = GetGameDataByGuid(guid, collection);
      game = co_await read;
    } catch (const Engine::Error& error) {
      Engine::Log::Exception(error);
    }
    if (game)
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

static void Keep(const Unread& unread, const DocumentSnapshot& document) {
  if (!unread) return;
  const StorePath& path = document.Path();
  unread->push_back({path[path.Size() - 2], document.Id(), document.Data()});
}

template <class T>
static ListTask<T> GetContent(string gameGuid, string collection, Name part, Unread unread) {
  const auto read = Store().Get(ContentOf(gameGuid, collection, part));
  const auto documents = co_await read;
  co_return TrafficStats::ConvertAndRecord<T>(
      documents, [&](const DocumentSnapshot& document) { Keep(unread, document); });
}

ListTask<std::shared_ptr<LevelData>> GetLevels(string gameGuid, string collection,
                                               std::shared_ptr<const ILevelDocumentConverterProvider> types,
                                               Unread unread) {
  if (!types) throw Engine::MissingObjectError("The kinds of levels are not set.");
  const auto read = Store().Get(ContentOf(gameGuid, collection, LevelCollection));
  const auto documents = co_await read;
  std::vector<std::shared_ptr<LevelData>> levels;
  for (const DocumentSnapshot& document : documents)
    if (std::shared_ptr<LevelData> level = ConvertLevel(document.Data(), *types))
      levels.push_back(std::move(level));
    else
      Keep(unread, document);
  co_return levels;
}

ListTask<WorldData> GetWorlds(string gameGuid, string collection, Unread unread) {
  return GetContent<WorldData>(std::move(gameGuid), std::move(collection), RoomCollection, std::move(unread));
}
ListTask<EntityData> GetEntitiesListFromGameData(string gameGuid, string collection, Unread unread) {
  return GetContent<EntityData>(std::move(gameGuid), std::move(collection), EntityCollection,
                                std::move(unread));
}
ListTask<ModelData> GetModelsListFromGameData(string gameGuid, string collection, Unread unread) {
  return GetContent<ModelData>(std::move(gameGuid), std::move(collection), ModelsCollection,
                               std::move(unread));
}
ListTask<RuleData> GetCustomRulesFromGameData(string gameGuid, string collection, Unread unread) {
  return GetContent<RuleData>(std::move(gameGuid), std::move(collection), RulesCollection, std::move(unread));
}
ListTask<ParameterTypeData> GetCustomParameterTypesFromGameData(string gameGuid, string collection,
                                                                Unread unread) {
  return GetContent<ParameterTypeData>(std::move(gameGuid), std::move(collection), ParameterTypeCollection,
                                       std::move(unread));
}

Task<std::optional<ViewData>> GetView(string gameGuid, string collection, Unread unread) {
  const auto read = GetContent<ViewData>(gameGuid, collection, ViewCollection, unread);
  const auto views = co_await read;
  co_return views.empty() ? std::nullopt : std::optional(views[0]);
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

// A stored game may hold any GUID, and things that are no document. One odd record must
// not keep the others from being saved.
template <class T>
static void SavePart(Batch& batch, const string& gameGuid, const string& collection, Name part,
                     const string& guid, const T& record) {
  const StorePath path{collection, gameGuid, part};
  try {
    if constexpr (std::is_same_v<T, RemovedRecord>)
      batch.Delete(path / guid);
    else if constexpr (std::is_invocable_v<T>)
      batch.SetLater(path / guid, record);
    else
      batch.Set(path / guid, record);
  } catch (const Engine::ArgumentError& error) {
    Engine::Log::Error("A record of '" + path.Text() + "' is not saved: " + error.what());
  }
}

// By far the largest part.
void SaveLevel(Batch& batch, const string& gameGuid, std::shared_ptr<const LevelData> level,
               const string& collection) {
  SavePart(batch, gameGuid, collection, LevelCollection, level->guid,
           [level] { return level->ToDocument(); });
}
void SaveWorld(Batch& batch, const string& gameGuid, const WorldData& world, const string& collection) {
  SavePart(batch, gameGuid, collection, RoomCollection, world.guid, world);
}
void SaveEntityInGameData(Batch& batch, const string& gameGuid, const EntityData& entity,
                          const string& collection) {
  SavePart(batch, gameGuid, collection, EntityCollection, entity.guid, entity);
}
void SaveCustomRuleInGameData(Batch& batch, const string& gameGuid, const RuleData& rule,
                              const string& collection) {
  SavePart(batch, gameGuid, collection, RulesCollection, rule.guid, rule);
}
void SaveCustomParameterTypeInGameData(Batch& batch, const string& gameGuid, const ParameterTypeData& type,
                                       const string& collection) {
  SavePart(batch, gameGuid, collection, ParameterTypeCollection, type.guid, type);
}
void SaveModelInGameData(Batch& batch, const string& gameGuid, const ModelData& model,
                         const string& collection) {
  SavePart(batch, gameGuid, collection, ModelsCollection, model.guid, model);
}
void SaveView(Batch& batch, const string& gameGuid, const ViewData& view, const string& collection) {
  batch.Set({collection, gameGuid, ViewCollection, ViewGuid}, view);
}

void SaveContent(Batch& batch, const string& gameGuid, const GameDataStore& content,
                 const string& collection) {
  // These first: what the game has made anew since replaces them.
  for (const RemovedRecord& record : content.removed)
    SavePart(batch, gameGuid, collection, record.part, record.guid, record);
  for (const UnreadRecord& record : content.unread)
    SavePart(batch, gameGuid, collection, record.part, record.guid, record.document);
  for (const auto& level : content.levels) SaveLevel(batch, gameGuid, level, collection);
  for (const WorldData& world : content.worlds) SaveWorld(batch, gameGuid, world, collection);
  for (const RuleData& rule : content.rules) SaveCustomRuleInGameData(batch, gameGuid, rule, collection);
  for (const ParameterTypeData& type : content.paramTypes)
    SaveCustomParameterTypeInGameData(batch, gameGuid, type, collection);
  for (const ModelData& model : content.models) SaveModelInGameData(batch, gameGuid, model, collection);
  for (const EntityData& entity : content.entities) SaveEntityInGameData(batch, gameGuid, entity, collection);
  const bool isViewUnread = std::ranges::any_of(
      content.unread, [](const UnreadRecord& record) { return record.part == ViewCollection; });
  if (content.view && !(isViewUnread && content.view->instances.empty()))
    SaveView(batch, gameGuid, *content.view, collection);
}

ListTask<RemovedRecord> FindOthers(string gameGuid, string collection,
                                   std::shared_ptr<const GameDataStore> content) {
  std::set<string> kept;
  for (const auto& level : content->levels) kept.insert(level->guid);
  for (const WorldData& world : content->worlds) kept.insert(world.guid);
  for (const EntityData& entity : content->entities) kept.insert(entity.guid);
  for (const RuleData& rule : content->rules) kept.insert(rule.guid);
  for (const ParameterTypeData& type : content->paramTypes) kept.insert(type.guid);
  for (const ModelData& model : content->models) kept.insert(model.guid);
  for (const UnreadRecord& record : content->unread) kept.insert(record.guid);
  std::vector<RemovedRecord> others;
  for (const Name part : {LevelCollection, RoomCollection, EntityCollection, RulesCollection,
                          ParameterTypeCollection, ModelsCollection}) {
    const auto read = Store().Get(ContentOf(gameGuid, collection, part));
    const auto documents = co_await read;
    for (const DocumentSnapshot& document : documents)
      if (!kept.contains(document.Id())) others.push_back({string(part), document.Id()});
  }
  co_return others;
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

#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Database/QueryObject.h"
#include "Database/TrafficStats.h"
#include "Database/WriteOnlyTransaction.h"
#include "Storage/RuleData.h"
#include "Storage/UnreadRecord.h"
#include "Storage/WorldData.h"

namespace Kelbo {

struct GameDataStore;
struct LevelData;
struct ModelData;
class ILevelDocumentConverterProvider;

// Games and what belongs to them. The collection is "drafts", "public" or
// "templates"; all three are laid out alike.
namespace GameDataDbCommon {

using Engine::Task;
using Services::Query;
using std::string;
template <class T>
using ListTask = Task<std::vector<T>>;

class NewerGameError final : public Engine::FormatError {
 public:
  NewerGameError() : FormatError("This game was made with a newer Kelbo.") {}
};
class GoneGameError final : public Engine::MissingObjectError {
 public:
  GoneGameError() : MissingObjectError("This game is gone. Its maker has deleted it.") {}
};
// Who was invited to a draft is so no longer.
class WithdrawnGameError final : public Engine::Error {
 public:
  WithdrawnGameError() : Error("Its maker has shared it with everybody, or makes it alone now.") {}
};
// What players read of a game that did not open.
string WhyNotOpened(const std::exception_ptr& failure, string ifOffline);

Services::DocumentStore& Store();
// Leaves out games of versions that this app cannot open.
Query& OnlySupported(Query& query);

// ---- Lists for the player to look at: a failed read is logged and ends the list.
ListTask<GameData> GetGamesFromQuery(Query query);  // only versions that this app can open
ListTask<GameData> GetGamesFromUnversionedQuery(Query query);
Task<PaginatedGames> GetGamesFromPaginatedQuery(Query query);
Task<PaginatedGames> GetGamesPaginated(Query query);  // of all versions

ListTask<GameData> GetGamesByGuids(std::vector<string> guids, string collection);
// Highest first; a limit below 0 gives all.
ListTask<GameData> GetOrderedGames(int limit, string field, string collection);
ListTask<GameData> GetMostRecentGames(int limit, string collection);
ListTask<GameData> GetUserGames(string userId, string collection, int limit);

// ---- Content that is about to be worked with: a failed read fails the task, so
// that it never passes for a game without content. A record that is there but
// cannot be read, or is of an unknown kind, is logged, left out and, where the
// caller asks for it, kept.
using Unread = std::shared_ptr<UnreadRecords>;
// Fails with a NewerGameError for what this version would damage.
Task<std::optional<GameData>> GetGameDataByGuid(string guid, string collection);
// Those that are missing or cannot be read are left out.
ListTask<GameData> GetGamesData(std::vector<string> guids, string collection);

template <class T>
ListTask<T> GetListFromQuery(Query query) {
  const auto read = Store().Get(std::move(query));
  const auto documents = co_await read;
  co_return TrafficStats::ConvertAndRecord<T>(documents);
}

ListTask<WorldData> GetWorlds(string gameGuid, string collection, Unread unread = nullptr);
ListTask<std::shared_ptr<LevelData>> GetLevels(string gameGuid, string collection,
                                               std::shared_ptr<const ILevelDocumentConverterProvider> types,
                                               Unread unread = nullptr);
ListTask<EntityData> GetEntitiesListFromGameData(string gameGuid, string collection, Unread unread = nullptr);
ListTask<ModelData> GetModelsListFromGameData(string gameGuid, string collection, Unread unread = nullptr);
ListTask<RuleData> GetCustomRulesFromGameData(string gameGuid, string collection, Unread unread = nullptr);
ListTask<ParameterTypeData> GetCustomParameterTypesFromGameData(string gameGuid, string collection,
                                                                Unread unread = nullptr);
Task<std::optional<ViewData>> GetView(string gameGuid, string collection, Unread unread = nullptr);

// ---- Listeners: the first snapshot, then one after every change, until the
// returned object goes.
using Listener = std::shared_ptr<Services::DocumentListener>;
using DocumentCallback = std::function<void(const Services::DocumentSnapshot&)>;
using QueryCallback = std::function<void(const std::vector<Services::DocumentSnapshot>&)>;
Listener ListenToNewGamesUpdates(int limit, QueryCallback callback, const string& collection);
Listener UserDataChangeListener(const string& userId, DocumentCallback callback);
Listener AppDataChangeListener(const string& appId, DocumentCallback callback);

// ---- Writes into the caller's batch, each of a whole document. A part whose GUID
// cannot be the id of a document is logged and left out.
using Batch = WriteOnlyTransaction;
// All that a game holds beside its own document.
void SaveContent(Batch& batch, const string& gameGuid, const GameDataStore& content,
                 const string& collection);
void SaveGameDataToDb(Batch& batch, const GameData& game, const string& collection);
void SaveLevel(Batch& batch, const string& gameGuid, std::shared_ptr<const LevelData> level,
               const string& collection);
void SaveWorld(Batch& batch, const string& gameGuid, const WorldData& world, const string& collection);
void SaveEntityInGameData(Batch& batch, const string& gameGuid, const EntityData& entity,
                          const string& collection);
void SaveCustomRuleInGameData(Batch& batch, const string& gameGuid, const RuleData& rule,
                              const string& collection);
void SaveCustomParameterTypeInGameData(Batch& batch, const string& gameGuid, const ParameterTypeData& type,
                                       const string& collection);
void SaveModelInGameData(Batch& batch, const string& gameGuid, const ModelData& model,
                         const string& collection);
void SaveView(Batch& batch, const string& gameGuid, const ViewData& view, const string& collection);

// Worlds, levels and entities that are stored for the game, but are not in its content.
ListTask<RemovedRecord> FindOthers(string gameGuid, string collection,
                                   std::shared_ptr<const GameDataStore> content);

Task<> IncrementGameDataIntegerField(string gameGuid, string collection, string field);

// A new game, not stored yet.
GameData CreateGameDraft(const string& userId, const string& originGuid);

}  // namespace GameDataDbCommon
}  // namespace Kelbo

#include "Database/QuestDB.h"

#include "Database/GameDataDbCommon.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Services/PlayedRecords.h"
#include "Storage/CloudCollections.h"
#include "Tables/TierLibrary.h"

namespace Kelbo {

using namespace CloudCollections;
using Engine::Task;
using Services::StorePath;

Task<std::vector<QuestData>> QuestDB::LoadQuests(std::string gameGuid, std::string collection) {
  Services::Query query(StorePath{collection, gameGuid, QuestsCollection});
  const auto read = GameDataDbCommon::GetListFromQuery<QuestData>(query.Limit(mostQuests));
  const auto quests = co_await read;
  co_return quests;
}

void QuestDB::SaveQuest(WriteOnlyTransaction& transaction, const std::string& gameGuid,
                        const std::string& collection, const QuestData& quest) {
  transaction.Set({collection, gameGuid, QuestsCollection, quest.guid}, quest);
}

void QuestDB::DeleteQuest(WriteOnlyTransaction& transaction, const std::string& gameGuid,
                          const std::string& collection, const std::string& questGuid) {
  transaction.Delete({collection, gameGuid, QuestsCollection, questGuid});
}

Task<std::vector<PlayedGameData>> QuestDB::LoadPlayedGames(std::string userId) {
  const Services::Query query(StorePath{UserCollection, userId, PlayedGamesCollection});
  const auto read = GameDataDbCommon::GetListFromQuery<PlayedGameData>(query);
  const auto games = co_await read;
  co_return games;
}

Engine::Value::List QuestDB::TierOrder() {
  Engine::Value::List guids;
  for (const auto& library : Engine::App::Current().assets.All<TierLibrary>())
    for (const TierData& tier : library->tiers) guids.push_back(tier.guid);
  return guids;
}

Task<> QuestDB::SavePlayedGame(std::string userId, PlayedGameData data) {
  const StorePath path{UserCollection, userId, PlayedGamesCollection, data.guid};
  const Engine::Value record = ToDocument(data);
  TrafficStats::RecordDocumentWrite(record, path);
  const auto writing = GameDataDbCommon::Store().Transact(
      [path, record, tiers = TierOrder()](Services::DocumentTransaction& store) {
        const auto known = store.Get(path);
        store.Set(path, known.Exists() ? Services::JoinPlayedGames(known.Data(), record, tiers) : record);
        return true;
      });
  co_await writing;
}

Task<> QuestDB::DeletePlayedGame(std::string userId, std::string gameGuid) {
  return GameDataDbCommon::Store().Delete({UserCollection, userId, PlayedGamesCollection, gameGuid});
}

}  // namespace Kelbo

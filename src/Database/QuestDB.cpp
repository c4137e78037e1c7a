#include "Database/QuestDB.h"

#include "Database/GameDataDbCommon.h"
#include "Storage/CloudCollections.h"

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

void QuestDB::SavePlayedGame(WriteOnlyTransaction& transaction, const std::string& userId,
                             const PlayedGameData& data) {
  transaction.Set({UserCollection, userId, PlayedGamesCollection, data.guid}, data);
}

}  // namespace Kelbo

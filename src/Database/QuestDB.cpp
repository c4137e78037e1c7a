#include "Database/QuestDB.h"

#include "Database/GameDataDbCommon.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using namespace CloudCollections;
using Engine::Task;
using Services::StorePath;

template <class T>
static Task<std::vector<T>> Load(std::string collection, std::string id, Name part) {
  const auto read = GameDataDbCommon::GetListFromQuery<T>(Services::Query(StorePath{collection, id, part}));
  const auto items = co_await read;
  co_return items;
}

Task<std::vector<QuestData>> QuestDB::LoadQuests(std::string gameGuid, std::string collection) {
  return Load<QuestData>(std::move(collection), std::move(gameGuid), QuestsCollection);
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
  return Load<PlayedGameData>(std::string(UserCollection), std::move(userId), PlayedGamesCollection);
}

void QuestDB::SavePlayedGame(WriteOnlyTransaction& transaction, const std::string& userId,
                             const PlayedGameData& data) {
  transaction.Set({UserCollection, userId, PlayedGamesCollection, data.guid}, data);
}

}  // namespace Kelbo

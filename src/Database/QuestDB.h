#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"
#include "Storage/UserData.h"

namespace Kelbo {

class WriteOnlyTransaction;

// The goals of a game, and how far players came.
namespace QuestDB {
// Of one game: each is looked at whenever the player scores, and kept in the player's record.
inline constexpr int mostQuests = 100;

Engine::Task<std::vector<QuestData>> LoadQuests(std::string gameGuid, std::string collection);
void SaveQuest(WriteOnlyTransaction& transaction, const std::string& gameGuid, const std::string& collection,
               const QuestData& quest);
void DeleteQuest(WriteOnlyTransaction& transaction, const std::string& gameGuid,
                 const std::string& collection, const std::string& questGuid);

Engine::Task<std::vector<PlayedGameData>> LoadPlayedGames(std::string userId);
// Joins what is stored: another device of the player may know more.
Engine::Task<> SavePlayedGame(std::string userId, PlayedGameData data);
Engine::Task<> DeletePlayedGame(std::string userId, std::string gameGuid);
// The GUIDs of all tiers, the lowest first, as `Services::JoinPlayedGames` needs them.
Engine::Value::List TierOrder();
}  // namespace QuestDB

}  // namespace Kelbo

#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"
#include "Storage/UserData.h"

namespace Kelbo {

// What the cloud knows of each player, by user id.
namespace UserDataDb {
using Engine::Task;

// None where there is no such user; fails where the document cannot be read.
Task<std::optional<UserData>> FindUser(std::string userId);
// For showing a user: an empty record where there is none or it cannot be read.
Task<UserData> GetUserData(std::string userId);
// A new user with the games that everybody is offered. One who exists stays.
Task<UserData> CreateUser(std::string id, std::string name);
Task<bool> CheckUsernameExists(std::string username);

// Changes the given fields of a user who exists; a failure is only logged.
Task<> UpdateUser(std::string userId, Engine::Value updates);
// These give the user as stored after the change.
Task<UserData> InitializeUser(std::string userId, std::string username);
Task<UserData> UpdateUserNotificationToken(std::string userId, std::string token);
Task<UserData> UpdateUserQueue(std::string userId, std::vector<std::string> gameQueue);
}  // namespace UserDataDb

namespace UserContactDataDb {
// A contact that exists stays.
Engine::Task<> CreateUserContact(std::string guid, std::string email);
}  // namespace UserContactDataDb

}  // namespace Kelbo

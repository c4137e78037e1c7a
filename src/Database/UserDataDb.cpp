#include "Database/UserDataDb.h"

#include "Database/DatabaseInternal.h"
#include "Database/GameQueueDb.h"
#include "Database/TrafficStats.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;
using Engine::Value;
using Services::StorePath;

static StorePath UserPath(const std::string& id) { return {CloudCollections::UserCollection, id}; }

// Waits for a write whose failure only goes to the log.
static Task<> LogFailure(Task<> write, std::string message) {
  try {
    co_await write;
  } catch (const Engine::Error& error) {
    Engine::Log::Error(message);
    Engine::Log::Exception(error);
  }
}

Task<std::optional<UserData>> UserDataDb::FindUser(std::string userId) {
  const auto read = DatabaseInternal::Store().Get(UserPath(userId));
  const auto document = co_await read;
  co_return TrafficStats::ConvertAndRecord<UserData>(document);
}

Task<UserData> UserDataDb::GetUserData(std::string userId) {
  UserData user;
  try {
    const auto read = FindUser(std::move(userId));
    const std::optional<UserData> stored = co_await read;
    user = stored.value_or(UserData());
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
  }
  co_return user;
}

Task<UserData> UserDataDb::CreateUser(std::string id, std::string name) {
  const auto read = FindUser(id);
  if (const auto known = co_await read) {
    Engine::Log::Warning(Engine::Format(
        "Requested to create user with id {0} but user data already exists: '{1}'", id, known->username));
    co_return *known;
  }
  const auto search = GameQueueDb::GetGameQueue();
  const GameQueue queue = co_await search;
  UserData user;
  user.gameQueue = queue.list;
  user.guid = id;
  user.username = std::move(name);
  const auto write =
      LogFailure(TrafficStats::SetAsyncAndRecord(UserPath(id), ToDocument(user)), "Could not create user");
  co_await write;
  const auto stored = GetUserData(id);
  user = co_await stored;
  co_return user;
}

Task<bool> UserDataDb::CheckUsernameExists(std::string username) {
  Services::Query query(StorePath{CloudCollections::UserCollection});
  const auto read = DatabaseInternal::Store().Get(
      query.Where(std::string(UserData::usernameFieldName), std::move(username)));
  const auto users = co_await read;
  for (const auto& user : users) TrafficStats::RecordDocumentRead(user);
  co_return !users.empty();
}

Task<> UserDataDb::UpdateUser(std::string userId, Value updates) {
  return LogFailure(DatabaseInternal::Store().Update(UserPath(userId), std::move(updates)),
                    "Could not update user");
}

static Task<UserData> UpdateAndRead(std::string userId, Value::Map updates) {
  const auto update = UserDataDb::UpdateUser(userId, std::move(updates));
  co_await update;
  const auto read = UserDataDb::GetUserData(std::move(userId));
  const UserData user = co_await read;
  co_return user;
}

Task<UserData> UserDataDb::InitializeUser(std::string userId, std::string username) {
  return UpdateAndRead(std::move(userId),
                       Value::Map({{std::string(UserData::usernameFieldName), std::move(username)}}));
}

Task<UserData> UserDataDb::UpdateUserNotificationToken(std::string userId, std::string token) {
  return UpdateAndRead(std::move(userId), Value::Map({{"notificationToken", std::move(token)}}));
}

Task<UserData> UserDataDb::UpdateUserQueue(std::string userId, std::vector<std::string> gameQueue) {
  return UpdateAndRead(std::move(userId),
                       Value::Map({{"gameQueue", Value::List(gameQueue.begin(), gameQueue.end())},
                                   {"registeredAt", Engine::DateTime::UtcNow()}}));
}

Task<> UserContactDataDb::CreateUserContact(std::string guid, std::string email) {
  const StorePath path{CloudCollections::ContactsCollection, guid};
  const auto read = DatabaseInternal::Store().Get(path);
  const auto known = co_await read;
  if (known.Exists()) {
    Engine::Log::Warning(Engine::Format("Contact with guid {0} already exists", guid));
    co_return;
  }
  UserContactData contact;
  contact.guid = guid;
  contact.email = std::move(email);
  const Task<> write = TrafficStats::SetAsyncAndRecord(path, ToDocument(contact));
  const Engine::TaskEnd end{write.State()};
  co_await end;
  if (write.HasFailed()) Engine::Log::Error("Could not create contact");
  co_await write;
}

}  // namespace Kelbo

#include "Services/LocalFunctions.h"

#include "Engine/Core/Guid.h"
#include "Services/LocalDocumentStore.h"
#include "Services/ServiceError.h"

namespace Services {

namespace {

constexpr size_t maxMessageBytes = 4096;

std::string TextOf(const Value& map, std::string_view key) {
  const Value* value = map.Find(key);
  return value && !value->IsNull() ? value->AsText() : "";
}

void DeleteOneOf(std::initializer_list<std::string_view> collections, std::string_view idKey,
                 DocumentDatabase& database, const Caller& caller, const Value& parameters) {
  std::string collection = TextOf(parameters, "collection");
  for (std::string_view allowed : collections)
    if (collection == allowed) return database.DeleteTree({collection, TextOf(parameters, idKey)}, caller);
  throw ServiceError(ServiceError::Kind::Denied, "Nothing can be deleted from '" + collection + "'.");
}

// Leaves a message for the device of the mentioned user.
void NotifyMention(DocumentDatabase& database, const Caller& caller, const Value& parameters) {
  if (caller.account.empty()) throw ServiceError(ServiceError::Kind::Denied, "Nobody is signed in.");
  const Caller server{caller.account, true};
  DocumentSnapshot user = database.Get({"users", TextOf(parameters, "userId")}, server).document;
  const Value* token = user.Find("notificationToken");
  if (!token || token->IsNull() || token->AsText().empty()) return;
  StorePath device{"devices", token->AsText()};
  if (!database.Get(device, server).document.Exists()) return;

  // The sender is who the caller is, not who the call says.
  DocumentSnapshot sender = database.Get({"users", caller.account}, server).document;
  const Value* name = sender.Find("username");
  Value message;
  message["kind"] = "mention";
  message["mentionedBy"] = name ? *name : Value();
  message["gameId"] = TextOf(parameters, "gameId");
  message["gameDescription"] = TextOf(parameters, "gameDescription");
  if (!message.FitsIn(maxMessageBytes))
    throw ServiceError(ServiceError::Kind::TooLarge, "The notification is too long.");
  database.Apply({{WriteBatch::Kind::Set, device / "messages" / Engine::NewGuid(), message}}, server);
}

}  // namespace

Engine::Task<Value> LocalFunctions::Call(std::string name, Value parameters) {
  return _documents.Serve([name = std::move(name), parameters = std::move(parameters)](
                              DocumentDatabase& database, const Caller& caller) -> Value {
    if (name == "deleteGame")
      DeleteOneOf({"drafts", "public"}, "gameId", database, caller, parameters);
    else if (name == "deleteKit")
      DeleteOneOf({"kits"}, "kitId", database, caller, parameters);
    else if (name == "notifyMention")
      NotifyMention(database, caller, parameters);
    else
      throw ServiceError(ServiceError::Kind::NotFound, "There is no function '" + name + "'.");
    return nullptr;
  });
}

}  // namespace Services

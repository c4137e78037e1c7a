#include "Services/LocalFunctions.h"

#include "Engine/Core/Guid.h"
#include "Services/AccountDatabase.h"
#include "Services/InviteCode.h"
#include "Services/LocalDocumentStore.h"
#include "Services/PlayedRecords.h"
#include "Services/ServiceError.h"

namespace Services {

namespace {

constexpr size_t maxMessageBytes = 4096;

std::string TextOf(const Value& map, std::string_view key) {
  const Value* value = map.Find(key);
  return value && !value->IsNull() ? value->AsText() : "";
}

[[noreturn]] void DenyDeletingFrom(const std::string& collection) {
  throw ServiceError(ServiceError::Kind::Denied, "Nothing can be deleted from '" + collection + "'.");
}

void DeletePictures(DocumentDatabase& database, const std::string& kind, const std::string& gameId) {
  // They are not the game's where a template or a kit has its id.
  for (const char* collection : {"templates", "kits"})
    if (database.Get({collection, gameId}, {"", true}).document.Exists()) return;
  const std::string folder = "thumbnails/" + kind + "/" + gameId;
  // '0' follows '/'.
  database.Sql().Run("DELETE FROM files WHERE path>? AND path<?", {folder + "/", folder + "0"});
}

// Or its place would show nothing.
void LeaveQueue(DocumentDatabase& database, const std::string& game, std::vector<WriteBatch::Write>& writes) {
  const StorePath path{"app", "gameQueue"};
  const DocumentSnapshot queue = database.Get(path, {"", true}).document;
  const Value* list = queue.Find("list");
  if (!list || list->GetKind() != Value::Kind::List) return;
  Value::List games = list->AsList();
  if (std::erase(games, Value(game)) > 0)
    writes.push_back({WriteBatch::Kind::Update, path, Value::Map({{"list", std::move(games)}})});
}

void DeleteGame(DocumentDatabase& database, const Caller& caller, const Value& parameters) {
  const Caller server{caller.account, true};
  const std::string collection = TextOf(parameters, "collection");
  const std::string id = TextOf(parameters, "gameId");
  const bool isPublic = collection == "public";
  if (!isPublic && collection != "drafts") DenyDeletingFrom(collection);
  const StorePath game{collection, id}, draft{"drafts", id};
  // Where there is no game, nobody is asked for the right to delete what belongs to it.
  const bool isThere = database.Get(game, server).document.Exists();
  std::vector<WriteBatch::Write> others;
  // The draft stays, if there is one. Whoever has seen the game knows its code by now.
  if (isThere && isPublic && database.Get(draft, server).document.Exists())
    others.push_back(
        {WriteBatch::Kind::Update, draft, Value::Map({{"isPublished", false}, {"isShared", false}})});
  if (isPublic) LeaveQueue(database, id, others);
  database.DeleteTree(game, caller, others);
  if (!isThere) return;

  DeletePictures(database, isPublic ? "games" : "drafts", id);
  if (isPublic) {
    database.DeleteTree({"comments", id}, server);
    DeletePictures(database, "comments", id);
  } else {
    for (const auto& invite : database.Get(Query({"invites"}).Where("gameGuid", id), server))
      database.DeleteTree(invite.document.Path(), server);
  }
  // The draft and the published game show the same pictures of what they hold.
  if (database.Get({isPublic ? "drafts" : "public", id}, server).document.Exists()) return;
  DeletePictures(database, "entities", id);
  DeletePictures(database, "rooms", id);
}

void DeleteKit(DocumentDatabase& database, const Caller& caller, const Value& parameters) {
  const std::string collection = TextOf(parameters, "collection");
  if (collection != "kits") DenyDeletingFrom(collection);
  database.DeleteTree({collection, TextOf(parameters, "kitId")}, caller);
}

// Of codes that look alike, the one that opens something; else one that once did.
DocumentSnapshot FindInvite(DocumentDatabase& database, const AccessRules& rules, const std::string& typed) {
  DocumentSnapshot found;
  for (const std::string& code : CodesThatLookLike(typed)) {
    const DocumentSnapshot invite = database.Get({"invites", code}, {"", true}).document;
    if (!rules.FindShared(code).empty()) return invite;
    if (!found.Exists()) found = invite;
  }
  return found;
}

// Whoever types the code of an invite may edit its draft as long as it is shared. Of a game that
// is out they learn only that. Null for a code that opens nothing.
Value OpenInvite(DocumentDatabase& database, const Caller& caller, const Value& parameters) {
  if (caller.account.empty()) throw ServiceError(ServiceError::Kind::Denied, "Nobody is signed in.");
  const Caller server{caller.account, true};
  const AccessRules rules = database.RulesFor(caller);
  const DocumentSnapshot invite = FindInvite(database, rules, TextOf(parameters, "code"));
  if (!invite.Exists()) return nullptr;
  const StorePath draft{"drafts", TextOf(invite.Data(), "gameGuid")};
  if (rules.FindShared(invite.Id()).empty()) {
    if (database.Get({"public", draft.Id()}, server).document.Exists())
      return Value::Map({{"isPublished", true}});
    return rules.MayRead(draft) ? invite.Data() : Value();
  }
  Value note;
  note["code"] = invite.Id();
  database.Apply({{WriteBatch::Kind::Set, draft / "editors" / caller.account, note}}, server);
  return invite.Data();
}

// The drafts of friends that whoever asks may build in now, by their ids.
Value FindFriendsDrafts(DocumentDatabase& database, const Caller& caller) {
  const Caller server{caller.account, true};
  const AccessRules rules = database.RulesFor(caller);
  Value drafts = Value::Map();
  for (const auto& editor : database.Get(Query::Group("editors"), server)) {
    const StorePath& path = editor.document.Path();
    if (path[0] != "drafts" || path.Size() != 4 || path.Id() != caller.account) continue;
    const DocumentSnapshot draft = database.Get({"drafts", path[1]}, server).document;
    if (draft.Exists() && TextOf(draft.Data(), "userId") != caller.account && rules.MayRead(draft.Path()))
      drafts[draft.Id()] = draft.Data();
  }
  return drafts;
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
  message["userId"] = user.Id();
  message["mentionedBy"] = name ? *name : Value();
  message["gameId"] = TextOf(parameters, "gameId");
  message["gameDescription"] = TextOf(parameters, "gameDescription");
  if (!message.FitsIn(maxMessageBytes))
    throw ServiceError(ServiceError::Kind::TooLarge, "The notification is too long.");
  database.Apply({{WriteBatch::Kind::Set, device / "messages" / Engine::NewGuid(), message}}, server);
}

// ---- What somebody made before they found the way into their account

void BringAlong(DocumentDatabase& database, const std::string& guest, const std::string& account,
                const Value::List& tiers) {
  const Caller server{account, true};
  std::vector<WriteBatch::Write> writes;
  for (const auto& [collection, owner] : OwnedCollections())
    for (const auto& found : database.Get(Query({collection}).Where(owner, guest), server))
      writes.push_back(
          {WriteBatch::Kind::Merge, found.document.Path(), Value::Map({{owner, Value(account)}})});
  for (const auto& found : database.Get(Query({"users", guest, "games"}), server)) {
    const StorePath path{"users", account, "games", found.document.Id()};
    const DocumentSnapshot own = database.Get(path, server).document;
    writes.push_back({WriteBatch::Kind::Set, path,
                      JoinPlayedGames(own.Exists() ? own.Data() : Value(), found.document.Data(), tiers)});
  }
  // The drafts of friends whose codes the guest has typed.
  for (const auto& found : database.Get(Query::Group("editors"), server))
    if (const StorePath& path = found.document.Path();
        path[0] == "drafts" && path.Size() == 4 && path.Id() == guest)
      writes.push_back({WriteBatch::Kind::Set, path.Parent() / account, found.document.Data()});
  database.Apply(writes, server);
  // Some things name nobody: they are whose who made them.
  database.Sql().Run("UPDATE documents SET creator=? WHERE creator=?", {account, guest});
}

void BringGuests(DocumentDatabase& database, const Caller& caller, const std::string& folder,
                 const Value& parameters) {
  if (caller.account.empty()) return;
  const Value* tiers = parameters.Find("tiers");
  AccountDatabase accounts(folder + "/accounts.db");
  for (const std::string& guest : accounts.GetGuests(caller.account)) {
    BringAlong(database, guest, caller.account, tiers ? tiers->AsList() : Value::List());
    accounts.ForgetGuest(guest);
  }
}

}  // namespace

Engine::Task<Value> LocalFunctions::Call(std::string name, Value parameters) {
  return _documents.Serve([name = std::move(name), parameters = std::move(parameters), folder = _folder](
                              DocumentDatabase& database, const Caller& caller) -> Value {
    if (name == "deleteGame")
      DeleteGame(database, caller, parameters);
    else if (name == "deleteKit")
      DeleteKit(database, caller, parameters);
    else if (name == "openInvite")
      return OpenInvite(database, caller, parameters);
    else if (name == "findFriendsDrafts")
      return FindFriendsDrafts(database, caller);
    else if (name == "bringGuests")
      BringGuests(database, caller, folder, parameters);
    else if (name == "notifyMention")
      NotifyMention(database, caller, parameters);
    else
      throw ServiceError(ServiceError::Kind::NotFound, "There is no function '" + name + "'.");
    return nullptr;
  });
}

}  // namespace Services

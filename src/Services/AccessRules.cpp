#include "Services/AccessRules.h"

#include <algorithm>
#include <array>

#include "Services/ServiceError.h"

namespace Services {

namespace {

// Set by moderators only.
constexpr std::array<std::string_view, 3> moderated = {"isAdmin", "isBanned", "isEditorPick"};
// Anybody may add one to these; nobody may set them.
constexpr std::array<std::string_view, 5> counters = {"shareCount", "playCount", "replayCount",
                                                      "commentsCount", "numUses"};

bool IsOneOf(const auto& names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

bool IsTrue(const Value* value) { return value && value->GetKind() == Value::Kind::Bool && value->AsBool(); }

int64_t CountOf(const Value* value) {
  return value && value->GetKind() == Value::Kind::Int ? value->AsInt() : 0;
}

std::string TextOf(const Value& data, std::string_view field) {
  const Value* value = data.Find(field);
  return value && value->GetKind() == Value::Kind::Text ? value->AsText() : "";
}

// The author that the document names, else whoever wrote it first.
std::string OwnerOf(const StoredDocument& document) {
  for (std::string_view field : {"userId", "author"}) {
    std::string owner = TextOf(*document.data, field);
    if (!owner.empty()) return owner;
  }
  return document.creator;
}

// Moderated fields stay, and counters stay or grow by one.
bool LeavesForeignFields(const Value* before, const Value& after) {
  auto old = [&](std::string_view field) { return before ? before->Find(field) : nullptr; };
  for (std::string_view field : moderated)
    if (IsTrue(old(field)) != IsTrue(after.Find(field))) return false;
  for (std::string_view field : counters) {
    int64_t count = CountOf(after.Find(field));
    if (before && count != CountOf(old(field)) && count != CountOf(old(field)) + 1) return false;
  }
  return true;
}

// True if nothing but counters differs.
bool OnlyCounts(const Value& before, const Value& after) {
  auto same = [](const Value& one, const Value& other) {
    for (const auto& [field, value] : one.AsMap()) {
      const Value* found = other.Find(field);
      if (!IsOneOf(counters, field) && !(found && *found == value)) return false;
    }
    return true;
  };
  return same(before, after) && same(after, before);
}

bool IsGameCollection(const std::string& name) { return name == "drafts" || name == "public"; }

[[noreturn]] void Deny(const std::string& what) {
  throw ServiceError(ServiceError::Kind::Denied, "The signed-in account may not " + what + ".");
}

}  // namespace

AccessRules::AccessRules(Caller caller, Find stored, Find coming)
    : _caller(std::move(caller)), _stored(std::move(stored)), _coming(std::move(coming)) {}

bool AccessRules::IsAdmin() const {
  if (_isAdmin < 0) {
    StoredDocument user;
    if (!_caller.account.empty()) user = _stored({"users", _caller.account});
    _isAdmin = user.data && IsTrue(user.data->Find("isAdmin"));
  }
  return _isAdmin;
}

bool AccessRules::IsOwn(const StoredDocument& document) const { return OwnerOf(document) == _caller.account; }

void AccessRules::KeepForeignFields(DocumentChange& change) const {
  // A draft carries the fields of its published copy about; they mean nothing there.
  if (_caller.isServer || change.path[0] == "drafts") return;
  Value::Map& after = change.after->AsMap();
  if (const Value* before = change.before.data.get())
    for (std::string_view field : counters)
      if (const Value* count = before->Find(field)) after.Set(std::string(field), *count);
  if (IsAdmin()) return;
  for (std::string_view field : moderated) {
    const Value* kept = change.before.data ? change.before.data->Find(field) : nullptr;
    if (kept || after.Contains(field)) after.Set(std::string(field), kept ? *kept : Value(false));
  }
}

void AccessRules::CheckWrite(const DocumentChange& change) const {
  bool isNothing = !change.before.data && !change.after;
  if (isNothing || _caller.isServer || IsAdmin()) return;
  if (_caller.account.empty() || !MayWrite(change)) Deny("write '" + change.path.Text() + "'");
  if (change.after && change.path[0] != "drafts" &&
      !LeavesForeignFields(change.before.data.get(), *change.after))
    Deny("set moderated fields or counters of '" + change.path.Text() + "'");
}

bool AccessRules::MayWrite(const DocumentChange& change) const {
  const StorePath& path = change.path;
  const std::string& top = path[0];
  if (top == "users" || top == "emails") return path[1] == _caller.account;
  if (IsGameCollection(top)) return path.Size() == 2 ? MayWriteGame(change) : MayEditGame(top, path[1]);
  if (top == "invites") return MayChangeInvite(change);
  if (top == "kits" && path.Size() > 2) {
    StoredDocument kit = _coming({top, path[1]});
    return kit.data && IsOwn(kit);
  }
  if (top != "kits" && top != "comments" && top != "models" && top != "blocks" && top != "sprites")
    return false;
  // Own things, which also stay one's own.
  return (!change.before.data || IsOwn(change.before)) &&
         (!change.after ||
          IsOwn({change.after, change.before.data ? change.before.creator : _caller.account}));
}

// A game belongs to its author, in drafts and in public alike. Whoever may edit a
// shared draft may also save and publish it, but not take it over or delete it.
bool AccessRules::MayWriteGame(const DocumentChange& change) const {
  const std::string& id = change.path[1];
  if (!change.after) return IsOwn(change.before);
  StoredDocument after{change.after, change.before.data ? change.before.creator : _caller.account};
  std::string owner = OwnerOf(after);
  if (change.before.data) {
    if (OwnerOf(change.before) != owner) return false;
    return MayEditGame(change.path[0], id) ||
           (change.path[0] == "public" && OnlyCounts(*change.before.data, *change.after));
  }
  StoredDocument other = _coming({change.path[0] == "public" ? "drafts" : "public", id});
  if (other.data && OwnerOf(other) != owner) return false;
  return owner == _caller.account || (change.path[0] == "public" && MayEditGame("drafts", id));
}

bool AccessRules::MayEditGame(const std::string& collection, const std::string& id) const {
  StoredDocument game = _coming({collection, id});
  if (!game.data) return false;
  if (IsOwn(game)) return true;
  StoredDocument draft = collection == "drafts" ? game : _coming({"drafts", id});
  return draft.data && IsTrue(draft.data->Find("isShared")) && OwnerOf(draft) == OwnerOf(game);
}

// An invite opens a draft, so it is the business of those who may edit that one.
bool AccessRules::MayChangeInvite(const DocumentChange& change) const {
  if (change.before.data) {
    std::string game = TextOf(*change.before.data, "gameGuid");
    if (!game.empty() && _stored({"drafts", game}).data && !MayEditGame("drafts", game)) return false;
  }
  if (!change.after) return true;
  std::string game = TextOf(*change.after, "gameGuid");
  return !game.empty() && MayEditGame("drafts", game);
}

void AccessRules::CheckRead(const StorePath& path) const {
  const std::string& top = path[0];
  if (_caller.isServer) return;
  bool isOpen = top != "emails" && top != "devices" && top != "links";
  bool isOwnContact = top == "emails" && path.Size() > 1 && path[1] == _caller.account;
  if (!isOpen && !isOwnContact && !(top == "emails" && IsAdmin())) Deny("read '" + path.Text() + "'");
}

void AccessRules::CheckReadGroup(const StorePath& name) const {
  if (!_caller.isServer && !IsAdmin()) Deny("read all '" + name.Text() + "'");
}

void AccessRules::CheckFile(const std::string& path, const std::string& owner) const {
  if (_caller.isServer || IsAdmin()) return;
  if (_caller.account.empty() || !MayWriteFile(path, owner)) Deny("change the file '" + path + "'");
}

bool AccessRules::MayWriteFile(const std::string& path, const std::string& owner) const {
  StorePath parts = StorePath::Parse(path);
  std::string stem = parts.Id().substr(0, parts.Id().find('.'));
  if (parts.Size() == 3 && (parts[1] == "users" || parts[1] == "user_profiles"))
    return stem == _caller.account;
  bool isOfGame = parts.Size() == 4 && parts[0] == "thumbnails" && parts[1] != "comments";
  if (isOfGame) {
    bool isKnown = false;
    for (std::string collection : {"drafts", "public"}) {
      if (MayEditGame(collection, parts[2])) return true;
      isKnown = isKnown || _stored({collection, parts[2]}).data;
    }
    if (isKnown) return false;
  }
  // Pictures may arrive before the document that they belong to.
  return owner.empty() || owner == _caller.account;
}

}  // namespace Services

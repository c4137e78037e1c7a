#include "Services/AccessRules.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

#include "Engine/Text/Utf.h"
#include "Services/InviteCode.h"
#include "Services/ServiceError.h"

namespace Services {

namespace {

// Editors: the author of a game and those who typed the code of its shared draft.
// Users: everybody where a kit is public, else its owner.
// What lies below a document belongs to the document's owner.
enum class Who { Nobody, Owner, Editors, Users, Everybody };

}  // namespace

struct CollectionRights {
  std::string_view collections;  // on the way to the document; "*" stands for all others
  std::string_view owner;        // the field that names the owner; without one it is the document's id
  Who writes, deletes, reads;
  Who lists;  // Owner: one's own
  // Anybody may add one to these of a public thing; nobody may set them.
  std::array<std::string_view, 4> counters{};
  bool everybodyCounts = false;
  bool isModerated = true;
  std::string_view secret{};  // a field that only the owner sees
  // By these the owner's lists find a thing. Others who may write it leave them, but a time may
  // be another one.
  std::array<std::string_view, 5> kept{};
};

namespace {

constexpr CollectionRights table[] = {
    {"users",
     "",
     Who::Owner,
     Who::Owner,
     Who::Everybody,
     Who::Everybody,
     {"playCount"},
     false,
     true,
     "notificationToken"},
    {"users/*", "", Who::Owner, Who::Owner, Who::Owner, Who::Owner},
    {"emails", "", Who::Owner, Who::Owner, Who::Owner, Who::Nobody},
    // The progress of players.
    {"saves", "", Who::Owner, Who::Owner, Who::Owner, Who::Nobody, {}, false, false},

    // A draft carries the counters of its published copy about; they mean nothing there.
    {"drafts",
     "userId",
     Who::Editors,
     Who::Owner,
     Who::Editors,
     Who::Owner,
     {},
     false,
     false,
     "",
     {"userId", "version", "isPublished", "isShared", "publishedAt"}},
    {"drafts/editors", "", Who::Nobody, Who::Nobody, Who::Nobody, Who::Nobody},
    {"drafts/*", "", Who::Editors, Who::Editors, Who::Editors, Who::Editors, {}, false, false},
    {"public",
     "userId",
     Who::Editors,
     Who::Owner,
     Who::Everybody,
     Who::Everybody,
     {"shareCount", "playCount", "replayCount", "commentsCount"},
     true,
     true,
     "originGuid"},  // the code of a shared draft follows from its id
    {"public/*", "", Who::Owner, Who::Owner, Who::Everybody, Who::Everybody},
    // Their codes are read by the function that takes one.
    {"invites", "", Who::Owner, Who::Owner, Who::Nobody, Who::Nobody},

    {"kits", "userId", Who::Owner, Who::Owner, Who::Users, Who::Users, {"numUses"}, true},
    {"kits/*", "", Who::Owner, Who::Owner, Who::Users, Who::Users},
    {"comments/comments", "userId", Who::Owner, Who::Owner, Who::Everybody, Who::Everybody},
    {"models", "userId", Who::Owner, Who::Owner, Who::Everybody, Who::Everybody},
    {"blocks", "author", Who::Owner, Who::Owner, Who::Everybody, Who::Everybody},
    {"sprites", "author", Who::Owner, Who::Owner, Who::Everybody, Who::Everybody},

    {"app", "", Who::Nobody, Who::Nobody, Who::Everybody, Who::Everybody},
    {"templates", "userId", Who::Nobody, Who::Nobody, Who::Everybody, Who::Everybody},
    {"templates/*", "", Who::Nobody, Who::Nobody, Who::Everybody, Who::Everybody},
};
constexpr CollectionRights closed{"", "", Who::Nobody, Who::Nobody, Who::Nobody, Who::Nobody};

// Set by moderators only.
constexpr std::array<std::string_view, 4> moderated = {"isAdmin", "isBanned", "isEditorPick", "isPublic"};

const CollectionRights& RightsOf(const StorePath& path) {
  std::string names = path[0];
  for (size_t i = 2; i < path.Size(); i += 2) names += "/" + path[i];
  const std::string others = path.Size() > 2 ? path[0] + "/*" : "";
  const CollectionRights* found = &closed;
  for (const CollectionRights& rights : table) {
    if (rights.collections == names) return rights;
    if (rights.collections == others) found = &rights;
  }
  return *found;
}

bool IsOneOf(const auto& names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

bool IsTrue(const Value* value) { return value && value->GetKind() == Value::Kind::Bool && value->AsBool(); }

bool IsCount(const Value* value) { return value && value->GetKind() == Value::Kind::Int; }
int64_t CountOf(const Value* value) { return IsCount(value) ? value->AsInt() : 0; }

std::string TextOf(const Value& data, std::string_view field) {
  const Value* value = data.Find(field);
  return value && value->GetKind() == Value::Kind::Text ? value->AsText() : "";
}

// The account that the document names, else whoever wrote it first.
std::string OwnerOf(const StorePath& path, const StoredDocument& document) {
  const std::string_view field = RightsOf(path).owner;
  if (field.empty()) return path.Id();
  const std::string owner = TextOf(*document.data, field);
  return owner.empty() ? document.creator : owner;
}

const Value* FieldOf(const StoredDocument& document, std::string_view field) {
  return document.data ? document.data->Find(field) : nullptr;
}

bool WasSet(const StoredDocument& before, std::string_view field) {
  return IsTrue(FieldOf(before, field)) || (before.wasBanned && field == "isBanned");
}

bool LeavesKeptFields(const DocumentChange& change) {
  return std::ranges::all_of(RightsOf(change.path).kept, [&](std::string_view field) {
    const Value *before = FieldOf(change.before, field), *after = change.after->Find(field);
    if (!before || before->IsNull()) return !IsTrue(after);
    if (!after) return false;
    const bool areTimes = before->GetKind() == Value::Kind::Time && after->GetKind() == Value::Kind::Time;
    return areTimes || *after == *before;
  });
}

// Stays, or grows by one. Whoever reads a counter trusts it to be a whole number.
bool IsSoundCount(const Value* before, const Value* after) {
  if (after && !IsCount(after)) return false;
  const int64_t grown = CountOf(after) - CountOf(before);
  return grown == 0 || grown == 1;
}

// True if counters differ, and nothing else.
bool OnlyCounts(const CollectionRights& rights, const Value& before, const Value& after) {
  auto same = [&](const Value& one, const Value& other) {
    for (const auto& [field, value] : one.AsMap()) {
      const Value* found = other.Find(field);
      if (!IsOneOf(rights.counters, field) && !(found && *found == value)) return false;
    }
    return true;
  };
  return !(before == after) && same(before, after) && same(after, before);
}

// What a changed document will be; it keeps its first writer.
StoredDocument After(const DocumentChange& change, const std::string& account) {
  return {change.after, change.before.data ? change.before.creator : account};
}

[[noreturn]] void Deny(const std::string& what) {
  throw ServiceError(ServiceError::Kind::Denied, "The signed-in account may not " + what + ".");
}

}  // namespace

std::vector<std::pair<std::string, std::string>> OwnedCollections() {
  std::vector<std::pair<std::string, std::string>> owned;
  for (const CollectionRights& rights : table)
    if (!rights.owner.empty() && rights.deletes == Who::Owner &&
        rights.collections.find('/') == std::string_view::npos)
      owned.emplace_back(rights.collections, rights.owner);
  return owned;
}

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

bool AccessRules::IsOwn(const StorePath& path, const StoredDocument& document) const {
  return OwnerOf(path, document) == _caller.account;
}

// ---- Fields

void AccessRules::KeepForeignFields(DocumentChange& change) const {
  const CollectionRights& rights = RightsOf(change.path);
  if (_caller.isServer) return;
  Value::Map& after = change.after->AsMap();
  for (std::string_view field : rights.counters) {
    const Value* before = FieldOf(change.before, field);
    if (IsCount(before) || after.Contains(field)) after.Set(std::string(field), CountOf(before));
  }
  if (!rights.isModerated || IsAdmin()) return;
  for (std::string_view field : moderated)
    if (WasSet(change.before, field) || after.Contains(field))
      after.Set(std::string(field), WasSet(change.before, field));
}

void AccessRules::LimitDate(DocumentChange& change) const {
  Value* date = change.after ? change.after->Find("publishedAt") : nullptr;
  if (_caller.isServer || !date || date->GetKind() != Value::Kind::Time) return;
  *date = std::min(date->AsTime(), Engine::DateTime::UtcNow());
}

// Anything but a time would sort above all times, and stay there.
static bool HasSoundDate(const DocumentChange& change) {
  const Value* date = change.after->Find("publishedAt");
  if (!date || date->IsNull() || date->GetKind() == Value::Kind::Time) return true;
  const Value* before = FieldOf(change.before, "publishedAt");
  return before && *before == *date;
}

static bool IsPartOfAThing(const StorePath& path) {
  // Comments have no document above them.
  return path.Size() > 2 && path[0] != "comments";
}

// Lists and queues find things by the name that these bear, which must be nobody else's. What
// lies in a game is its own business.
static bool HasOwnName(const DocumentChange& change) {
  const Value* name = change.after->Find("guid");
  return !name || name->IsNull() || IsPartOfAThing(change.path) || *name == Value(change.path.Id());
}

namespace {

// What others read in lists, and its most letters.
struct TextLimit {
  std::string_view field;
  int mostLetters;
  bool isOneLine = false;  // or one comment would push all others out of sight
};

struct Limits {
  std::span<const TextLimit> texts;
  size_t bytes = SIZE_MAX;  // of the whole document: whoever opens a list loads many at once
};

}  // namespace

// The parts of a game are read by those who open it.
static Limits LimitsFor(const StorePath& path) {
  static constexpr TextLimit things[] = {{"username", 50},     {"title", 100},  {"name", 100},
                                         {"category", 100},    {"teaser", 200}, {"subcategory", 100},
                                         {"description", 2000}};
  static constexpr TextLimit comments[] = {{"text", 500, true}};
  if (path[0] == "comments") return {comments, 4 << 10};
  if (path.Size() > 2 && path[2] == "quests") return {{}, 4 << 10};
  const Who readers = RightsOf(path).reads;
  if (path.Size() > 2 || (readers != Who::Everybody && readers != Who::Users)) return {};
  // A model holds all its shapes, the others at most long lists of names.
  return {things, size_t(path[0] == "models" ? 1024 : 256) << 10};
}

static bool HasSoundTexts(const DocumentChange& change) {
  return std::ranges::all_of(LimitsFor(change.path).texts, [&](const TextLimit& limit) {
    const Value* text = change.after->Find(limit.field);
    if (!text || text->IsNull()) return true;
    const Value* before = FieldOf(change.before, limit.field);
    if (before && *before == *text) return true;
    if (text->GetKind() != Value::Kind::Text) return false;
    const std::string& letters = text->AsText();
    return Engine::Utf16Length(letters) <= limit.mostLetters &&
           !(limit.isOneLine && letters.find('\n') != letters.npos);
  });
}

bool AccessRules::LeavesForeignFields(const CollectionRights& rights, const DocumentChange& change) const {
  for (std::string_view field : moderated)
    if (rights.isModerated && WasSet(change.before, field) != IsTrue(change.after->Find(field))) return false;
  return std::all_of(rights.counters.begin(), rights.counters.end(), [&](std::string_view field) {
    return IsSoundCount(FieldOf(change.before, field), change.after->Find(field));
  });
}

void AccessRules::Hide(const StorePath& path, std::shared_ptr<const Value>& data) const {
  const std::string_view secret = RightsOf(path).secret;
  if (secret.empty() || !data || !data->Find(secret) || _caller.isServer) return;
  if (IsOwn(path, {data}) || IsAdmin()) return;
  auto shown = std::make_shared<Value>(*data);
  shown->AsMap().Erase(secret);
  data = std::move(shown);
}

// ---- Writing

void AccessRules::CheckWrite(const DocumentChange& change) const {
  bool isNothing = !change.before.data && !change.after;
  if (isNothing || _caller.isServer || IsAdmin()) return;
  const CollectionRights& rights = RightsOf(change.path);
  if (_caller.account.empty() || !MayWrite(rights, change)) Deny("write '" + change.path.Text() + "'");
  if (change.after && !LeavesForeignFields(rights, change))
    Deny("set moderated fields or counters of '" + change.path.Text() + "'");
  if (change.after && !(HasOwnName(change) && HasSoundDate(change) && HasSoundTexts(change)))
    Deny("store such a name or date, or so long a text in '" + change.path.Text() + "'");
  if (change.after && !change.after->FitsIn(LimitsFor(change.path).bytes))
    Deny("store so much in '" + change.path.Text() + "'");
}

bool AccessRules::MayWrite(const CollectionRights& rights, const DocumentChange& change) const {
  const StorePath& path = change.path;
  if (change.before.data && change.after && rights.everybodyCounts &&
      OnlyCounts(rights, *change.before.data, *change.after))
    return MayRead(path);
  const Who who = change.after ? rights.writes : rights.deletes;
  if (who == Who::Nobody) return false;
  if (path[0] == "invites") return MayWriteInvite(change);
  const bool isPart = IsPartOfAThing(path);
  if (who == Who::Editors) return isPart ? MayEditGame(path[0], path[1]) : MayWriteGame(change);
  // A new kit with the id of a game would own that one's pictures.
  const bool isNewKit = path[0] == "kits" && !isPart && !change.before.data;
  if (isNewKit && (_stored({"drafts", path[1]}).data || _stored({"public", path[1]}).data)) return false;
  if (path[0] == "comments" && !change.before.data && !IsThereToTalkAbout(path[1])) return false;
  if (!isPart) return MayWriteOwn(change);
  const StorePath top{path[0], path[1]};
  if (RightsOf(top).owner.empty()) return path[1] == _caller.account;
  const StoredDocument above = _coming(top);
  return above.data && IsOwn(top, above);
}

// Own things, which also stay one's own.
bool AccessRules::MayWriteOwn(const DocumentChange& change) const {
  return (!change.before.data || IsOwn(change.path, change.before)) &&
         (!change.after || IsOwn(change.path, After(change, _caller.account)));
}

// Or what is said would stand below whatever its author shares there later.
bool AccessRules::IsThereToTalkAbout(const std::string& game) const {
  return _coming({"public", game}).data || MayEditGame("drafts", game);
}

// A game belongs to its author, in drafts and in public alike. Whoever may edit a shared
// draft may neither take it over, nor publish it, nor end the sharing.
bool AccessRules::MayWriteGame(const DocumentChange& change) const {
  const std::string& id = change.path[1];
  const bool isPublic = change.path[0] == "public";
  const std::string owner = OwnerOf(change.path, After(change, _caller.account));
  if (change.before.data) {
    if (OwnerOf(change.path, change.before) != owner) return false;
    return owner == _caller.account || (!isPublic && LeavesKeptFields(change) && MayEditGame("drafts", id));
  }
  const StorePath otherPath{isPublic ? "drafts" : "public", id};
  const StoredDocument other = _coming(otherPath);
  if (other.data && OwnerOf(otherPath, other) != owner) return false;
  return owner == _caller.account;
}

bool AccessRules::MayEditGame(const std::string& collection, const std::string& id) const {
  const StorePath path{collection, id};
  const StoredDocument game = _coming(path);
  return game.data && (IsOwn(path, game) || HasTypedTheCode(id));
}

// The service noted it when the code was typed.
bool AccessRules::HasTypedTheCode(const std::string& game) const {
  if (_caller.account.empty()) return false;
  const StoredDocument editor = _stored({"drafts", game, "editors", _caller.account});
  return editor.data && FindShared(TextOf(*editor.data, "code")) == game;
}

// A code follows from the game's id, which everybody sees once the game is out. From then
// on it opens nothing.
std::string AccessRules::FindShared(const std::string& code) const {
  const StoredDocument invite = code.empty() ? StoredDocument() : _stored({"invites", code});
  const std::string game = invite.data ? TextOf(*invite.data, "gameGuid") : "";
  if (game.empty() || InviteCodeOf(game) != code) return "";
  const StoredDocument draft = _stored({"drafts", game});
  const bool isShared = IsTrue(FieldOf(draft, "isShared")) && !IsTrue(FieldOf(draft, "isPublished"));
  return isShared && !_stored({"public", game}).data ? game : "";
}

// An invite opens a draft, so it is the business of that one's author. Under the code of
// another game it opens nothing, and must not be in the way.
bool AccessRules::MayWriteInvite(const DocumentChange& change) const {
  auto isOfOwnDraft = [&](const Value& invite, bool ifMissing) {
    const std::string game = TextOf(invite, "gameGuid");
    if (game.empty() || InviteCodeOf(game) != change.path.Id()) return ifMissing;
    const StorePath path{"drafts", game};
    const StoredDocument draft = _coming(path);
    return draft.data ? IsOwn(path, draft) : ifMissing;
  };
  return (!change.before.data || isOfOwnDraft(*change.before.data, true)) &&
         (!change.after || isOfOwnDraft(*change.after, false));
}

// ---- Reading

void AccessRules::CheckRead(const StorePath& document) const {
  if (!MayRead(document)) Deny("read '" + document.Text() + "'");
}

bool AccessRules::MayRead(const StorePath& document) const {
  const Who reads = RightsOf(document).reads;
  return _caller.isServer || reads == Who::Everybody ||
         (reads == Who::Owner && document[1] == _caller.account) ||
         (reads == Who::Editors && MayReadGame(document)) || (reads == Who::Users && MayReadKit(document)) ||
         IsAdmin();
}

// What is not there has no secrets.
bool AccessRules::MayReadGame(const StorePath& part) const {
  return !_stored({part[0], part[1]}).data || MayEditGame(part[0], part[1]);
}

bool AccessRules::MayReadKit(const StorePath& part) const {
  const StorePath path{part[0], part[1]};
  const StoredDocument kit = _stored(path);
  return !kit.data || IsOwn(path, kit) || IsTrue(kit.data->Find("isPublic"));
}

void AccessRules::CheckList(const Query& query) const {
  if (_caller.isServer) return;
  // Collections of one name, which may lie anywhere, are for maintenance.
  const CollectionRights& rights = query.isGroup ? closed : RightsOf(query.collection);
  const auto asksOnlyFor = [&](std::string_view field, const Value& value) {
    return std::ranges::any_of(query.filters, [&](const Query::Filter& filter) {
      return filter.test == Query::Test::Equal && filter.field == field && filter.value == value;
    });
  };
  const bool isPart = query.collection.Size() > 1;
  const bool isBelowOwn = isPart && rights.owner.empty() && query.collection[1] == _caller.account;
  const bool isOwn = isBelowOwn || (!_caller.account.empty() && asksOnlyFor(rights.owner, _caller.account));
  const bool isAllowed = rights.lists == Who::Everybody || (rights.lists == Who::Owner && isOwn) ||
                         (rights.lists == Who::Editors && MayReadGame(query.collection)) ||
                         (rights.lists == Who::Users &&
                          (isPart ? MayReadKit(query.collection) : isOwn || asksOnlyFor("isPublic", true)));
  if (!isAllowed && !IsAdmin()) Deny("list '" + query.collection.Text() + "'");
  // Who may search by a field learns its value, letter by letter.
  auto isSecret = [&](const auto& asked) { return !rights.secret.empty() && asked.field == rights.secret; };
  if ((std::ranges::any_of(query.filters, isSecret) || std::ranges::any_of(query.orders, isSecret)) &&
      !IsAdmin())
    Deny("search by '" + std::string(rights.secret) + "'");
}

// ---- Files

// A draft's pictures show what only its editors may see; those of its worlds and things
// are no secret once it is out. Templates keep theirs where drafts do, kits where things do.
void AccessRules::CheckFileRead(const std::string& path) const {
  const StorePath parts = StorePath::Parse(path);
  if (_caller.isServer || parts.Size() != 4) return;
  const std::string &kind = parts[1], &game = parts[2];
  const bool isOfContent = kind == "rooms" || kind == "entities";
  if (kind != "drafts" && !isOfContent) return;
  if (kind == "entities" && _stored({"kits", game}).data) return CheckRead({"kits", game});
  const bool isOut = (isOfContent && _stored({"public", game}).data) || _stored({"templates", game}).data;
  if (!isOut) CheckRead({"drafts", game});
}

void AccessRules::CheckFile(const std::string& path, const std::string& owner) const {
  if (_caller.isServer || IsAdmin()) return;
  if (_caller.account.empty() || !MayWriteFile(path, owner)) Deny("change the file '" + path + "'");
}

// Templates and kits keep their pictures where games do, and anybody can give a draft their id.
bool AccessRules::MayPaintGame(const std::string& id, bool& isKnown) const {
  for (const std::string collection : {"templates", "kits", "drafts", "public"}) {
    const StorePath path{collection, id};
    const StoredDocument known = _stored(path);
    if (!known.data) continue;
    isKnown = true;
    if (collection == "templates") return false;
    if (collection == "kits") return IsOwn(path, known);
    if (MayEditGame(collection, id)) return true;
  }
  return false;
}

// A picture belongs to whoever may change the thing that its path names.
bool AccessRules::MayWriteFile(const std::string& path, const std::string& owner) const {
  const StorePath parts = StorePath::Parse(path);
  const std::string stem = parts.Id().substr(0, parts.Id().find('.'));
  const std::string& kind = parts.Size() > 2 ? parts[1] : parts[0];
  if (stem.empty()) return false;
  if (parts.Size() == 3 && (kind == "users" || kind == "user_profiles")) return stem == _caller.account;

  StorePath thing;
  if (kind == "models") thing = {"models", stem};
  if (kind == "blocktextures") thing = {"blocks", stem};
  if (kind == "sprites") thing = {"sprites", stem};
  if (kind == "comments" && parts.Size() == 4) thing = {"comments", parts[2], "comments", stem};
  if (!thing.IsEmpty()) {
    const StoredDocument known = _stored(thing);
    if (known.data) return IsOwn(thing, known);
  } else if (parts.Size() == 4 || kind == "boxart") {
    bool isKnown = false;
    if (MayPaintGame(parts.Size() == 4 ? parts[2] : stem, isKnown)) return true;
    if (isKnown) return false;
  }
  // Pictures may arrive before the document that they belong to.
  return owner.empty() || owner == _caller.account;
}

}  // namespace Services

/*
 * Works out which documents under "names" must change when a player's document does. Names are
 * compared in lower case, and a missing name or "anonymous" counts as none. ClaimsOf writes
 * nothing itself: it looks up the stored claims and returns the changes for its caller to apply.
 */
#include "Services/PlayerNames.h"

#include "Engine/Text/Compare.h"
#include "Services/ServiceError.h"

namespace Services {

// The name that others know a player by.
static std::string NameOf(const Value* user) {
  const Value* name = user ? user->Find("username") : nullptr;
  if (!name || name->GetKind() != Value::Kind::Text) return "";
  const std::string lower = Engine::ToLower(name->AsText());
  return lower == "anonymous" ? "" : lower;
}

// Others may look like somebody else's.
static bool IsPlain(const std::string& name) {
  constexpr size_t shortest = 3;
  // Only lower case is listed because NameOf has already lowered the name. The size counts bytes,
  // and letters outside ASCII are refused.
  return name.size() >= shortest &&
         name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789._") == name.npos;
}

// Nobody speaks in the name of somebody else.
std::vector<DocumentChange> PlayerNames::ClaimsOf(const DocumentChange& change,
                                                  const AccessRules::Find& stored) {
  std::vector<DocumentChange> claims;
  if (change.path.Size() != 2 || change.path[0] != "users") return claims;
  const std::string before = NameOf(change.before.data.get()), now = NameOf(change.after.get());
  // A change of case alone, as from "Bob" to "bob", ends here and needs no claim.
  if (before == now) return claims;
  const Value claim = Value::Map({{"user", change.path.Id()}});
  const auto set = [&](const std::string& name, std::shared_ptr<Value> owner) {
    const StorePath path{"names", name};
    StoredDocument known = stored(path);
    // A name that somebody else holds is refused when it is to be taken, but silently left alone
    // when it is to be given back.
    const bool isOthers = known.data && *known.data != claim;
    if (isOthers && owner) throw ServiceError(ServiceError::Kind::Denied, "'" + name + "' is somebody else.");
    if (!isOthers) claims.push_back({path, std::move(known), std::move(owner)});
  };
  if (!now.empty() && !IsPlain(now))
    throw ServiceError(ServiceError::Kind::Denied, "This cannot be the name of a player.");
  if (!now.empty()) set(now, std::make_shared<Value>(claim));
  // For a change from "Ann.B" to "cara", "cara" is claimed and then "ann.b" given back. If the
  // player is deleted, only the latter happens.
  if (IsPlain(before)) set(before, nullptr);
  return claims;
}

bool PlayerNames::HasFreeName(const Value& user, const AccessRules::Find& stored) {
  const std::string name = NameOf(&user);
  // Any claim makes this false, even the player's own.
  return IsPlain(name) && !stored({"names", name}).data;
}

}  // namespace Services

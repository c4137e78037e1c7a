/*
 * Keeps a player's progress as the fields of one document, found under the player's id. Reads
 * fetch the whole document and pick from it; Save and Delete both go through Write, which changes
 * it in a single transaction. A missing document counts as an empty map, so a first save needs no
 * preparation.
 */
#include "Catch/SaveLoad/HostedPlayerSave.h"

#include "Catch/SaveLoad/PlayerSession.h"
#include "Services/DocumentStore.h"

namespace Kelbo {

using Engine::Task;
using Engine::Value;

// Throws an ArgumentError where nobody is signed in.
static Services::StorePath PathOfPlayer() { return {"saves", PlayerSession::PlayerId()}; }

bool HostedPlayerSave::IsSignedIn() const { return !PlayerSession::PlayerId().empty(); }

Task<Value::Map> HostedPlayerSave::LoadAll() {
  const auto reading = _documents.Get(PathOfPlayer());
  const Services::DocumentSnapshot found = co_await reading;
  co_return found.Exists() ? found.Data().AsMap() : Value::Map();
}

Task<std::vector<std::string>> HostedPlayerSave::ListKeys() {
  const Task<Value::Map> loading = LoadAll();
  const Value::Map stored = co_await loading;
  std::vector<std::string> keys;
  for (const auto& [key, value] : stored) keys.push_back(key);
  co_return keys;
}

// The keys are taken by value because the coroutine still needs them after it has waited.
Task<Value::Map> HostedPlayerSave::Load(std::vector<std::string> keys) {
  const Task<Value::Map> loading = LoadAll();
  const Value::Map stored = co_await loading;
  Value::Map found;
  for (const std::string& key : keys)
    if (const Value* value = stored.Find(key)) found.Set(key, *value);
  co_return found;
}

// As a whole: merging would keep what is gone from within an entry.
Task<> HostedPlayerSave::Write(Value::Map entries) {
  // Keys that `entries` does not name keep their values: {a: 1, b: 2} written with a null and c 3
  // becomes {b: 2, c: 3}. The path is captured beforehand, so a change of player during the
  // transaction does not redirect it.
  const auto write = [path = PathOfPlayer(), entries](Services::DocumentTransaction& transaction) {
    const Services::DocumentSnapshot before = transaction.Get(path);
    Value::Map stored = before.Exists() ? before.Data().AsMap() : Value::Map();
    for (const auto& [key, value] : entries)
      if (value.IsNull())
        stored.Erase(key);
      else
        stored.Set(key, value);
    transaction.Set(path, std::move(stored));
    return true;
  };
  const Task<bool> writing = _documents.Transact(write);
  co_await writing;
}

Task<> HostedPlayerSave::Save(Value::Map entries) { return Write(std::move(entries)); }

Task<> HostedPlayerSave::Delete(std::vector<std::string> keys) {
  Value::Map gone;
  for (const std::string& key : keys) gone.Set(key, Value());
  return Write(std::move(gone));
}

}  // namespace Kelbo

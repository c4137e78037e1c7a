/*
 * Wraps the document store for reads by guid, counters, single fields and lists, and converts
 * loosely typed stored numbers. UpdateDatabaseField runs a callback on one field inside a
 * transaction; the list helpers pass callbacks that return false when there is nothing to write. A
 * callback also runs when the document does not exist, but what it does to the value is then
 * dropped.
 */
#include "Database/DatabaseInternal.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "Database/WriteOnlyTransaction.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Numbers.h"

namespace Kelbo {

using Engine::Task;
using Engine::Value;
using Services::StorePath;

Services::DocumentStore& DatabaseInternal::Store() {
  return Engine::App::Current().System<Services::DocumentStore>();
}

// Missing guids simply have no document in the result, whose order follows the queries' answers
// and not the guids. An empty list asks nothing.
Task<Services::DocumentStore::Documents> DatabaseInternal::GetByGuids(std::string collection,
                                                                      std::vector<std::string> guids) {
  std::vector<Task<Services::DocumentStore::Documents>> reads;
  std::set<std::string> asked;
  Value::List group;
  for (size_t i = 0; i < guids.size(); ++i) {
    if (asked.insert(guids[i]).second) group.push_back(guids[i]);
    // Sends a group when it is full or the guids end. With room for M values, M + 2 distinct guids
    // give a query of M and one of 2. A duplicate in last place still sends what is left, and an
    // empty group is not sent.
    if (group.empty() || (group.size() < Services::Query::maxInValues && i + 1 < guids.size())) continue;
    Services::Query query(StorePath{collection});
    reads.push_back(Store().Get(query.WhereIn("guid", std::exchange(group, {}))));
  }
  const auto all = Engine::WhenAll(reads);
  co_await all;
  Services::DocumentStore::Documents found;
  for (const auto& read : reads)
    for (const auto& document : read.Result()) found.push_back(document);
  co_return found;
}

Task<> DatabaseInternal::IncrementIntegerField(StorePath document, std::string field) {
  return IncrementIntegerFieldBy(std::move(document), std::move(field), 1);
}

Task<> DatabaseInternal::IncrementIntegerFieldBy(StorePath document, std::string field, int amount) {
  Value::Map fields;
  // The store does the adding, so no value has to be read first; a negative amount counts down.
  fields.Set(std::move(field), Services::Increment(amount));
  return Store().Update(std::move(document), std::move(fields));
}

// Tells whether the document exists, not whether anything was written: a callback that declines
// still gives true.
static bool UpdateField(Services::DocumentTransaction& transaction, const StorePath& path,
                        const std::string& field,
                        const DatabaseInternal::OnUpdateElementReceivedCb& callback) {
  const auto document = transaction.Get(path);
  const Value* stored = document.Find(field);
  Value value = stored ? *stored : Value();
  if (!document.Exists()) {
    callback(value, UpdateFiedlDBResult::USER_DOES_NOT_EXIST);
    return false;
  }
  if (callback(value,
               stored ? UpdateFiedlDBResult::FIELD_EXIST : UpdateFiedlDBResult::FIELD_DOES_NOT_EXIST)) {
    Value::Map fields;
    fields.Set(field, std::move(value));
    transaction.Update(path, std::move(fields));
  }
  return true;
}

Task<bool> DatabaseInternal::UpdateDatabaseField(StorePath document, std::string field,
                                                 OnUpdateElementReceivedCb callback) {
  return Store().Transact([document = std::move(document), field = std::move(field),
                           callback = std::move(callback)](Services::DocumentTransaction& transaction) {
    // An error in the callback comes before the update, so nothing is written and the result is
    // false, the same as for a missing document.
    try {
      return UpdateField(transaction, document, field, callback);
    } catch (const Engine::Error& error) {
      Engine::Log::Exception(error);
      return false;
    }
  });
}

Task<> DatabaseInternal::AddUniqueToList(StorePath document, std::string field, Value value) {
  const auto update = UpdateDatabaseField(std::move(document), std::move(field),
                                          [value = std::move(value)](Value& list, UpdateFiedlDBResult) {
                                            if (list.IsNull()) list = Value::List();
                                            auto& items = list.AsList();
                                            if (std::find(items.begin(), items.end(), value) != items.end())
                                              return false;
                                            items.push_back(value);
                                            return true;
                                          });
  co_await update;
}

Task<> DatabaseInternal::RemoveFromList(StorePath document, std::string field, Value value) {
  // The field name is copied, not moved, as the lambda captures it too and the order in which
  // arguments are evaluated is not fixed.
  const auto update = UpdateDatabaseField(
      std::move(document), field, [field, value = std::move(value)](Value& list, UpdateFiedlDBResult result) {
        if (result != UpdateFiedlDBResult::FIELD_EXIST)
          Engine::Log::Warning("Field " + field + " does not exist or value is not set");
        if (list.IsNull()) return false;
        auto& items = list.AsList();
        const auto found = std::find(items.begin(), items.end(), value);
        if (found == items.end()) return false;
        items.erase(found);
        return true;
      });
  co_await update;
}

// The fill function has run when this returns, so it may use the caller's locals. The caller does
// not learn how the commit ends.
void DatabaseUtils::CallDetached(const std::function<void(WriteOnlyTransaction&)>& fill) {
  WriteOnlyTransaction batch;
  fill(batch);
  batch.CommitAsync().Detach();
}

static double ReadNumber(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::Null:
      return 0;
    case Value::Kind::Bool:
      return value.AsBool();
    case Value::Kind::Text:
      if (const auto number = Engine::ParseDouble(value.AsText())) return *number;
      throw Engine::FormatError("'" + value.AsText().substr(0, 50) + "' is no number.");
    default:
      return value.AsDouble();
  }
}

int DocumentValueUtils::ReadInt(const Value& value) {
  // Rounded before the range check, so 2147483647.4 still fits.
  const double number = std::nearbyint(ReadNumber(value));
  // Written as a negation so that NaN, which fails the comparison, throws as well. The second
  // condition lets in -2147483648, whose magnitude is one above the largest int.
  if (!(std::abs(number) <= 2147483647.0) && number != -2147483648.0)
    throw Engine::CastError("The stored number does not fit.");
  return int(number);
}

float DocumentValueUtils::ReadFloat(const Value& value) { return float(ReadNumber(value)); }

}  // namespace Kelbo

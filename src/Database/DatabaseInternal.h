#pragma once

#include <functional>
#include <string>

#include "Services/DocumentStore.h"

namespace Kelbo {

class WriteOnlyTransaction;

enum class UpdateFiedlDBResult { USER_DOES_NOT_EXIST, FIELD_DOES_NOT_EXIST, FIELD_EXIST };

// Changes of single fields that other programs may change at the same time.
namespace DatabaseInternal {

Services::DocumentStore& Store();

// The documents of a top-level collection whose field "guid" is one of these, in
// no order; asks for each once, and for as many at a time as the store allows.
Engine::Task<Services::DocumentStore::Documents> GetByGuids(std::string collection,
                                                            std::vector<std::string> guids);

// Fail where there is no such document.
Engine::Task<> IncrementIntegerField(Services::StorePath document, std::string field);
Engine::Task<> IncrementIntegerFieldBy(Services::StorePath document, std::string field, int amount);

// Reads a field, lets the callback change it, and writes it back if that returns
// true. Ends with false if the document is missing or the callback failed. The
// callback runs on another thread and must touch nothing but its arguments.
using OnUpdateElementReceivedCb = std::function<bool(Engine::Value& value, UpdateFiedlDBResult result)>;
Engine::Task<bool> UpdateDatabaseField(Services::StorePath document, std::string field,
                                       OnUpdateElementReceivedCb callback);

Engine::Task<> AddUniqueToList(Services::StorePath document, std::string field, Engine::Value value);
// Removes the first one that is equal.
Engine::Task<> RemoveFromList(Services::StorePath document, std::string field, Engine::Value value);

}  // namespace DatabaseInternal

namespace DatabaseUtils {
// Commits what the callback puts into a batch, in the background.
void CallDetached(const std::function<void(WriteOnlyTransaction&)>& fill);
}  // namespace DatabaseUtils

// Numbers in documents may be of another kind than the one written.
namespace DocumentValueUtils {
// Rounds halves to the even neighbour; reads texts, too; nothing gives 0. Throws
// a CastError or FormatError for what is no number or does not fit.
int ReadInt(const Engine::Value& value);
float ReadFloat(const Engine::Value& value);
}  // namespace DocumentValueUtils

}  // namespace Kelbo

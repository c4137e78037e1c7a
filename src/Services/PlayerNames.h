#pragma once

#include <vector>

#include "Services/AccessRules.h"

// Who may have which name: none has one twice, whatever the case of its letters. Who has it
// stands in the documents of "names", which only the service writes.
namespace Services::PlayerNames {

// What follows from a change of a player: the names that are taken and given back with it.
// Throws a ServiceError::Denied for a name that the player may not have.
std::vector<DocumentChange> ClaimsOf(const DocumentChange& change, const AccessRules::Find& stored);

// For players from the time when names were not claimed yet.
bool HasFreeName(const Value& user, const AccessRules::Find& stored);

}  // namespace Services::PlayerNames

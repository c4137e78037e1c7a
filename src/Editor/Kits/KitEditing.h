#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Database/KitsDB.h"

namespace Kelbo {

class Entity;
class Property;
class RuntimeLibrary;

// Changes to what a kit holds, before it is stored or put into a game.
namespace KitEditing {

// Where the kit means the one entity, it means the other from now on. Any other
// entity of the game becomes the built-in one from which it was made.
void ReplaceReferences(KitContents& kit, std::string_view originalGuid, std::string_view newGuid,
                       const RuntimeLibrary& library);
// Built-in things that the kit's rules mean and of which the game has none yet.
std::vector<std::shared_ptr<Entity>> FindMissing(const KitContents& kit, const RuntimeLibrary& library);
// Its rules mean the same blocks in a game with this list, which gets those that it lacks.
void UseBlocks(KitContents& kit, std::vector<std::string>& blocks);
void ChangeEntityGuid(KitContents& kit, std::string_view originalGuid, const std::string& newGuid);
// New GUIDs, and those of which they took the place.
using Renamed = std::map<std::string, std::string>;
// What the game holds already is not added again. What it holds under the same GUID, but
// has changed, comes beside it under a new one. To be asked before references are replaced.
Renamed ClearExistingContent(KitContents& kit, const RuntimeLibrary& library);
// The kit's entity becomes a copy of the game's that has taken over its replaceable
// properties and its rules, which replace older ones of theirs.
void UpdateEntityData(KitContents& kit, const Entity& existing, std::string_view entityGuid,
                      const std::vector<std::shared_ptr<Property>>& replaceable, const Renamed& renamed);

}  // namespace KitEditing

}  // namespace Kelbo

#pragma once

#include <set>
#include <string>

namespace Kelbo {

class Entity;
class GameEditor;
class RuntimeInstanceList;

// The edited stage follows a game that others have changed. What stands there stays the same object,
// if it can.
namespace StageUpdate {

// These things of the open world, or of the screen, are new, gone or changed.
void ShowThings(GameEditor& editor, const RuntimeInstanceList& list, const std::set<std::string>& guids);
// These abilities of the kind are new, gone or changed.
void ShowAbilities(GameEditor& editor, const Entity& entity, const std::set<std::string>& guids);

}  // namespace StageUpdate

}  // namespace Kelbo

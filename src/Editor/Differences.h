#pragma once

#include <set>
#include <string>
#include <string_view>
#include <unordered_map>

#include "Engine/Math/Vector3Int.h"

namespace Engine {
class Value;
}

namespace Kelbo {

struct LevelData;

// What changed in a part of a game between two of its records.
namespace Differences {

struct Cell {
  int before = 0, now = 0;
};
// Without a look at the thousands that are the same.
std::unordered_map<Engine::Vector3Int, Cell> FindCells(LevelData& before, LevelData& now);

// Of the entries in this list of both records: the GUIDs of those that are new, gone or changed. Either
// record may be null.
std::set<std::string> FindEntries(const Engine::Value* before, const Engine::Value* now,
                                  std::string_view list);

}  // namespace Differences

}  // namespace Kelbo

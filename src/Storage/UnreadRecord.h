#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Value.h"

namespace Kelbo {

// A record of a game that could not be read, or names something that is gone. It
// travels with the game and is stored again as it was.
struct UnreadRecord {
  std::string part;  // the name of its collection below the game
  std::string guid;
  Engine::Value document;
};
using UnreadRecords = std::vector<UnreadRecord>;

// One that the maker has deleted. The next save deletes it, too, together with all that
// spoke of it: a program that is closed before that leaves the game as it was.
struct RemovedRecord {
  std::string part;
  std::string guid;
};

}  // namespace Kelbo

#pragma once

#include <string>

namespace Kelbo {

// So many of something in the cargo hold or in a quest.
struct GuidValuePair {
  std::string guid;
  int value = 0;
};

}  // namespace Kelbo

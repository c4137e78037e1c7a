#pragma once

#include <string>

namespace Engine {
template <class T>
class Fields;
}

namespace Kelbo {

// So many of something in the cargo hold or in a quest.
struct GuidValuePair {
  static void Describe(Engine::Fields<GuidValuePair>& f);

  std::string guid;
  int value = 0;
};

}  // namespace Kelbo

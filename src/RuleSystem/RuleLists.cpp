#include "RuleSystem/RuleLists.h"

#include <algorithm>

namespace Kelbo {

int TextList::IndexOf(std::string_view text) const {
  const auto found = std::find(items.begin(), items.end(), text);
  return found == items.end() ? -1 : int(found - items.begin());
}

}  // namespace Kelbo

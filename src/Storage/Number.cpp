#include "Storage/Number.h"

#include "Engine/Text/Numbers.h"

namespace Kelbo {

int Number::ToInt() const {
  if (value == std::numeric_limits<float>::infinity()) return std::numeric_limits<int>::min();
  return Engine::RoundToInt(value);
}

std::string Number::ToText() const { return Engine::ToShortText(value); }
std::string Number::ToText(std::string_view format) const { return Engine::FormatNumber(value, format); }

}  // namespace Kelbo

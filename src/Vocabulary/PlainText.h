#pragma once

#include <string>

namespace Kelbo {

class RuleValue;

// What a player would write for the value: things, colours and sounds by their names,
// lists with commas, numbers with all their digits.
std::string PlainText(const RuleValue& value);

}  // namespace Kelbo

#pragma once

#include <string>

namespace Kelbo {

class RuleValue;
class World;

// What a player would write for the value: things, colours and sounds by their names,
// lists with commas, numbers with all their digits.
std::string PlainText(const RuleValue& value);
// By its place on the grid of worlds.
std::string PlainText(const World& world);

}  // namespace Kelbo

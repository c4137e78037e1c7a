#pragma once

#include <vector>

#include "Content/ToyCharacters.h"

namespace Kelbo::Scenes {

// Creatures that live only in the catch worlds. Games do not store them.
std::vector<ToyCharacter> DescribeCatchCharacters();

}  // namespace Kelbo::Scenes

#pragma once

#include <string>

#include "Engine/Math/Random.h"
#include "Storage/RuleData.h"

namespace Kelbo {

// A page that takes all it can get of something: texts, lists, sounds, effects, things.
FunctionData GreedyPage(Engine::Random& random, const std::string& entityGuid);

}  // namespace Kelbo

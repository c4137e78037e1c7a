#pragma once

#include <string>

#include "Engine/Core/Task.h"

// A picture may not have come when the game was opened. What stands in for it must not take
// its place in the store when somebody paints on it.
namespace Kelbo::PaintedOriginals {

// Ends with whether the original can be painted on now; if not, the player is told. One that
// is gone for good begins anew.
Engine::Task<bool> FetchSprite(std::string guid);
Engine::Task<bool> FetchBlock(std::string guid);

}  // namespace Kelbo::PaintedOriginals

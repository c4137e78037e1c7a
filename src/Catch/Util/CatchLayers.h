#pragma once

#include "Engine/Physics/QueryFilter.h"

namespace Kelbo {

// The layer on which the player's hooks find what can be caught.
inline constexpr int HookCollisionLayer = 16;
inline constexpr Engine::QueryFilter HookCollision{1u << HookCollisionLayer};

}  // namespace Kelbo

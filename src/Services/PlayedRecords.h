#pragma once

#include "Engine/Core/Value.h"

namespace Services {

// What a player has reached in a game, as two devices know it, or a guest and an account.
// Nothing of it is lost: each quest that either has completed, the most points in each, and
// the higher tier. `tiers` names them, the lowest first. Either record may be null.
Engine::Value JoinPlayedGames(const Engine::Value& one, const Engine::Value& other,
                              const Engine::Value::List& tiers);

}  // namespace Services

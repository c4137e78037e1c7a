#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Task.h"

namespace Kelbo {

class CurrentUser;
struct GameData;

namespace CollectedGameLoader {
// The first games of the player's own queue, in its order; null where one is gone. Fails if the
// queue is shorter.
Engine::Task<std::vector<std::shared_ptr<GameData>>> LoadGamesFromQueue(std::shared_ptr<CurrentUser> user,
                                                                        int count);
}  // namespace CollectedGameLoader

}  // namespace Kelbo

#pragma once

#include "Engine/Core/Task.h"

namespace Kelbo {

struct GameQueue;

// The one list of games that everybody is offered.
namespace GameQueueDb {
// An empty queue where there is no document yet.
Engine::Task<GameQueue> GetGameQueue();
Engine::Task<> SetGameQueue(const GameQueue& queue);
}  // namespace GameQueueDb

}  // namespace Kelbo

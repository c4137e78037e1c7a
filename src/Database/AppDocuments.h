#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "Engine/Core/Task.h"

namespace Services {
class DocumentListener;
class DocumentSnapshot;
}  // namespace Services

// The documents in the collection "app", which concern everybody.
namespace Kelbo {

struct GameQueue;

namespace GameDataDbCommon {
// The first snapshot, then one after every change.
std::shared_ptr<Services::DocumentListener> AppDataChangeListener(
    std::string_view appId, std::function<void(const Services::DocumentSnapshot&)> callback);
}  // namespace GameDataDbCommon

namespace GameQueueDb {
// An empty queue where there is no document yet.
Engine::Task<GameQueue> GetGameQueue();
Engine::Task<> SetGameQueue(const GameQueue& queue);
}  // namespace GameQueueDb

}  // namespace Kelbo

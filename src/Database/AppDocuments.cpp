/*
 * Reads, writes and watches single documents in the collection "app": the game queue at a fixed
 * path, others by the id that the caller gives.
 */
#include "Database/AppDocuments.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Services/DocumentStore.h"
#include "Storage/UserData.h"

namespace Kelbo {

namespace {
Services::DocumentStore& Store() { return Engine::App::Current().System<Services::DocumentStore>(); }
const Services::StorePath queuePath{"app", "gameQueue"};
}  // namespace

std::shared_ptr<Services::DocumentListener> GameDataDbCommon::AppDataChangeListener(
    std::string_view appId, std::function<void(const Services::DocumentSnapshot&)> callback) {
  return Store().Listen(Services::StorePath{"app", appId}, std::move(callback));
}

Engine::Task<GameQueue> GameQueueDb::GetGameQueue() {
  auto read = Store().Get(queuePath);
  const Services::DocumentSnapshot document = co_await read;
  GameQueue queue;
  // Without a document the queue keeps its default values, so a first read is no failure.
  if (document.Exists()) Engine::FromValue(queue, document.Data());
  co_return queue;
}

// The value is made before this returns, so `queue` need not outlive the call.
Engine::Task<> GameQueueDb::SetGameQueue(const GameQueue& queue) {
  return Store().Set(queuePath, Engine::ToValue(queue));
}

}  // namespace Kelbo

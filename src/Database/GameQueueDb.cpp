/*
 * Reads and replaces the single document that holds the game queue; both calls take its path from
 * QueuePath, so they cannot drift apart.
 */
#include "Database/GameQueueDb.h"

#include "Database/DatabaseInternal.h"
#include "Database/TrafficStats.h"
#include "Storage/CloudCollections.h"
#include "Storage/UserData.h"

namespace Kelbo {

static Services::StorePath QueuePath() { return {CloudCollections::AppCollection, "gameQueue"}; }

Engine::Task<GameQueue> GameQueueDb::GetGameQueue() {
  const auto read = DatabaseInternal::Store().Get(QueuePath());
  const Services::DocumentSnapshot document = co_await read;
  // When the conversion yields nothing, the caller gets an empty queue.
  co_return TrafficStats::ConvertAndRecord<GameQueue>(document).value_or(GameQueue());
}

Engine::Task<> GameQueueDb::SetGameQueue(const GameQueue& queue) {
  return DatabaseInternal::Store().Set(QueuePath(), ToDocument(queue));
}

}  // namespace Kelbo

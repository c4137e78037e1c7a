/*
 * Keeps the shared game queue in memory once loaded and edits it there. Edits end in Publish,
 * which raises the event first and then stores the whole document without waiting. Loaded must
 * have finished before, since Document throws until then.
 */
#include "Database/CurrentGameQueue.h"

#include "Database/GameQueueDb.h"
#include "Engine/Core/Fields.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void CurrentGameQueue::Describe(Engine::Fields<CurrentGameQueue>& f) {
  f.Field("gameQueueChangedEvent", &CurrentGameQueue::gameQueueChangedEvent);
}

CurrentGameQueue::CurrentGameQueue() : gameQueueChangedEvent(std::make_shared<VoidEvent>()) {}

Engine::Task<> CurrentGameQueue::Loaded() {
  // Callers during a load share its task; only an unset or failed one starts a new load.
  if (!_gameQueueTask.IsSet() || _gameQueueTask.HasFailed()) _gameQueueTask = LoadGameQueue();
  return _gameQueueTask;
}

Engine::Task<> CurrentGameQueue::LoadGameQueue() {
  auto read = GameQueueDb::GetGameQueue();
  _gameQueue = co_await read;
}

const GameQueue& CurrentGameQueue::Document() const {
  if (!_gameQueue) throw Engine::MissingObjectError("The game queue is not loaded.");
  return *_gameQueue;
}

int CurrentGameQueue::GetGameIndex(const std::string& guid) const { return IndexOf(Queue(), guid); }

void CurrentGameQueue::EnqueueGame(const std::string& guid) {
  List().push_back(guid);
  Publish();
}

void CurrentGameQueue::RemoveGame(const std::string& guid) {
  if (IsEnqueued(guid)) List().erase(List().begin() + GetGameIndex(guid));
  Publish();
}

void CurrentGameQueue::MoveGame(int from, int to) {
  auto& list = List();
  if (!HasIndex(list, from) || to < 0 || size_t(to) > list.size()) return;
  const std::string guid = list[size_t(from)];
  list.erase(list.begin() + from);
  // The list is one shorter now, so a target at the old end is cut back. Moving from 0 to 3 in a,
  // b, c leaves b, c, and min(3, 2) puts a last.
  list.insert(list.begin() + std::min(to, int(list.size())), guid);
  Publish();
}

void CurrentGameQueue::Publish() const {
  gameQueueChangedEvent->Invoke();
  GameQueueDb::SetGameQueue(Document()).Detach();
}

}  // namespace Kelbo

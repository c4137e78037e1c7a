#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Storage/UserData.h"

namespace Kelbo {

class VoidEvent;

// The games that everybody is offered, in their order. Wait for `Loaded` before
// anything else.
class CurrentGameQueue : public StatefulObject {
 public:
  static void Describe(Engine::Fields<CurrentGameQueue>& f);
  CurrentGameQueue();

  // Raised after every edit. Data may put another channel in its place.
  std::shared_ptr<VoidEvent> gameQueueChangedEvent;

  // The first call loads the queue; after a failure, the next one tries again.
  Engine::Task<> Loaded();

  const std::vector<std::string>& Queue() const { return Document().list; }
  int Index() const { return Document().index; }
  bool IsEnqueued(const std::string& guid) const { return GetGameIndex(guid) >= 0; }
  // -1 if it is not in the queue.
  int GetGameIndex(const std::string& guid) const;

  // Edits show at once and are stored in the background.
  void EnqueueGame(const std::string& guid);
  void RemoveGame(const std::string& guid);
  // The game ends at `to`; one place past the last also means the end. Any other
  // place outside the list moves nothing.
  void MoveGame(int from, int to);

 private:
  Engine::Task<> LoadGameQueue();
  const GameQueue& Document() const;
  std::vector<std::string>& List() { return const_cast<GameQueue&>(Document()).list; }
  void Publish() const;

  std::optional<GameQueue> _gameQueue;
  Engine::Task<> _gameQueueTask;
};

}  // namespace Kelbo

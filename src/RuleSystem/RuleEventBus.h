#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Engine/Scene/Component.h"

namespace Kelbo {

class GameController;

// Lets rules signal each other: what one raises in a frame, all see in the next. While the game
// rests, new events wait and those that are seen stay.
class RuleEventBus final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::RuleEvents;

  void AddEvent(std::string_view eventID);
  bool HasEvent(std::string_view eventID) const;
  // A new run sees nothing of the one before.
  void Reset();
  void OnStart() override;
  void OnLateUpdate() override;

 private:
  Engine::Ref<GameController> _controller;
  std::vector<std::string> _pendingEvents;
  std::vector<std::string> _currentEvents;
};

}  // namespace Kelbo

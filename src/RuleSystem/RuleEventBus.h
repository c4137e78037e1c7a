#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Engine/Scene/Component.h"

namespace Kelbo {

// Lets rules signal each other: what one raises in a frame, all see in the next.
class RuleEventBus final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::RuleEvents;

  void AddEvent(std::string_view eventID);
  bool HasEvent(std::string_view eventID) const;
  // New events wait; those that are seen stay.
  void SetPaused(bool isPaused) { _isPaused = isPaused; }
  void OnLateUpdate() override;

 private:
  std::vector<std::string> _pendingEvents;
  std::vector<std::string> _currentEvents;
  bool _isPaused = false;
};

}  // namespace Kelbo

#include "RuleSystem/RuleEventBus.h"

#include <algorithm>

namespace Kelbo {

void RuleEventBus::AddEvent(std::string_view eventID) {
  if (std::ranges::find(_pendingEvents, eventID) == _pendingEvents.end())
    _pendingEvents.emplace_back(eventID);
}

bool RuleEventBus::HasEvent(std::string_view eventID) const {
  return std::ranges::find(_currentEvents, eventID) != _currentEvents.end();
}

void RuleEventBus::OnLateUpdate() {
  if (_isPaused) return;
  std::swap(_currentEvents, _pendingEvents);
  _pendingEvents.clear();
}

}  // namespace Kelbo

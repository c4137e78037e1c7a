#include "RuleSystem/RuleEventBus.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/GameController.h"

namespace Kelbo {

void RuleEventBus::AddEvent(std::string_view eventID) {
  if (std::ranges::find(_pendingEvents, eventID) == _pendingEvents.end())
    _pendingEvents.emplace_back(eventID);
}

bool RuleEventBus::HasEvent(std::string_view eventID) const {
  return std::ranges::find(_currentEvents, eventID) != _currentEvents.end();
}

void RuleEventBus::Reset() {
  _pendingEvents.clear();
  _currentEvents.clear();
}

void RuleEventBus::OnStart() {
  _controller = StateOf<GameControllerReference>()->Reference();
  if (_controller) _controller->onPlay.Add(*this, [this] { Reset(); });
}

void RuleEventBus::OnLateUpdate() {
  if (_controller && !_controller->HasHadTurn()) return;
  std::swap(_currentEvents, _pendingEvents);
  _pendingEvents.clear();
}

}  // namespace Kelbo

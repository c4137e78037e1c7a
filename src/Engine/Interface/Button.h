#pragma once

#include "Engine/Interface/Control.h"

namespace Engine {

class Button final : public Control, public ClickHandler {
 public:
  // To replace all listeners: `onClick.Clear()`, then `Add`.
  Event<> onClick;

  // As if it were tapped; does nothing while it is off.
  void Click();

  void OnPointerClick(const Pointer&) override { Click(); }
};

}  // namespace Engine

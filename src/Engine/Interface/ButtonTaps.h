#pragma once

#include "Engine/Core/Event.h"

namespace Engine {

// A system of the app, if there is one: hears of each button and toggle that did something, so that
// screens can answer alike.
struct ButtonTaps {
  Event<> onTap;
};

}  // namespace Engine

#pragma once

#include "Engine/Core/App.h"
#include "Engine/Core/Event.h"

namespace Engine {

// Tells when the player leaves the program without closing it, and comes back.
class Background {
 public:
  // The app's one.
  static Background& Get() {
    App& app = App::Current();
    Background* known = app.FindSystem<Background>();
    return known ? *known : app.AddSystem<Background>();
  }
  Event<bool> changed;  // true: away
};

}  // namespace Engine

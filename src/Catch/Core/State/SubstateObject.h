#pragma once

#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

// A part of a screen that shows in one of the screen's own states.
template <class Substate>
class SubstateObject : public Engine::Component {
 public:
  Substate state{};

  static void Show(const Engine::SceneObject& screen, Substate shown) {
    for (auto* part : screen.AllInChildren<SubstateObject>(true))
      part->Object().SetActive(part->state == shown);
  }
};

}  // namespace Kelbo

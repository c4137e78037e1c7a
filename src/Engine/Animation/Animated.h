#pragma once

#include "Engine/Scene/Component.h"

namespace Engine {

// A component that moves things by itself, in `FramePhase::Animate`.
class Animated : public Component {
 public:
  Animated();
  // Only while it is live; scaled seconds.
  virtual void OnAnimate(float seconds) = 0;
};

}  // namespace Engine

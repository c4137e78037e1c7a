#pragma once

#include <cstdint>

namespace Engine {

// How a change runs from 0 to 1. Back, elastic and bounce leave that range on
// their way.
enum class Ease : uint8_t {
  Linear,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InSine,
  OutSine,
  InOutSine,
  InBack,
  OutBack,
  InOutBack,
  InElastic,
  OutElastic,
  InOutElastic,
  InBounce,
  OutBounce,
  InOutBounce
};

float Evaluate(Ease ease, float t);

}  // namespace Engine

#include "Engine/Animation/Ease.h"

#include "Engine/Math/Functions.h"

namespace Engine {
namespace {

float OutBounce(float t) {
  // Four parabolas of falling height: where each has its lowest point, and how high that is.
  constexpr float strength = 7.5625f, width = 2.75f;
  const auto parabola = [t](float middle, float bottom) {
    return strength * (t - middle / width) * (t - middle / width) + bottom;
  };
  if (t < 1 / width) return parabola(0, 0);
  if (t < 2 / width) return parabola(1.5f, 0.75f);
  if (t < 2.5f / width) return parabola(2.25f, 0.9375f);
  return parabola(2.625f, 0.984375f);
}

// The speeding-up half of each family.
float In(Ease family, float t) {
  switch (family) {
    case Ease::InQuad:
      return t * t;
    case Ease::InCubic:
      return t * t * t;
    case Ease::InSine:
      return 1 - std::cos(t * Pi / 2);
    case Ease::InBack:
      return t * t * (2.70158f * t - 1.70158f);
    case Ease::InElastic:
      return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / 0.3f);
    case Ease::InBounce:
      return 1 - OutBounce(1 - t);
    default:
      return t;
  }
}

}  // namespace

float Evaluate(Ease ease, float t) {
  if (ease == Ease::Linear) return t;
  // Each family lists in, out and in-out, one after the other.
  const int index = int(ease) - int(Ease::InQuad);
  const Ease family = Ease(int(Ease::InQuad) + index / 3 * 3);
  switch (index % 3) {
    case 0:
      return In(family, t);
    case 1:
      return 1 - In(family, 1 - t);
    default:
      return t < 0.5f ? In(family, 2 * t) / 2 : 1 - In(family, 2 - 2 * t) / 2;
  }
}

}  // namespace Engine

/*
 * Blends colour and alpha from two separate lists of keys. Both are sorted on construction, which
 * the search in ValueAt needs.
 */
#include "Engine/Math/Gradient.h"

#include <algorithm>

namespace Engine {

namespace {

template <class Key>
void SortByTime(std::vector<Key>& keys) {
  // Stable, so keys at the same time keep their given order and make a hard step.
  std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
}

template <class Key, class Value>
Value ValueAt(const std::vector<Key>& keys, Value Key::*value, float time, Value none) {
  if (keys.empty()) return none;
  // Strictly later than the time, so the two keys around it never share a time and the division
  // holds. Alpha 0 at 0.2 and 1 at 0.6 give 0.25 at 0.3.
  const auto next =
      std::find_if(keys.begin(), keys.end(), [time](const Key& key) { return key.time > time; });
  if (next == keys.begin()) return keys.front().*value;
  if (next == keys.end()) return keys.back().*value;
  const Key &a = *(next - 1), &b = *next;
  return a.*value + (b.*value - a.*value) * ((time - a.time) / (b.time - a.time));
}

}  // namespace

Gradient::Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas)
    : _colors(std::move(colors)), _alphas(std::move(alphas)) {
  SortByTime(_colors);
  SortByTime(_alphas);
}

Color Gradient::Evaluate(float time) const {
  // The alpha blended from the colour keys is replaced here.
  return ValueAt(_colors, &ColorKey::color, time, Color::White)
      .WithAlpha(ValueAt(_alphas, &AlphaKey::alpha, time, 1.0f));
}

}  // namespace Engine

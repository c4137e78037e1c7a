#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Vector2.h"

namespace Engine {

// A stream of random numbers that one seed fixes on every machine. A copy goes on from the same place.
class Random {
 public:
  explicit Random(std::uint64_t seed = 0);

  std::uint32_t Next();
  float Value();                      // 0 to 1, both ends included
  float Range(float min, float max);  // both ends included
  int Range(int min, int max);        // without max; min if they are equal

  Vector2 InsideUnitCircle();
  Vector2 OnUnitCircle();
  Vector3 InsideUnitSphere();
  Quaternion Rotation();

  template <class T>
  void Shuffle(std::span<T> items) {
    for (int i = static_cast<int>(items.size()) - 1; i > 0; --i) std::swap(items[i], items[Range(0, i + 1)]);
  }
  template <class T>
  void Shuffle(std::vector<T>& items) {
    Shuffle(std::span<T>(items));
  }

 private:
  std::uint64_t _state = 0;
};

}  // namespace Engine

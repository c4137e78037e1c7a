#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Vector3.h"
#include "Foundation/StatefulObject.h"
#include "Storage/Number.h"

namespace Kelbo {

// Gives the same numbers for a seed on every machine.
class SeededGenerator {
 public:
  explicit SeededGenerator(int32_t seed);
  double Next();  // 0 up to, not including, 1

 private:
  int32_t _state[56] = {};
  int _next = 0;
  int _nextPartner = 21;
};

// The random numbers of a run. Without a seed they come from the global stream.
class RandomNumberGenerator final : public StatefulObject {
 public:
  void Reset() { _randomGenerator.reset(); }
  void SetSeed(std::string_view text);
  static int32_t GetIntSeed(std::string_view text);

  Number GetRange(Number from, Number to);
  int GetRange(int from, int to);  // without the last
  Engine::Vector2 GetPointInsideUnitCircle();
  Engine::Vector3 GetPointInsideUnitSphere();

 private:
  std::optional<SeededGenerator> _randomGenerator;
};

}  // namespace Kelbo

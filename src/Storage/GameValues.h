#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

// The named values of the running game; a checkpoint keeps a copy of them.
class GameValues : public StatefulObject {
 public:
  Engine::OrderedMap<std::string, float> values;

  // The next level of a game goes on with them; every other run begins without any.
  void KeepForNextLevel(std::string gameGuid) { _keptFor = std::move(gameGuid); }
  void BeginRun(std::string_view gameGuid) {
    if (_keptFor != gameGuid) values.Clear();
    _keptFor.reset();
  }
  void SetValue(std::string_view key, float value) { values[key] = value; }
  // 0 for what was never set.
  float GetValue(std::string_view key) const {
    const float* value = values.Find(key);
    return value ? *value : 0;
  }

 private:
  std::optional<std::string> _keptFor;
};

// What the running game says at its end.
class GameEndText : public StatefulObject {
 public:
  std::string text;
  // Why it was lost, if that was not for a rule. Shown where the game itself says nothing.
  std::string whyLost;
  const std::string& OfLoss() const { return text.empty() ? whyLost : text; }
};

}  // namespace Kelbo

#pragma once

#include <string>
#include <string_view>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"

namespace Kelbo {

// The named values of the running game; a checkpoint keeps a copy of them.
class GameValues : public Engine::Asset {
 public:
  Engine::OrderedMap<std::string, float> values;

  // Another game finds none of them; the levels of one game share them.
  void BeginGame(std::string_view gameGuid) {
    if (gameGuid != _gameGuid) values.Clear();
    _gameGuid = gameGuid;
  }
  void SetValue(std::string_view key, float value) { values[key] = value; }
  // 0 for what was never set.
  float GetValue(std::string_view key) const {
    const float* value = values.Find(key);
    return value ? *value : 0;
  }

 private:
  std::string _gameGuid;
};

// What the running game says at its end.
class GameEndText : public Engine::Asset {
 public:
  std::string text;
};

}  // namespace Kelbo

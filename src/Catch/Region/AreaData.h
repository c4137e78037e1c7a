#pragma once

#include <string>

#include "Foundation/StatefulObject.h"

namespace Kelbo {

// A part of a world, which opens in the course of the game.
class AreaData : public StatefulObject {
 public:
  static void Describe(Engine::Fields<AreaData>& f);

  std::string guid;
  bool startUnlocked = false;

  bool isUnlocked() const { return _isUnlocked; }
  void Load();
  void Unlock() { Set(true); }
  void Reset() { Set(false); }
  void Reload() override { _isUnlocked = false; }

 private:
  void Set(bool unlocked);

  bool _isUnlocked = false;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <vector>

#include "Catch/Core/IdleNum.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class Currency;
class VoidEvent;

struct CatchLevelData {
  static void Describe(Engine::Fields<CatchLevelData>& f);
  float xpThreshold = 0;  // for the next level, in the first world
};

// The player's level. It counts across the worlds; thresholds grow by 1000 with
// each world.
class LevelManager : public StatefulObject {
 public:
  static void Describe(Engine::Fields<LevelManager>& f);
  void OnLoaded() override;

  std::shared_ptr<Currency> xpCurrency;
  std::vector<CatchLevelData> levelData;  // by level within a world

  int totalLevels() const { return int(levelData.size()); }
  int currentLevel() const { return _currentLevel; }
  int resolvedLevel() const;  // within the world where the player is
  // As players count it: across the worlds.
  int ShownLevel(int levelInThisWorld) const { return levelInThisWorld + _currentLevel - resolvedLevel(); }
  bool isMaxLevel() const { return _isMaxLevel; }

  void Load();
  void LevelUp();
  // At least that level; tells nobody.
  void ForceLevel(int level);
  // 0 where there is no further level in this world.
  IdleNum GetXPTotalForNextLevel() const;
  void CalculateMaxLevel();
  void Save() const;
  void Reload() override;

 private:
  std::shared_ptr<VoidEvent> _levelUpdated;
  int _currentLevel = 0;
  int _highestWorldLevel = 0;  // within the highest world
  bool _isMaxLevel = false;
};

}  // namespace Kelbo

#pragma once

#include <memory>

#include "App/GamePlayUI.h"
#include "Catch/Currency/Cost.h"
#include "Foundation/Singleton.h"
#include "Runtime/GameController.h"

namespace Kelbo {

class Bank;
class BuildingDataStore;
class BuildingSave;
class CurrentBuilding;
class GameRewards;
class Machine;

// Pays for a won level of a machine and moves the machine on, while the game that
// was won still shows.
class CatchGameHandler : public Singleton<CatchGameHandler>, public IGameWonHandler, public IWinReward {
 public:
  bool destroyOnReload() const override { return true; }

  // Before a level of the current building is played.
  void HandOver(const std::shared_ptr<const BuildingSave>& save, int level);
  // Other games than the machine's count nothing.
  void OnGameWon() override;

  bool HasClaimedCurrentNode() const;
  Cost currentNodeReward() const;
  // What the last win has paid.
  Cost cachedNodeReward;
  ThumbnailData Icon() const override;
  int Amount() const override { return cachedNodeReward.amount; }

 protected:
  void Initialize() override;

 private:
  std::shared_ptr<Machine> PlayedMachine() const;
  void Advance(const Machine& machine) const;

  std::shared_ptr<Bank> _bank;
  std::shared_ptr<CurrentBuilding> _currentBuilding;
  std::shared_ptr<GameRewards> _gameRewards;
  std::shared_ptr<const BuildingDataStore> _buildingDataStore;
  bool _hasWon = false;  // since the level was handed over
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Catch/Ship/ShipSave.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class Bank;
class PlayerBuff;

// One repair of a part of the ship; its costs are paid one by one.
struct ShipComponentTier {
  static void Describe(Engine::Fields<ShipComponentTier>& f);

  std::string guid;
  std::vector<CostIdleNum> unlockCosts;
  std::shared_ptr<const ShipComponentTierSave> save;

  bool HasPaidCost(int index) const;
  void MarkCostPaid(int index) const;
};

class ShipComponent : public StatefulObject {
 public:
  static void Describe(Engine::Fields<ShipComponent>& f);

  std::string guid;
  std::string title;
  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<Currency> unlockRequirement;  // has to be found first, if there is one
  std::vector<ShipComponentTier> tiers;
  std::shared_ptr<const ShipComponentSave> save;

  void Load(const ShipSave& ship);
  // Counts the present tier as done when it is paid; one at most.
  void CheckTier() const;
  bool IsUnlocked() const { return !unlockRequirement || save->unlocked; }
  void MarkUnlocked() const;
  int tier() const { return save->tier; }  // completed ones
  // Whether something could be put in now.
  bool CanBeMended(const Bank& bank) const;
  void Reload() override;
};

// A world's ship. Its tier is the lowest of its parts.
class ShipConfig : public StatefulObject {
 public:
  static void Describe(Engine::Fields<ShipConfig>& f);

  std::string guid;
  std::vector<std::shared_ptr<Engine::Sprite>> shipIcons;  // one for each tier
  std::vector<std::shared_ptr<ShipComponent>> components;
  std::vector<std::shared_ptr<PlayerBuff>> buffs;  // from ship tier 1, 2, … on
  std::shared_ptr<const ShipSave> save;

  void Load();
  // Says whether the tier has changed.
  bool CheckTier() const;
  void ApplyEffects() const;
  bool CanBeMended(const Bank& bank) const;
  int tier() const { return save->tier; }
  void Reload() override { save = nullptr; }
};

}  // namespace Kelbo

#pragma once

#include <memory>

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Interface/StatePanel.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

namespace Kelbo {

class Bank;
class BuildingSave;
class CurrencyButton;

// The screen of the building that the player is at.
class BuildingPanel : public StatePanel {
 public:
  Engine::Ref<Engine::Label> title;

  void OnCreated() override;

 protected:
  // Takes the building over; null if it is of another kind.
  template <class T>
  std::shared_ptr<T> Enter() {
    TakeBuilding();
    return _save ? std::dynamic_pointer_cast<T>(_building) : nullptr;
  }
  double ConstructionTimeRemaining() const;
  // Lets the player pay for the end of a wait.
  void OfferSkip(CurrencyButton& button, double seconds, std::function<void()> skip) const;
  void SkipConstruction() const;
  // Adds it to the balance, towards which it flies.
  void Collect(const CostIdleNum& amount, float speed, const Engine::Component& from) const;

  std::shared_ptr<Building> _building;
  Engine::Ref<CatchBuildingSlot> _slot;
  std::shared_ptr<const BuildingSave> _save;
  std::shared_ptr<Bank> _bank;

 private:
  void TakeBuilding();
};

// Shows how long a bridge takes, and ends that for a price.
class BridgePanel : public BuildingPanel {
 public:
  Engine::Ref<Engine::Label> timeRemaining;
  Engine::Ref<CurrencyButton> skipButton;

  void OnEnabled() override;
  void OnUpdate() override;
};

class CostUI;

// Offers what a node pays for watching an ad.
class InWorldRewardedAdPanel : public BuildingPanel {
 public:
  Engine::Ref<CostUI> rewardUI;

  void OnEnabled() override;
  void Claim();

 private:
  void OnAdComplete(const CostIdleNum& reward, bool isEarned) const;
};

}  // namespace Kelbo

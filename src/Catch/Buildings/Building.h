#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class Bank;
class BuildingSave;
class CatchBuildingSlot;

// What can stand on a building slot. Each kind says which screen it opens.
class Building : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<Building>& f);

  // A wait and its price.
  struct DecodeInfo {
    static void Describe(Engine::Fields<DecodeInfo>& f);
    float time = 0;  // seconds
    Cost cost;
  };

  std::string guid;
  std::string title;
  std::shared_ptr<Engine::Sprite> icon;
  int levelRequired = 0;
  int constructionTime = 0;  // seconds
  std::vector<Cost> constructionCosts;
  bool autoBuild = false;  // without payment, once the player's level allows it
  bool changeStateOnExitTrigger = false;

  virtual CatchState destinationState() const = 0;
  virtual CatchState exitState() const { return CatchState::Hub; }
  virtual bool isLocked() const { return false; }
  virtual bool CanEnterState(const BuildingSave&) const { return true; }

  // Seconds until it can be used again, once it is built.
  virtual double GetTimeRemaining(const BuildingSave&) const { return 0; }
  // What has piled up there for the player; a kind without that has no currency.
  virtual std::shared_ptr<Currency> generatedCurrency() const { return nullptr; }
  virtual IdleNum GetGenerated(const BuildingSave&) const { return {}; }

  std::vector<CostIdleNum> GetRemainingCosts(const BuildingSave& save) const;
  // As much of that as the bank has.
  std::vector<CostIdleNum> GetCanSpendAmount(const BuildingSave& save, const Bank& bank) const;
};

// The ship's place, where its repairs are paid.
class BaseBuilding : public Building {
 public:
  static void Describe(Engine::Fields<BaseBuilding>& f);
  CatchState destinationState() const override { return CatchState::ShipUpgrade; }
};

// The building that the player is at.
class CurrentBuilding : public StatefulObject {
 public:
  std::shared_ptr<Building> data;
  Engine::Ref<CatchBuildingSlot> slot;

  void Reload() override {
    data = nullptr;
    slot = nullptr;
  }
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>

#include "Catch/Buildings/CatchBuildingSlot.h"

namespace Engine {
class AnimationController;
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

// A creature that the player fights alone, against time.
class BossData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<BossData>& f);

  std::string guid;
  std::shared_ptr<Engine::Template> prefab;
  std::shared_ptr<Engine::Template> lootPrefab;  // pays the reward when it is picked up
  std::shared_ptr<Currency> reward;              // whoever has it has won
  float fightTime = 60;                          // seconds
  std::shared_ptr<Engine::Sprite> bossPreview;
  std::shared_ptr<Engine::AnimationController> bossController;  // moves its portrait

  const std::string& Title() const;
};

// The one whose fight begins.
class CurrentBossData : public StatefulObject {
 public:
  std::shared_ptr<BossData> data;
  void Reload() override { data = nullptr; }
};

// The way to a boss. It is there until its reward has been earned.
class MiniBossNode : public Building {
 public:
  static void Describe(Engine::Fields<MiniBossNode>& f);

  std::shared_ptr<BossData> bossData;

  CatchState destinationState() const override { return CatchState::BossSummary; }
};

// The reward may be in the bank, or already in the ship.
class MiniBossSlotVerifier : public BuildingSlotVerifier {
 public:
  bool ShouldSlotExist(const Building& building) const override;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Gradient.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class OpacityGroup;
class SceneObject;
}  // namespace Engine

namespace Kelbo {

class CostUI;
class CurrentQuests;
class EnemyData;
class IPlayerStatus;

// The player's health, how full the cargo hold is, and what lies in it.
class PlayerBar : public Engine::Component {
 public:
  Engine::Ref<IPlayerStatus> player;  // looked for where none is set
  Engine::Ref<Engine::SceneObject> playerHPBar;
  Engine::Gradient playerHPGradient;
  Engine::Ref<Engine::Image> playerHPFill, playerCargoFill;
  Engine::Ref<Engine::Label> playerCargoAmount;
  Engine::Ref<Engine::OpacityGroup> notEnoughSpace;  // blinks
  Engine::Ref<Engine::SceneObject> notEnoughSpaceFull, notEnoughSpaceInsufficientCapacity;
  float blinkDuration = 0.3f, pauseDuration = 0.5f;  // seconds
  Engine::Ref<Engine::SceneObject> cargoRewardsRoot;
  std::vector<std::shared_ptr<Currency>> shipPartCurrencies;
  Engine::Ref<Engine::Image> shipPart;  // the one that the player has

  void Blink(bool doBlink);

  void OnCreated() override;
  void OnUpdate() override;

 private:
  void ShowWarnings(const IPlayerStatus& player);
  void ShowCargo(const IPlayerStatus& player);
  bool IsWanted(const std::string& guid) const;
  void ShowShipPart() const;
  // Null once all are in use.
  CostUI* NextRow();

  std::shared_ptr<CurrentQuests> _quests;
  std::vector<CostIdleNum> _rewards;
  std::vector<CostUI*> _cargoRewardUIs;
  size_t _rows = 0;
  Engine::Sequence _blinkSequence{*this};
};

}  // namespace Kelbo

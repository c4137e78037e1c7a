#pragma once

#include <memory>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Catch/Interface/HubButtons.h"
#include "Catch/Interface/StatePanel.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Curve.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

// What makes the player better for a while: the wheel, and potions.
namespace Kelbo {

class ConsumableEffect;
class PlayerBuff;
class ShopItem;

class BuffItem : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> title;
  Engine::Ref<Engine::Image> bg;            // may be none
  Engine::Ref<Engine::SceneObject> locked;  // may be none
  Engine::Color selectedColor, unselectedColor;

  const std::shared_ptr<PlayerBuff>& buff() const { return _buff; }
  void Init(std::shared_ptr<PlayerBuff> buff);
  void SetSelected(bool isSelected) const;
  void SetLocked(bool isLocked) const;

 private:
  std::shared_ptr<PlayerBuff> _buff;
};

// In the hub: the way to the wheel, or the buff that it gave.
class BuffButton : public HubButtonContainer {
 public:
  Engine::Ref<Engine::SceneObject> wheel, buff;
  Engine::Ref<Engine::Image> buffIcon;
  Engine::Ref<Engine::Label> timerText;
  bool ShowNotification() const override;
  void OnUpdate() override;
};

// The buff is chosen, and given, before the wheel begins to turn: whoever does not see it stop, or
// closes the game meanwhile, has it all the same.
class BuffPanel : public StatePanel {
 public:
  Engine::Ref<Engine::SceneObject> buffItemRoot, activateButton, freeButton, timerButton;
  Engine::Ref<Engine::Label> replenishText, replenishTimerText, remainingText, activeBuffTimerText;
  Engine::Ref<Engine::Label> aboutText;                                          // what the active one does
  int totalIncrements = 20;                                                      // steps at least
  Engine::Curve incrementTiming = Engine::Curve::EaseInOut(0, 0.05f, 28, 0.3f);  // seconds, by step

  void TrySpinWheel();
  // The first one of a day takes no ad.
  void WatchFree();
  static void Explain(const PlayerBuff& buff);

  void OnCreated() override;
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  enum class State { Invalid, BuffInactive, BuffActive, BuffPending };
  static bool IsFree();
  void Refresh();
  void ShowActive() const;
  void Select(int index, bool areOthersLocked) const;
  void OnAdComplete(bool isEarned);
  Engine::Routine Spin(int target);

  std::vector<BuffItem*> _items;
  State _state = State::Invalid;
};

// One potion: used for one unit, which is bought where there is none.
class ConsumableEffectPanel : public Engine::Component {
 public:
  std::shared_ptr<ConsumableEffect> effect;
  std::shared_ptr<ShopItem> effectShopItem;
  Engine::Ref<Engine::Label> title, value, duration, levelText, levelProgressText;
  Engine::Ref<Engine::Image> icon, levelBarFill, costIcon;
  Engine::Ref<Engine::Label> costAmount, activeTimeRemaining;
  Engine::Ref<Engine::SceneObject> purchaseButton, activeButton;  // one or the other

  void TryActivate();

  void OnEnabled() override;
  void OnDisabled() override;
  void OnUpdate() override { Refresh(); }

 private:
  bool CanAfford() const;
  void Refresh() const;
  void Activate() const;
  Engine::Subscription _subscription = 0;
};

}  // namespace Kelbo

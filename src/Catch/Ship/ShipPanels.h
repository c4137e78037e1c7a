#pragma once

#include <functional>

#include "Catch/Interface/StatePanel.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class Image;
class Label;
class Template;
}  // namespace Engine

// Where the player repairs the ship, part by part and cost by cost.
namespace Kelbo {

class LevelToLevel;
class BuffItem;
class ShipComponent;
class ShipConfig;
struct ShipComponentTier;

class ShipComponentCostPanel : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> quantity;
  Engine::Ref<Engine::SceneObject> complete, fixButton, fixLockedButton;

  void Init(const ShipComponentTier& tier, int index, std::function<void(int)> onBuy);
  void Buy() const;
  // Where to get it.
  void Explain() const;

 private:
  int _index = 0;
  std::shared_ptr<Currency> _currency;
  std::function<void(int)> _onBuy;
};

class ShipComponentPanel : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon, lockedIcon;
  Engine::Ref<Engine::Label> title, unlocksText, lockedText, lockedQuantity, upgradeToLevel;
  Engine::Ref<LevelToLevel> level;
  Engine::Ref<Engine::SceneObject> max, unlocked, locked, costs, upgradeShip, upgradedObject;
  Engine::Ref<Engine::SceneObject> installButton, lockedInstallButton;  // once its part is found, and before
  std::shared_ptr<Engine::Template> costPrefab;

  void Init(std::shared_ptr<ShipConfig> ship, std::shared_ptr<ShipComponent> component,
            std::function<void()> onBuy);
  void Refresh();
  void Install();
  // Where its part may be found.
  void ExplainLost() const;

 private:
  void ShowLocked() const;
  void ShowTier();
  std::string FindUnlocks(int tier) const;
  void OnBuy(int index);

  std::shared_ptr<ShipConfig> _config;
  std::shared_ptr<ShipComponent> _component;
  std::function<void()> _onBuy;
  bool _pendingConfetti = false;
};

// What one level of the ship brings. Hidden where the world's ship has no such level.
class ShipBuffPreview : public Engine::Component {
 public:
  int index = 1;  // of the level, from 0; the first one brings nothing
  Engine::Ref<Engine::Image> shipIcon;
  Engine::Ref<Engine::Label> levelText;
  Engine::Ref<BuffItem> buff;

  void Show(const ShipConfig& ship) const;
};

class ShipConfigPanel : public StatePanel {
 public:
  std::shared_ptr<Engine::Template> componentPanelPrefab;
  Engine::Ref<Engine::SceneObject> componentRoot;
  std::shared_ptr<Currency> trophy;  // its balance shows while there is one
  Engine::Ref<Engine::Label> currentShipLevel, nextShipLevel, levelProgressText;
  Engine::Ref<Engine::Image> currentShip, nextShip, levelBarFill;
  Engine::Ref<Engine::SceneObject> next;  // shown while there is a next level
  Engine::Ref<BuffItem> nextLevelBuff;    // what the next level brings
  // The last step, once the ship is as good as it gets: a key leads to further worlds.
  std::shared_ptr<Currency> completeCurrency;
  Engine::Ref<Engine::SceneObject> componentList, complete, completeButton;
  Engine::Ref<Engine::Label> keyText;
  Engine::Ref<Engine::SceneObject> worldsButton;  // shown to whoever knows several

  void OnComponentUpgraded();
  void DoComplete();
  void OnEnabled() override;

 private:
  void Refresh() const;
  void ShowKey() const;

  std::shared_ptr<ShipConfig> _config;
  std::vector<Engine::Ref<ShipComponentPanel>> _componentPanels;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <vector>

#include "Catch/Interface/StatePanel.h"
#include "Engine/Core/Event.h"

namespace Engine {
class Button;
class Image;
class Label;
}  // namespace Engine

// The shop's screen: sections with parts, in which items stand.
namespace Kelbo {

class DropTable;
class ShopItem;

class ShopItemPanel : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> title, quantity, cost;
  Engine::Ref<Engine::Image> icon, costIcon;

  virtual std::shared_ptr<ShopItem> item() const { return _item; }
  void SetItem(std::shared_ptr<ShopItem> item) { _item = std::move(item); }
  virtual void Init();
  void Buy() const;

 protected:
  std::shared_ptr<ShopItem> _item;
};

// With an amount for each of several rewards.
class ShopItemPanelAuto : public ShopItemPanel {
 public:
  void Init() override;
};

// Another item each day, the same for all players; once a day.
class DailyShopItemPanel : public ShopItemPanel {
 public:
  int index = 0;
  std::shared_ptr<DropTable> table;
  Engine::Ref<Engine::SceneObject> purchasedPanel;
  Engine::Ref<Engine::Button> purchaseButton;

  void Init() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnUpdate() override;

 private:
  int _day = 0;
  Engine::Subscription _subscription = 0;
};

class ShopSubSection : public Engine::Component {
 public:
  virtual void Init();
};

// Potions, for those who know them.
class ConsumablesSection : public ShopSubSection {
 public:
  void Init() override;
};

class DailyItemSection : public ShopSubSection {
 public:
  Engine::Ref<Engine::Label> timeRemainingText;

  void Init() override;
  void OnUpdate() override;

 private:
  double _endOfDay = 0;  // of the game's clock
};

class ShopSection : public Engine::Component {
 public:
  void Init() const;
};

class ShopPanel : public StatePanel {
 public:
  std::vector<Engine::Ref<ShopSection>> sections;

  void ShowSection(const Engine::Ref<ShopSection>& section);
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Engine::Ref<ShopSection> _currentSection;
  Engine::Subscription _subscription = 0;
};

}  // namespace Kelbo

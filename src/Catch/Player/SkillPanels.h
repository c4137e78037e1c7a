#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Catch/Interface/HubButtons.h"
#include "Catch/Interface/StatePanel.h"

namespace Engine {
class Image;
class Label;
class Sprite;
class Template;
}  // namespace Engine

// Where the player gets stronger.
namespace Kelbo {

class CurrencyButton;
class Skill;

// One skill: what it is worth now and next, and what that costs or needs.
class PlayerSkillPanel : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon, lockedRequirementIcon;
  Engine::Ref<Engine::Label> title, desc, level, current, upgraded, lockedText;
  Engine::Ref<Engine::SceneObject> upgradeable, max;  // shown while there is a next level, and after
  Engine::Ref<CurrencyButton> button;
  Engine::Ref<Engine::SceneObject> adButton, locked, lockedIcon;

  void Init(std::shared_ptr<Skill> skill, std::function<void()> onBuy);
  void Refresh();
  void BuyAd();

 private:
  void ShowNext(int index);
  // Says whether there is a reason.
  bool ShowLock() const;
  void ShowLocked(const std::string& reason, const std::shared_ptr<Engine::Sprite>& need) const;
  void OnBuy();
  void Upgrade() const;

  std::shared_ptr<Skill> _skill;
  std::function<void()> _onBuy;
};

class PlayerSkillsStore : public StatePanel {
 public:
  std::shared_ptr<Engine::Template> skillPanelPrefab;
  Engine::Ref<Engine::SceneObject> skillRoot;

  void OnCreated() override;
  void OnEnabled() override;

 private:
  void Refresh();
  void OnSkillBought() const;

  std::vector<std::shared_ptr<Currency>> _baseCurrencies;  // without that of the weather
  std::vector<Engine::Ref<PlayerSkillPanel>> _skills;
};

// Tells of a skill that the player can pay for.
class UpgradesButtonContainer : public HubButtonContainer {
 public:
  bool ShowNotification() const override;
};

}  // namespace Kelbo

#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Catch/Interface/StatePanel.h"

namespace Engine {
class Image;
class Label;
class RichLabel;
class Template;
}  // namespace Engine

// All heroes, and the three that come along.
namespace Kelbo {

class CurrencyButton;
class HeroAttributeUI;
class HeroData;

// A card with a hero's picture and how far it is.
class HeroItem : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon, frame, levelBarFill;
  Engine::Ref<Engine::Label> levelIndicator, levelProgressText;
  Engine::Ref<Engine::SceneObject> upgradeable, unlocked;
  Engine::Ref<HeroAttributeUI> attribute;

  void Init(std::shared_ptr<HeroData> hero, std::function<void(const std::shared_ptr<HeroData>&)> onSelected);
  void OnClick() const { _onSelected(_hero); }

 private:
  std::shared_ptr<HeroData> _hero;
  std::function<void(const std::shared_ptr<HeroData>&)> _onSelected;
};

// A place in the squad.
class HeroSlot : public Engine::Component {
 public:
  int index = 0;
  Feature unlockRequirement = Feature::None;
  Engine::Ref<Engine::SceneObject> locked, empty;
  Engine::Ref<Engine::Image> icon, frame;
  Engine::Ref<Engine::Label> unlockText;

  bool isLocked() const;
  const std::shared_ptr<HeroData>& data() const { return _data; }
  void Refresh();
  void DoPop() const;

 private:
  std::shared_ptr<HeroData> _data;
};

class HeroPanel : public StatePanel {
 public:
  std::vector<Engine::Ref<HeroSlot>> slots;
  Engine::Ref<Engine::SceneObject> main, inspect, addToSlot;  // its pages
  Engine::Ref<Engine::SceneObject> squad;                     // shown on the first and the last
  std::shared_ptr<Engine::Template> heroItemPrefab;
  Engine::Ref<Engine::SceneObject> heroItemRoot, enhanceAllButton;
  // For those who have no hero yet, and for those who take none along.
  Engine::Ref<Engine::SceneObject> summonPointer, heroResultsPointer, addToSquadPointer;

  // Of the inspected one.
  Engine::Ref<Engine::Image> heroIcon, heroFrame, heroLevelBarFill;
  Engine::Ref<Engine::Image> newcomerIcon, newcomerFrame;  // of the same, where it wants a place
  Engine::Ref<Engine::Label> heroName, heroRarity, heroPowerDescription, heroValue, heroCooldown,
      heroOwnedEffect, heroLevelIndicator, heroLevelProgressText, levelUpTip;
  Engine::Ref<Engine::SceneObject> heroLevelBar, levelUpButton, addToSquadButton;
  Engine::Ref<Engine::SceneObject> buttons;  // the last two
  Engine::Ref<CurrencyButton> levelUpButtonWildcard;
  Engine::Ref<HeroAttributeUI> attribute;

  void ShowMain();
  void SelectHero(const std::shared_ptr<HeroData>& hero);
  void SlotClicked(int index);
  void AddToSquad();
  void HideAddToSlot();
  void OnLevelUp();
  void EnhanceAll();

  void OnEnabled() override;
  void OnDisabled() override { _pendingSlotAdd = false; }

 private:
  void ShowPage(const Engine::Ref<Engine::SceneObject>& page) const;
  void Refresh();
  void ShowPointers() const;
  void ShowHero() const;
  void ShowOwned() const;
  void OnWildcardLevelUp(const std::vector<CostIdleNum>& price);

  std::vector<std::shared_ptr<HeroData>> _orderedHeroes;
  std::shared_ptr<HeroData> _hero;  // the inspected one
  bool _pendingSlotAdd = false;     // the next tap on a slot puts it there
};

}  // namespace Kelbo

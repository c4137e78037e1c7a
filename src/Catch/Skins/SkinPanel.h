/*
 * Declares the panel for choosing a skin and the item that stands for one skin in its list. The
 * panel hands each item a skin and a callback; the item knows nothing of the panel.
 */
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Catch/Interface/StatePanel.h"

namespace Engine {
class Image;
class Label;
class Template;
}  // namespace Engine

namespace Kelbo {

class CatchSkinData;
class CostUI;
class CurrencyButton;

class SkinItem : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon, frame;
  Engine::Ref<Engine::SceneObject> locked;
  Engine::Ref<CostUI> cost;
  Engine::Ref<Engine::Label> levelLocked;

  using Action = std::function<void(const std::shared_ptr<CatchSkinData>&)>;
  // Must run before the first click, because OnClick calls the stored function and an empty
  // std::function throws.
  void Init(std::shared_ptr<CatchSkinData> skin, Action onSelected);
  void OnClick() const { _onSelected(_skin); }

 private:
  std::shared_ptr<CatchSkinData> _skin;
  Action _onSelected;
};

// What the player looks like.
class SkinPanel : public StatePanel {
 public:
  Engine::Ref<Engine::SceneObject> main, inspect;  // its pages
  std::shared_ptr<Engine::Template> skinItemPrefab;
  Engine::Ref<Engine::SceneObject> skinItemRoot, equipButton;
  Engine::Ref<Engine::Image> skinIcon, skinFrame;
  Engine::Ref<Engine::Label> skinName, skinRarity, skinEffect, unlockHint;
  Engine::Ref<CurrencyButton> buyButton;

  void ShowMain();
  void SelectSkin(const std::shared_ptr<CatchSkinData>& skin);
  void Equip() const;

  void OnEnabled() override;

 private:
  void ShowSkin();
  void BuySkin();

  // Filled and sorted by OnEnabled; ShowMain makes the items from it without sorting again.
  std::vector<std::shared_ptr<CatchSkinData>> _orderedSkins;
  std::shared_ptr<CatchSkinData> _skin;  // the inspected one
};

}  // namespace Kelbo

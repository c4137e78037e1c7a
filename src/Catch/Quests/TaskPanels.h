/*
 * Declares the panels for daily quests, badges and the creature collection, and the rows and cards
 * they consist of. Their public references are set while the interface is built and must be in
 * place before a panel is enabled, because enabling fills them without checking. Daily rows and
 * badge cards keep a shared pointer to their data and hand taps to functions given in Init; paying
 * is left to the panels.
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

// What there is to be done beside the way through the world: the day's quests, badges,
// and the collection of creatures.
namespace Kelbo {

class BadgeData;
class BadgeSave;
class CatchQuest;
class CostUI;
class DailyQuestSaveData;
class EnemyData;

// ---- The day

class DailyQuestItem : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> description, progress;
  Engine::Ref<CostUI> reward;
  // Until it is met, then, and once it is claimed.
  Engine::Ref<Engine::SceneObject> incompleteButton, claimButton, complete;

  void Init(std::shared_ptr<const DailyQuestSaveData> save,
            std::function<void(const DailyQuestSaveData&)> onClaim);
  void Refresh() const;
  void Claim() const;

 private:
  std::shared_ptr<const DailyQuestSaveData> _save;
  // Set by the panel, which pays the rewards and records the claim.
  std::function<void(const DailyQuestSaveData&)> _onClaim;
};

class DailiesPanel : public StatePanel {
 public:
  // A bar that fills towards a chest.
  struct ChestBar {
    Engine::Ref<Engine::Image> fill;
    Engine::Ref<Engine::Label> progress;
    Engine::Ref<Engine::SceneObject> claimButton;
  };
  Engine::Ref<Engine::Label> timeRemaining;
  ChestBar daily, mega;
  Engine::Ref<Engine::SceneObject> dailyClaimedIcon;

  void ClaimDailyChest() const;
  void ClaimMegaChest() const;

  void OnEnabled() override { Refresh(); }
  void OnLateUpdate() override;

 private:
  void Refresh();
  void OnClaim(const DailyQuestSaveData& save);

  // The day the rows were filled for; another one makes OnLateUpdate fill them anew.
  int _dayHash = 0;
};

// ---- Badges

class BadgeItem : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> background, fill;
  Engine::Ref<Engine::Image> icon, greyIcon;  // the one fills up over the other
  Engine::Ref<Engine::Label> title, progress, lockedText;
  Engine::Ref<CostUI> reward;
  // Either locked or unlocked is shown; within unlocked, inProgress gives way to taken once the
  // reward is claimed.
  Engine::Ref<Engine::SceneObject> locked, unlocked, claim, inProgress, taken;

  using Action = std::function<void(const std::shared_ptr<BadgeData>&)>;
  void Init(std::shared_ptr<BadgeData> badge, Action onClick, Action onClaim);
  void Refresh() const;
  void Click() const;
  void Claim() const;

 private:
  std::shared_ptr<BadgeData> _badge;
  Action _onClick, _onClaim;
};

// One quest on a badge's page, filled again whenever a badge is selected; it keeps no quest of its
// own.
class BadgeQuestItem : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> complete;
  Engine::Ref<Engine::Label> description, progress;
  Engine::Ref<Engine::Image> icon;

  void Init(const BadgeData& badge, const CatchQuest& quest);
};

// All badges, and a page for each.
class BadgesPanel : public StatePanel {
 public:
  // Makes one card per badge each time the collection is shown; the old cards are destroyed first.
  std::shared_ptr<Engine::Template> badgeItemPrefab;
  Engine::Ref<Engine::SceneObject> badgeItemRoot, collectionPage, badgePage;
  Engine::Ref<Engine::Label> badgeTitle, progressBarText;
  Engine::Ref<Engine::Image> badgeIcon, progressBarFill;
  Engine::Ref<CostUI> reward;
  Engine::Ref<Engine::SceneObject> claimButton;

  void ShowCollection();
  void SelectBadge(const std::shared_ptr<BadgeData>& badge);
  void ClaimSelected();

  void OnEnabled() override { ShowCollection(); }

 private:
  // Does nothing unless the badge can be claimed; the reward flies from place.
  static void Pay(const BadgeData& badge, const Engine::Component& place);
  // Null until SelectBadge; ClaimSelected needs it set.
  std::shared_ptr<BadgeData> _badge;
};

// ---- Creatures

class CreatureCollectionItem : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon, background;
  Engine::Ref<Engine::Label> title, totalText;
  void Init(const std::shared_ptr<EnemyData>& enemy);
};

// Its cards are made anew on each opening, so counts are not followed while it is open.
class CreatureCollectionPanel : public StatePanel {
 public:
  std::shared_ptr<Engine::Template> creatureItemPrefab;
  Engine::Ref<Engine::SceneObject> creatureItemRoot;
  void OnEnabled() override;
};

}  // namespace Kelbo

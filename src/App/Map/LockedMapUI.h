#pragma once

#include "App/Map/MapLocks.h"
#include "App/Map/MapUI.h"
#include "App/Map/NodeProgress.h"
#include "Foundation/StatefulObject.h"

// Maps on which players open games or groups of them with coins.
namespace Kelbo {

class PlayedGames;

class LockedGroupUI final : public Engine::Component {
 public:
  using GroupState = LockedNodeGroupsCollection::GroupState;
  using GroupAction = std::function<void(int group)>;
  using GroupNodeAction = std::function<void(int nodeIndex, const NodePointer& node)>;

  // ---- Set by the template
  std::shared_ptr<GroupUnlockManager> unlockManager;
  std::vector<Engine::Ref<NodeUI>> nodes;
  Engine::Ref<Engine::Label> missingCurrencyText;
  Engine::Ref<Engine::SceneObject> missingCurrencyPanel;
  std::string missingCurrencyFormat = "{0} coins more! Win games to get some.";
  std::vector<Engine::Ref<Engine::Label>> costTexts;
  Engine::Ref<Engine::Label> remainingTimeText;
  // Each optional: what shows in which state.
  Engine::Ref<Engine::SceneObject> lockedState, unlockedState;
  Engine::Ref<Engine::SceneObject> lockedLinkState, unlockedLinkState, activeLinkState;
  Engine::Ref<Engine::SceneObject> linkMissingCurrency, linkLocked, linkUnlocking, linkUnlocked, linkActive;
  std::vector<Engine::Ref<Engine::SceneObject>> buttons;

  void Initialize(int index, int cost, int nodeIndexOffset, std::vector<NodePointer> nodeData,
                  GroupAction onUnlock, GroupAction onActivate, const GroupNodeAction& onNodeTapped);
  void UpdateState(GroupState state, bool areButtonsActive);
  // Marks its first open stop that was not won as the one to play now, unless another
  // group has it already. Says whether there is one.
  bool MarkNext(bool isWanted);
  void OnLinkMissingCurrencyTapped();
  void OnLinkLockedTapped() const { _onUnlock(_index); }
  void OnLinkUnlockedTapped() const { _onActivate(_index); }

  void OnEnabled() override;

 private:
  Engine::Routine CountDown();
  Engine::Routine ShowMissingCurrency();

  SharedState<PlayedGames> _playedGames;
  int _index = 0, _cost = 0;
  bool _areButtonsActive = false;
  GroupAction _onUnlock, _onActivate;
  Engine::Routine _missingCurrency;
  std::vector<NodePointer> _nodeData;
};

class LockedGroupsMapUI final : public Engine::Component {
 public:
  std::shared_ptr<LockedNodeGroupsCollection> groupData;
  std::shared_ptr<NodeStateManagerIndividual> nodeStateManager;
  std::shared_ptr<GroupUnlockManager> unlockManager;
  std::shared_ptr<NodeProvider> nodeProvider;
  std::shared_ptr<Engine::Template> groupStartPrefab, groupEndPrefab;
  std::vector<std::shared_ptr<Engine::Template>> groupMidPrefabs;
  Engine::Ref<Engine::ScrollView> scrollRect;
  Engine::Ref<Engine::SceneObject> container;
  Engine::Event<> onCurrencyChanged;
  Engine::Ref<LoadingUI> loadingUI;

  void ShowNodes();
  void UpdateGroupsState();
  Engine::Routine ScrollToNext();
  void OnGroupUnlockTapped(int index);
  void OnGroupActivateTapped(int index);
  void OnNodeTapped(int nodeIndex, const NodePointer& node);
  const Engine::Template& GetPrefab(int index, int count) const;

  void OnStart() override;
  void OnUpdate() override { unlockManager->CheckEvents(); }

 private:
  SharedState<PlayedGames> _playedGames;
  std::vector<Engine::Ref<LockedGroupUI>> _groupUIs;
  int _groupWithNext = -1;
};

// Opens a whole game.
class UnlockGameButton final : public Engine::Component {
 public:
  Engine::Ref<Engine::Button> button;
  Engine::Ref<Engine::Label> text;
  std::shared_ptr<GameCurrencyDataCollection> currencyData;
  std::shared_ptr<GameLockManager> lockManager;
  Engine::Event<> onUnlocked;

  void Show(const std::string& gameGuid);
  void UpdateInteractability();
  void OnClicked();

 private:
  int _cost = 0;
  std::string _gameGuid;
};

class LockedGameListUI final : public Engine::Component {
 public:
  std::shared_ptr<NodeProvider> nodeProvider;
  std::shared_ptr<NodeStateManagerGrouped> nodeStateManager;
  std::shared_ptr<Engine::Template> groupPrefab;
  Engine::Ref<Engine::SceneObject> groupContainer;
  Engine::Ref<StartNodeButton> startNodeButton;
  Engine::Ref<FlashText> flashText;
  std::string lockedMessageFormat = "Win number {0} first!";
  Engine::Ref<Engine::ScrollView> scrollRect;
  Engine::Ref<LoadingUI> loadingUI;
  std::shared_ptr<GameLockManager> lockManager;

  void CreateNodeGroups(std::shared_ptr<NodeProvider> provider);
  void SelectNode(const NodePointer& node);

  void OnStart() override;

 private:
  std::shared_ptr<NodeProvider> _provider;
  std::vector<Engine::Ref<NodeUI>> _nodes;
};

}  // namespace Kelbo

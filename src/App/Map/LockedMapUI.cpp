#include "App/Map/LockedMapUI.h"

#include <algorithm>

#include "Database/Analytics.h"
#include "Database/PlayedGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Events/Events.h"
#include "Runtime/GameLibrary.h"
#include "Storage/GameData.h"
#include "Widgets/Effects.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

using State = INode::State;

constexpr float missingCurrencySeconds = 3;

static void ShowIf(const Engine::Ref<Engine::SceneObject>& object, bool isShown) {
  if (object) object->SetActive(isShown);
}

static std::string ToClock(double seconds) {
  const int whole = int(seconds);
  return Engine::DateTime::Format(
      {.hour = whole / 3600 % 24, .minute = whole / 60 % 60, .second = whole % 60}, "HH:mm:ss");
}

// ---- A group

void LockedGroupUI::Initialize(int index, int cost, int nodeIndexOffset, std::vector<NodePointer> nodeData,
                               GroupAction onUnlock, GroupAction onActivate,
                               const GroupNodeAction& onNodeTapped) {
  _index = index;
  _cost = cost;
  _onUnlock = std::move(onUnlock);
  _onActivate = std::move(onActivate);
  _nodeData = std::move(nodeData);
  for (size_t i = 0; i < nodes.size(); ++i) {
    nodes[i]->Object().SetActive(i < _nodeData.size());
    if (i < _nodeData.size())
      nodes[i]->Initialize(_nodeData[i], [onNodeTapped, place = nodeIndexOffset + int(i)](const auto& node) {
        onNodeTapped(place, node);
      });
  }
  for (const auto& text : costTexts) text->SetText(std::to_string(cost));
}

// The countdown stood still meanwhile, and there may be other coins.
void LockedGroupUI::OnEnabled() {
  if (_onUnlock) UpdateState(unlockManager->GetGroupState(_index), _areButtonsActive);
}

void LockedGroupUI::UpdateState(GroupState state, bool areButtonsActive) {
  _areButtonsActive = areButtonsActive;
  const bool isActive = state == GroupState::Active;
  for (size_t i = 0; i < std::min(nodes.size(), _nodeData.size()); ++i) {
    const State own = _nodeData[i]->GetState();
    nodes[i]->button->SetInteractable(isActive && own != State::Locked);
    nodes[i]->UpdateState(isActive ? own : State::Locked);
  }
  for (const auto& button : buttons) button->SetActive(areButtonsActive);
  const bool isLocked = state == GroupState::Locked, isUnlocking = state == GroupState::Unlocking;
  const bool isUnlocked = state == GroupState::Unlocked;
  const bool isAffordable = _playedGames->GetCurrency() >= _cost;
  ShowIf(lockedState, !isActive);
  ShowIf(unlockedState, isActive);
  ShowIf(lockedLinkState, isLocked || isUnlocking);
  ShowIf(unlockedLinkState, isUnlocked);
  ShowIf(activeLinkState, isActive);
  ShowIf(linkMissingCurrency, isLocked && !isAffordable);
  ShowIf(linkLocked, isLocked && isAffordable);
  ShowIf(linkUnlocking, isUnlocking);
  ShowIf(linkUnlocked, isUnlocked);
  ShowIf(linkActive, isActive);
  StopRoutines();
  if (missingCurrencyPanel) missingCurrencyPanel->SetActive(false);
  if (isUnlocking) StartRoutine(CountDown());
}

bool LockedGroupUI::MarkNext(bool isWanted) {
  const bool isActive = unlockManager->GetGroupState(_index) == GroupState::Active;
  bool isFound = false;
  for (size_t i = 0; i < std::min(nodes.size(), _nodeData.size()); ++i) {
    const bool isNext = isActive && !isFound && _nodeData[i]->GetState() == State::Default;
    isFound = isFound || isNext;
    nodes[i]->onNext(isNext && isWanted);
  }
  return isFound;
}

Engine::Routine LockedGroupUI::CountDown() {
  while (true) {
    const double rest =
        std::max((unlockManager->GetUnlockTime() - Engine::DateTime::UtcNow()).TotalSeconds(), 0.0);
    remainingTimeText->SetText(ToClock(rest));
    if (rest <= 0) co_return;
    co_await Engine::Wait::Seconds(1);
  }
}

void LockedGroupUI::OnLinkMissingCurrencyTapped() {
  _missingCurrency.Stop();
  _missingCurrency = StartRoutine(ShowMissingCurrency());
}

Engine::Routine LockedGroupUI::ShowMissingCurrency() {
  missingCurrencyText->SetText(Engine::Format(missingCurrencyFormat, _cost - _playedGames->GetCurrency()));
  missingCurrencyPanel->SetActive(true);
  co_await Engine::Wait::Seconds(missingCurrencySeconds);
  missingCurrencyPanel->SetActive(false);
}

// ---- All groups

void LockedGroupsMapUI::OnStart() {
  nodeProvider->SetStateManager(nodeStateManager);
  unlockManager->unlockStateUpdatedEvent->AddListener(*this, [this] { UpdateGroupsState(); });
  ShowNodes();
}

const Engine::Template& LockedGroupsMapUI::GetPrefab(int index, int count) const {
  if (index == 0) return *groupStartPrefab;
  if (index == count - 1) return *groupEndPrefab;
  return *groupMidPrefabs[size_t(index) % groupMidPrefabs.size()];
}

void LockedGroupsMapUI::ShowNodes() {
  const auto groups = groupData->GetNodeGroups(nodeProvider->Nodes());
  const int count = int(groups.size());
  int offset = 0;
  for (int i = 0; i < count; ++i) {
    const auto& nodes = groups[size_t(i)];
    _groupUIs.push_back(&GetPrefab(i, count).Instantiate<LockedGroupUI>(container.Get()));
    _groupUIs.back()->Initialize(
        i, groupData->GetGroupUnlockCost(i), offset, nodes, [this](int group) { OnGroupUnlockTapped(group); },
        [this](int group) { OnGroupActivateTapped(group); },
        [this](int index, const NodePointer& node) { OnNodeTapped(index, node); });
    offset += int(nodes.size());
  }
  UpdateGroupsState();
  StartRoutine(ScrollToNext());
  if (const auto* analytics = Analytics::Instance()) analytics->EventMainSceneDisplayed();
}

// Only the first group that is not active can be opened.
void LockedGroupsMapUI::UpdateGroupsState() {
  using GroupState = LockedNodeGroupsCollection::GroupState;
  for (int i = 0; i < int(_groupUIs.size()); ++i)
    _groupUIs[size_t(i)]->UpdateState(unlockManager->GetGroupState(i),
                                      i == 0 || unlockManager->GetGroupState(i - 1) == GroupState::Active);
  _groupWithNext = -1;
  for (int i = 0; i < int(_groupUIs.size()); ++i)
    if (_groupUIs[size_t(i)]->MarkNext(_groupWithNext < 0) && _groupWithNext < 0) _groupWithNext = i;
}

Engine::Routine LockedGroupsMapUI::ScrollToNext() {
  co_await Engine::Wait::EndOfFrame();  // laid out by then
  const int last = int(_groupUIs.size()) - 1;
  if (last > 0) scrollRect->SetVerticalPosition(1 - float(std::max(_groupWithNext, 0)) / float(last));
}

void LockedGroupsMapUI::OnGroupUnlockTapped(int index) {
  const int price = groupData->GetGroupUnlockCost(index), currency = _playedGames->GetCurrency();
  if (currency < price) return;
  _playedGames->SetCurrency(currency - price);
  unlockManager->SetUnlocking();
  onCurrencyChanged();
}

void LockedGroupsMapUI::OnGroupActivateTapped(int) { unlockManager->SetActive(); }

void LockedGroupsMapUI::OnNodeTapped(int nodeIndex, const NodePointer& node) {
  nodeProvider->SelectNode(nodeIndex);
  GameMap::Play(node, nodeProvider, loadingUI).Detach();
}

// ---- Whole games

void UnlockGameButton::Show(const std::string& gameGuid) {
  Object().SetActive(true);
  _gameGuid = gameGuid;
  _cost = currencyData->GetGameUnlockCost(gameGuid);
  text->SetText(Engine::Format("x{0}", _cost));
  UpdateInteractability();
}

void UnlockGameButton::UpdateInteractability() {
  button->SetInteractable(StateOf<PlayedGames>()->GetCurrency() >= _cost);
}

void UnlockGameButton::OnClicked() {
  const auto player = StateOf<PlayedGames>();
  // Another game may have been bought since this one was offered.
  if (player->GetCurrency() < _cost) return UpdateInteractability();
  Object().SetActive(false);
  player->SetCurrency(player->GetCurrency() - _cost);
  lockManager->UnlockGame(_gameGuid);
  onUnlocked();
  const auto game = Assets().Get<GameLibrary>()->GetGameData(_gameGuid);
  if (const auto* analytics = Analytics::Instance())
    analytics->EventGameUnlocked(_gameGuid, game ? game->title : "");
}

void LockedGameListUI::OnStart() {
  nodeProvider->SetStateManager(nodeStateManager);
  lockManager->Initialize();
  CreateNodeGroups(nodeProvider);
}

void LockedGameListUI::CreateNodeGroups(std::shared_ptr<NodeProvider> provider) {
  _provider = std::move(provider);
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  for (const auto& group : _provider->Groups()) {
    auto& view = groupPrefab->Instantiate<NodeGroupUI>(groupContainer.Get());
    const bool isUnlocked = lockManager->IsGameUnlocked(group->GameGuid());
    const auto views = view.Initialize(
        *group, [this](const auto& node) { SelectNode(node); }, !isUnlocked);
    _nodes.insert(_nodes.end(), views.begin(), views.end());
    if (isUnlocked) continue;
    view.Object().GetInChildren<UnlockGameButton>(true)->Show(group->GameGuid());
    view.SetContentsVisible(false);
  }
  if (_nodes.empty()) return;
  // What is not paid for cannot be started.
  const NodePointer start = _nodes[size_t(GameMap::GetStartIndex(*_provider))]->Data();
  if (lockManager->IsGameUnlocked(start->GameGuid())) SelectNode(start);
  scrollRect->SetVerticalPosition(1);
  if (const auto* analytics = Analytics::Instance()) analytics->EventMainSceneDisplayed();
}

void LockedGameListUI::SelectNode(const NodePointer& node) {
  const auto view = std::ranges::find_if(_nodes, [&](const auto& known) { return known->Data() == node; });
  const int index = int(view - _nodes.begin());
  if (index > 0 && node->GetState() == State::Locked)
    return GameMap::FlashLocked(*flashText, lockedMessageFormat, *_provider->GetNode(index - 1));
  _provider->SelectNode(index);
  startNodeButton->SetNode(node);
}

}  // namespace Kelbo

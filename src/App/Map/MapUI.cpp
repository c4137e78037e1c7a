#include "App/Map/MapUI.h"

#include <algorithm>

#include "App/Cards/ApplyGameColor.h"
#include "App/Cards/Plome.h"
#include "App/Map/MapLocks.h"
#include "Database/Analytics.h"
#include "Database/CurrentGame.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Scenes.h"
#include "Runtime/GameLibrary.h"
#include "Storage/GameData.h"
#include "Widgets/Effects.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo {

using Engine::Color;
using State = INode::State;

constexpr float flashSeconds = 2;

static std::shared_ptr<PlayedGames> Played() { return StateOf<PlayedGames>(); }

static Color Darker(const Color& color) { return ApplyGameColor::GetColorWithChangedValue(color, -0.2f); }
static Color Opposite(const Color& color) { return ApplyGameColor::GetComplementaryColor(color); }

static void ShowIf(const Engine::Ref<Engine::SceneObject>& object, bool isShown) {
  if (object) object->SetActive(isShown);
}
static void SetText(const Engine::Ref<Engine::Label>& label, const std::string& text) {
  if (label) label->SetText(text);
}

// ---- What all maps do

int GameMap::GetStartIndex(const INodeProvider& provider) {
  const int selected = provider.SelectedNodeIndex();
  return std::min(selected > 0 ? selected : provider.CurrentNodeIndex(), provider.NodeCount() - 1);
}

Engine::Task<> GameMap::Play(NodePointer node, std::shared_ptr<NodeProvider> provider,
                             Engine::Ref<LoadingUI> loadingUI, const char* scene) {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  StateOf<CurrentGame>()->Open(provider->GameOf(*node));
  if (const auto* analytics = Analytics::Instance()) analytics->EventGameClicked("main");
  const Engine::Task<> loading = Engine::App::Current().scenes.Load(scene);
  co_await loading;
}

void GameMap::FlashLocked(FlashText& text, const std::string& format, const INode& before) {
  text.Show(Engine::Format(format, before.Label()), flashSeconds);
}

int GameMap::TakeReward(NodeProvider& provider) {
  if (provider.PendingGameReward().empty()) return 0;
  const int amount =
      Assets().Get<GameCurrencyDataCollection>()->GetGameNodeReward(provider.PendingGameReward());
  provider.ClearPendingReward();
  Played()->SetCurrency(Played()->GetCurrency() + amount);
  return amount;
}

// ---- A node

static void ShowCard(Plome& card, GameData game) {
  // Many makers choose none.
  if (game.color.empty()) game.color = "#6A4BE0";
  card.Initialize(game.guid, game.color);
  card.SetTierSkin(Played()->GetOrCreatePlayedGame(game.guid)->tier, game);
}
static void ShowCard(Plome& card, const std::string& gameGuid) {
  GameData game;
  if (const auto local = Assets().Get<GameLibrary>()->GetGameData(gameGuid)) game = *local;
  game.guid = gameGuid;
  ShowCard(card, std::move(game));
}

void NodeUI::Initialize(NodePointer data, NodeAction onTapped) {
  _nodeData = std::move(data);
  SetText(numberText, _nodeData->Label());
  SetText(icon, _nodeData->Icon());
  SetText(flavorText, _nodeData->Flavor());
  if (plome) ShowCard(*plome, _nodeData->GameGuid());
  if (const auto game = titleText ? Assets().Get<GameLibrary>()->GetGameData(_nodeData->GameGuid()) : nullptr)
    titleText->SetText(game->title);
  UpdateState(_nodeData->GetState());
  button->onClick.Add(*this, [this, onTapped = std::move(onTapped)] { onTapped(_nodeData); });
  ShowSharedSince().Detach();
}

// As the game will be played.
Engine::Task<> NodeUI::ShowSharedSince() {
  const auto search = Assets().Get<GameLibrary>()->FindSharedSince(_nodeData->GameGuid(), "public");
  const auto shared = co_await search;
  if (!shared) co_return;
  if (plome) ShowCard(*plome, *shared);
  SetText(titleText, shared->title);
}

void NodeUI::UpdateState(State state) {
  ShowIf(lockedIcon, state == State::Locked);
  ShowIf(completedIcon, state == State::Completed);
  ShowIf(activeIcon, state == State::Default);
}

void NodeUI::SetTextVisible(bool visible) {
  if (flavorText) flavorText->Object().SetActive(visible);
}

void NodeUI::SetColor(const Color& color) {
  if (buttonImage) buttonImage->color = Opposite(color);
  if (shadow) shadow->color = Darker(Opposite(color));
}

// ---- Those of one game

std::vector<Engine::Ref<NodeUI>> NodeGroupUI::Initialize(const INodeGroup& group, const NodeAction& onTapped,
                                                         bool isLocked) {
  titleText->SetText(group.Caption());
  ShowCard(*plome, group.GameGuid());
  gameColor = plome->gameColor;
  std::vector<Engine::Ref<NodeUI>> views;
  int completed = 0;
  for (const NodePointer& node : group.Nodes()) {
    auto& view = nodePrefab->Instantiate<NodeUI>(nodeContainer.Get());
    view.Initialize(node, onTapped);
    view.SetColor(gameColor);
    views.push_back(&view);
    completed += node->GetState() == State::Completed;
  }
  const int total = int(views.size());
  plomeProgress->SetProgress(completed, total);
  ShowIf(groupCompletedContent, completed == total);
  ShowIf(groupLockedContent, isLocked);
  if (isLocked) plome->ShowMessageOverlay("");
  SetColor(gameColor);
  return views;
}

void NodeGroupUI::SetContentsVisible(bool visible) {
  nodeContainer->SetActive(visible);
  plomeProgress->Object().SetActive(visible);
}

void NodeGroupUI::SetColor(const Color& color) {
  titleText->color = Darker(color);
  plomeProgress->SetColor(Opposite(color));
}

// ---- Starting one

void StartNodeButton::OnStart() { buttonComponent->SetInteractable(_selectedNode != nullptr); }

void StartNodeButton::SetNode(NodePointer node) {
  buttonComponent->SetInteractable(true);
  _selectedNode = std::move(node);
  labelText->SetText(Engine::Format(labelFormat, _selectedNode->Label()));
}

void StartNodeButton::OnTapped() {
  if (_selectedNode) GameMap::Play(_selectedNode, nodeProvider, loadingUI).Detach();
}

void StartNodeButton::SetColor(const Color& color) {
  if (button) button->color = Opposite(color);
  if (shadow) shadow->color = Darker(Opposite(color));
}

// ---- Side by side

void NodeListUI::ShowNodes(std::shared_ptr<INodeProvider> provider) {
  _provider = std::move(provider);
  StartRoutine(Fill());
}

Engine::Routine NodeListUI::Fill() {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  const auto groups = _provider->Groups();
  for (const auto& group : groups) {
    const auto nodes = group->Nodes();
    const bool isLocked =
        std::ranges::all_of(nodes, [](const NodePointer& node) { return node->GetState() == State::Locked; });
    auto& view = groupPrefab->Instantiate<NodeGroupUI>(groupContainer.Get());
    const auto views = view.Initialize(
        *group, [this](const auto& node) { SelectNode(node); }, isLocked);
    _nodes.insert(_nodes.end(), views.begin(), views.end());
    _gameColors.push_back(view.gameColor);
    co_await Engine::Wait::Frame();
  }
  onCreated();
  if (_nodes.empty()) co_return;
  const int start = GameMap::GetStartIndex(*_provider);
  const int group = _provider->GetGroupIndex(start);
  ScrollToGroup(group, int(groups.size()));
  onCreatedWithGroupSelected(group);
  SelectNode(_nodes[size_t(start)]->Data());
  NodeUI& current = *_nodes[size_t(std::min(_provider->CurrentNodeIndex(), _provider->NodeCount() - 1))];
  AlignPointer(current.Object());
  current.SetTextVisible(true);
  if (const auto* analytics = Analytics::Instance()) analytics->EventMainSceneDisplayed();
}

void NodeListUI::ScrollToGroup(int groupIndex, int groupCount) {
  const float place = float(groupIndex) / float(std::max(groupCount - 1, 1));
  if (scrollRect->horizontal) scrollRect->SetHorizontalPosition(place);
  if (scrollRect->vertical) scrollRect->SetVerticalPosition(place);
}

static void PutOn(Engine::RectTransform& pointer, Engine::SceneObject& node, const Engine::Vector2& offset) {
  pointer.Object().SetParent(&node, false);
  pointer.SetAnchoredPosition(offset);
}

void NodeListUI::AlignPointer(Engine::SceneObject& node) { PutOn(*pointer, node, {}); }

void NodeListUI::SelectNode(const NodePointer& node) {
  const auto view = std::ranges::find_if(_nodes, [&](const auto& known) { return known->Data() == node; });
  const int index = int(view - _nodes.begin());
  if (index > 0 && node->GetState() == State::Locked) {
    GameMap::FlashLocked(*flashText, lockedMessageFormat, *_provider->GetNode(index - 1));
  } else {
    _provider->SelectNode(index);
    startNodeButton->SetNode(node);
  }
  onNodeSelected();
}

void NodeListUI::SetColor(int groupIndex) {
  if (groupIndex >= int(_gameColors.size())) return;
  const Color color = _gameColors[size_t(groupIndex)];
  flashText->SetColor(Darker(color));
  background->color = ApplyGameColor::GetColorWithChangedSaturation(color, -0.3f);
  startNodeButton->SetColor(color);
  nodePointer->color = Darker(Opposite(color));
}

// ---- One path

void NodeMapUI::ShowNodes() {
  _nodes = nodeProvider->Nodes();
  if (_nodes.empty()) return;
  std::vector<NodeUI*> views(_nodes.size());
  for (size_t i = _nodes.size(); i-- > 0;) {
    views[i] = &itemPrefabs[i % 2]->Instantiate<NodeUI>(container.Get());
    views[i]->Initialize(_nodes[i], [this](const auto& node) { SelectNode(node); });
  }
  const int start = GameMap::GetStartIndex(*nodeProvider), last = int(_nodes.size()) - 1;
  SelectNode(_nodes[size_t(start)]);
  NodeUI& current = *views[size_t(std::min(nodeProvider->CurrentNodeIndex(), last))];
  PutOn(*pointer, current.button->Object(), pointerOffset);
  StartRoutine(ScrollTo(float(start) / float(std::max(last, 1))));
}

Engine::Routine NodeMapUI::ScrollTo(float position) {
  co_await Engine::Wait::EndOfFrame();  // laid out by then
  scrollRect->SetVerticalPosition(position);
}

void NodeMapUI::SelectNode(const NodePointer& node) {
  const int index = int(std::ranges::find(_nodes, node) - _nodes.begin());
  if (index > 0 && node->GetState() == State::Locked) {
    GameMap::FlashLocked(*flashText, lockedMessageFormat, *_nodes[size_t(index - 1)]);
  } else {
    nodeProvider->SelectNode(index);
    startNodeButton->SetNode(node);
  }
  onNodeSelected();
}

// ---- Coins

void SkipNodeButton::OnEnabled() { button->SetInteractable(Played()->GetCurrency() > 0); }

void SkipNodeButton::SkipNode() {
  const int currency = Played()->GetCurrency();
  const NodePointer node = nodeProvider->GetSelectedNode();
  if (currency <= 0 || !node) return;
  const int index = nodeProvider->CurrentNodeIndex();
  Played()->SetCurrency(currency - 1);
  nodeProvider->Advance();
  onSkipped();
  const auto game = Assets().Get<GameLibrary>()->GetGameData(node->GameGuid());
  if (const auto* analytics = Analytics::Instance())
    analytics->EventNodeSkipped(node->GameGuid(), game ? game->title : "", index, node->Flavor());
  Engine::App::Current().scenes.Load(Scenes::Title).Detach();
}

void SkipButtonVisibilityController::OnEnabled() {
  const int current = Played()->CurrentNodeIndex();
  skipButton->SetActive(requireNodeIndexComplete < current && nodeProvider->SelectedNodeIndex() == current);
}

void GetRewardUI::OnStart() {
  if (!nodeProvider->PendingGameReward().empty())
    Show(currencyData->GetGameNodeReward(nodeProvider->PendingGameReward()));
}

void GetRewardUI::Show(int amount) {
  panel->SetActive(true);
  amountText->SetText(Engine::Format("x{0}", amount));
}

void GetRewardUI::Claim() { StartRoutine(Pay()); }

Engine::Routine GetRewardUI::Pay() {
  coinParticles->SetActive(true);
  claimButton->SetInteractable(false);
  co_await Engine::Wait::Seconds(delay);
  panel->SetActive(false);
  GameMap::TakeReward(*nodeProvider);
  onClaimed();
}

}  // namespace Kelbo

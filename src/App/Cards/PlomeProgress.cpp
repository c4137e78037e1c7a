#include "App/Cards/PlomeProgress.h"

#include <algorithm>

#include "App/Cards/ApplyGameColor.h"
#include "App/Cards/Plome.h"
#include "Database/CurrentGame.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Storage/GameData.h"
#include "Tables/TierLibrary.h"

namespace Kelbo {

using Engine::InterfaceTheme;
using Engine::Ui;

// ---- The bar

void ProgressPoint::InitializeIcon(const Engine::Color& color, bool isLocked) {
  iconPanel->SetActive(true);
  panelBackground->color = color;
  lockedIcon->SetActive(isLocked);
  unlockedIcon->SetActive(!isLocked);
}

PlomeProgressBar::PlomeProgressBar()
    : _tierLibrary(Assets().Get<TierLibrary>()), _currentGame(StateOf<CurrentGame>()) {}

void PlomeProgressBar::ShowProgress(int questsCompleted, int questsTotal) {
  pointContainer->DestroyChildren();
  _icons.clear();
  if (questsTotal <= 0) return;
  const auto& tiers = _tierLibrary->tiers;
  for (int step = 1; step <= questsTotal; ++step) {
    auto& point = pointPrefab->Instantiate<ProgressPoint>(pointContainer.Get());
    for (size_t tier = 1; tier < tiers.size(); ++tier) {
      if (_tierLibrary->GetQuestsToUnlock(tiers[tier].guid, questsTotal) != step) continue;
      ShowTier(point, tier, questsCompleted, questsTotal);
      break;
    }
  }
  progressFill->SetAnchorMax(
      {Engine::Clamp01(float(questsCompleted) / float(questsTotal)), progressFill->AnchorMax().y});
}

void PlomeProgressBar::ShowTier(ProgressPoint& point, size_t index, int questsCompleted, int questsTotal) {
  const TierData& tier = _tierLibrary->tiers[index];
  const auto gameColor = ApplyGameColor::Parse(_currentGame->GetGameData()->color);
  const bool isLocked = questsCompleted < _tierLibrary->GetQuestsToUnlock(tier.guid, questsTotal);
  point.InitializeIcon(index == 1 && gameColor ? *gameColor : Engine::Color(tier.color), isLocked);
  point.Object().name = tier.name;
  if (isLocked) point.button->onClick.Add(*this, [this, guid = tier.guid] { onTierClicked(guid); });
  _icons[tier.guid] = &point;
}

// ---- The cards

PlomeProgressView::PlomeProgressView()
    : _tierLibrary(Assets().Get<TierLibrary>()),
      _currentGame(StateOf<CurrentGame>()),
      _playedGames(StateOf<PlayedGames>()) {}

void PlomeProgressView::Initialize() {
  const std::string reached = _playedGames->GetOrCreatePlayedGame(_currentGame->Guid())->tier;
  _questsCompleted = CountCompletedQuests();
  _questsTotal = int(_currentGame->Quests().size());
  plomeProgressBar->ShowProgress(_questsCompleted, _questsTotal);
  ShowQuests();
  std::vector<std::string> guids;
  for (size_t i = 1; i < _tierLibrary->tiers.size(); ++i) guids.push_back(_tierLibrary->tiers[i].guid);
  CreatePlomes(guids, reached);
  _currentTier = _tierLibrary->IsGameCollected(reached) ? reached : _tierLibrary->GetUnlockedTier().guid;
  SelectTier(_currentTier);
  _isInitialized = true;
}

// The easy ones first.
void PlomeProgressView::ShowQuests() {
  questContainer->DestroyChildren();
  auto quests = _currentGame->Quests();
  std::ranges::stable_sort(quests, {}, [](const auto& quest) { return quest->target; });
  const auto played = _playedGames->GetOrCreatePlayedGame(_currentGame->Guid());
  for (const auto& quest : quests) {
    const Engine::SceneObject& row = questPrefab->Instantiate(questContainer.Get());
    row.GetInChildren<Engine::Label>()->SetText(quest->name);
    const bool isDone = std::ranges::any_of(played->progress, [&](const auto& progress) {
      return progress->guid == quest->guid && progress->completed;
    });
    row.GetInChildren<Engine::Icon>()->color =
        isDone ? InterfaceTheme::Get().gold : InterfaceTheme::Get().line;
  }
}

void PlomeProgressView::CreatePlomes(const std::vector<std::string>& tierGuids, const std::string& reached) {
  const GameData& game = *_currentGame->GetGameData();
  plomeContainer->DestroyChildren();
  _plomes.clear();
  for (const std::string& guid : tierGuids) {
    Plome& card = *plomePrefab->Instantiate(plomeContainer.Get()).GetInChildren<Plome>();
    card.Initialize(game.guid, game.color);
    card.SetTierSkin(guid, game);
    if (!_tierLibrary->IsTierCollected(guid, reached)) card.ShowSmallLock();
    _plomes[guid] = &card;
  }
  Engine::InterfaceSystem::RebuildLayout(*plomeContainer);
}

void PlomeProgressView::ShowPlome(const std::string& tierGuid) {
  for (const auto& [guid, card] : _plomes) card->Object().Parent()->SetActive(guid == tierGuid);
}

void PlomeProgressView::SelectTier(const std::string& tierGuid) {
  StopRoutines();
  ShowPlome(tierGuid);
  const bool isLocked = !_tierLibrary->IsTierCollected(tierGuid, _currentTier) &&
                        tierGuid != _tierLibrary->GetUnlockedTier().guid;
  lockedCaption->Object().SetActive(isLocked);
  if (!isLocked) return;
  const int needed = _tierLibrary->GetQuestsToUnlock(tierGuid, _questsTotal);
  lockedCaption->SetText(Engine::Format(lockedCaptionText, needed - _questsCompleted));
  StartRoutine(ReturnToCurrentTier());
}

Engine::Routine PlomeProgressView::ReturnToCurrentTier() {
  co_await Engine::Wait::RealSeconds(autoReturnDuration);  // the game may be paused
  SelectTier(_currentTier);
}

void PlomeProgressView::OnEnabled() {
  if (_isInitialized) SelectTier(_currentTier);
}

// ---- In the common look

static void BuildPoint(Engine::SceneObject& object) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui point = Ui(object).Size(44, 44);
  point.Get<Engine::LayoutElement>().flexible.x = 1;
  const Ui dot = point.AddPanel("Dot").Background(look.line, 6).Size(12, 12).At({0.5f, 0.5f});
  dot.Get<Engine::Image>().catchesPointers = false;
  const Ui panel = point.AddPanel("Tier").Background(look.accent, 18).Size(36, 36).At({0.5f, 0.5f}).Hidden();
  const auto addSign = [&](const char* name) {
    Engine::Icon& icon = panel.AddIcon(name);
    icon.size = 18;
    icon.color = look.onAccent;
    return &Ui(icon).Size(18, 18).At({0.5f, 0.5f}).Object();
  };
  auto& made = point.Get<ProgressPoint>();
  made.iconPanel = &panel.Object();
  made.panelBackground = &panel.Get<Engine::Image>();
  made.lockedIcon = addSign("lock");
  made.unlockedIcon = addSign("check");
  point.Background(Engine::Color::Clear);
  made.button = &point.Get<Engine::Button>();
}

PlomeProgressView& PlomeProgressView::AddTo(const Ui& parent) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui column = parent.AddColumn().Spacing(12).Named("Tiers");
  auto& view = column.Get<PlomeProgressView>();
  const Ui cards = column.AddRow().Aligned(Engine::Align::Center).Height(236);
  view.plomeContainer = &cards.Object();
  view.plomePrefab = std::make_shared<Engine::Template>("Card", [](Engine::SceneObject& object) {
    Ui(object).Get<Engine::RowLayout>();
    Plome::AddTo(Ui(object), 150);
  });
  Engine::Label& caption = column.AddText("");
  caption.SetAlign(Engine::TextAlign::Center);
  view.lockedCaption = &caption;

  const Ui holder = column.AddPanel("Progress").Height(44);
  const Ui line = holder.AddPanel("Line").Background(look.line, 3);
  line.Element().SetAnchors({0, 0.5f}, {1, 0.5f});
  line.Element().SetSizeDelta({0, 6});
  const Ui fill = line.AddPanel("Fill").Background(look.gold, 3);
  const Ui points = holder.AddRow().Spacing(0).Aligned(Engine::Align::Center);
  auto& bar = holder.Get<PlomeProgressBar>();
  bar.progressFill = &fill.Element();
  bar.pointContainer = &points.Object();
  bar.pointPrefab = std::make_shared<Engine::Template>("Point", BuildPoint);
  bar.onTierClicked.Add([&view](const std::string& tier) { view.SelectTier(tier); });
  view.plomeProgressBar = &bar;
  view.questContainer = &column.AddColumn().Spacing(8).Object();
  view.questPrefab = std::make_shared<Engine::Template>("Quest", [](Engine::SceneObject& object) {
    const Ui row(object);
    row.Get<Engine::RowLayout>();
    row.Spacing(8).AddIcon("star");
    Ui(row.AddText("")).Grow();
  });
  return view;
}

}  // namespace Kelbo

#include "Catch/Buildings/GameSummary.h"

#include "Catch/Ads/IAds.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchGameHandler.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Text/Format.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

static Engine::App& App() { return Engine::App::Current(); }

// In the rows that there are; what pays nothing has none.
static void ShowRewards(const Engine::SceneObject& root, const std::vector<Cost>& rewards) {
  size_t shown = 0;
  for (CostUI* row : root.AllInChildren<CostUI>(true)) {
    while (shown < rewards.size() && !rewards[shown].currency) ++shown;
    row->Object().SetActive(shown < rewards.size());
    if (shown < rewards.size()) row->SetReward(rewards[shown++]);
  }
}

// ---- What it shows

void GameSummary::OnEnabled() {
  _machine = Enter<Machine>();
  if (!_machine) return;
  _gameRewards = StateOf<GameRewards>();
  art->sprite = _machine->icon;
  _currentLevel = _save->node;
  _state = FindSubstate();
  SetUp();
  UpdateLevel();
  RefreshTimer();
}

void GameSummary::OnUpdate() {
  if (!_machine) return;
  CheckSubstate();
  RefreshTimer();
}

GameSummary::Substate GameSummary::FindSubstate() const {
  if (_save->decodeTimestamp == 0 && _save->tier >= 1) return Substate::NeedsDecode;
  if (_machine->GetTimeRemaining(*_save) >= 0) return Substate::Decoding;
  return _currentLevel == _machine->GetLevelCount(_save->tier) ? Substate::Max : Substate::Decoded;
}

void GameSummary::CheckSubstate() {
  const Substate now = FindSubstate();
  if (std::exchange(_state, now) == now) return;
  SetUp();
  UpdateLevel();
}

void GameSummary::SetUp() {
  GameSummaryStateObject::Show(Object(), _state);
  const int tier = _save->tier, first = _machine->GetFirstLevel(tier) + 1,
            last = _machine->GetFirstLevel(tier) + _machine->GetLevelCount(tier);
  for (const auto& levels : levelToLevels) levels->SetLevels(tier, tier + 1);
  unlockLevelsText->SetText(Engine::Format(unlockFormat, first, last));
  decodingLevelsText->SetText(Engine::Format(decodeFormat, first, last));
  ShowRewards(*tierRewardRoot, Cost::MergeCosts(_gameRewards->GetAllPrimaryRewards(tier)));
  const Building::DecodeInfo decode = _machine->GetDecodeInfo(tier);
  decodeButton->SetData(decode.cost, true, [this] { OnDecode(); });
  totalDecodeTime->SetText(TimeUtility::GetTimeString(decode.time, 2));
}

void GameSummary::UpdateLevel() {
  const int tier = _save->tier, node = _save->node, levels = _machine->GetLevelCount(tier),
            first = _machine->GetFirstLevel(tier);
  tierIndicator->SetText(std::to_string(tier + 1));
  progressText->SetText(std::to_string(first + node) + "/" + std::to_string(first + levels));
  levelBarFill->fillAmount = levels > 0 ? float(node) / float(levels) : 1;
  if (_state != Substate::Decoded) return;

  selectedLevelText->SetText(std::to_string(first + _currentLevel + 1));
  ShowRewards(*levelRewardRoot, {_currentLevel < node ? _gameRewards->GetSecondaryReward(tier, _currentLevel)
                                                      : _gameRewards->GetPrimaryReward(tier, _currentLevel)});
  previousLevelButton->SetInteractable(_currentLevel > 0);
  nextLevelButton->SetInteractable(_currentLevel < node || node == levels);
}

void GameSummary::ChooseLevel(int level) {
  if (!_machine) return;
  _currentLevel = std::clamp(level, 0, _machine->GetLevelCount(_save->tier));
  CheckSubstate();
  UpdateLevel();
}

void GameSummary::RefreshTimer() {
  const double remaining = _machine->GetTimeRemaining(*_save);
  if (remaining <= 0) return;
  remainingDecodeTime->SetText(TimeUtility::GetTimeString(float(remaining), 2));
  OfferSkip(*decodeSkipButton, remaining, [this] { OnDecodeSkip(); });
}

// ---- Decoding

void GameSummary::OnDecode() {
  PlaySound(SFX::OnDecode);
  _bank->Spend(_machine->GetDecodeInfo(_save->tier).cost);
  _save->Edit()->decodeTimestamp = TimeUtility::GetTime();
}

// Long ago, but not never.
void GameSummary::OnDecodeSkip() { _save->Edit()->decodeTimestamp = 1; }

// ---- Playing

void GameSummary::Play() {
  if (!_machine || _state != Substate::Decoded) return;
  _pendingLevel = _currentLevel;
  const auto* features = FeatureController::Instance();
  auto* ads = IAds::Instance();
  if (!ads || !features || !features->IsFeatureUnlocked(Feature::MinigameAds)) return OnAdComplete();
  const Engine::Ref<GameSummary> panel = this;
  ads->RequestAd(AdType::Interstitial, AdSource::MiniGamePlay, [panel](bool) {
    if (panel) panel->OnAdComplete();
  });
}

void GameSummary::OnAdComplete() {
  _currentLevel = _pendingLevel;
  if (!_machine->isPlayable) return WinLevel();
  StateOf<CurrentBuilding>()->data = _building;
  CatchGameHandler::Instance()->HandOver(_save, _currentLevel);
  const auto& worlds = _machine->nodeCollections[size_t(_save->tier)];
  StateOf<CurrentGame>()->Open({_machine->gameGuid, "public", worlds[size_t(_currentLevel)]});
  App().assets.Get<VoidEvent>(CatchChannels::PlayMachine)->Invoke();
  PlaySound(SFX::OnPlayGame);
}

void GameSummary::OnLevelSkip() {
  if (!_machine || _state != Substate::Decoded) return;
  PlaySound(SFX::OnSkipLevel);
  WinLevel();
}

void GameSummary::WinLevel() {
  StateOf<CurrentBuilding>()->data = _building;
  StateOf<CurrentGame>()->Open({_machine->gameGuid, "public"});
  CatchGameHandler::Instance()->HandOver(_save, _currentLevel);
  CatchGameHandler::Instance()->OnGameWon();
  _currentLevel = _save->node;
  CheckSubstate();
  UpdateLevel();
}

}  // namespace Kelbo

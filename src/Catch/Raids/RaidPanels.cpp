#include "Catch/Raids/RaidPanels.h"

#include "Catch/Ads/IAds.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Chests/ChestPanel.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencyGenerator.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/FillRows.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Raids/RaidSequence.h"
#include "Catch/Start/SceneTravel.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Math/Functions.h"
#include "Engine/Text/Format.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

// ---- The way in

void RaidSummary::OnEnabled() {
  _raid = Enter<Raid>();
  if (!_raid) return;
  art->sprite = _raid->icon;
  const bool isComplete = _save->node >= _raid->totalLevels;
  complete->SetActive(isComplete);
  incomplete->SetActive(!isComplete);
  if (!isComplete) ShowLevel();
}

void RaidSummary::ShowLevel() {
  levelText->SetText(Engine::Format("{0}<size=14>/ {1}</size>", _save->node + 1, _raid->totalLevels));
  const auto rewards = _raid->rewards.At(_raid->GetDifficulty(*_save))->GetPossibleRewards();
  FillRows<CostUI>(*rewardRoot, rewards.size(), [&](CostUI& row, size_t i) { row.SetReward(rewards[i]); });
  raidButton->SetData(Cost{raidTicketType, 1}, true, [this] { OnRaid(); });
  OnUpdate();
}

void RaidSummary::OnUpdate() {
  if (!_raid || !incomplete->IsActive()) return;
  const auto* generator = CurrencyGenerator::Instance();
  const float seconds = generator ? generator->GetTimeUntilCurrencyGeneration(raidTicketType) : 0;
  currencyGenerationText->Object().SetActive(!Engine::Approximately(seconds, 0));
  currencyGenerationText->SetText(
      Engine::Format("Next {0} in {1}", raidTicketType->title, TimeUtility::GetTimeString(seconds, 2)));
  const bool hasTicket = _bank->Get(raidTicketType) > 0;
  raidButton->Object().SetActive(hasTicket);
  adButton->SetActive(!hasTicket);
}

void RaidSummary::OnRaid() {
  EnterRaid([bank = _bank, ticket = raidTicketType] { bank->Spend(ticket, 1); });
}

void RaidSummary::OnRaidAd() {
  auto* ads = IAds::Instance();
  if (!ads) return;
  const Engine::Ref<RaidSummary> panel = this;
  ads->RequestAd(AdType::Rewarded, AdSource::RaidEntry, [panel](bool isComplete) {
    if (isComplete && panel && panel->IsLive()) panel->EnterRaid();
  });
}

void RaidSummary::EnterRaid(std::function<void()> pay) const {
  const auto current = StateOf<CurrentRaid>();
  current->data = _raid;
  current->save = _save;
  SceneTravel::LeaveWorld(CatchState::Raid, Scenes::CatchRaidSceneIndex, loadingUI, std::move(pay));
}

// ---- Won

// All of it is the player's now; the taps only show it. The chest is that of the level before it counts.
void RaidWinPanel::OnEnabled() {
  Assets().Get<VoidEvent>(CatchChannels::RaidWon)->Invoke();
  _hasReturned = false;
  main->SetActive(true);
  claimReward->Object().SetActive(false);
  ShowCaught();
  const auto raid = StateOf<CurrentRaid>();
  _chest = raid->data->rewards.At(raid->Difficulty());
  _rewards = _chest->GetRewards(0, 0);
  StateOf<Bank>()->Add(_rewards);
  sequence->OnRaidVictory();
}

void RaidWinPanel::ShowCaught() const {
  auto* player = PlayerController::Instance();
  std::vector<std::pair<std::shared_ptr<EnemyData>, int>> caught;
  for (const auto& enemy : CatchCollections::Get<EnemyData>())
    if (const int* count = player->currentCargo().Find(enemy->guid)) caught.emplace_back(enemy, *count);
  FillRows<EnemyCountUI>(*enemyRoot, caught.size(), [&](EnemyCountUI& row, size_t i) {
    row.SetEnemy(*caught[i].first, caught[i].second);
  });
  const auto paid = player->OnProcessCargo();
  FillRows<CostUI>(*rewardRoot, paid.size(), [&](CostUI& row, size_t i) { row.SetReward(paid[i]); });
}

void RaidWinPanel::ShowReward() {
  main->SetActive(false);
  claimReward->Object().SetActive(true);
  claimReward->Init(_chest->quality, _rewards, [this] { Return(); });
}

void RaidWinPanel::Return() {
  if (!std::exchange(_hasReturned, true)) SceneTravel::ReturnToWorld();
}

// ---- Lost

void RaidLosePanel::OnEnabled() {
  _isDone = false;
  const bool isTimeout = sequence->loseReason() == RaidLoseReason::Timeout;
  const bool canAd = sequence->CanUseAd(sequence->loseReason()) && IAds::Instance();
  adButton->SetActive(canAd);
  std::string text = isTimeout ? "<color=#D8344F>Out of time!</color>" : "<color=#D8344F>You died!</color>";
  if (!canAd) text += "\n\n<size=14>Upgrade your skills and try again.</size>";
  bodyText->SetText(std::move(text));
  addButtonText->SetText(isTimeout ? Engine::Format("+{0}s", sequence->timerBoostAmount) : "revive");
}

void RaidLosePanel::WatchAd() {
  auto* ads = IAds::Instance();
  if (!ads || _isDone) return;
  adButton->SetActive(false);
  const bool isTimeout = sequence->loseReason() == RaidLoseReason::Timeout;
  const Engine::Ref<RaidLosePanel> panel = this;
  ads->RequestAd(AdType::Rewarded, isTimeout ? AdSource::RaidLoseTimer : AdSource::RaidLoseDeath,
                 [panel](bool isComplete) {
                   if (panel) panel->WatchAdCallback(isComplete);
                 });
}

void RaidLosePanel::WatchAdCallback(bool isComplete) {
  if (!isComplete) return Return();
  if (std::exchange(_isDone, true)) return;
  sequence->UseAd(sequence->loseReason());
  sequence->ContinueRaid();
}

void RaidLosePanel::Return() {
  if (std::exchange(_isDone, true)) return;
  sequence->OnRaidDefeat();
  SceneTravel::ReturnToWorld();
}

}  // namespace Kelbo

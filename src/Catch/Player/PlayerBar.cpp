/*
 * Shows the player's state afresh each frame: health, how full the hold is, warnings, the cargo
 * and a ship part. The cargo is written into a fixed set of rows found once in OnCreated; NextRow
 * hands them out in order, and those left over are switched off. The warning's blinking is a
 * single endless sequence that is only played or paused.
 */
#include "Catch/Player/PlayerBar.h"

#include <cmath>

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/IPlayerStatus.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CostUI.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTweens.h"

namespace Kelbo {

// An empty or unset whole gives 0 instead of a division by zero, and too much gives 1.
static float Share(float part, float whole) { return whole > 0 ? Engine::Clamp01(part / whole) : 0; }

template <class T>
static std::shared_ptr<T> WithGuid(const std::vector<std::shared_ptr<T>>& all, const std::string& guid) {
  for (const auto& each : all)
    if (each->guid == guid) return each;
  return nullptr;
}

void PlayerBar::OnCreated() {
  _quests = StateOf<CurrentQuests>();
  _cargoRewardUIs = cargoRewardsRoot->AllInChildren<CostUI>(true);
  for (CostUI* row : _cargoRewardUIs) row->Object().SetActive(false);
  playerHPBar->SetActive(false);
  notEnoughSpace->alpha = 0;
  _blinkSequence = Engine::Sequence(*this);
  _blinkSequence.Append(Engine::RectTweens::Fade(*notEnoughSpace, 1, blinkDuration));
  _blinkSequence.AppendInterval(pauseDuration);
  _blinkSequence.Append(Engine::RectTweens::Fade(*notEnoughSpace, 0, blinkDuration));
  // One round takes 0.3 + 0.5 + 0.3 = 1.1 seconds by default. It waits paused until there is
  // something to warn of.
  _blinkSequence.SetLoops(-1).Pause();
}

void PlayerBar::Blink(bool doBlink) {
  // Called each frame, so it acts only on a change. Pausing keeps the present opacity, and the
  // next warning goes on from there.
  if (_blinkSequence.IsPlaying() == doBlink) return;
  if (doBlink)
    _blinkSequence.Play();
  else
    _blinkSequence.Pause();
}

void PlayerBar::OnUpdate() {
  if (!player) player = IPlayerStatus::Instance();
  if (!player) return;
  const float health = Share(player->currHP(), player->maxHP());
  playerHPBar->SetActive(player->currHP() < player->maxHP());
  playerHPFill->fillAmount = health;
  playerHPFill->color = playerHPGradient.Evaluate(health);

  const float cargo = Share(player->totalCargo(), player->capacity());
  playerCargoFill->fillAmount = cargo;
  // Rounded to the nearest whole, halves to the even one by default: 1 of 8 is 12.5 and shows as
  // 12%.
  playerCargoAmount->SetText(std::to_string(int(std::nearbyint(cargo * 100))) + "%");
  ShowWarnings(*player);
  ShowCargo(*player);
  ShowShipPart();
}

void PlayerBar::ShowWarnings(const IPlayerStatus& player) {
  const bool isTooHeavy = player.showNotEnoughCapacity(), isFull = player.showNotEnoughSpace();
  // When both apply, only the message about capacity shows.
  notEnoughSpaceFull->SetActive(isFull && !isTooHeavy);
  notEnoughSpaceInsufficientCapacity->SetActive(isTooHeavy);
  Blink(isFull || isTooHeavy);
}

CostUI* PlayerBar::NextRow() {
  if (_rows == _cargoRewardUIs.size()) return nullptr;
  CostUI* row = _cargoRewardUIs[_rows++];
  row->Object().SetActive(true);
  return row;
}

bool PlayerBar::IsWanted(const std::string& guid) const {
  if (!_quests->quests) return false;
  // A requirement that has been met may still be listed with nothing left, which does not count as
  // wanted.
  for (const GuidValuePair& wanted : _quests->quests->GetRemainingRequirements())
    if (wanted.guid == guid && wanted.value > 0) return true;
  return false;
}

// What the quest wants by itself; all else as what the ship pays for it.
void PlayerBar::ShowCargo(const IPlayerStatus& player) {
  _rewards.clear();
  _rows = 0;
  if (!player.currentCargo().IsEmpty()) {
    const auto enemies = CatchCollections::Get<EnemyData>();
    const auto currencies = CatchCollections::Get<Currency>();
    for (const auto& [guid, count] : player.currentCargo()) {
      if (const auto enemy = WithGuid(enemies, guid)) {
        // Rows for wanted creatures are taken during this loop, so they stand above the rewards
        // and are the last to go short when rows run out.
        if (CostUI* row = IsWanted(guid) ? NextRow() : nullptr) row->SetEnemy(*enemy, count, 0);
        // Counted for each creature held: 3 of a kind that brings 5 add 15 to that currency.
        for (const CostIdleNum& reward : enemy->collectionRewards())
          _rewards.emplace_back(reward.currency, reward.amount * count);
      }
      if (const auto currency = WithGuid(currencies, guid)) _rewards.emplace_back(currency, count);
    }
    // Merged first, so that kinds which pay in the same currency share a row.
    for (const CostIdleNum& reward : CostIdleNum::MergeCosts(_rewards))
      if (CostUI* row = NextRow()) row->SetReward(reward);
  }
  // Rows that an earlier frame used and this one did not.
  for (size_t i = _rows; i < _cargoRewardUIs.size(); ++i) _cargoRewardUIs[i]->Object().SetActive(false);
}

void PlayerBar::ShowShipPart() const {
  const auto bank = StateOf<Bank>();
  std::shared_ptr<Currency> owned;
  // The first in the list's order wins when the player owns several.
  for (const auto& currency : shipPartCurrencies)
    if (!owned && bank->Get(currency) > IdleNum::zero) owned = currency;
  shipPart->Object().SetActive(owned != nullptr);
  if (!owned) return;
  shipPart->sprite = owned->icon;
  shipPart->color = owned->color;
}

}  // namespace Kelbo

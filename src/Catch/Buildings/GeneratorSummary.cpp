/*
 * Runs a generator's panel from its save and the clock. Opening it finds the substate, lays out
 * the matching parts with SetUp and fills in the running numbers with Refresh. Later updates find
 * the substate anew and call SetUp just when it has changed, but Refresh each time. The buttons
 * therefore change the save and the bank, and the next update picks up a new substate; a bought
 * level keeps the substate, so OnNextNode calls SetUp itself.
 */
#include "Catch/Buildings/GeneratorSummary.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Text/Format.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void GenerationComponent::SetData(const IdleNum& now, const IdleNum& then, bool isMax) const {
  current->SetText(Engine::Format(format, now.ToString()));
  next->SetText(Engine::Format(format, then.ToString()));
  inProgress->SetActive(!isMax);
  max->SetActive(isMax);
}

void GenerationComponent::SetPreview(const IdleNum& now) const {
  current->SetText(Engine::Format(format, now.ToString()));
  inProgress->SetActive(false);
  max->SetActive(false);
}

// ---- What it shows

void GeneratorSummary::OnEnabled() {
  _generator = Enter<Generator>();
  if (!_generator) return;
  for (const auto& icon : currencyIcons) {
    icon->sprite = _generator->currency->icon;
    icon->color = _generator->currency->color;
  }
  for (const auto& value : {initialProduction, production})
    if (value->title) value->title->SetText(_generator->currency->title + " a minute");
  _state = FindSubstate();
  SetUp();
  Refresh();
}

void GeneratorSummary::OnUpdate() {
  if (!_generator || !_slot) return;
  const Substate now = FindSubstate();
  // The new substate has to be stored before SetUp runs, because SetUp and what it calls read
  // _state.
  if (std::exchange(_state, now) != now) SetUp();
  Refresh();
}

// Construction is asked about first, so a slot that is still being built never counts as upgrading
// or generating, whatever its upgrade timestamp says.
GeneratorSummary::Substate GeneratorSummary::FindSubstate() const {
  if (_slot->state() == CatchBuildingSlot::State::Constructing) return Substate::Constructing;
  return _generator->GetTimeRemaining(*_save) > 0 ? Substate::Upgrading : Substate::Generating;
}

// What it makes, to which that flies, and what the next step is paid with.
void GeneratorSummary::ShowBalances() {
  // The order here is the order in the list, and a currency that plays two parts is entered once.
  // The balances are set up again just when the list differs from the one before.
  std::vector shown{_generator->currency};
  if (_state == Substate::Generating) AddUnique(shown, _generator->costType);
  AddUnique(shown, _bank->hardCurrency);
  if (std::exchange(currencies, shown) != shown) SetupCurrencies();
}

void GeneratorSummary::SetUp() {
  ShowBalances();
  GeneratorSummaryStateObject::Show(Object(), _state);
  wait->SetActive(_state != Substate::Generating);
  // The tier was already raised when the upgrade began. After starting from tier 0 the save holds
  // 1, so this passes 1 and 2, the old and new tiers as counted from 1.
  if (_state == Substate::Upgrading) levelToLevel->SetLevels(_save->tier, _save->tier + 1);
  if (_state == Substate::Generating) ShowLevels();
  if (_state != Substate::Constructing) return;
  initialProduction->SetPreview(_generator->GetProduction(_save->node));
  initialCapacity->SetPreview(_generator->GetCapacity(_save->node));
}

void GeneratorSummary::ShowLevels() {
  // Progress runs over all tiers, not within one. With 5 levels a tier, level 5 in tier 1 reads
  // "6/10" and fills 5/9 of the bar. A highest level of 0 would divide by zero, so the bar is full
  // then.
  const int level = _save->node, highest = _generator->GetHighestLevel(_save->tier);
  const bool isMax = level >= highest;
  tierIndicator->SetText(std::to_string(_save->tier + 1));
  progressText->SetText(std::to_string(level + 1) + "/" + std::to_string(highest + 1));
  levelBarFill->fillAmount = highest > 0 ? float(level) / float(highest) : 1;

  upgradeButton->Object().SetActive(!isMax);
  upgradeButton->SetData(_generator->GetUpgradeCost(level), true, [this] { OnNextNode(); });
  // At the top of a tier, another one is offered just while levels are left. With 5 a tier and 10
  // in total, level 4 offers it and level 9 does not.
  const bool hasNextTier = isMax && level < _generator->GetTotalLevels() - 1;
  nextTierButton->Object().SetActive(hasNextTier);
  nextTierButton->SetData(_generator->upgradeInfo.cost, true, [this] { OnBeginUpgrade(); });
  nextTierRow->SetActive(hasNextTier);
  nextTierTime->SetText(TimeUtility::GetTimeString(_generator->upgradeInfo.time, 2));
  nextTierLevels->SetText("Level " + std::to_string(_save->tier + 1) + " → " +
                          std::to_string(_save->tier + 2));

  production->SetData(_generator->GetProduction(level), _generator->GetProduction(level + 1), isMax);
  capacity->SetData(_generator->GetCapacity(level), _generator->GetCapacity(level + 1), isMax);
}

void GeneratorSummary::Refresh() {
  if (_state != Substate::Generating) {
    const bool isUpgrading = _state == Substate::Upgrading;
    const double remaining = isUpgrading ? _generator->GetTimeRemaining(*_save) : ConstructionTimeRemaining();
    timeRemaining->SetText(TimeUtility::GetTimeString(float(remaining), 2));
    OfferSkip(*skipButton, remaining,
              [this, isUpgrading] { isUpgrading ? OnUpgradeSkip() : SkipConstruction(); });
  }
  // An upgrade does not stop production, so the collecting part below is refreshed during it as
  // well.
  if (_state == Substate::Constructing) return;
  const IdleNum made = _generator->GetGenerated(*_save), room = _generator->GetCapacity(_save->node);
  collectText->SetText(made.ToString() + "/" + room.ToString());
  collectFill->fillAmount = room > 0 ? (made / room).ToFloat() : 0;
  collectButton->SetInteractable(made > 0);
}

// ---- What it does

void GeneratorSummary::Collect() {
  // The amount must be read before the timestamp moves, since it is computed from that timestamp.
  // When there is nothing whole to take, the timestamp stays and the begun piece goes on growing.
  const IdleNum made = _generator->GetGenerated(*_save);
  if (!(made > 0)) return;
  _save->Edit()->lastCollectedTimestamp = _generator->GetCollectTime(*_save);
  PlaySound(_generator->collectSFX);
  Engine::App::Current().assets.Get<StringEvent>(CatchChannels::GeneratorCollected)->Invoke(_generator->guid);
  BuildingPanel::Collect({_generator->currency, made}, CurrencyParticleEvent::slowSpeed, *collectFill);
}

// So far it has worked at the old rate.
void GeneratorSummary::OnNextNode() {
  Collect();
  PlaySound(SFX::OnUpgrade);
  // The price depends on the node, so it has to be paid before the node goes up; otherwise the
  // following level's price would be taken.
  _bank->Spend(_generator->GetUpgradeCost(_save->node));
  ++_save->Edit()->node;
  SetUp();
}

void GeneratorSummary::OnBeginUpgrade() {
  // The substate is found afresh because _state is not renewed until the next update. After a
  // first press has set the timestamp, a second one in the same frame would otherwise pay again
  // and raise the tier twice.
  if (FindSubstate() != Substate::Generating) return;  // two fingers at once
  PlaySound(SFX::OnDecode);
  _bank->Spend(_generator->upgradeInfo.cost);
  _save->Edit()->upgradeTimestamp = TimeUtility::GetTime();
  // The node stays as it is, so production keeps its rate; the higher tier merely raises the
  // highest level that can be bought.
  ++_save->Edit()->tier;
}

// The remaining time becomes the upgrade's duration minus the current time, which is below zero
// once the clock reads more than that duration.
void GeneratorSummary::OnUpgradeSkip() const { _save->Edit()->upgradeTimestamp = 0; }

}  // namespace Kelbo

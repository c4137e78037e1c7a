/*
 * Runs the lucky wheel, its button in the hub and the potion cards. A spin starts from
 * TrySpinWheel after an ad, or from WatchFree without one, and both end in OnAdComplete, which
 * draws the slot and gives what it holds; Spin then only shows the result. PlayerBuffHandler knows
 * what is active and how many spins remain, while _state holds what the panel shows and keeps
 * Refresh away as long as the wheel turns. A potion card either uses a unit from the Bank or
 * starts a purchase, and the purchase event then leads to the same Activate.
 */
#include "Catch/Buffs/BoostPanels.h"

#include "Catch/Ads/IAds.h"
#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/Popups.h"
#include "Catch/Shop/Shop.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Database/Analytics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Numbers.h"

namespace Kelbo {

static std::string TimeText(double seconds, bool isFull = false) {
  return TimeUtility::GetTimeString(float(seconds), 2, isFull);
}

// ---- One buff

void BuffItem::Init(std::shared_ptr<PlayerBuff> buff) {
  // The parameter is empty after the move, so the lines below read the member.
  _buff = std::move(buff);
  title->SetText(_buff->title);
  icon->sprite = _buff->icon;
  // Without a currency the icon keeps the colour that it already has.
  if (_buff->reward.currency) icon->color = _buff->reward.currency->color;
  SetSelected(false);
  SetLocked(false);
}
void BuffItem::SetSelected(bool isSelected) const {
  if (bg) bg->color = isSelected ? selectedColor : unselectedColor;
}
void BuffItem::SetLocked(bool isLocked) const {
  if (locked) locked->SetActive(isLocked);
}

// True only while no buff runs and a spin remains today. Without a handler there is nothing to
// announce.
bool BuffButton::ShowNotification() const {
  const auto* buffs = PlayerBuffHandler::Instance();
  return buffs && !buffs->isBuffActive() && buffs->buffsRemaining() > 0;
}

// A missing handler counts as no buff, so the wheel is shown. The return must come before
// activeBuff() is read, which is null while nothing is active.
void BuffButton::OnUpdate() {
  HubButtonContainer::OnUpdate();
  const auto* buffs = PlayerBuffHandler::Instance();
  const bool isActive = buffs && buffs->isBuffActive();
  wheel->SetActive(!isActive);
  buff->SetActive(isActive);
  if (!isActive) return;
  buffIcon->sprite = buffs->activeBuff()->icon;
  timerText->SetText(TimeUtility::GetTimeString(float(buffs->timeRemaining()), 2));
}

// ---- The wheel

void BuffPanel::OnCreated() {
  StatePanel::OnCreated();
  _items = buffItemRoot->AllInChildren<BuffItem>(true);
}

// Invalid differs from both states that Refresh can find, so the first Refresh gets past its early
// return and sets the slots anew.
void BuffPanel::OnEnabled() {
  const auto& buffs = Assets().Get<BuffWheelConfig>()->buffs;
  // Slots and buffs are paired by index, up to the end of the shorter list.
  for (size_t i = 0; i < std::min(_items.size(), buffs.size()); ++i) _items[i]->Init(buffs[i]);
  _state = State::Invalid;
  Refresh();
}

// None: -1.
void BuffPanel::Select(int index, bool areOthersLocked) const {
  // Select(2, true) lights slot 2 and locks the others; Select(2, false) lights it and locks none.
  // No slot has index -1, so Select(-1, false) clears them all.
  for (int i = 0; i < int(_items.size()); ++i) {
    _items[size_t(i)]->SetSelected(i == index);
    _items[size_t(i)]->SetLocked(areOthersLocked && i != index);
  }
}

// The two spin buttons are set on every call, because the count can change without a change of
// state, as when a new day begins. The timer and the slots follow only when the state differs from
// the last one. Storing the state here is also what ends BuffPending.
void BuffPanel::Refresh() {
  const auto& buffs = *PlayerBuffHandler::Instance();
  activateButton->Require<Engine::Button>().SetInteractable(buffs.buffsRemaining() > 0);
  const State state = buffs.isBuffActive() ? State::BuffActive : State::BuffInactive;
  activateButton->SetActive(state == State::BuffInactive && !IsFree());
  freeButton->SetActive(state == State::BuffInactive && IsFree());
  if (std::exchange(_state, state) == state) return;
  timerButton->SetActive(state == State::BuffActive);
  if (state == State::BuffActive)
    ShowActive();
  else
    Select(-1, false);
}

// A currency reward is told by its amount, an effect as a percentage: a value of 0.25 gives 25,
// and a duration of 300 seconds gives 5 minutes. Rounding keeps a product just below a whole
// number from losing one.
static std::string Describe(const PlayerBuff& buff) {
  const int amount = buff.reward.currency ? buff.reward.amount : int(std::lround(buff.value * 100));
  const int minutes = int(std::lround(Assets().Get<BuffWheelConfig>()->buffDuration / 60));
  return Engine::Format(buff.description, amount, minutes);
}

void BuffPanel::Explain(const PlayerBuff& buff) {
  auto& popup = PopupHandler::Instance()->RequestPopup<SimplePopup>(Assets().Get<SimplePopupData>("buff"));
  popup.header->SetText(buff.title);
  popup.icon->sprite = buff.icon;
  popup.FormatBody({Describe(buff)});
}

// Needs an active buff, which Refresh has checked. Slots are compared by pointer, so if one buff
// fills two slots, the first is lit.
void BuffPanel::ShowActive() const {
  const auto& active = PlayerBuffHandler::Instance()->activeBuff();
  aboutText->SetText(Describe(*active));
  for (int i = 0; i < int(_items.size()); ++i)
    if (_items[size_t(i)]->buff() == active) return Select(i, true);
}

void BuffPanel::OnUpdate() {
  const auto& buffs = *PlayerBuffHandler::Instance();
  const std::string tomorrow = TimeText(TimeUtility::startOfNextDay() - TimeUtility::GetTime(), true);
  replenishText->SetText(buffs.buffsRemaining() > 0 ? "Spins replenished daily"
                                                    : "Spins replenish in: " + tomorrow);
  remainingText->SetText("Remaining today: " + std::to_string(buffs.buffsRemaining()) + "/" +
                         std::to_string(buffs.totalBuffs()));
  replenishTimerText->SetText(tomorrow);
  replenishTimerText->Object().Parent()->SetActive(buffs.buffsRemaining() > 0);  // else it is said already
  if (_state == State::BuffActive) activeBuffTimerText->SetText(TimeText(buffs.timeRemaining(), true));
  // While the wheel turns the buff is already active, and Refresh would light its slot before the
  // wheel gets there.
  if (_state != State::BuffPending) Refresh();
}

// BuffPending is refused too, so a turning wheel can't be started again.
void BuffPanel::TrySpinWheel() {
  if (_state != State::BuffInactive || PlayerBuffHandler::Instance()->buffsRemaining() <= 0) return;
  RequestAd(AdType::Rewarded, AdSource::BuffWheel, *this, [this](bool isEarned) { OnAdComplete(isEarned); });
}

// Free means that none is used yet: 3 of 3 remaining is free, 2 of 3 is not.
bool BuffPanel::IsFree() {
  const auto& buffs = *PlayerBuffHandler::Instance();
  return buffs.buffsRemaining() == buffs.totalBuffs();
}

// Takes the path of an earned ad. The spin is counted like the others, so IsFree is false
// afterwards.
void BuffPanel::WatchFree() {
  if (_state == State::BuffInactive && IsFree()) OnAdComplete(true);
}

void BuffPanel::OnAdComplete(bool isEarned) {
  if (!isEarned) return;
  // From here until the end of Spin no Refresh comes from OnUpdate, so the buttons have to be
  // hidden by hand.
  _state = State::BuffPending;
  activateButton->SetActive(false);
  freeButton->SetActive(false);
  const int target = Engine::App::Current().random.Range(0, int(_items.size()));
  const auto& buff = _items[size_t(target)]->buff();
  // Either way one spin is counted. ActivateBuff calls UseBuff itself, so calling both would take
  // two.
  if (buff->effect == GameEffect::Invalid)
    PlayerBuffHandler::Instance()->UseBuff();
  else
    PlayerBuffHandler::Instance()->ActivateBuff(buff);
  if (buff->reward.currency) StateOf<Bank>()->Add(buff->reward);
  StartRoutine(Spin(target));
}

Engine::Routine BuffPanel::Spin(int target) {
  const int count = int(_items.size());
  // Goes on for at least totalIncrements steps, then until the target is next. With 20 increments,
  // 8 slots and target 2, step 20 would be slot 4, so it runs on to step 26, where 26 % 8 is 2.
  // The loop stops there, and the target is lit below.
  for (int step = 0; step < totalIncrements || step % count != target; ++step) {
    Select(step % count, false);
    PlaySound(SFX::OnBuffWheelTick);
    co_await Engine::Wait::Seconds(double(incrementTiming.Evaluate(float(step))));
  }
  PlaySound(SFX::OnBuffWheelTick);
  Select(target, true);
  if (const Cost& reward = _items[size_t(target)]->buff()->reward; reward.currency) {
    co_await Engine::Wait::Seconds(0.5);
    const auto pending = StateOf<PendingChest>();
    pending->Reload();
    pending->hardCodedRewards = {reward};
    // The Bank has had this reward since OnAdComplete; the chest only has to show it.
    pending->arePaid = true;
    CatchFSM::ChangeState(CatchState::Chest);
  }
  // Ends BuffPending. If no buff is active, as after a slot with only a reward, this also clears
  // the lit slot and the locks.
  Refresh();
}

// ---- Potions

bool ConsumableEffectPanel::CanAfford() const {
  return StateOf<Bank>()->Get(effect->costCurrency) > IdleNum::zero;
}

void ConsumableEffectPanel::OnEnabled() {
  title->SetText(effect->title);
  icon->sprite = effect->icon;
  duration->SetText(TimeText(effect->duration));
  // Purchases of other items arrive here as well, hence the comparison. Activate spends a unit
  // without asking, so the bought one must be in the Bank by now.
  _subscription = Shop::Instance()->onPurchaseComplete.Add(*this, [this](const auto& bought) {
    if (bought == effectShopItem) Activate();
  });
  Refresh();
}
void ConsumableEffectPanel::OnDisabled() {
  // The shop may be gone before the card is.
  if (auto* shop = Shop::Instance()) shop->onPurchaseComplete.Remove(_subscription);
}

// Tiers count from 0 and levels from 1, so tier 2 is shown as level 3. With node 3 of 5 the bar
// stands at 0.6; at the top level it is full. The max() prevents a division by zero.
void ConsumableEffectPanel::Refresh() const {
  const int tier = effect->save->tier, node = effect->save->node, steps = effect->incrementsPerTier;
  const bool isMax = effect->isMaxLevel(), isActive = effect->isActive(), isPaid = CanAfford();
  value->SetText("+" + Engine::FormatNumber(effect->GetValue() * 100, "0.##") + "%");
  levelText->SetText(Engine::Format("Level {0}/{1}", tier + 1, effect->maxLevel));
  levelProgressText->SetText(isMax ? "max" : std::to_string(node) + "/" + std::to_string(steps));
  levelBarFill->fillAmount = isMax ? 1 : float(node) / float(std::max(steps, 1));
  activeButton->SetActive(isActive);
  purchaseButton->SetActive(!isActive);
  if (isActive) return activeTimeRemaining->SetText(TimeText(effect->timeRemaining()));
  // A player who has a unit sees the price of 1 of it, others see what the shop asks.
  const Cost price = isPaid ? Cost{effect->costCurrency, 1} : effectShopItem->cost;
  costAmount->SetText(std::to_string(price.amount));
  costIcon->sprite = price.currency->icon;
  costIcon->color = price.currency->color;
}

// A running potion isn't used again from here, although ConsumableEffect::Activate would start its
// time anew.
void ConsumableEffectPanel::TryActivate() {
  if (effect->isActive()) return;
  if (CanAfford())
    Activate();
  else
    Shop::Instance()->TryPurchaseItem(effectShopItem);
}

// The effect doesn't take its own price, so the unit is spent here. Callers must know that there
// is one.
void ConsumableEffectPanel::Activate() const {
  if (const auto* analytics = Analytics::Instance()) analytics->EventConsumableEffectUsed(effect->guid);
  effect->Activate();
  StateOf<Bank>()->Spend(effect->costCurrency, 1);
  Refresh();
}

}  // namespace Kelbo

/*
 * Shows how far the ship is repaired and carries out the payments. ShipConfigPanel builds one
 * ShipComponentPanel for each part, which in turn builds one ShipComponentCostPanel for each cost
 * of the part's present tier. Control returns through the callbacks handed to Init: Buy leads to
 * OnBuy, which spends and records the payment, and then to OnComponentUpgraded, which works out
 * the ship's tier again. That last step refreshes all part panels, because one repair can free
 * other parts that were waiting for the ship's next tier.
 */
#include "Catch/Ship/ShipPanels.h"

#include "Catch/Buffs/BoostPanels.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

// ---- One cost

void ShipComponentCostPanel::Init(const ShipComponentTier& tier, int index, std::function<void(int)> onBuy) {
  _index = index;
  _onBuy = std::move(onBuy);
  const auto bank = StateOf<Bank>();
  // The index must be a valid place in unlockCosts; it is not checked here.
  const CostIdleNum& cost = tier.unlockCosts[size_t(index)];
  _currency = cost.currency;
  const bool isPaid = tier.HasPaidCost(index), canPay = bank->CanSpend(cost);
  // Shows no more than the price: for a cost of 100, a balance of 250 reads 100/100 and one of 40
  // reads 40/100. A paid cost reads as full whatever the bank holds now.
  const IdleNum shown = isPaid ? cost.amount : std::min(bank->Get(cost.currency), cost.amount);
  quantity->SetText(shown.ToString() + "/" + cost.amount.ToString());
  icon->sprite = cost.currency->icon;
  icon->color = cost.currency->color;
  // Exactly one of complete, fixButton and fixLockedButton ends up shown.
  complete->SetActive(isPaid);
  // The last of them repairs it.
  int missing = 0;
  for (int i = 0; i < int(tier.unlockCosts.size()); ++i) missing += !tier.HasPaidCost(i);
  fixButton->GetInChildren<Engine::Label>(true)->SetText(missing > 1 ? "Put in" : "Repair");
  fixButton->SetActive(!isPaid && canPay);
  fixLockedButton->SetActive(!isPaid && !canPay);
}

void ShipComponentCostPanel::Explain() const { ExplainCurrency(_currency); }

// It destroys this panel.
void ShipComponentCostPanel::Buy() const {
  // Calls a copy, because the refresh that follows destroys this panel and _onBuy with it while
  // the function is still running.
  const auto onBuy = _onBuy;
  onBuy(_index);
}

// ---- One part

void ShipComponentPanel::Init(std::shared_ptr<ShipConfig> ship, std::shared_ptr<ShipComponent> component,
                              std::function<void()> onBuy) {
  _config = std::move(ship);
  _component = std::move(component);
  _onBuy = std::move(onBuy);
  icon->sprite = _component->icon;
  icon->color = Engine::Color::White;  // a photograph
  title->SetText(_component->title);
  Refresh();
}

void ShipComponentPanel::Refresh() {
  // The exchange clears the flag as it is read, so the mark shows for one refresh only and goes
  // with the next.
  upgradedObject->SetActive(std::exchange(_pendingConfetti, false));
  costs->DestroyChildren();
  const bool isUnlocked = _component->IsUnlocked();
  locked->SetActive(!isUnlocked);
  unlocked->SetActive(isUnlocked);
  // Both start hidden, because ShowLocked and a part at its maximum never touch them again.
  costs->SetActive(false);
  upgradeShip->SetActive(false);
  isUnlocked ? ShowTier() : ShowLocked();
}

// Reached only when unlockRequirement is set, since IsUnlocked() is true without one; that is why
// it is used here without a test.
void ShipComponentPanel::ShowLocked() const {
  level->Object().SetActive(false);
  const auto& part = _component->unlockRequirement;
  lockedText->SetText("Find " + part->title + " to unlock");
  lockedIcon->sprite = part->icon;
  lockedIcon->color = part->color;
  const bool isFound = StateOf<Bank>()->Get(part) > 0;
  lockedQuantity->SetText(isFound ? "1/1" : "0/1");
  installButton->SetActive(isFound);
  lockedInstallButton->SetActive(!isFound);
}

void ShipComponentPanel::ShowTier() {
  const int tier = _component->tier();
  const bool isMax = tier >= int(_component->tiers.size());
  level->Object().SetActive(!isMax);
  max->SetActive(isMax);
  // Names what the next repair would unlock, not what the part has unlocked already.
  unlocksText->SetText(isMax ? "" : FindUnlocks(tier + 1));
  unlocksText->Object().SetActive(!unlocksText->Text().empty());
  if (isMax) return;
  // Tiers count from 0 and levels on screen from 1, so a part at tier 0 shows level 1 leading to
  // 2.
  level->SetLevels(tier + 1, tier + 2);
  // With the ship at tier 1 and this part at 2, the text asks for ship level 3, which is ship tier
  // 2. The costs stay hidden until the other parts have caught up.
  const bool isAhead = _config->tier() < tier;
  upgradeShip->SetActive(isAhead);
  upgradeToLevel->SetText("Ship level " + std::to_string(tier + 1) + " comes first");
  costs->SetActive(!isAhead);
  if (isAhead) return;
  const ShipComponentTier& present = _component->tiers[size_t(tier)];
  for (int i = 0; i < int(present.unlockCosts.size()); ++i)
    costPrefab->Instantiate<ShipComponentCostPanel>(&*costs).Init(present, i,
                                                                  [this](int index) { OnBuy(index); });
}

// Returns the first match only, even if several skills wait for this tier, and an empty text if
// none does. A levelUnlocked of 0 reads as Level 2+.
std::string ShipComponentPanel::FindUnlocks(int tier) const {
  for (const auto& skill : Assets().Get<PlayerDataConfig>()->allSkills)
    for (const auto& need : skill->shipRequirements)
      if (need.component == _component && need.tierRequired == tier)
        return Engine::Format("Upgrade to unlock <i>{0}</i> Level {1}+", skill->title,
                              need.levelUnlocked + 2);
  return "";
}

void ShipComponentPanel::ExplainLost() const { ExplainCurrency(_component->unlockRequirement); }

// Checks again for itself, so a second tap after the part is unlocked spends nothing. Unlocking
// leaves the tier as it was, so only this panel is refreshed.
void ShipComponentPanel::Install() {
  const auto bank = StateOf<Bank>();
  if (_component->IsUnlocked() || !(bank->Get(_component->unlockRequirement) > 0)) return;
  bank->Spend(_component->unlockRequirement, 1);
  _component->MarkUnlocked();
  Refresh();
}

// Two taps in one frame pay once.
void ShipComponentPanel::OnBuy(int index) {
  const int tier = _component->tier();
  const ShipComponentTier& present = _component->tiers[size_t(tier)];
  const CostIdleNum& cost = present.unlockCosts[size_t(index)];
  const auto bank = StateOf<Bank>();
  // The button may be out of date by now, so both conditions are tested before anything is spent.
  if (present.HasPaidCost(index) || !bank->CanSpend(cost)) return;
  PlaySound(SFX::OnUpgrade);
  bank->Spend(cost);
  present.MarkCostPaid(index);
  // Has to follow MarkCostPaid, since it counts the paid costs, and come before the comparison
  // below.
  _component->CheckTier();
  // A part that is ahead offers no costs, so being ahead of the ship here means that this payment
  // completed its tier. Set before _onBuy, whose refresh uses it up.
  _pendingConfetti = _config->tier() < _component->tier();
  _onBuy();
}

// ---- The ship

static std::shared_ptr<Engine::Sprite> LookOf(const ShipConfig& ship, int tier) {
  // Gives null for a tier without an icon, such as the one after the last, so callers may ask for
  // the next tier without checking.
  return HasIndex(ship.shipIcons, tier) ? ship.shipIcons[size_t(tier)] : nullptr;
}

void ShipBuffPreview::Show(const ShipConfig& ship) const {
  // Index 2 takes shipIcons[2] and buffs[1], reads as level 3 and is unlocked from ship tier 2 on.
  const bool exists = HasIndex(ship.shipIcons, index) && HasIndex(ship.buffs, index - 1);
  Object().SetActive(exists);
  if (!exists) return;
  shipIcon->sprite = LookOf(ship, index);
  levelText->SetText(std::to_string(index + 1));
  buff->Init(ship.buffs[size_t(index) - 1]);
  buff->SetLocked(ship.tier() < index);
  buff->SetSelected(ship.tier() >= index);
}

void ShipConfigPanel::OnEnabled() {
  // A copy, so that leaving out the trophy at a zero balance does not remove it from the panel's
  // own list.
  auto shown = currencies;
  if (!(StateOf<Bank>()->Get(trophy) > 0)) std::erase(shown, trophy);
  CurrencyBar::ShowAll(*currencyRoot, shown);
  _config = StateOf<CurrentCatchWorld>()->current()->ship;
  // Emptied together with the children, as the old references would point to destroyed panels.
  _componentPanels.clear();
  componentRoot->DestroyChildren();
  ShowFromTop(*componentRoot);
  // Who has found a part, or can mend one, sees at once where it goes.
  auto components = _config->components;
  // Reorders a copy, so the config keeps its own order, and parts within each group stay in
  // theirs.
  std::ranges::stable_partition(components, [this](const auto& component) {
    return component->tier() <= _config->tier() && component->CanBeMended(*StateOf<Bank>());
  });
  for (const auto& component : components) {
    auto& panel = componentPanelPrefab->Instantiate<ShipComponentPanel>(&*componentRoot);
    panel.Init(_config, component, [this] { OnComponentUpgraded(); });
    _componentPanels.push_back(&panel);
  }
  Refresh();
}

void ShipConfigPanel::Refresh() const {
  const int tier = _config->tier(), parts = int(_config->components.size());
  // Icons include the one for tier 0, so four icons make tier 3 the last.
  const bool isComplete = int(_config->shipIcons.size()) == tier + 1;
  // Counts the parts that have already passed the ship's tier: two of five give 2/5 and a bar
  // filled to 0.4.
  const int ahead = int(std::count_if(_config->components.begin(), _config->components.end(),
                                      [tier](const auto& part) { return part->tier() > tier; }));
  currentShipLevel->SetText(std::to_string(tier + 1));
  currentShip->sprite = LookOf(*_config, tier);
  levelProgressText->SetText(isComplete ? "Max Level" : std::to_string(ahead) + "/" + std::to_string(parts));
  levelBarFill->fillAmount = isComplete ? 1 : float(ahead) / float(std::max(parts, 1));
  next->SetActive(!isComplete);
  nextShip->sprite = LookOf(*_config, tier + 1);
  nextShipLevel->SetText("Level " + std::to_string(tier + 2));
  // The buff for the next tier lies at the present tier's place, since buffs begin with tier 1.
  const bool hasBuff = !isComplete && HasIndex(_config->buffs, tier);
  nextLevelBuff->Object().SetActive(hasBuff);
  if (hasBuff) nextLevelBuff->Init(_config->buffs[size_t(tier)]);
  componentList->SetActive(!isComplete);
  // From the last world there is no way on.
  complete->SetActive(isComplete && !_config->save->complete &&
                      StateOf<CurrentCatchWorld>()->current()->next);
  worldsButton->SetActive(_config->save->complete ||
                          SaveLoadController::Get<PlayerMetaData>()->highestWorldTier > 0);
  for (const ShipBuffPreview* preview : Object().AllInChildren<ShipBuffPreview>(true))
    preview->Show(*_config);
  if (isComplete) ShowKey();
}

void ShipConfigPanel::ShowKey() const {
  const IdleNum keys = StateOf<Bank>()->Get(completeCurrency);
  completeButton->SetActive(keys > 0);
  keyText->SetText(keys.ToString() + "/1");
}

void ShipConfigPanel::DoComplete() {
  const auto bank = StateOf<Bank>();
  if (_config->save->complete || !(bank->Get(completeCurrency) > 0)) return;
  bank->Spend(completeCurrency, 1);
  // Set before RefreshShipTier, which reads this flag to hide the building slot's entry.
  _config->save->Edit()->complete = true;
  if (const auto* ship = CatchBase::Instance()) ship->RefreshShipTier();
  if (const auto* worlds = CatchWorldLoader::Instance()) worlds->VerifyPlayerWorldData();
  CatchFSM::ChangeState(CatchState::WorldSelect);
}

void ShipConfigPanel::OnComponentUpgraded() {
  // The ship's tier must be settled before any panel is refreshed, because they compare their
  // parts with it to decide whether costs may show.
  const bool hasNewLevel = _config->CheckTier();
  Refresh();
  for (const auto& panel : _componentPanels) panel->Refresh();
  Assets().Get<VoidEvent>(CatchChannels::ShipUpgraded)->Invoke();
  // Comes last, when the panels and the listeners to ShipUpgraded have seen the new tier.
  if (hasNewLevel) CatchFSM::ChangeState(CatchState::ShipTransform);
}

}  // namespace Kelbo

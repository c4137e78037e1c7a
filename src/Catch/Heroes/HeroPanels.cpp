/*
 * Drives the pages for heroes: the list, the one inspected and the choice of a slot. OnEnabled
 * sorts the heroes and shows the list; after that a chosen hero, a level gained or a new member of
 * the squad leads to Refresh, which draws slots, cards, pointers and the inspected hero from the
 * current data. The inspected hero and the pending flag together decide what a tap on a slot does.
 * Levelling with cards and with wildcards meet in OnWildcardLevelUp, which pays, raises the level,
 * tells the others and refreshes.
 */
#include "Catch/Heroes/HeroPanels.h"

#include <algorithm>
#include <tuple>

#include "Catch/Chests/QualityConfig.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Heroes/Abilities/HeroAbilityController.h"
#include "Catch/Heroes/ActiveHeroHandler.h"
#include "Catch/Heroes/EnhanceAllSummaryPopup.h"
#include "Catch/Heroes/HeroCards.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

static const Engine::Color& ColorOf(const HeroData& hero) {
  return Assets().Get<QualityConfig>()->GetUIBGColor(hero.quality);
}
// Who is not there yet stands in the shade.
static Engine::Color TintOf(const HeroData& hero) {
  return hero.GetSave()->owned ? Engine::Color::White : Engine::Color(0.42f, 0.38f, 0.5f);
}
static bool HasCards(const HeroData& hero) {
  // At the last level 0 cards are needed, and any number would be enough; the first test rules
  // that out. It also ends the loop in EnhanceAll.
  return hero.totalCardsForLevel() > 0 && hero.GetSave()->cards >= hero.totalCardsForLevel();
}

static void ShowCards(const HeroData& hero, const Engine::Ref<Engine::Label>& level,
                      const Engine::Ref<Engine::Label>& progress, const Engine::Ref<Engine::Image>& fill) {
  const auto save = hero.GetSave();
  const int needed = hero.totalCardsForLevel();
  const bool isMax = hero.isMaxLevel();
  // The record counts from 0: level 4 is shown as 5.
  level->SetText(std::to_string(save->level + 1));
  progress->SetText(isMax ? "max level" : std::to_string(save->cards) + "/" + std::to_string(needed));
  // 3 cards of 10 fill 0.3 of the bar, 12 of 10 fill it once. The inner max keeps the division
  // from 0 where the formula rounds down to no cards.
  fill->fillAmount = isMax ? 1 : std::min(float(save->cards) / float(std::max(needed, 1)), 1.0f);
}

// ---- Pieces

void HeroItem::Init(std::shared_ptr<HeroData> hero,
                    std::function<void(const std::shared_ptr<HeroData>&)> onSelected) {
  // The parameter is empty after the move, so all that follows reads the field.
  _hero = std::move(hero);
  _onSelected = std::move(onSelected);
  const bool isOwned = _hero->GetSave()->owned;
  icon->sprite = _hero->icon;
  icon->color = TintOf(*_hero);
  frame->borderColor = ColorOf(*_hero);
  attribute->Init(*_hero);
  ShowCards(*_hero, levelIndicator, levelProgressText, levelBarFill);
  unlocked->SetActive(isOwned);
  upgradeable->SetActive(isOwned && HasCards(*_hero));
}

// The lock on the screen is the state itself, so the answer is as old as the last Refresh.
bool HeroSlot::isLocked() const { return locked->IsActive(); }

void HeroSlot::Refresh() {
  // Read by position, so the index has to lie within the squad of the handler.
  _data = ActiveHeroHandler::Instance()->squad()[size_t(index)];
  const bool isOpen = _data || FeatureController::IsOpen(unlockRequirement);  // who is there stays
  locked->SetActive(!isOpen);
  const auto* features = FeatureController::Instance();
  if (!isOpen) unlockText->SetText(features ? features->GetFeature(unlockRequirement)->requiredText : "");
  // Just one of the three is seen: the lock, the empty mark or the hero's picture.
  empty->SetActive(isOpen && !_data);
  icon->Object().SetActive(_data != nullptr);
  frame->borderColor = _data ? ColorOf(*_data) : Engine::Color::White.WithAlpha(0.3f);
  if (_data) icon->sprite = _data->icon;
}

void HeroSlot::DoPop() const { Engine::Tween::PunchScale(Object(), {0.3f, 0.3f, 0}, 0.3f); }

// ---- Pages

void HeroPanel::ShowPage(const Engine::Ref<Engine::SceneObject>& page) const {
  // Compares by reference, so of the three pages the given one alone stays on.
  for (const auto& each : {main, inspect, addToSlot}) each->SetActive(each == page);
  squad->SetActive(page != inspect);
}

void HeroPanel::OnEnabled() {
  _orderedHeroes = ActiveHeroHandler::allHeroes();
  // false sorts before true, so the owned ones come first, then each group goes by quality; equals
  // keep the order of the handler. It is sorted on opening only: a level gained moves no card
  // under the finger.
  std::ranges::stable_sort(_orderedHeroes, {}, [](const auto& hero) {
    return std::tuple(!hero->GetSave()->owned, hero->quality);
  });
  ShowMain();
}

void HeroPanel::ShowMain() {
  // Cleared before Refresh, which would otherwise show the currencies of the hero and not those of
  // the list.
  _hero = nullptr;
  _pendingSlotAdd = false;
  ShowPage(main);
  Refresh();
}

void HeroPanel::SelectHero(const std::shared_ptr<HeroData>& hero) {
  _hero = hero;
  Refresh();
  ShowPage(inspect);
}

void HeroPanel::Refresh() {
  enhanceAllButton->SetActive(
      std::ranges::any_of(_orderedHeroes,
                          [](const auto& hero) { return hero->GetSave()->owned && HasCards(*hero); }) &&
      FeatureController::IsOpen(Feature::HeroEnhanceAll));
  // Has to come before ShowPointers, which asks the first slot who is in it.
  for (const auto& slot : slots) slot->Refresh();
  // A card reads its hero once, in Init, so new cards are made to show new levels.
  heroItemRoot->DestroyChildren();
  for (const auto& hero : _orderedHeroes)
    heroItemPrefab->Instantiate<HeroItem>(&*heroItemRoot).Init(hero, [this](const auto& chosen) {
      SelectHero(chosen);
    });
  ShowPointers();
  const auto bank = StateOf<Bank>();
  currencies = {bank->softCurrency, bank->hardCurrency};
  if (_hero) {
    // Only the currency is of use here; the amount may well be 0 or less.
    currencies = {_hero->levelUpCost().currency};
    AddUnique(currencies, bank->wildWildcardCurrency);
    ShowHero();
  }
  SetupCurrencies();
}

void HeroPanel::ShowPointers() const {
  // Three stages: no hero yet, then a call to summon; a hero but nobody in the first slot, then
  // the hints to take one along; after that nothing.
  const bool hasHero =
      std::ranges::any_of(_orderedHeroes, [](const auto& hero) { return hero->GetSave()->owned; });
  const bool goesAlone = hasHero && !slots[0]->data();
  summonPointer->SetActive(!hasHero);
  heroResultsPointer->SetActive(goesAlone);
  addToSquadPointer->SetActive(goesAlone);
}

// ---- One hero

static std::string ValueText(const std::string& format, float value, bool isPercentage) {
  // A percentage is kept as a fraction: 0.125 goes into the text as 12.5.
  return Engine::Format(format, Engine::FormatNumber(isPercentage ? value * 100 : value, "0.##"));
}

void HeroPanel::ShowHero() const {
  heroIcon->sprite = _hero->icon;
  heroIcon->color = TintOf(*_hero);
  heroFrame->borderColor = newcomerFrame->borderColor = ColorOf(*_hero);
  newcomerIcon->sprite = _hero->icon;
  heroName->SetText(_hero->heroName);
  heroRarity->SetText(NameOf(_hero->quality));
  heroRarity->color = Assets().Get<QualityConfig>()->GetUITextColor(_hero->quality);
  attribute->Init(*_hero);
  const HeroAbilityController& ability = _hero->ability();
  heroPowerDescription->SetText(ability.description);
  heroValue->SetText(ValueText(ability.valueFormat, _hero->value(), ability.isPercentage));
  heroCooldown->SetText("Cooldown: " + Engine::ToText(_hero->cooldown) + "s");
  // All that only an owned hero may show is put away first, and ShowOwned brings back what
  // applies. Nothing is left over from the hero before.
  for (const auto& shown : {heroLevelBar, levelUpButton, addToSquadButton}) shown->SetActive(false);
  levelUpButtonWildcard->Object().SetActive(false);
  levelUpTip->Object().SetActive(false);
  heroOwnedEffect->Object().SetActive(false);
  if (_hero->GetSave()->owned) ShowOwned();
  // What comes below has to be in sight.
  buttons->SetActive(levelUpButton->IsActive() || addToSquadButton->IsActive());
}

// Cards that are missing are paid with wildcards: first those of this quality, then
// those for everybody.
static std::vector<CostIdleNum> WildcardPrice(const HeroData& hero) {
  const auto bank = StateOf<Bank>();
  const CostIdleNum missing = hero.levelUpCost();
  // Cards to spare give a cost below 0, which must not become a price.
  const IdleNum amount = std::max(missing.amount, IdleNum::zero), held = bank->Get(missing.currency);
  std::vector<CostIdleNum> price{{missing.currency, amount}};
  // With 6 missing and 4 of this quality held, the price is 4 of these and 2 of the others.
  // Whether the player has those 2 is not asked here: ShowOwned does that for the button.
  if (!bank->CanSpend(price)) price = {{missing.currency, held}, {bank->wildWildcardCurrency, amount - held}};
  // With none held the first part is 0 and goes; with nothing missing the price is empty.
  std::erase_if(price, [](const CostIdleNum& part) { return part.amount == IdleNum::zero; });
  return price;
}

void HeroPanel::ShowOwned() const {
  heroLevelBar->SetActive(true);
  ShowCards(*_hero, heroLevelIndicator, heroLevelProgressText, heroLevelBarFill);
  // At the last level neither of the two buttons is shown, nor the tip.
  const bool lacksCards = !_hero->isMaxLevel() && !HasCards(*_hero);
  levelUpButton->SetActive(!_hero->isMaxLevel() && !lacksCards);
  levelUpTip->Object().SetActive(lacksCards);
  levelUpTip->SetText("Summon more " + _hero->heroName + " cards to level up");
  levelUpButtonWildcard->Object().SetActive(lacksCards);
  if (lacksCards) {
    // Showing is const, but what the button does later changes the hero and the panel.
    auto* self = const_cast<HeroPanel*>(this);
    // The action keeps its own copy, so what is paid is what the button showed. Each Refresh that
    // shows the hero works it out anew.
    const auto price = WildcardPrice(*_hero);
    levelUpButtonWildcard->SetData(price, StateOf<Bank>()->CanSpend(price),
                                   [self, price] { self->OnWildcardLevelUp(price); });
  }
  if (_hero->ownedEffect != GameEffect::Invalid) {
    heroOwnedEffect->Object().SetActive(true);
    heroOwnedEffect->SetText(
        "Added Owned Effect: " +
        (*Assets().Get<GameEffectMap>())[_hero->ownedEffect]->GetText(_hero->ownedEffectValue()));
  }
  addToSquadButton->SetActive(!Contains(ActiveHeroHandler::Instance()->squad(), _hero));
}

void HeroPanel::OnLevelUp() {
  // Asked again although the button is hidden then: IncrementLevel would raise the level without
  // enough cards, and the empty price below costs nothing.
  if (_hero->isMaxLevel() || !HasCards(*_hero)) return;
  OnWildcardLevelUp({});
}

void HeroPanel::OnWildcardLevelUp(const std::vector<CostIdleNum>& price) {
  StateOf<Bank>()->Spend(price);
  _hero->IncrementLevel();
  PlaySound(SFX::OnUpgrade);
  // Comes after the level is raised, so that listeners read the new one.
  Assets().Get<VoidEvent>(CatchChannels::HeroLevelled)->Invoke();
  Refresh();
}

void HeroPanel::EnhanceAll() {
  std::vector<EnhanceAllMetadata> grown;
  for (const auto& hero : _orderedHeroes) {
    // The level before is kept for the summary. With 25 cards and steps of 10 and 12 a hero goes
    // from 0 to 2, has 3 cards left and gets one entry.
    const int before = hero->GetSave()->level;
    while (hero->GetSave()->owned && HasCards(*hero)) hero->IncrementLevel();
    if (hero->GetSave()->level > before) grown.push_back({hero, before, hero->GetSave()->level});
  }
  // Nobody has grown: no sound and no popup.
  if (grown.empty()) return;
  PlaySound(SFX::OnUpgrade);
  PopupHandler::Instance()
      ->RequestPopup<EnhanceAllSummaryPopup>(Assets().Get<EnhanceAllSummaryPopupData>())
      .SetData(std::move(grown));
  Refresh();
}

// ---- The squad

void HeroPanel::AddToSquad() {
  // Has to be set before SlotClicked, which would take the tap on an empty slot for nothing.
  _pendingSlotAdd = true;
  for (const auto& slot : slots)
    if (!slot->isLocked() && !slot->data()) {
      // Goes the same way as a tap. It ends on the page of the hero, where the squad is hidden, so
      // the row is switched on again afterwards.
      SlotClicked(slot->index);
      squad->SetActive(true);  // one sees who joins it
      return slot->DoPop();
    }
  // No slot is free: the flag stays set, and the next tap on an open slot replaces who is there.
  ShowPage(addToSlot);
}

void HeroPanel::HideAddToSlot() {
  _pendingSlotAdd = false;
  ShowPage(inspect);
}

void HeroPanel::SlotClicked(int index) {
  const HeroSlot& slot = *slots[size_t(index)];
  // An empty slot answers only while a hero waits for a place, a locked one not at all.
  if (slot.isLocked() || (!_pendingSlotAdd && !slot.data())) return;
  PlaySound(SFX::OnHeroActivate);
  if (!_pendingSlotAdd) return SelectHero(slot.data());
  ActiveHeroHandler::Instance()->SetSquadMember(index, _hero);
  // Takes the flag back as well, so that the next tap inspects again.
  HideAddToSlot();
  Refresh();
}

}  // namespace Kelbo

/*
 * Drives the hero summoning screen, which switches between a main page with the offers and a
 * results page with the drawn cards. A tap on a price button or an earned ad ends in DoSummon,
 * which pays, draws from the shared GachaConfig, grants the heroes and builds their cards hidden.
 * A coroutine then reveals the cards at intervals and brings up the done button last. ShowMain
 * leads back, and Refresh redraws the main page from the config after each of these steps.
 */
#include "Catch/Heroes/SummonPanel.h"

#include <algorithm>

#include "Catch/Ads/IAds.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Chests/GachaConfig.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Heroes/HeroCards.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Util/Shortcuts.h"
#include "Database/Analytics.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void SummonPanel::OnEnabled() {
  // Must come before ShowMain, whose Refresh reads the config at once.
  _config = StateOf<GachaConfig>();
  dropRateInfo->SetActive(false);
  ShowMain();
}

void SummonPanel::ShowMain() {
  // Stops a reveal still under way before its cards are destroyed below.
  StopRoutines();
  resultsPage->SetActive(false);
  mainPage->SetActive(true);
  resultRoot->DestroyChildren();
  Refresh();
}

void SummonPanel::ToggleDropRates() const { dropRateInfo->SetActive(!dropRateInfo->IsActive()); }

void SummonPanel::Refresh() {
  const auto offer = [&](const Engine::Ref<CurrencyButton>& button, RollType type) {
    // Captures the type by value, as the click comes long after this call has returned.
    button->SetData(_config->GetSummonCost(type), true, [this, type] { DoSummon(type); });
  };
  offer(smallButton, RollType::Small);
  offer(mediumButton, RollType::Medium);
  summonBtnPointer->SetActive(std::ranges::none_of(CatchCollections::Get<HeroData>(),
                                                   [](const auto& hero) { return hero->GetSave()->owned; }));
  const int ads = _config->GetAdSummonsRemaining();
  adButton->SetInteractable(ads > 0);
  adsRemaining->SetText(std::to_string(ads) + "/" + std::to_string(_config->adSummonsPerDay));
  const auto& save = *_config->save;
  const bool isMax = _config->isMaxLevel();
  // The thresholds are not read at the highest level. Elsewhere at least 1 is taken, so the
  // division for the bar never meets a zero.
  const int threshold = isMax ? 1 : std::max(_config->levelThresholds[size_t(save.level)], 1);
  // Levels are stored from 0 and shown from 1: level 0 with progress 3 and a threshold of 10 reads
  // "1" and "3/10", with the bar at 0.3.
  levelIndicator->SetText(std::to_string(save.level + 1));
  levelProgressText->SetText(isMax ? "max level"
                                   : std::to_string(save.progress) + "/" + std::to_string(threshold));
  levelBarFill->fillAmount = isMax ? 1 : float(save.progress) / float(threshold);
  CalculateDropRates();
}

// Turns weights into shares of their sum, so they need not add up to 100: weights 3 and 1 read 75%
// and 25%. If the sum is zero, each line shows 0.
void SummonPanel::CalculateDropRates() const {
  const auto weights = _config->GetDropWeights();
  float sum = 0;
  for (const auto& [quality, weight] : weights) sum += weight;
  std::string text;
  for (const auto& [quality, weight] : weights) {
    const Engine::Color& color = Assets().Get<QualityConfig>()->GetUITextColor(quality);
    text += "<color=" + color.ToHtmlWithAlpha() + ">" + NameOf(quality) + " : " +
            Engine::FormatNumber(sum > 0 ? weight / sum * 100 : 0, "0.####") + "%</color>\n";
  }
  dropRateInfoText->SetText(text);
}

// ---- Calling

void SummonPanel::TrySummonAd() {
  if (_config->GetAdSummonsRemaining() <= 0) return;
  RequestAd(AdType::Rewarded, AdSource::Summon, *this, [this](bool isEarned) {
    if (!isEarned) return;
    // Counted before DoSummon, so that the Refresh at its end reads the number of ads after this
    // one.
    _config->UseAd();
    DoSummon(RollType::Ad);
  });
}

static std::string NameOf(RollType type) {
  return type == RollType::Small ? "Small" : type == RollType::Medium ? "Medium" : "Ad";
}

void SummonPanel::DoSummon(RollType type) {
  StateOf<Bank>()->Spend(_config->GetSummonCost(type));
  if (const auto* analytics = Analytics::Instance())
    analytics->EventGacha(_config->guid, NameOf(type), _config->save->level);
  PlaySound(SFX::OnSummon);
  dropRateInfo->SetActive(false);
  resultRoot->DestroyChildren();
  Assets().Get<IntEvent>(CatchChannels::HeroesSummoned)->Invoke(_config->GetSummonCount(type));
  auto results = _config->Summon<HeroData>(type);
  // One entry that is no hero must not cost the player the others.
  if (std::erase_if(results, [](const auto& result) { return !result.obj; }) > 0)
    Engine::Log::Error("Invalid data set in _config: " + _config->name);
  // Granted before any card shows, so leaving the page during the reveal loses nothing.
  for (const auto& [hero, quantity] : results) hero->Grant(quantity);
  // Best quality first, then the larger quantity: (3, 1) comes before (2, 5), and that before (2,
  // 1). Equal pairs keep the order in which they were drawn.
  std::ranges::stable_sort(results, std::greater(), [](const auto& result) {
    return std::pair(result.obj->quality, result.quantity);
  });
  for (const auto& [hero, quantity] : results) {
    auto& card = resultPrefab->Instantiate<SummonHeroItem>(&*resultRoot);
    card.SetData(hero, quantity);
    card.Object().SetActive(false);
  }
  resultsPage->SetActive(true);
  doneButton->SetActive(false);
  mainPage->SetActive(false);
  StartRoutine(ShowCardsWithDelay());
  Refresh();
}

Engine::Routine SummonPanel::ShowCardsWithDelay() const {
  std::vector<Engine::Ref<Engine::SceneObject>> cards;
  // Destroyed cards of an earlier call may still be among the children. They are left out, or each
  // would cost a pause.
  for (Engine::SceneObject* card : resultRoot->Children())
    if (!card->IsDying()) cards.push_back(card);
  for (const auto& card : cards) {
    co_await Engine::Wait::Seconds(double(cardRevealInterval));
    // A card can be destroyed during the wait; the reveal then ends without showing the done
    // button.
    if (!card) co_return;
    card->SetActive(true);
    PlaySound(SFX::OnHeroCardShown);
  }
  doneButton->SetActive(true);
}

}  // namespace Kelbo

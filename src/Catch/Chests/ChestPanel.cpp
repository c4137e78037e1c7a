/*
 * Shows a chest that is opened and then claimed, though its contents are paid out before the
 * player touches it. ChestPanel takes the chest or the fixed rewards out of PendingChest, pays
 * them and hands them to one of two views. That view goes through Prepare, OpenChest, the Open
 * routine and ClaimRewards, and its two flags and the visible button keep these steps in order.
 * Claiming calls OnFinishClaim, which goes on to the next chest or to the hub.
 */
#include "Catch/Chests/ChestPanel.h"

#include <algorithm>

#include "Catch/Chests/Chest.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Heroes/HeroCards.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/FillRows.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"

namespace Kelbo {

using Engine::Tween;

// ---- The chest

void ClaimView::CompleteTweens() {
  for (Tween& tween : _tweeners) tween.Complete();
  _tweeners.clear();
}

void ClaimView::Prepare(Quality quality, std::function<void()> onClaimed) {
  // An Open routine left from an earlier chest would otherwise go on and show the claim button
  // over the new, closed one.
  StopRoutines();
  // Completed rather than dropped, so that the reward row is at its proper place and size before
  // it is animated again.
  CompleteTweens();
  _isOpening = _hasClaimed = false;
  _onClaimed = std::move(onClaimed);
  const auto looks = Engine::App::Current().assets.Get<QualityConfig>();
  chestAnim->SetController(looks->GetChestAnimController(quality));
  chestAnim->speed = 1;
  chestAnim->SetBool("open", false);
  chest->sprite = looks->GetChestSprite(quality);
  chest->color = looks->GetUIBGColor(quality);
  rewardUIRoot->SetActive(false);
  claimButton->SetActive(false);
  openButton->SetActive(true);
}

void ClaimView::OpenChest() {
  // Once the chest is open _isOpening is false again; until the claim it is the hidden button that
  // keeps a second call out.
  if (_isOpening || _hasClaimed || !openButton->IsActive()) return;
  _isOpening = true;
  chestAnim->SetBool("open", true);
  openButton->SetActive(false);
  StartRoutine(Open());
}

Engine::Routine ClaimView::Open() {
  AudioManager::Instance()->PlayOneShot(SFX::OnChestOpen);
  // Ends early when Skip clears _isOpening.
  for (float timer = waitForChestOpen; timer > 0 && _isOpening;) {
    timer -= Engine::App::Current().clock.DeltaTime();
    co_await Engine::Wait::Frame();
  }
  rewardUIRoot->SetActive(true);
  Engine::SceneObject& root = *rewardUIRoot;
  _tweeners.push_back(Tween::Position(root, chest->GetTransform().Position(), rewardAnimTime).From());
  _tweeners.push_back(Tween::Scale(root, 0, rewardAnimTime).From());
  // Waits for the tweens themselves and not for a time, so completing them in Skip brings the
  // claim button at once.
  const auto landed = Engine::Wait::Until([this] {
    return std::ranges::all_of(_tweeners, [](const Tween& tween) { return !tween.IsActive(); });
  });
  co_await landed;
  claimButton->SetActive(true);
  _isOpening = false;
  _tweeners.clear();
}

void ClaimView::Skip() {
  if (!_isOpening) return;
  // Lets the lid's animation finish almost at once; Prepare sets the speed back to 1 for the next
  // chest.
  chestAnim->speed = 100;
  for (Tween& tween : _tweeners) tween.Complete();
  _isOpening = false;
}

void ClaimView::ClaimRewards() {
  // The callback may run once per chest, and not before the rewards have landed and the button
  // shows.
  if (_hasClaimed || !claimButton->IsActive()) return;
  _hasClaimed = true;
  if (_onClaimed) _onClaimed();
}

// ---- What is in it

void ClaimReward::Init(Quality quality, const std::vector<CostIdleNum>& rewards,
                       std::function<void()> onClaimed) {
  Prepare(quality, std::move(onClaimed));
  FillRows<CostUI>(Object(), rewards.size(), [&](CostUI& row, size_t i) { row.SetReward(rewards[i]); });
}

void ClaimHero::Init(Quality quality, const Chest& heroChest, std::function<void()> onClaimed) {
  Prepare(quality, std::move(onClaimed));
  // Rolled a single time, so the cards show exactly the heroes that are granted.
  const auto heroes = heroChest.GetHeroes(0, 0);
  for (const auto& [hero, quantity] : heroes) hero->Grant(quantity);
  FillRows<SummonHeroItem>(Object(), heroes.size(), [&](SummonHeroItem& card, size_t i) {
    card.SetData(heroes[i].obj, heroes[i].quantity);
  });
}

// ---- The screen

// Whoever comes back to this screen gets nothing a second time.
void ChestPanel::OnEnabled() {
  _pendingChest = StateOf<PendingChest>();
  // With no chest waiting, the reward view is used with common looks and the hard-coded rewards.
  const auto chest = std::exchange(_pendingChest->chest, nullptr);
  const bool isOfHeroes = chest && chest->type == ChestType::Heroes;
  claimReward->Object().SetActive(!isOfHeroes);
  claimHero->Object().SetActive(isOfHeroes);
  const auto onClaimed = [this] { OnFinishClaim(); };
  if (isOfHeroes)
    claimHero->Init(chest->quality, *chest, onClaimed);
  else
    claimReward->Init(chest ? chest->quality : Quality::Common, PayRewards(chest.get()), onClaimed);
  // Runs after the currencies or heroes have been handed over, and is taken out first so that it
  // runs once.
  if (const auto onPaid = std::exchange(_pendingChest->onPaid, nullptr)) onPaid();
}

std::vector<CostIdleNum> ChestPanel::PayRewards(const Chest* chest) const {
  const auto given = std::exchange(_pendingChest->hardCodedRewards, {});
  const auto rewards = chest ? chest->GetRewards(0, 0) : given;
  // What a chest rolls is added to the bank here; hard-coded rewards are added unless arePaid says
  // that this was done before, and are then merely shown.
  if (chest || !_pendingChest->arePaid) StateOf<Bank>()->Add(rewards);
  return rewards;
}

void ChestPanel::OnFinishClaim() {
  // What is done then may ask for the next chest, or for another state.
  const auto onComplete = std::move(_pendingChest->onComplete);
  // Has to precede the callback: a chest that the callback puts in for next time would otherwise
  // go through the reload too.
  _pendingChest->Reload();
  if (onComplete) onComplete();
  if (CatchFSM::currentState() != CatchState::Chest) return;
  // The panel is enabled already, so the next chest is started by calling OnEnabled directly.
  if (_pendingChest->chest || !_pendingChest->hardCodedRewards.empty())
    OnEnabled();
  else
    CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo

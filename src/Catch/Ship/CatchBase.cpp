/*
 * Heals players who touch the ship, turns their cargo into rewards, and keeps the ship's look in
 * step with the tier in the current world's ship save. Both contact callbacks end in PayIn, which
 * starts the cargo particles, lets the player process the cargo, and then reports and shows the
 * rewards. The effects are routines that run on after PayIn has returned, so they take cargo and
 * rewards by value. ShipTransformSequence drives the same object when a new tier is shown, then
 * leads back to the hub.
 */
#include "Catch/Ship/CatchBase.h"

#include "Catch/Ads/IAdsButton.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/IBuildingSlot.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/WorldComponents.h"
#include "Database/Analytics.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

// In seconds: the first is roughly how long a whole cargo takes to leave the player, the second
// caps the gap between two particles when there are few.
static constexpr float particleProcessTime = 0.5f, maxParticleInterval = 0.25f;

static Engine::App& App() { return Engine::App::Current(); }
static void Raise(const char* channel) { App().assets.Get<VoidEvent>(channel)->Invoke(); }

CatchBase* CatchBase::Instance() { return Engine::App::Current().scenes.FindFirst<CatchBase>(); }

void CatchBase::OnCreated() {
  StateOf<AIBlackboard>()->basePosition = GetTransform().Position();
  _startTime = App().clock.Time();
  RefreshShipTier();
}

std::vector<Engine::Rect> CatchBase::Ground() const {
  std::vector<Engine::Rect> parts;
  // A rectangle starts at its corner, so half the size comes off the collider's centre: a 4 by 2
  // box centred on (10, 6) starts at (8, 5).
  const Engine::Vector2 place = GetTransform().Position().XY();
  for (const auto* part : Object().GetComponents<Engine::BoxCollider2D>())
    parts.emplace_back(place + part->center - part->size / 2, part->size);
  return parts;
}

// Does nothing until there is a world with a ship and a loaded save. With three looks, tiers 0 to
// 2 show their own child and tier 5 still shows child 2.
void CatchBase::RefreshShipTier() const {
  const auto world = StateOf<CurrentCatchWorld>()->current();
  if (!world || !world->ship || !world->ship->save) return;
  const auto& looks = tiersRoot->Children();
  // A tier without a look of its own keeps the last one.
  const int shown = std::min(world->ship->tier(), int(looks.size()) - 1);
  for (int i = 0; i < int(looks.size()); ++i) looks[size_t(i)]->SetActive(i == shown);
  auto* slot = Object().GetComponent<IBuildingSlot>();
  if (slot && world->ship->save->complete) slot->HideEntry();
}

void CatchBase::PlayUpgradeEffects() const {
  if (upgradeParticle) {
    upgradeParticle->SetActive(false);  // it plays when it is switched on
    upgradeParticle->SetActive(true);
  }
  PlaySound(SFX::OnLevelUp);
}

PlayerController* CatchBase::FindPlayer(const Engine::Contact2D& contact) {
  return contact.other.Object().GetComponent<PlayerController>();
}

void CatchBase::OnContactEnter(const Engine::Contact2D& contact) {
  auto* player = FindPlayer(contact);
  if (!player) return;
  // Raised even when the hold is empty or PayIn turns back in the opening moment.
  Raise(CatchChannels::ReachShip);
  PayIn(*player);
}

// Cargo that PayIn refused in the opening moment is still aboard, so a later call from here pays
// it in.
void CatchBase::OnContactStay(const Engine::Contact2D& contact) {
  auto* player = FindPlayer(contact);
  if (!player) return;
  // A share of the maximum: at 0.25, with a step of 0.02 s and 100 hit points, each call heals
  // 0.5, which is 25 a second.
  player->Heal(hpRegenRate * App().clock.physicsStep * player->maxHP());
  // What was caught from aboard, all of it at once.
  if (!player->currentCargo().IsEmpty() && player->currentTargets().empty()) PayIn(*player);
}

void CatchBase::PayIn(PlayerController& player) {
  // Where the game begins beside the ship, quests count from the next moment on.
  if (App().clock.Time() - _startTime < 0.2) return;
  if (dynamicParticlePrefab && !player.currentCargo().IsEmpty())
    StartRoutine(FlyCargo(player.currentCargo(), &player));
  // The particles took their copy of the cargo before this call, so they show what was carried in,
  // whatever happens to the hold here.
  const auto rewards = player.OnProcessCargo();
  if (rewards.empty()) return;
  Report(rewards);
  Raise(CatchChannels::Deposit);
  StartRoutine(FlyCurrencies(rewards));
}

void CatchBase::Report(const std::vector<CostIdleNum>& rewards) const {
  const auto coins = std::find_if(rewards.begin(), rewards.end(),
                                  [this](const CostIdleNum& reward) { return reward.currency == coinType; });
  // Without a positive amount of coinType there is neither an analytics event nor an ad offer,
  // even if other currencies were earned.
  if (coins == rewards.end() || !(coins->amount > 0)) return;
  if (const auto* analytics = Analytics::Instance()) analytics->EventCargoProcessed(coins->amount.ToString());
  const auto* features = FeatureController::Instance();
  if (adsButton && features && features->IsFeatureUnlocked(Feature::CatchRewardedAd))
    adsButton->Show(rewards);
}

// The more there is, the faster it goes.
Engine::Routine CatchBase::FlyCargo(IPlayer::Cargo cargo, Engine::Ref<PlayerController> player) const {
  int total = 0;
  for (const auto& [guid, count] : cargo) total += count;
  // Ten pieces leave 0.05 s apart, half a second in all. A single piece would wait 0.5 s, so the
  // cap brings it down to 0.25 s.
  const float interval = std::min(particleProcessTime / float(std::max(total, 1)), maxParticleInterval);
  float accumulated = 0;
  // Unused time carries over, so a slow frame can release several pieces at once. The loop ends
  // early if the player is gone, because each piece starts from the player's present position.
  for (; total > 0 && player; co_await Engine::Wait::Frame()) {
    accumulated += App().clock.DeltaTime();
    for (auto& [guid, count] : cargo)
      for (; count > 0 && accumulated > interval; --count, --total, accumulated -= interval)
        dynamicParticlePrefab->Instantiate<DynamicParticle>().Init(guid, player->GetTransform().Position(),
                                                                   GetTransform().Position());
  }
}

Engine::Routine CatchBase::FlyCurrencies(std::vector<CostIdleNum> rewards) const {
  const float flight =
      dynamicParticlePrefab ? dynamicParticlePrefab->Model().Require<DynamicParticle>().timeToTarget : 0;
  // Gives the last cargo particle time to land: a flight of 0.75 s makes this 1.25 s.
  co_await Engine::Wait::Seconds(double(flight + particleProcessTime));
  PlaySound(SFX::OnBeamUp);
  for (const auto& animator : animators) animator->SetTrigger("send");
  for (const CostIdleNum& reward : rewards) FlyToBar(reward, Object());
}

Engine::Routine ShipTransformSequence::Run() {
  const Engine::Ref<CatchBase> ship = CatchBase::Instance();
  if (ship && ship->adsButton) ship->adsButton->Hide();
  co_await Engine::Wait::Seconds(1);
  // Tested again, since the ship may have gone during the wait. The change to the hub below
  // happens either way.
  if (ship) {
    ship->RefreshShipTier();
    ship->PlayUpgradeEffects();
  }
  co_await Engine::Wait::Seconds(1);
  CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo

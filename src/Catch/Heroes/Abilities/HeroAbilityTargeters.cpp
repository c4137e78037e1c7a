/*
 * Picks whom an ability is for and, for one kind, tightens the check on whether it may go on.
 * Hooked targeters filter the player's current targets through Fits and draw one at random, so a
 * subclass only has to supply its test. An empty result means that nobody fits or that there is no
 * player.
 */
#include "Catch/Heroes/Abilities/HeroAbilityTargeters.h"

#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/PlayerController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

static bool IsEnemy(const ICatchInteractable& target) {
  return dynamic_cast<const EnemyController*>(&target);
}
static bool IsResource(const ICatchInteractable& target) {
  return dynamic_cast<const ResourceNodeController*>(&target);
}

HeroAbilityTargeter::Target HookedTargeter::GetTarget() const {
  const PlayerController* player = PlayerController::Instance();
  if (!player) return {};
  std::vector<ICatchInteractable*> fitting;
  for (const auto& held : player->currentTargets())
    if (held && Fits(*held)) fitting.push_back(held.Get());
  if (fitting.empty()) return {};
  // The bound passed is the size itself, so this relies on Range leaving it out: three fitting
  // targets must give 0, 1 or 2.
  return fitting[size_t(Engine::App::Current().random.Range(0, int(fitting.size())))];
}

bool EnemyTargeter::Fits(const ICatchInteractable& target) const { return IsEnemy(target); }
bool ResourceTargeter::Fits(const ICatchInteractable& target) const { return IsResource(target); }

void EnemyOrResourceTargeter::Describe(Engine::Fields<EnemyOrResourceTargeter>& f) {
  f.Field("excludeEffects", &EnemyOrResourceTargeter::excludeEffects);
}

bool EnemyOrResourceTargeter::Fits(const ICatchInteractable& target) const {
  // One excluded status is enough to rule a target out; an empty list rules out nobody.
  return (IsEnemy(target) || IsResource(target)) &&
         std::none_of(excludeEffects.begin(), excludeEffects.end(),
                      [&](StatusEffect effect) { return target.HasStatusEffect(effect); });
}

bool EnemyTargeterRemainHooked::ValidateTarget(const Target& target) const {
  const auto* held = dynamic_cast<const ISuckable*>(target.Get());
  // The target may be alive and still fail here, because the player must also hold it at this
  // moment.
  return EnemyTargeter::ValidateTarget(target) && held && PlayerController::Instance() &&
         PlayerController::Instance()->IsTarget(*held);
}

HeroAbilityTargeter::Target PlayerTargeter::GetTarget() const { return PlayerController::Instance(); }

}  // namespace Kelbo

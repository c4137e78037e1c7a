/*
 * Times when a piece of loot may be caught, and passes hits and the catch on to the feedback
 * beside it.
 */
#include "Catch/Chests/LootController.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void LootController::OnCreated() { _spawnTime = TimeUtility::GetTime(); }

std::string LootController::dataGuid() const { return reward.currency->guid; }
// Grows with the pile: 5 pieces of weight 0.5 weigh 2.5. Needs a currency in reward, as dataGuid
// does.
float LootController::weight() const { return reward.currency->weight * float(reward.amount); }
bool LootController::canSuck() const { return TimeUtility::GetTime() > _spawnTime + double(suckDelay); }
ISuckFeedback& LootController::suckHandler() const { return Object().Require<ISuckFeedback>(); }

void LootController::OnCaught() {
  _state = ObjectState::Destroyed;
  suckHandler().OnDeath();
}

void LootController::ApplyDamage(float damage, float damageInterval) {
  // Reaching zero changes no state here; OnCaught does that.
  _currHP -= damage;
  suckHandler().ApplyDamage(damageInterval);
}

}  // namespace Kelbo

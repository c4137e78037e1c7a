/*
 * Turns the touch of an active creature into damage to the player, with a separate waiting time
 * for each creature.
 */
#include "Catch/Player/PlayerDamageReceiver.h"

#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Physics2D/Collider2D.h"

namespace Kelbo {

PlayerController& PlayerDamageReceiver::player() const { return *Object().GetInParents<PlayerController>(); }

void PlayerDamageReceiver::Touch(const Engine::Contact2D& contact) {
  auto* enemy = contact.other.Object().GetInParents<EnemyController>();
  if (!enemy || enemy->state() != ObjectState::Active) return;
  const double now = TimeUtility::GetTime();
  std::erase_if(_hurts, [](const Hurt& hurt) { return !hurt.by; });
  auto hurt = std::find_if(_hurts.begin(), _hurts.end(), [&](const Hurt& each) { return each.by == enemy; });
  if (hurt == _hurts.end()) hurt = _hurts.insert(hurt, Hurt{enemy, 0});
  // With an interval of 1, a creature that hurt at 10.0 does so again only after 11.0. The time is
  // also used up when ApplyDamage ignores the hit.
  if (now - hurt->time <= double(damageInterval)) return;
  hurt->time = now;
  player().ApplyDamage(enemy->data->stats->damage);
}

}  // namespace Kelbo

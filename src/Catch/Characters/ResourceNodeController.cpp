/*
 * Carries a lootable node through its life. ApplyDamage lowers the hit points and passes the hit
 * to the feedback component, OnPhysicsStep brings the health bar up to date, and OnCaught drops
 * the loot and marks the node as destroyed. The spawner hears of it only in OnDestroyed, when the
 * object itself goes.
 */
#include "Catch/Characters/ResourceNodeController.h"

#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Characters/SuckableDisplays.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"

namespace Kelbo {

void ResourceNodeController::OnCreated() {
  _currHP = initialHP;
  ShowHealthBar(false);
}

void ResourceNodeController::Init(ObjectSpawner& spawner, int) {
  _spawner = &spawner;
  _state = ObjectState::Active;
  _currHP = initialHP;
}

void ResourceNodeController::ShowHealthBar(bool show) const {
  if (hpBar) hpBar->Object().SetActive(show);
}

void ResourceNodeController::OnPhysicsStep() {
  // Hit points are not held at 0: 2 of 10 less 5 leaves -3, and the max makes the bar get 0
  // instead of a negative ratio.
  if (hpBar && hpBar->IsLive()) hpBar->SetData(std::max(_currHP, 0.0f) / initialHP, _lastHitTime);
}

void ResourceNodeController::ApplyDamage(float damage, float damageInterval) {
  PlaySound(SFX::ResourceSucked);
  _currHP -= damage;
  suckHandler().ApplyDamage(damageInterval);
  _lastHitTime = TimeUtility::GetTime();
}

void ResourceNodeController::OnCaught() {
  ShowHealthBar(false);
  if (lootTable) DropLoot(*lootTable, GetTransform().Position(), lootSpawnRadius);
  suckHandler().OnDeath();
  _state = ObjectState::Destroyed;
}

void ResourceNodeController::OnDestroyed() {
  if (_spawner) _spawner->OnObjectDestroyed(*this);
}

}  // namespace Kelbo

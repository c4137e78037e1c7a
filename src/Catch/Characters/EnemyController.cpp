/*
 * Carries a creature from spawn to its end and keeps its health, display and AI in step. Init
 * fills in the health and starts the AI; a catch then goes through OnCatchBegin and ApplyDamage to
 * either OnCatchEnd, which lets health grow back, or OnCaught, which drops loot and marks the
 * creature Destroyed. The physics step feeds the health bar, the late update handles regeneration
 * and animation, and OnDestroyed reports back to the spawner.
 */
#include "Catch/Characters/EnemyController.h"

#include "Catch/AI/CreatureAgent.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Characters/SuckableDisplays.h"
#include "Catch/Chests/DropTable.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

using Engine::Vector3;

void DropLoot(const DropTable& table, const Vector3& place, float radius) {
  // One roll settles both kind and number: a quantity of 3 lays three pieces of the same template,
  // each at its own random offset within the radius.
  const auto results = table.Roll<Engine::Template>(1, 0, 0);
  if (results.empty() || !results[0].obj) return;
  for (int i = 0; i < results[0].quantity; ++i) {
    const Vector3 aside(Engine::App::Current().random.InsideUnitCircle() * radius);
    results[0].obj->Instantiate(nullptr,
                                [&](auto& piece) { piece.transform.SetLocalPosition(place + aside); });
  }
}

// ---- What it is

std::string EnemyController::dataGuid() const { return data->guid; }
ISuckFeedback& EnemyController::suckHandler() const { return Object().Require<ISuckFeedback>(); }
int EnemyController::interGroupPriority() const { return data->stats->priority; }
float EnemyController::maxHP() const { return data->stats->hp; }
float EnemyController::weight() const { return data->stats->weight; }
bool EnemyController::isSuckedIntoGun() const { return !data->stats->ignoreFromCargo; }
bool EnemyController::invulnerable() const { return data->stats->invulnerable; }

bool EnemyController::canSuck() const {
  // Preventers that are gone prevent nothing.
  return std::none_of(suckPreventers.begin(), suckPreventers.end(),
                      [](const auto& preventer) { return bool(preventer); });
}

// ---- Its life

void EnemyController::OnCreated() {
  // Init does not enter the creature in a slot of this spawner, so the later OnObjectDestroyed
  // finds no slot to free.
  if (placedBy) Init(*placedBy, 0);
}

void EnemyController::Init(ObjectSpawner& spawner, int index) {
  ApplySorting(defaultSorting);
  _spawner = &spawner;
  _spawnIndex = index;
  _currHP = maxHP();
  SetXPAmount();
  _ai = &Object().Require<EnemyAI>();
  // The AI reads data->stats and starts its persistent behaviours inside this call, so the data,
  // spawner and health have to be in place by now.
  _ai->Init(*this);
  ShowCollectionRewards();
  ShowHealthBar(false);
  _state = ObjectState::Active;
  _lastPosition = GetTransform().Position();
}

void EnemyController::ApplySorting(const SortingData& sorting) const {
  if (!sortingGroup) return;
  sortingGroup->sortingLayer = sorting.sortingLayer;
  sortingGroup->sortingOrder = sorting.orderInLayer;
}

// Called from Init and again from OnCaught, so the text then takes in the XP boost and the world
// of that moment.
void EnemyController::SetXPAmount() const {
  if (!xpImage || !xpText) return;
  const CostIdleNum reward = data->xpReward();
  xpImage->color = reward.currency ? Engine::Color(reward.currency->color) : Engine::Color::Clear;
  xpImage->sprite = reward.currency ? reward.currency->icon : nullptr;
  xpText->text =
      reward.currency ? "+" + (reward.amount * GetEffectValue(GameEffect::XPBoost, 1)).ToString() : "";
}

void EnemyController::ShowCollectionRewards() const {
  const auto rewards = data->collectionRewards();
  for (size_t i = 0; i < collectionRewardRows.size(); ++i) {
    const RewardRow& row = collectionRewardRows[i];
    // With three rows and two rewards, the third row is switched off; rewards beyond the number of
    // rows are not shown.
    row.row->SetActive(i < rewards.size());
    if (i >= rewards.size()) continue;
    row.icon->sprite = rewards[i].currency->icon;
    row.icon->color = rewards[i].currency->color;
    row.text->text = rewards[i].amount.ToString();
  }
}

void EnemyController::ShowHealthBar(bool show) const {
  // ShowDetails(false) leaves the numbers at scale zero, so a bar shown again has to restore them.
  if (show) ShowDetails(true);
  if (hpBar) hpBar->Object().SetActive(show);
}

// The numbers of those that got away would cover each other. Hooks change their minds all
// the time, and to switch things off and on takes fresh memory.
void EnemyController::ShowDetails(bool show) const {
  if (hpBar && hpBar->details) hpBar->details->transform.SetLocalScale(show ? Vector3::One : Vector3::Zero);
}

void EnemyController::ShowVisuals(bool show) const {
  for (auto* visual : Object().AllInChildren<Engine::Visual>(true)) visual->SetEnabled(show);
  for (auto* group : Object().AllInChildren<Engine::OpacityGroup>(true)) group->alpha = show ? 1 : 0;
}

void EnemyController::OnPhysicsStep() {
  if (hpBar && hpBar->IsLive()) hpBar->SetData(_currHP / maxHP(), _lastHitTime);
}

void EnemyController::OnLateUpdate() {
  if (_isRegenerating) Regenerate();
  ShowMovement();
}

void EnemyController::ShowMovement() {
  const Vector3 position = GetTransform().Position();
  const Vector3 way = position - _lastPosition;
  _lastPosition = position;
  const bool isStill = Engine::Approximately(way.Length(), 0);
  if (animator && animator->IsLive()) {
    // Exactly one of the three flags is true: a hook overrides both move and idle.
    animator->SetBool("move", !isStill && !_hooked);
    animator->SetBool("idle", isStill && !_hooked);
    animator->SetBool("hook", _hooked);
  }
  if (_state != ObjectState::Active || !sprite) return;
  Vector3 scale = GetTransform().LocalScale();
  if (!Engine::Approximately(way.x, 0)) scale.x = std::copysign(scale.x, way.x);
  if (sprite->transform.LocalScale() != scale) sprite->transform.SetLocalScale(scale);
}

void EnemyController::OnDestroyed() {
  if (_spawner) _spawner->OnObjectDestroyed(*this);
}

Engine::Routine EnemyController::DestroyNextFrame(Engine::Ref<Engine::SceneObject> object) {
  co_await Engine::Wait::Frame();
  // The object may have gone during the wait, which the Ref then shows as empty.
  if (object) object->Destroy();
}

void EnemyController::EndCreature() {
  // Set at once rather than with the destruction, so that the AI stops updating during the wait
  // for the next frame.
  _state = ObjectState::Destroyed;
  StartRoutine(DestroyNextFrame(&Object()));
}

// ---- Being caught

void EnemyController::ApplyDamage(float damage, float damageInterval) {
  // Health stops at 0: a hit of 10 on 4 leaves 0, not -6. Reaching 0 does not end the creature
  // here; a catch is completed through OnCaught.
  _currHP = std::max(0.0f, _currHP - damage);
  suckHandler().ApplyDamage(damageInterval);
  _lastHitTime = TimeUtility::GetTime();
}

void EnemyController::OnCatchBegin() {
  ApplySorting(suckedSorting);
  _ai->OnCatchBegin();
  _isRegenerating = false;
  if (!invulnerable()) ShowHealthBar(true);
}

void EnemyController::OnCatchEnd() {
  ApplySorting(defaultSorting);
  _ai->OnCatchEnd();
  // The bar itself stays up until Regenerate has filled it.
  ShowDetails(false);
  _hooked = false;
  _isRegenerating = true;
  _regenWait = data->stats->regenDelay;
}

void EnemyController::Regenerate() {
  const float seconds = Engine::App::Current().clock.DeltaTime();
  // The frame in which the wait runs out still returns, so healing starts with the next one.
  if (_regenWait > 0) {
    _regenWait -= seconds;
    return;
  }
  _currHP = std::min(maxHP(), _currHP + maxHP() * seconds);
  if (_currHP < maxHP()) return;
  _isRegenerating = false;
  ShowHealthBar(false);
}

void EnemyController::OnCaught() {
  ApplySorting(defaultSorting);
  _ai->OnCaught();
  SetXPAmount();
  _hooked = false;
  if (lootTable) DropLoot(*lootTable, GetTransform().Position(), lootSpawnRadius);
  // Keeps the AI from refilling the queue it has just emptied. The spawner's slot is freed
  // separately, in OnDestroyed.
  _state = ObjectState::Destroyed;
  ShowHealthBar(false);
  suckHandler().OnDeath();
}

}  // namespace Kelbo

/*
 * Runs a scripted fight by the clock: the tentacles strike at set times, and once all have
 * finished, the player is knocked down, thrown and sent downwards. DoBossFight only starts the
 * tentacles and waits on finished(), while each launches its strikes from its own OnUpdate.
 * Contacts record whether the player is within reach, and a strike looks at that when it lands.
 * Two further components carry the player along on contact and change the hooks' range.
 */
#include "Catch/Onboarding/OnboardingBoss.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Foundation/Events/Events.h"
#include "Foundation/SceneObjectUtils.h"

namespace Kelbo {

// ---- Tentacles

void Tentacle::StartSequence() { _startTime = TimeUtility::GetTime(); }

void Tentacle::OnUpdate() {
  if (_startTime == 0 || _nextAttack >= attackTimes.size()) return;
  if (TimeUtility::GetTime() - _startTime <= double(attackTimes[_nextAttack])) return;
  // At most one strike begins per frame, so attack times that lie close together are caught up
  // with over the next frames.
  ++_nextAttack;
  _attackCoroutine = StartRoutine(Strike());
}

Engine::Routine Tentacle::Strike() {
  // With an attack time of 3 and a curve that ends at 1.5, the warning shows from 3 to 4.5 seconds
  // and the blow lands at about 4.75.
  const double begin = TimeUtility::GetTime();
  while (TimeUtility::GetTime() - begin < double(preAttackAlpha.LastTime())) {
    indicator->color.a = preAttackAlpha.Evaluate(float(TimeUtility::GetTime() - begin));
    co_await Engine::Wait::Frame();
  }
  indicator->color.a = 0;
  animator->SetTrigger("attack");
  constexpr double damageDelay = 0.25;
  co_await Engine::Wait::Seconds(damageDelay);
  cameraShakeEvent->Invoke();
  PlaySound(SFX::OnboardingTentacleHit);
  hitParticles->Emit(10);
  constexpr float damage = 0.1f;
  // Looked at only now: a player who leaves during the warning or the delay is spared, one who
  // walks in is hit.
  if (_player) _player->ApplyDamage(damage);
}

Engine::Routine Tentacle::Throw() {
  animator->SetTrigger("throw");
  co_await Engine::Wait::Seconds(0.25);
  PlaySound(SFX::OnboardingTentacleSwat);
  cameraShakeEvent->Invoke();
}

void Tentacle::OnContactEnter(const Engine::Contact2D& contact) {
  if (auto* player = contact.other.Object().GetComponent<PlayerController>()) _player = player;
}
void Tentacle::OnContactExit(const Engine::Contact2D& contact) {
  if (contact.other.Object().GetComponent<PlayerController>()) _player = nullptr;
}

void TentaclePlayerCatcher::OnContactEnter(const Engine::Contact2D& contact) {
  if (auto* player = contact.other.Object().GetComponent<PlayerController>())
    player->Object().SetParent(&Object());
}

// ---- The fight

Engine::Routine OnboardingBoss::DoBossFight() {
  auto& player = *PlayerController::Instance();
  player.ShowChatBubble(characterChatOnBattleBegin);
  for (const auto& tentacle : tentacles) tentacle->StartSequence();
  const auto isOver = Engine::Wait::Until([this] {
    return std::all_of(tentacles.begin(), tentacles.end(), [](const auto& each) { return each->finished(); });
  });
  co_await isOver;

  CatchFSM::ChangeState(CatchState::InitialTutorial);
  onBossFightPlayerDown->Invoke();
  player.Down();
  co_await Engine::Wait::Seconds(1);
  // Index 1, so the fight needs at least two tentacles.
  const Engine::Routine throwing = StartRoutine(tentacles.at(1)->Throw());
  co_await throwing;
  // The collider goes first, so that it cannot stop the player on the way down.
  player.Object().Require<Engine::Collider2D>().SetEnabled(false);
  player.Object().AddComponent<Translate>().Init(&player.Object(), 80, Engine::Vector3::Down);
  co_await Engine::Wait::Seconds(1);
  onBossFightEnd->Invoke();
}

// ---- The hooks

static void SetRange(const std::string& guid, float value) {
  if (auto* effects = GameEffectManager::Instance())
    effects->AddEffect(GameEffect::RangeBoost, guid, value, 0);
}

void OnboardingEffectModifier::IncreaseRange() const { SetRange(guid, 4); }
void OnboardingEffectModifier::RemoveRange() const { SetRange(guid, 0); }
// Withdraws what was entered under this guid, so that the range does not stay changed after the
// component is gone.
void OnboardingEffectModifier::OnDestroyed() {
  if (auto* effects = GameEffectManager::Instance()) effects->RemoveEffect(GameEffect::RangeBoost, guid);
}

}  // namespace Kelbo

/*
 * Lets creatures dodge capture by digging, guard the creature they were spawned from, switch on a
 * spawner and drop objects. Capture is blocked through the suckPreventers list of a creature: a
 * digger enters itself on its own, a shield on the one its spawner belongs to, and both must
 * withdraw when they are done. Digging runs as a routine over several frames, the shield works out
 * its place at each update, and dropping follows a timer. Effects made by CreateFor carry their
 * own expiry, so no cleanup here has to remove them.
 */
#include "Catch/AI/Behaviours/Support.h"

#include "Catch/AI/CreatureAgent.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Scene/Template.h"
#include "Foundation/VectorUtils.h"

namespace Kelbo {

using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;

namespace {

void Prevent(EnemyController& creature, ISuckPreventer& preventer, bool isPreventing) {
  // Own and empty entries go first in either case. Thus repeated calls leave a single entry, and
  // withdrawing one that was never made does nothing.
  std::erase_if(creature.suckPreventers, [&](const auto& known) { return !known || known == &preventer; });
  if (isPreventing) creature.suckPreventers.push_back(&preventer);
}

// Goes by itself, whatever becomes of its creature.
SceneObject* CreateFor(float seconds, const std::shared_ptr<Engine::Template>& prefab, const Vector2& place) {
  if (!prefab) return nullptr;
  SceneObject& object = prefab->InstantiateAt(Vector3(place), {});
  object.Destroy(seconds);
  return &object;
}

}  // namespace

// ---- Dig

void EnemyBehaviourDigData::Describe(Engine::Fields<EnemyBehaviourDigData>& f) {
  f.Field("digDistance", &EnemyBehaviourDigData::digDistance)
      .Field("enterExitParticlesPrefab", &EnemyBehaviourDigData::enterExitParticlesPrefab)
      .Field("moveParticlesPrefab", &EnemyBehaviourDigData::moveParticlesPrefab);
}

void EnemyBehaviourDig::OnBehaviourStarted() {
  Prevent(creature(), *this, true);
  StartRoutine(DigOn());
}

// Called both when the routine finishes and when the behaviour ends, since an interrupted dig may
// not reach the routine's last lines. The cast only supplies the pointer to look for in the list.
void EnemyBehaviourDig::AllowSuck() const {
  Prevent(creature(), const_cast<EnemyBehaviourDig&>(*this), false);
}

void EnemyBehaviourDig::OnBehaviourEnded() {
  agent().SetEnabled(true);
  AllowSuck();
  creature().ShowVisuals(true);
}

Engine::Routine EnemyBehaviourDig::DigOn() {
  constexpr float way = 0.25f, rest = 0.5f, fading = 1;  // seconds
  const Vector2 from = creaturePosition().XY();
  const Vector2 to = from + MirtVector2Utils::RandomVectorAngle(data().digDistance, data().digDistance);
  // Lives 0.25 + 0.5 + 1 = 1.75 seconds. The effect at the far end starts 0.25 seconds later and
  // lives 1.5, so they all vanish together.
  CreateFor(way + rest + fading, data().enterExitParticlesPrefab, from);
  const Engine::Ref<SceneObject> trail = CreateFor(way + rest + fading, data().moveParticlesPrefab, from);
  for (float time = 0; time < way; time += frameTime()) {
    // Only the trail travels here; the creature itself is put at the far end once this loop is
    // over. The trail is empty without a prefab.
    if (trail) trail->transform.SetPosition(Vector3(Vector2::Lerp(from, to, time / way)));
    co_await Engine::Wait::Frame();
  }
  CreateFor(rest + fading, data().enterExitParticlesPrefab, to);
  for (float time = 0; time < rest; time += frameTime()) {
    SetCreaturePosition(Vector3(to));
    co_await Engine::Wait::Frame();
  }
  creature().ShowVisuals(true);
  _isComplete = true;
  AllowSuck();
}

// ---- Shield

void EnemyBehaviourShieldData::Describe(Engine::Fields<EnemyBehaviourShieldData>& f) {
  f.Field("orbitRange", &EnemyBehaviourShieldData::orbitRange)
      .Field("linePrefab", &EnemyBehaviourShieldData::linePrefab);
}

EnemyController* EnemyBehaviourShield::Parent() const {
  const ObjectSpawner* spawner = creature().spawner();
  return spawner ? spawner->Object().GetInParents<EnemyController>() : nullptr;
}

void EnemyBehaviourShield::Protect(bool isProtecting) const {
  if (EnemyController* parent = Parent())
    Prevent(*parent, const_cast<EnemyBehaviourShield&>(*this), isProtecting);
}

void EnemyBehaviourShield::OnBehaviourStarted() {
  agent().SetEnabled(false);
  _angle = 0;
  if (!data().linePrefab) return;
  _line = &data().linePrefab->Instantiate<Engine::LineRenderer>(&Object());
  // Both ends start at the creature, so the line has no length until the first update.
  _line->points.assign(2, creaturePosition());
}

void EnemyBehaviourShield::UpdateBehaviour() {
  const ObjectSpawner* spawner = creature().spawner();
  if (!spawner) return;
  const Vector3 center = spawner->GetTransform().Position();
  const bool isCaught = ai().state() == EnemyAIState::Sucked;
  _angle += 45 * frameTime();
  // Spreads the shields over the circle: with maxObjects at 4, index 1 runs 90 degrees ahead of
  // index 0. The lower bound of 1 avoids dividing by zero.
  const float place = _angle + float(creature().spawnIndex()) * 360 / float(std::max(spawner->maxObjects, 1));
  SetCreaturePosition(center + Vector3(MirtVector2Utils::GetVector(place) * data().orbitRange));
  if (_line) {
    _line->points = {center, creaturePosition()};
    // At 8 a second, the full width of 0.5 is gone in about 0.06 seconds.
    _line->widthMultiplier =
        Engine::MoveTowards(_line->widthMultiplier, isCaught ? 0 : 0.5f, 8 * frameTime());
  }
  // Repeated at each update, so that protection lapses while this shield is caught and returns if
  // it gets free.
  Protect(!isCaught);
}

void EnemyBehaviourShield::OnBehaviourEnded() {
  Protect(false);
  agent().SetEnabled(true);
  if (_line) _line->Object().Destroy();
}

void EnemyBehaviourShield::OnDestroyed() {
  // The player is told only if the whole object is dying, and may itself be gone by then.
  if (Object().IsDying() && player()) player()->OnObjectDestroyed(creature());
}

// ---- What comes out of it

void EnemyBehaviourEnableSpawnerData::Describe(Engine::Fields<EnemyBehaviourEnableSpawnerData>& f) {
  f.Field("prewarm", &EnemyBehaviourEnableSpawnerData::prewarm);
}
void EnemyBehaviourEnableSpawner::OnBehaviourStarted() {
  auto& spawner = Object().Require<ObjectSpawner>();
  spawner.InitFromBehaviour(data().prewarm);
  spawner.spawningEnabled = true;
}
void EnemyBehaviourEnableSpawner::OnBehaviourEnded() {
  // Looked up without insisting, unlike at the start, because the spawner may already be gone when
  // the behaviour ends.
  if (auto* spawner = Object().GetComponent<ObjectSpawner>()) spawner->spawningEnabled = false;
}

void EnemyBehaviourDropObjectData::Describe(Engine::Fields<EnemyBehaviourDropObjectData>& f) {
  f.Field("dropInterval", &EnemyBehaviourDropObjectData::dropInterval)
      .Field("dropPrefab", &EnemyBehaviourDropObjectData::dropPrefab);
}
// Counting from the start puts the first drop one interval later, not at once.
void EnemyBehaviourDropObject::OnBehaviourStarted() { _lastDropTime = TimeUtility::GetTime(); }
void EnemyBehaviourDropObject::UpdateBehaviour() {
  const double now = TimeUtility::GetTime();
  if (now <= _lastDropTime + double(data().dropInterval)) return;
  // Taken from the actual time, so a long pause brings one drop and no catching up: with an
  // interval of 2 and a last drop at 10, a drop at 12.5 puts the next after 14.5.
  _lastDropTime = now;
  if (data().dropPrefab) data().dropPrefab->InstantiateAt(creaturePosition(), {});
}

}  // namespace Kelbo

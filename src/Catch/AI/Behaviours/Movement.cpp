/*
 * Moves creatures in two ways: by giving their agent a destination on the navigation mesh, or by
 * switching the agent off and writing the position directly. Behaviours that pick their own places
 * share a target position, where a zero vector means that none is chosen yet; the start hook
 * clears it and NeedsTarget decides when the next is due. The orbit and the turning pursuit keep
 * an angle between updates instead, and switch the agent on again when they end. Steps are scaled
 * by frameTime, and _isComplete reports that a behaviour has finished.
 */
#include "Catch/AI/Behaviours/Movement.h"

#include "Catch/AI/CreatureAgent.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Math/Functions.h"
#include "Foundation/VectorUtils.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;
using MirtVector2Utils::GetAngle;
using MirtVector2Utils::GetVector;

namespace {

// The zero vector stands for no target, so a real target practically at the world origin counts as
// unset too and is chosen anew.
bool IsUnset(const Vector3& target) { return target.SquaredLength() < Engine::SameSquaredDistance; }

Vector3 PlaceNearSpawner(const EnemyController& creature) {
  const ObjectSpawner* spawner = creature.spawner();
  return spawner ? spawner->RandomPositionInRange() : creature.transform().Position();
}

}  // namespace

// ---- On the navigation mesh

template <class Data>
bool TargetedBehaviour<Data>::NeedsTarget() const {
  // The base class depends on Data, so inherited members are found only through this->.
  const CreatureAgent& agent = this->agent();
  return IsUnset(_targetPosition) || !agent.HasPath() ||
         Vector3::Distance(agent.Position(), _targetPosition) < this->data().targetTolerance;
}

void EnemyBehaviourWanderData::Describe(Engine::Fields<EnemyBehaviourWanderData>& f) {
  f.Field("targetTolerance", &EnemyBehaviourWanderData::targetTolerance);
}
void EnemyBehaviourWander::UpdateBehaviour() {
  if (NeedsTarget()) _targetPosition = PlaceNearSpawner(creature());
  agent().SetDestination(_targetPosition);
  // Checked again with the new destination in place: the behaviour ends if the agent has no path
  // to it or already stands within the tolerance. A place reached between updates is replaced
  // above instead.
  if (NeedsTarget()) _isComplete = true;
}

void EnemyBehaviourFleeData::Describe(Engine::Fields<EnemyBehaviourFleeData>& f) {
  f.Field("targetTolerance", &EnemyBehaviourFleeData::targetTolerance)
      .Field("speedMultiplier", &EnemyBehaviourFleeData::speedMultiplier);
}

void EnemyBehaviourFlee::OnBehaviourStarted() {
  TargetedBehaviour::OnBehaviourStarted();
  _steps = 0;
}

bool EnemyBehaviourFlee::IsStuck() const {
  constexpr float leastWay = 0.02f;
  // _steps is the slot written next, so it holds the oldest entry once the history is full. With
  // _steps at 20 the oldest is slot 5, from step 5, and the newest slot 4, from step 19.
  const Vector3 &oldest = _positionHistory[_steps % historyLength],
                &newest = _positionHistory[(_steps + historyLength - 1) % historyLength];
  return _steps >= historyLength && Vector3::Distance(oldest, newest) < leastWay;
}

void EnemyBehaviourFlee::GenerateTarget() {
  const Vector3 place = agent().Position(), away = (place - playerPosition()).Normalized();
  // With the player at (0, 0) and the creature at (3, 0), away is (1, 0): normally it heads for
  // (4, 0), but when stuck for (-2, 0), on the far side of the player.
  _targetPosition = IsStuck() ? playerPosition() - away * 2 : place + away;
}

void EnemyBehaviourFlee::UpdateBehaviour() {
  if (NeedsTarget()) GenerateTarget();
  agent().SetDestination(_targetPosition);
  _positionHistory[_steps++ % historyLength] = agent().Position();
}

void EnemyBehaviourMoveDirectionData::Describe(Engine::Fields<EnemyBehaviourMoveDirectionData>& f) {
  f.Field("direction", &EnemyBehaviourMoveDirectionData::direction);
}
void EnemyBehaviourMoveDirection::UpdateBehaviour() {
  // Set anew from the current position, the destination keeps moving ahead and is not reached
  // while the direction is non-zero.
  agent().SetDestination(creaturePosition() + data().direction);
}

void EnemyBehaviourMoveToPlayerData::Describe(Engine::Fields<EnemyBehaviourMoveToPlayerData>& f) {
  f.Field("targetTolerance", &EnemyBehaviourMoveToPlayerData::targetTolerance);
}
void EnemyBehaviourMoveToPlayer::UpdateBehaviour() {
  agent().SetDestination(playerPosition());
  if (Vector3::Distance(agent().Position(), playerPosition()) < data().targetTolerance) _isComplete = true;
}

// ---- Over everything

template <class Data>
void FlyingBehaviour<Data>::OnBehaviourStarted() {
  _targetPosition = {};
  this->agent().SetEnabled(false);
}

template <class Data>
bool FlyingBehaviour<Data>::NeedsTarget() const {
  // Unlike on the mesh, no path is asked for, since the agent is off.
  return IsUnset(_targetPosition) ||
         Vector3::Distance(this->GetTransform().Position(), _targetPosition) < this->data().targetTolerance;
}

template <class Data>
void FlyingBehaviour<Data>::FlyToTarget(float speedFactor) const {
  const Vector3 place = this->GetTransform().Position();
  const float way = this->agent().speed * speedFactor * this->frameTime();
  const Vector2 next = (place + (_targetPosition - place).Normalized() * way).XY();
  this->GetTransform().SetPosition(Vector3(next));
}

void EnemyBehaviourWanderNoNavData::Describe(Engine::Fields<EnemyBehaviourWanderNoNavData>& f) {
  f.Field("targetTolerance", &EnemyBehaviourWanderNoNavData::targetTolerance);
}
void EnemyBehaviourWanderNoNav::UpdateBehaviour() {
  // Flattened like the positions FlyToTarget writes. A target at another depth, say 0.5 away with
  // a tolerance of 0.1, could never count as reached.
  if (NeedsTarget()) _targetPosition = Vector3(PlaceNearSpawner(creature()).XY());
  FlyToTarget(1);
  // The creature has moved since the first check, so arriving ends the behaviour in the same
  // update.
  if (NeedsTarget()) _isComplete = true;
}

void EnemyBehaviourFleeNoNavData::Describe(Engine::Fields<EnemyBehaviourFleeNoNavData>& f) {
  f.Field("targetTolerance", &EnemyBehaviourFleeNoNavData::targetTolerance)
      .Field("speedMultiplier", &EnemyBehaviourFleeNoNavData::speedMultiplier);
}
void EnemyBehaviourFleeNoNav::UpdateBehaviour() {
  const Vector3 place = agent().Position();
  if (NeedsTarget()) _targetPosition = Vector3((place + (place - playerPosition()).Normalized()).XY());
  FlyToTarget(data().speedMultiplier);
}

// ---- Around the player

void EnemyBehaviourOrbitData::Describe(Engine::Fields<EnemyBehaviourOrbitData>& f) {
  f.Field("range", &EnemyBehaviourOrbitData::range)
      .Field("bonusSpawnerRange", &EnemyBehaviourOrbitData::bonusSpawnerRange)
      .Field("orbitSpeed", &EnemyBehaviourOrbitData::orbitSpeed)
      .Field("bonusSpeedFrequency", &EnemyBehaviourOrbitData::bonusSpeedFrequency)
      .Field("bonusSpeedAmount", &EnemyBehaviourOrbitData::bonusSpeedAmount);
}

void EnemyBehaviourOrbit::OnBehaviourStarted() {
  agent().SetEnabled(false);
  _timeOffset = Engine::App::Current().random.Range(0.0f, 360.0f);
  _forceOrbitTime = _orbitAmount = 0;
}
void EnemyBehaviourOrbit::OnBehaviourEnded() { agent().SetEnabled(true); }

// Out of reach it leaves only where its way and the circle's meet.
bool EnemyBehaviourOrbit::KeepsOrbit(const Vector2& center, const Vector2& place) const {
  if (Vector2::Distance(center, place) <= data().range + data().bonusSpawnerRange) return true;
  // With the orbit at 30 degrees and the creature at 40 as seen from the player, the gap of 10
  // lets it go; at 50 it would keep on. Before it has joined, _orbitAmount is 0 and distance alone
  // decides.
  return _orbitAmount > 0 && std::abs(Engine::DeltaAngle(GetAngle(center, place), _orbitAngle)) > 15;
}

void EnemyBehaviourOrbit::UpdateBehaviour() {
  const Vector2 center = playerPosition().XY(), place = creaturePosition().XY();
  const bool keeps = KeepsOrbit(center, place);
  if (ai().state() == EnemyAIState::Sucked) {
    // Refilled at each update while caught, so the orbit is kept up for about a second after
    // release, whatever the distance.
    _forceOrbitTime = 1;
  } else if (_forceOrbitTime <= 0 && !keeps) {
    // Back to 0, so that joining again takes a fresh angle and start position from wherever the
    // creature then is.
    _orbitAmount = 0;
    _forceOrbitTime -= frameTime();
    return;
  }
  if (_orbitAmount <= 0) {
    _orbitAngle = GetAngle(center, place);
    _orbitStartPos = place;
  }
  // Rises by 4 a second, so the creature slides from its start position onto the circle in a
  // quarter of a second instead of jumping.
  _orbitAmount = Engine::Clamp01(_orbitAmount + 4 * frameTime());
  const float wave = std::sin((data().bonusSpeedFrequency * 360 + _timeOffset) * Engine::RadiansPerDegree);
  _orbitAngle += frameTime() * (data().orbitSpeed + data().bonusSpeedAmount * 0.5f * (wave + 1));
  const Vector2 onCircle = center + GetVector(_orbitAngle) * data().range;
  SetCreaturePosition(Vector3(Vector2::Lerp(_orbitStartPos, onCircle, _orbitAmount)));
  _forceOrbitTime -= frameTime();
}

void EnemyBehaviourTurningFollowPlayerData::Describe(
    Engine::Fields<EnemyBehaviourTurningFollowPlayerData>& f) {
  f.Field("speed", &EnemyBehaviourTurningFollowPlayerData::speed)
      .Field("turningRate", &EnemyBehaviourTurningFollowPlayerData::turningRate)
      .Field("linearThreshold", &EnemyBehaviourTurningFollowPlayerData::linearThreshold);
}

// At first it turns its back on the player.
void EnemyBehaviourTurningFollowPlayer::OnBehaviourStarted() {
  agent().SetEnabled(false);
  // Facing exactly away, a turn to either side would be equally short; up to one degree of chance
  // tips it.
  _angle = GetAngle(playerPosition().XY(), creaturePosition().XY()) +
           Engine::App::Current().random.Range(-1.0f, 1.0f);
}
void EnemyBehaviourTurningFollowPlayer::OnBehaviourEnded() { agent().SetEnabled(true); }

void EnemyBehaviourTurningFollowPlayer::UpdateBehaviour() {
  const Vector3 place = creaturePosition(), way = playerPosition() - place;
  Vector3 direction = way.Normalized();
  // Turning alone could circle the player for good: at speed 2 and 60 degrees a second the
  // tightest curve has a radius of about 1.9 units. Once close, it therefore heads straight in and
  // leaves _angle as it was.
  if (way.Length() > data().linearThreshold) {
    const float turn = Engine::DeltaAngle(_angle, GetAngle(way.XY()));
    // At 60 degrees a second and a frame of 0.02 seconds, it may turn by 1.2 degrees at most, to
    // either side.
    const float most = data().turningRate * frameTime();
    _angle += Engine::Clamp(turn, -most, most);
    direction = Vector3(GetVector(_angle));
  }
  SetCreaturePosition(place + direction * (data().speed * frameTime()));
}

}  // namespace Kelbo

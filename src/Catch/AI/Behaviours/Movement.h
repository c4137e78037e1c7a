/*
 * Declares the ways creatures move, each as a data class with tunable defaults and a behaviour
 * class that acts on them at every update. Walkers hand destinations to the agent, flyers and the
 * player-circling kinds place the creature themselves. Two templates hold what the self-directed
 * ones share: a target cleared at the start and a test for when a new one is due, which reads
 * targetTolerance from the data class. Any data type used with them must therefore have that
 * field.
 */
#pragma once

#include <array>

#include "Catch/AI/EnemyBehaviourBase.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Vector2.h"

// How creatures get about.
namespace Kelbo {

// Ends only by its timeout.
class EnemyBehaviourWait : public EnemyBehaviourBase {
 public:
  void UpdateBehaviour() override {}
};
class EnemyBehaviourWaitData : public EnemyBehaviourDataGeneric<EnemyBehaviourWait> {};

// ---- On the navigation mesh

// Walks to one place after the other that it chooses itself.
template <class Data>
class TargetedBehaviour : public EnemyBehaviour<Data> {
 public:
  void OnBehaviourStarted() override { _targetPosition = {}; }

 protected:
  // Defined in Movement.cpp, so it is instantiated only for the data types used there. A behaviour
  // in another source file with its own data type would compile but not link; the same goes for
  // FlyingBehaviour.
  bool NeedsTarget() const;
  Engine::Vector3 _targetPosition;
};

class EnemyBehaviourWander;
class EnemyBehaviourWanderData : public EnemyBehaviourDataGeneric<EnemyBehaviourWander> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourWanderData>& f);
  float targetTolerance = 0.1f;
};
// To somewhere near its spawner.
class EnemyBehaviourWander : public TargetedBehaviour<EnemyBehaviourWanderData> {
 public:
  void UpdateBehaviour() override;
};

class EnemyBehaviourFlee;
class EnemyBehaviourFleeData : public EnemyBehaviourDataGeneric<EnemyBehaviourFlee> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourFleeData>& f);
  float targetTolerance = 0.1f;
  float speedMultiplier = 1;
};
// Away from the player; out of a corner it breaks through past the player.
class EnemyBehaviourFlee : public TargetedBehaviour<EnemyBehaviourFleeData> {
 public:
  float speedMultiplier() const override { return data().speedMultiplier; }
  bool interruptOnStateChange() const override { return false; }
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;

 private:
  void GenerateTarget();
  bool IsStuck() const;

  // Counted in updates, not seconds: at 60 updates a second the history spans about a quarter of a
  // second, at 30 about half.
  static constexpr size_t historyLength = 15;
  std::array<Engine::Vector3, historyLength> _positionHistory;  // in turn
  // Counts on past historyLength and is reduced only when indexing, so that IsStuck can tell a
  // full history from one still holding entries of an earlier run.
  size_t _steps = 0;
};

class EnemyBehaviourMoveDirection;
class EnemyBehaviourMoveDirectionData : public EnemyBehaviourDataGeneric<EnemyBehaviourMoveDirection> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourMoveDirectionData>& f);
  // An offset, not just a heading: its length sets how far ahead of the creature the destination
  // lies.
  Engine::Vector3 direction;
};
class EnemyBehaviourMoveDirection : public EnemyBehaviour<EnemyBehaviourMoveDirectionData> {
 public:
  void UpdateBehaviour() override;
};

class EnemyBehaviourMoveToPlayer;
class EnemyBehaviourMoveToPlayerData : public EnemyBehaviourDataGeneric<EnemyBehaviourMoveToPlayer> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourMoveToPlayerData>& f);
  // The distance at which the approach counts as done; being exactly this far away is not yet
  // enough.
  float targetTolerance = 0.5f;
};
class EnemyBehaviourMoveToPlayer : public EnemyBehaviour<EnemyBehaviourMoveToPlayerData> {
 public:
  void UpdateBehaviour() override;
};

// ---- Over everything

// These leave the agent off when they end.
template <class Data>
class FlyingBehaviour : public EnemyBehaviour<Data> {
 public:
  void OnBehaviourStarted() override;

 protected:
  bool NeedsTarget() const;
  void FlyToTarget(float speedFactor) const;
  Engine::Vector3 _targetPosition;
};

class EnemyBehaviourWanderNoNav;
class EnemyBehaviourWanderNoNavData : public EnemyBehaviourDataGeneric<EnemyBehaviourWanderNoNav> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourWanderNoNavData>& f);
  float targetTolerance = 0.1f;
};
class EnemyBehaviourWanderNoNav : public FlyingBehaviour<EnemyBehaviourWanderNoNavData> {
 public:
  void UpdateBehaviour() override;
};

class EnemyBehaviourFleeNoNav;
class EnemyBehaviourFleeNoNavData : public EnemyBehaviourDataGeneric<EnemyBehaviourFleeNoNav> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourFleeNoNavData>& f);
  float targetTolerance = 0.1f;
  float speedMultiplier = 1;
};
class EnemyBehaviourFleeNoNav : public FlyingBehaviour<EnemyBehaviourFleeNoNavData> {
 public:
  float speedMultiplier() const override { return data().speedMultiplier; }
  bool interruptOnStateChange() const override { return false; }
  void UpdateBehaviour() override;
};

class EnemyBehaviourOrbit;
class EnemyBehaviourOrbitData : public EnemyBehaviourDataGeneric<EnemyBehaviourOrbit> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourOrbitData>& f);
  float range = 3.5f;
  // Added to range for the distance at which the orbit is taken up: 3.5 + 3 lets it begin within
  // 6.5 units of the player.
  float bonusSpawnerRange = 3;
  float orbitSpeed = 180;  // degrees a second
  float bonusSpeedFrequency = 1;
  // The most that is added to orbitSpeed, so the defaults keep the orbit between 180 and 420
  // degrees a second.
  float bonusSpeedAmount = 240;
};
// Around the player, as long as the player is near; a caught one keeps at it.
class EnemyBehaviourOrbit : public EnemyBehaviour<EnemyBehaviourOrbitData> {
 public:
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;
  void OnBehaviourEnded() override;

 private:
  bool KeepsOrbit(const Engine::Vector2& center, const Engine::Vector2& place) const;

  // _forceOrbitTime is in seconds and runs on below zero; only a value above zero forces the
  // orbit.
  float _timeOffset = 0, _forceOrbitTime = 0;
  float _orbitAmount = 0;  // how far it has joined the circle
  // In degrees and never wrapped, so it grows past 360; compare it by DeltaAngle, not by
  // subtraction.
  float _orbitAngle = 0;
  // Where the creature stood when it began to join; the blend onto the circle starts here.
  Engine::Vector2 _orbitStartPos;
};

class EnemyBehaviourTurningFollowPlayer;
class EnemyBehaviourTurningFollowPlayerData
    : public EnemyBehaviourDataGeneric<EnemyBehaviourTurningFollowPlayer> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourTurningFollowPlayerData>& f);
  float speed = 2;
  float turningRate = 60;  // degrees a second
  float linearThreshold = 1;
};
// In wide turns.
class EnemyBehaviourTurningFollowPlayer : public EnemyBehaviour<EnemyBehaviourTurningFollowPlayerData> {
 public:
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;
  void OnBehaviourEnded() override;

 private:
  // The heading in degrees, kept between updates because each may turn it only a little.
  float _angle = 0;
};

}  // namespace Kelbo

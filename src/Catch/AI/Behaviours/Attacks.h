/*
 * Declares attack behaviours for creatures, each as a pair: a data class with the tunable values
 * and their defaults, and a behaviour class with the running state of one attack. Control enters
 * through the overridden hooks: OnBehaviourStarted sets an attack up and UpdateBehaviour carries
 * it on, except for the spikes, whose update is empty because they run as routines. The attacks
 * that keep references to spawned objects override both OnBehaviourEnded and OnDestroyed, so that
 * either way out can clear them up.
 */
#pragma once

#include "Catch/AI/EnemyBehaviourBase.h"
#include "Catch/Characters/ISuckable.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Vector2.h"

namespace Engine {
class LineRenderer;
class StateMachine;
// A bare declaration is enough for the shared_ptr members below; code that instantiates a template
// has to include its header.
class Template;
}  // namespace Engine

// How creatures hurt and hinder the player.
namespace Kelbo {

// Shows where a dash will go.
class DashLine : public Engine::Component {
 public:
  Engine::Ref<Engine::LineRenderer> line;
  Engine::Ref<Engine::StateMachine> animator;
  void SetPoints(const Engine::Vector2& start, const Engine::Vector2& end, float duration) const;
};

// Named ahead because the two classes need each other: the data takes the behaviour as template
// argument, and the behaviour's base takes the data. The pairs below follow the same order.
class EnemyBehaviourDash;
class EnemyBehaviourDashData : public EnemyBehaviourDataGeneric<EnemyBehaviourDash> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourDashData>& f);
  float dashWaitDuration = 0.5f;
  float dashDistance = 2;
  // 2 units in 0.2 seconds make 10 units a second, so changing the distance or the duration alone
  // changes the speed too.
  float dashDuration = 0.2f;
  float aoeWidth = 0.25f;
  float damage = 20;
  std::shared_ptr<Engine::Template> dashLinePrefab, dashParticlesPrefab;
};
// Takes aim, then rushes along the line; hits once, halfway.
class EnemyBehaviourDash : public EnemyBehaviour<EnemyBehaviourDashData> {
 public:
  bool interruptOnStateChange() const override { return false; }
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;
  void OnBehaviourEnded() override;
  void OnDestroyed() override;

 private:
  enum class State { None, Waiting, Dashing };
  void Aim();
  void Wait();
  void Rush();
  // Being const, it cannot set _hasDamaged itself; its caller has to, or the hit could repeat.
  void HitPlayer() const;
  void HideLine() const;

  // Both rest between two dashes.
  Engine::Ref<Engine::SceneObject> _spawnedDashLine, _dashParticles;
  Engine::Vector3 _startPos, _endPos;
  float _waitTime = 0, _dashTime = 0;
  bool _hasDamaged = false;
  State _state = State::None;
};

class EnemyBehaviourSpike;
class EnemyBehaviourSpikeData : public EnemyBehaviourDataGeneric<EnemyBehaviourSpike> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourSpikeData>& f);
  std::shared_ptr<Engine::Template> warningPrefab;  // removes itself
  int spikeCount = 5;
  float separationTime = 0.1f;
  float maxRange = 5;
  float warnDuration = 1;
  float hitSize = 0.75f;
  float scale = 1;
  float damage = 20;
};
// Strikes around the player, each announced. They come even when the creature is gone.
class EnemyBehaviourSpike : public EnemyBehaviour<EnemyBehaviourSpikeData>, public ISuckPreventer {
 public:
  bool interruptOnStateChange() const override { return false; }
  void OnBehaviourStarted() override { StartRoutine(StrikeAround()); }
  void UpdateBehaviour() override {}

 private:
  Engine::Routine StrikeAround();
  // Static, with its parameters taken by value: a coroutine copies them into its own frame, so a
  // strike under way needs neither the behaviour nor the creature. The shared pointer keeps the
  // data alive until the strike is over. Reading a member here, or taking a plain reference, would
  // tie the strike to an object that may be gone.
  static Engine::Routine Strike(Engine::Ref<PlayerController> player,
                                std::shared_ptr<const EnemyBehaviourSpikeData> data, Engine::Vector2 target);
};

class EnemyBehaviourExplode;
class EnemyBehaviourExplodeData : public EnemyBehaviourDataGeneric<EnemyBehaviourExplode> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourExplodeData>& f);
  float triggerRadius = 1;
  float damage = 20;
  std::shared_ptr<Engine::Template> vfx;
};
class EnemyBehaviourExplode : public EnemyBehaviour<EnemyBehaviourExplodeData> {
 public:
  void UpdateBehaviour() override;

 private:
  // No start hook in this class resets the flag, so starting the behaviour again does not by
  // itself rearm it.
  bool _hasExploded = false;
};

enum class FireDirection { AtPlayer, EnemyDirection, SetDirection };

class EnemyBehaviourFireProjectile;
class EnemyBehaviourFireProjectileData : public EnemyBehaviourDataGeneric<EnemyBehaviourFireProjectile> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourFireProjectileData>& f);
  float fireInterval = 2;                    // seconds
  std::shared_ptr<Engine::Template> prefab;  // with a `CatchProjectile`
  Engine::Vector2 direction;
  FireDirection directionType = FireDirection::AtPlayer;
};
class EnemyBehaviourFireProjectile : public EnemyBehaviour<EnemyBehaviourFireProjectileData> {
 public:
  void OnBehaviourStarted() override { _lastFireTime = 0; }
  void UpdateBehaviour() override;

 private:
  Engine::Vector2 Direction() const;
  double _lastFireTime = 0;
};

class EnemyBehaviourPoison;
class EnemyBehaviourPoisonData : public EnemyBehaviourDataGeneric<EnemyBehaviourPoison> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourPoisonData>& f);
  float poisonTravelTime = 1;  // up the rope, seconds
  float poisonDPS = 5;
  std::shared_ptr<Engine::Template> poisonPrefab;
};
// Comes up the rope of whoever catches it.
class EnemyBehaviourPoison : public EnemyBehaviour<EnemyBehaviourPoisonData>, public ISuckPreventer {
 public:
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;
  void OnBehaviourEnded() override;
  // Destruction goes through the same cleanup as a normal end, so that cleanup must cope with
  // running twice or with an empty _poison.
  void OnDestroyed() override { OnBehaviourEnded(); }

 private:
  Engine::Ref<Engine::SceneObject> _poison;
  float _suckTime = 0;
};

class EnemyBehaviourBreeze;
class EnemyBehaviourBreezeData : public EnemyBehaviourDataGeneric<EnemyBehaviourBreeze> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourBreezeData>& f);
  float blowTurnSpeed = 90;  // degrees a second
  float blowTurnFrequency = 1;
  float blowStrength = 1;
  std::shared_ptr<Engine::Template> breezePrefab;
};
// Pushes the player about.
class EnemyBehaviourBreeze : public EnemyBehaviour<EnemyBehaviourBreezeData>, public ISuckPreventer {
 public:
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;
  void OnBehaviourEnded() override;
  void OnDestroyed() override { OnBehaviourEnded(); }

 private:
  Engine::Ref<Engine::SceneObject> _breeze;
  float _blowAngle = 0;
};

}  // namespace Kelbo

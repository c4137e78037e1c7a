#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Curve.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class ParticleSystem;
class SpriteRenderer;
class StateMachine;
}  // namespace Engine

// The first minutes of a new player: something from the sea that nobody can win against.
namespace Kelbo {

class CharacterChatData;
class PlayerController;
class VoidEvent;

// Strikes the ground around it at fixed times, after a warning.
class Tentacle : public Engine::Component, public Engine::ContactListener2D {
 public:
  Engine::Ref<Engine::SpriteRenderer> indicator;  // the warning; only its alpha changes
  Engine::Ref<Engine::StateMachine> animator;     // "attack" and "throw"
  std::vector<float> attackTimes;                 // seconds since the beginning, in order
  Engine::Curve preAttackAlpha;                   // until the strike; as long as the warning
  std::shared_ptr<VoidEvent> cameraShakeEvent;
  Engine::Ref<Engine::ParticleSystem> hitParticles;

  void StartSequence();
  Engine::Routine Throw();
  bool finished() const { return _nextAttack >= attackTimes.size() && _attackCoroutine.IsDone(); }

  void OnUpdate() override;
  void OnContactEnter(const Engine::Contact2D& contact) override;
  void OnContactExit(const Engine::Contact2D& contact) override;

 private:
  Engine::Routine Strike();

  size_t _nextAttack = 0;
  double _startTime = 0;                  // by the game's clock; 0: not yet
  Engine::Ref<PlayerController> _player;  // in its reach
  Engine::Routine _attackCoroutine;       // the newest strike
};

// Carries the player along.
class TentaclePlayerCatcher : public Engine::Component, public Engine::ContactListener2D {
 public:
  void OnContactEnter(const Engine::Contact2D& contact) override;
};

class OnboardingBoss : public Engine::Component {
 public:
  std::vector<Engine::Ref<Tentacle>> tentacles;  // the second one throws the player
  std::shared_ptr<VoidEvent> onBossFightPlayerDown, onBossFightEnd;
  std::shared_ptr<CharacterChatData> characterChatOnBattleBegin;

  void BeginBossFight() { StartRoutine(DoBossFight()); }

 private:
  Engine::Routine DoBossFight();
};

// Lets the player reach further for a while.
class OnboardingEffectModifier : public Engine::Component {
 public:
  std::string guid;

  void IncreaseRange() const;
  // To nothing: no hook flies any more.
  void RemoveRange() const;
  void OnDestroyed() override;
};

}  // namespace Kelbo

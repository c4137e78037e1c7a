#pragma once

#include <memory>

#include "Catch/Characters/ISuckable.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class ParticleSystem;
class SpriteRenderer;
class StateMachine;
}  // namespace Engine

namespace Kelbo {

class AIBlackboard;
class SuckableLocked;

// Shows how a catchable thing is pulled. Stands beside it; what is not set is left out.
class SuckHandler : public Engine::Component, public ISuckFeedback {
 public:
  Engine::Ref<Engine::SpriteRenderer> spriteRenderer;
  Engine::Ref<Engine::SceneObject> spriteContainer;  // its scale says where the pull goes
  Engine::Curve suckStrengthByHitTime = Engine::Curve::Linear(0, 1, 0.4f, 0);  // seconds since a hit
  float suckStrengthMod = 1;
  Engine::Ref<Engine::StateMachine> hitAnimator, bonusHitAnimator;
  // These outlive it, each with a `Lifetime`.
  Engine::Ref<Engine::ParticleSystem> suckParticles, deathParticles, hitParticles;
  Engine::Ref<Engine::SceneObject> xpDisplay;
  Engine::Ref<SuckableLocked> lockedDisplay;

  void ApplyDamage(float damageInterval) override;
  void OnDeath() override;
  void ShowLocked() override;

  void OnStart() override;
  void OnUpdate() override;

 private:
  void UpdateMaterial() const;

  std::shared_ptr<AIBlackboard> _aiBlackboard;
  ISuckable* _suckable = nullptr;  // on the same object
  Engine::Vector2 _hitDirection{1, 0};
  float _timeSinceHit = 10000;
  float _damageInterval = 0;
};

// Tells the picture beside it how its texture is divided.
class SuckAnim : public Engine::Component {
 public:
  Engine::Vector2Int texCount{1, 1};
  void OnCreated() override;
};

}  // namespace Kelbo

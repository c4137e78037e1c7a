#pragma once

#include <array>
#include <memory>

#include "Catch/Heroes/Abilities/HeroAbilityController.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Vector3.h"

namespace Engine {
class LineRenderer;
class ParticleSystem;
class Template;
}  // namespace Engine

// What abilities can do. Their value is that of the hero.
namespace Kelbo {

class DropTable;

// The value is a share of the player's damage.
class HeroAbilityApplyDamageEffect : public HeroAbilityEffect {
 public:
  void Activate(float value, const AIBlackboard& blackboard) override;
};

// The value is a share of the player's health.
class HeroAbilityHealEffect : public HeroAbilityEffect {
 public:
  void Activate(float value, const AIBlackboard& blackboard) override;
};

// The value is the time, in seconds.
class HeroAbilityApplyStatusEffectDynamicDuration : public HeroAbilityEffect {
 public:
  StatusEffect effect = StatusEffect::Stun;
  void Activate(float value, const AIBlackboard& blackboard) override;
};

// The value is that of the status.
class HeroAbilityApplyStatusEffectFixedDuration : public HeroAbilityEffect {
 public:
  StatusEffect effect = StatusEffect::Stun;
  float duration = 1;  // seconds
  void Activate(float value, const AIBlackboard& blackboard) override;
};

// Something that shows on the target.
class HeroAbilitySpawnObjectEffect : public HeroAbilityEffect {
 public:
  std::shared_ptr<Engine::Template> vfx;
  void Activate(float value, const AIBlackboard& blackboard) override;

 protected:
  Engine::SceneObject& Spawn() const;
};

// The same for so many seconds.
class HeroAbilitySpawnObjectEffectLifetime : public HeroAbilitySpawnObjectEffect {
 public:
  void Activate(float value, const AIBlackboard& blackboard) override;
};

// A beam that charges and then hurts for as long as the ability lasts. The value is a
// share of the player's damage.
class HeroAbilitySpawnRayEffect : public HeroAbilityEffect {
 public:
  std::shared_ptr<Engine::Template> rayChargePrefab;  // with particles
  std::shared_ptr<Engine::Template> rayPrefab;        // with a line
  std::shared_ptr<Engine::Template> rayBeginPrefab, rayEndPrefab;
  float rayChargeTime = 2, rayGrowTime = 0.4f;  // seconds
  float rayWidth = 0.4f;

  void Activate(float value, const AIBlackboard& blackboard) override;
  void UpdateEffect() override;

 private:
  void ShowRay() const;

  Engine::Ref<Engine::ParticleSystem> _charge;
  Engine::Ref<Engine::LineRenderer> _ray;
  std::array<Engine::Ref<Engine::SceneObject>, 2> _ends;
  float _aliveTime = 0;
  float _dps = 0;
};

// Pays for each so many metres that the target moves, which is the value.
class HeroAbilityRewardOnMovementEffect : public HeroAbilityEffect {
 public:
  std::shared_ptr<DropTable> rewards;
  std::shared_ptr<Engine::Template> vfx;

  void Activate(float value, const AIBlackboard& blackboard) override;
  void UpdateEffect() override;
  std::string effectString() const override;

 private:
  void Pay() const;

  float _stepInterval = 0;
  float _accumulatedMovement = 0;  // since the last reward
  Engine::Vector3 _lastPosition;   // of the target
};

// Lets an animation colour a line.
class LineColor : public Engine::Component {
 public:
  Engine::Color lineColor = Engine::Color::White;
  Engine::Ref<Engine::LineRenderer> line;
  void OnUpdate() override;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Core/ICatchInteractable.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class AIBlackboard;
class HeroData;

// Finds whom an ability is for. Shared by all heroes that have one of its kind.
class HeroAbilityTargeter : public Engine::Asset {
 public:
  using Target = Engine::Ref<ICatchInteractable>;

  virtual Target GetTarget() const = 0;
  // Whether an ability that has begun goes on: while the target exists.
  virtual bool ValidateTarget(const Target& target) const;
};

// Decides when an ability takes effect. Stands on its object.
class HeroAbilityActivator : public Engine::Component {
 public:
  // Whether the ability ends once it has taken effect.
  virtual bool canDestroy() const { return true; }
  void Init(const Engine::Ref<ICatchInteractable>& target) { _target = target; }
  // Called in each frame until it says yes.
  virtual bool UpdateActivator() = 0;

 protected:
  Engine::Ref<ICatchInteractable> _target;
};

// What an ability does to its target. Any number stand on its object.
class HeroAbilityEffect : public Engine::Component {
 public:
  void Init(const Engine::Ref<ICatchInteractable>& target) { _target = target; }
  virtual void Activate(float value, const AIBlackboard& blackboard) = 0;
  // In each frame from then on.
  virtual void UpdateEffect() {}
  // Shown over the hero.
  virtual std::string effectString() const { return ""; }

 protected:
  Engine::Ref<ICatchInteractable> _target;
};

enum class HeroAttributeType { Damage, Health, Resource };

// One use of a hero's ability: waits for its activator, then lets its effects work
// until the target is gone. Screens read what it is like from its template.
class HeroAbilityController : public Engine::Component {
 public:
  HeroAttributeType attributeType = HeroAttributeType::Damage;
  std::string description;
  std::string valueFormat = "{0}";
  bool isPercentage = false;  // the value is shown × 100
  std::shared_ptr<HeroAbilityTargeter> targeter;
  bool childToHero = false;  // goes with the hero

  std::vector<HeroAbilityEffect*> effects() const;
  // The first one that has something to say.
  std::string EffectText() const;
  void Init(const std::shared_ptr<HeroData>& data, const Engine::Ref<ICatchInteractable>& target);

  void OnUpdate() override;

 private:
  bool Activate();

  std::shared_ptr<HeroData> _data;
  Engine::Ref<ICatchInteractable> _target;
  bool _hasActivated = false;
};

}  // namespace Kelbo

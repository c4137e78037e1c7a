#pragma once

#include <vector>

#include "Engine/Physics/Contact.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PropertyFor.h"

namespace Kelbo {

// What an instance touched in this frame. Instances that are gone do not count.
struct CollisionsSettings {
  Setting<bool> isTrigger{"isTrigger", "Can be walked through"};
};
class InstanceCollisions final : public InstanceProperty,
                                 public IColliderProvider,
                                 public CollisionsSettings {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::ClearContacts;

  // Began in this frame, with each instance once, in order; `Stay` went on; `Exit` ended.
  enum class Phase { Enter, Stay, Exit };
  std::vector<Instance*> GetCollided(Phase phase = Phase::Enter) const;
  // The first that passes the test; null if there is none.
  template <class Test>
  Instance* FindCollided(Test test, Phase phase = Phase::Enter) const {
    for (const auto& each : Contacts(phase))
      if (Instance* other = each.Get(); other && test(*other)) return other;
    return nullptr;
  }
  Instance* GetCollided(const Entity& entity, Phase phase = Phase::Enter) const;
  Instance* GetCollided(const Tags& tags, Phase phase = Phase::Enter) const;
  std::vector<Instance*> GetCollided(const std::vector<Engine::Ref<Entity>>& entities) const;
  // Whose entity has property T.
  template <class T>
  std::vector<Instance*> GetCollidedInstanceByProperty() const {
    std::vector<Instance*> found;
    for (Instance* other : GetCollided())
      if (other->GetEntity().template HasProperty<T>()) found.push_back(other);
    return found;
  }

  // With an instance or the terrain.
  bool HasCollided() const;
  // Has hit what is no trigger, or the terrain.
  bool HasCollidedWithSolid() const;
  bool HasCollidedWithTerrain() const { return _collidesWithTerrain && IsOfThisFrame(); }
  // Not by standing, walking or sliding on it.
  bool HasHitTerrain() const { return _hasHitTerrain && IsOfThisFrame(); }
  bool CollidesWithPlayer() const;
  bool IsOverlappingPoint(Engine::Vector3 point) const;

  bool IsTrigger() const { return isTrigger.Value(); }
  // Of all colliders. What falls by itself still stands on the ground.
  void SetTrigger(bool trigger);
  void SetBouncinessFriction(float bounciness, float friction);
  void DestroyCollider(Engine::SceneObject& object) override;
  void DestroyCollider(Engine::Collider* collider) override;

  void Forget() override;
  // For the detectors.
  void Record(Phase phase, const Engine::Collider& other);

  void OnInstanceReloaded() override;
  void StartProperty(Game& game) override;
  void FixedUpdateProperty(Game&) override { ++_stepsOffTerrain; }
  void TogglePropertyEnabled(bool enabled) override;
  void OnParameterUpdated() override;
  void OnLateUpdate() override { Forget(); }

 private:
  void Watch(Engine::SceneObject& object);
  bool IsHit(Phase phase) const;
  // What vanishes when it is touched was still touched for all who ask in this frame.
  // Nobody clears its contacts afterwards, so old ones are told by their frame.
  bool IsOfThisFrame() const;
  const std::vector<Engine::Ref<Instance>>& Contacts(Phase phase) const;

  std::vector<Engine::Ref<Instance>> _contacts[3];
  bool _collidesWithTerrain = false;
  bool _hasHitTerrain = false;
  bool _falls = false;    // by itself
  bool _isGhost = false;  // nothing stops it
  int _stepsOffTerrain = 0;
  double _lastOnTerrain = 0;
  int64_t _frame = -1;  // in which they were recorded
  float _bounciness = 0;
  float _friction = 0.6f;
  std::vector<Engine::Ref<Engine::Collider>> _colliders;
};

// Tells whose a collider is. One without `collisions` only does that.
class InstanceCollisionDetector final : public Engine::Component, public Engine::ContactListener {
 public:
  Engine::Ref<Instance> instance;
  Engine::Ref<InstanceCollisions> collisions;

  // Null for a collider that belongs to none.
  static Instance* FindInstance(const Engine::Collider& collider);

  void OnContactEnter(const Engine::Contact& contact) override;
  void OnContactStay(const Engine::Contact& contact) override;
  void OnContactExit(const Engine::Contact& contact) override;

 private:
  void Forward(InstanceCollisions::Phase phase, const Engine::Contact& contact);
};

class CollisionsProperty final : public PropertyFor<InstanceCollisions, CollisionsSettings> {
 public:
  CollisionsProperty();
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>

#include "Behaviours/GoalProperties.h"
#include "Behaviours/InstanceTimer.h"
#include "Storage/ParameterEnums.h"

// What comes, goes, shows and hides during a run.
namespace Kelbo {

class InstanceSkin;
template <class E>
class TypedEnumParameterType;

// Declares the kinds of this file.
void RegisterSpawnProperties(Engine::AssetStore& assets);

// Makes instances of an entity, again and again. Those make none themselves.
class InstancePropertySpawn final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertySpawn>& f);
  void UpdateProperty(Game& game) override;

 private:
  Engine::Vector3 ChoosePosition() const;

  InstanceParameter<Engine::Ref<Entity>> _entity;
  InstanceParameter<Number> _interval;
  InstanceParameterEnum<SpawnPositionStrategy> _spawnPositionStrategy;
  InstanceParameter<bool> _isSpawned;
  int _spawnRadius = 0;
  InstanceTimer _timer;
};
class PropertySpawn final : public PropertyOf<PropertySpawn, InstancePropertySpawn> {
 public:
  static void Describe(Engine::Fields<PropertySpawn>& f);
  PropertySpawn();

  int spawnRadius = 3;

 private:
  std::shared_ptr<EntityParameterType> _entity;
  std::shared_ptr<NumberParameterType> _interval;
  std::shared_ptr<TypedEnumParameterType<SpawnPositionStrategy>> _spawnPositionStrategy;
  // Kept with the instance: it must not start to spawn after a change of worlds.
  std::shared_ptr<BoolParameterType> _isSpawned;
  std::shared_ptr<NumberParameterType> _timer;
};

// A touch turns all instances of one entity into another one.
class InstancePropertySwapEntitiesOnCollision final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertySwapEntitiesOnCollision>& f);
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Engine::Ref<Entity>> _collideWithEntity;
  InstanceParameter<Engine::Ref<Entity>> _targetEntity;
  InstanceParameter<Engine::Ref<Entity>> _replaceWithEntity;
  Engine::Ref<InstanceCollisions> _collisions;
};
class PropertySwapEntitiesOnCollision final
    : public PropertyOf<PropertySwapEntitiesOnCollision, InstancePropertySwapEntitiesOnCollision> {
 public:
  static void Describe(Engine::Fields<PropertySwapEntitiesOnCollision>& f);
  PropertySwapEntitiesOnCollision();

 private:
  std::shared_ptr<EntityParameterType> _collideWithEntity;
  std::shared_ptr<EntityParameterType> _targetEntity;
  std::shared_ptr<EntityParameterType> _replaceWithEntity;
};

// A touch shows or hides all instances of an entity.
class InstancePropertySetVisibilityOnCollision final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertySetVisibilityOnCollision>& f);
  void StartProperty(Game& game) override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override;
  void UpdateProperty(Game& game) override;

 private:
  void HideIfInvisible();

  InstanceParameter<Engine::Ref<Entity>> _collideWithEntity;
  InstanceParameter<Engine::Ref<Entity>> _targetEntity;
  InstanceParameterEnum<VisibilityControl> _visibilityControl;
  InstanceParameter<bool> _isInvisible;
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstanceSkin> _skin;
};
class PropertySetVisibilityOnCollision final
    : public PropertyOf<PropertySetVisibilityOnCollision, InstancePropertySetVisibilityOnCollision> {
 public:
  static void Describe(Engine::Fields<PropertySetVisibilityOnCollision>& f);
  PropertySetVisibilityOnCollision();

 private:
  std::shared_ptr<EntityParameterType> _collideWithEntity;
  std::shared_ptr<EntityParameterType> _targetEntity;
  std::shared_ptr<TypedEnumParameterType<VisibilityControl>> _visibilityControl;
  std::shared_ptr<BoolParameterType> _isInvisible;
};

// Shows, or hides, its instance when the objectives are met.
class InstancePropertySetActiveAfter final : public InstanceObjectives {
 public:
  static void Describe(Engine::Fields<InstancePropertySetActiveAfter>& f);
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  bool _shouldSetActive = true;
};
class PropertySetActiveAfter final
    : public PropertyOf<PropertySetActiveAfter, InstancePropertySetActiveAfter, ObjectivesProperty> {
 public:
  static void Describe(Engine::Fields<PropertySetActiveAfter>& f);
  PropertySetActiveAfter();

 private:
  std::shared_ptr<BoolParameterType> _shouldSetActive;
};

// Speaks to the player who touches it.
class InstancePropertyDialogue final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyDialogue>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<std::string> _text;
  float _showDuration = 0;
  float _cooldown = 0;  // until then, in the game's time
  Engine::Ref<InstanceCollisions> _collisions;
};
class PropertyDialogue final : public PropertyOf<PropertyDialogue, InstancePropertyDialogue> {
 public:
  static void Describe(Engine::Fields<PropertyDialogue>& f);
  PropertyDialogue();

  float showDuration = 3;

 private:
  std::shared_ptr<StringParameterType> _text;
};

}  // namespace Kelbo

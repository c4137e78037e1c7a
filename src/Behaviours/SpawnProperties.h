#pragma once

#include <string>

#include "Behaviours/GoalProperties.h"
#include "Behaviours/InstanceTimer.h"
#include "Storage/ParameterEnums.h"

// What comes, goes, shows and hides during a run.
namespace Kelbo {

class InstanceSkin;

// Declares the kinds of this file.
void RegisterSpawnProperties(Engine::AssetStore& assets);

// Makes instances of an entity, again and again. Those make none themselves.
struct SpawnSettings {
  Setting<Entity> entity{"entity", "What"};
  Setting<Number> interval{"interval", "Every so many seconds", NumberBetween(0.5f, 60, 3)};
  Setting<SpawnPositionStrategy> spawnPositionStrategy{"spawnPositionStrategy", "Where",
                                                       Choice(SpawnPositionStrategy::SpawnerPosition)};
  // Kept with the instance: it must not start to spawn after a change of worlds.
  Setting<bool> isSpawned{"isSpawned", "Was made by another", Memory(false)};
  InstanceTimer timer;
  int spawnRadius = 3;
};
class InstancePropertySpawn final : public InstanceProperty, public SpawnSettings {
 public:
  void UpdateProperty(Game& game) override;

 private:
  Engine::Vector3 ChoosePosition() const;
};
class PropertySpawn final : public PropertyFor<InstancePropertySpawn, SpawnSettings> {
 public:
  PropertySpawn();
};

// A touch turns all instances of one entity into another one.
struct SwapSettings {
  Setting<Entity> collideWithEntity{"collideWithEntity", "Who must touch it"};
  Setting<Entity> targetEntity{"targetEntity", "Turns every"};
  Setting<Entity> replaceWithEntity{"replaceWithEntity", "Into"};
};
class InstancePropertySwapEntitiesOnCollision final : public InstanceProperty, public SwapSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertySwapEntitiesOnCollision>& f);
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  Engine::Ref<InstanceCollisions> _collisions;
};
class PropertySwapEntitiesOnCollision final
    : public PropertyFor<InstancePropertySwapEntitiesOnCollision, SwapSettings> {
 public:
  PropertySwapEntitiesOnCollision();
};

// A touch shows or hides all instances of an entity.
struct SetVisibilitySettings {
  Setting<Entity> collideWithEntity{"collideWithEntity", "Who must touch it"};
  Setting<VisibilityControl> visibilityControl{"visibilityControl", "What it does",
                                               Choice(VisibilityControl::Toggle)};
  Setting<Entity> targetEntity{"targetEntity", "With every"};
  Setting<bool> isInvisible{"isInvisible", "The switch", Switch(false, "Is invisible", "Can be seen")};
};
class InstancePropertySetVisibilityOnCollision final : public InstanceProperty, public SetVisibilitySettings {
 public:
  static void Describe(Engine::Fields<InstancePropertySetVisibilityOnCollision>& f);
  void StartProperty(Game& game) override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override;
  void UpdateProperty(Game& game) override;

 private:
  void HideIfInvisible();

  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstanceSkin> _skin;
};
class PropertySetVisibilityOnCollision final
    : public PropertyFor<InstancePropertySetVisibilityOnCollision, SetVisibilitySettings> {
 public:
  PropertySetVisibilityOnCollision();
};

// Shows, or hides, its instance when the objectives are met.
struct SetActiveAfterSettings {
  Setting<bool> shouldSetActive{"shouldSetActive", "Then it", Switch(true, "Appears", "Vanishes")};
};
class InstancePropertySetActiveAfter final : public InstanceObjectives, public SetActiveAfterSettings {
 public:
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;
};
class PropertySetActiveAfter final
    : public PropertyFor<InstancePropertySetActiveAfter, SetActiveAfterSettings, ObjectivesSettings>,
      public IObjectives {
 public:
  PropertySetActiveAfter();
  bool WantsAllOf(const Entity& entity, const PropertyState& state) const override {
    return NamesAllOf(entity, state);
  }
};

// Speaks to the player who touches it.
struct DialogueSettings {
  Setting<std::string> text{"text", "Says", [](auto& type) { type.defaultValue = "Hello!"; }};
  float showDuration = 3;
};
class InstancePropertyDialogue final : public InstanceProperty, public DialogueSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyDialogue>& f);
  void UpdateProperty(Game& game) override;

 private:
  float _cooldown = 0;  // until then, in the game's time
  Engine::Ref<InstanceCollisions> _collisions;
};
class PropertyDialogue final : public PropertyFor<InstancePropertyDialogue, DialogueSettings> {
 public:
  PropertyDialogue();
};

}  // namespace Kelbo

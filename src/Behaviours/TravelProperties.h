#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Routine.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Engine {
class AssetStore;
class AudioClip;
}  // namespace Engine

namespace Kelbo {

class CollisionsProperty;
class EffectParameterType;
class EntityParameterType;
class InstanceCollisions;
class InstancePropertyAudio;
class InstancePropertyEffects;
class EffectAsset;

// Declares the kinds of this file.
void RegisterTravelProperties(Engine::AssetStore& assets);

// Sends whoever of an entity touches it to an instance of another one.
class InstancePropertyTeleport final : public InstanceProperty {
 public:
  // Of the place where somebody arrives, so that it does not send them back at once.
  static constexpr float cooldownDuration = 0.5f;
  static void Describe(Engine::Fields<InstancePropertyTeleport>& f);

  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  Instance* ChooseTarget(const Game& game) const;

  InstanceParameter<Engine::Ref<Entity>> _teleportTo;
  InstanceParameter<Engine::Ref<Entity>> _entityToTeleport;
  std::shared_ptr<EffectAsset> _effect;
  bool _isValid = true;
  float _cooldownEndTime = 0;
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyEffects> _effects;
};

class PropertyTeleport final : public PropertyOf<PropertyTeleport, InstancePropertyTeleport> {
 public:
  static void Describe(Engine::Fields<PropertyTeleport>& f);
  PropertyTeleport();

 private:
  std::shared_ptr<EntityParameterType> _teleportTo;
  std::shared_ptr<EntityParameterType> _entityToTeleport;
  std::shared_ptr<EffectParameterType> _effect;
};

// Takes the player to another world. Where to, the game's portal links say, which
// its entity holds.
class InstancePropertyPortal final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyPortal>& f);
  void UpdateProperty(Game& game) override;

 private:
  Engine::Routine Enter(Engine::Ref<Game> game);

  std::string _portalSound;
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyAudio> _audio;
};
class PropertyPortal final : public PropertyOf<PropertyPortal, InstancePropertyPortal> {
 public:
  static void Describe(Engine::Fields<PropertyPortal>& f);
  PropertyPortal();

  std::string portalSound = "Portal";
};

}  // namespace Kelbo

#pragma once

#include <string>

#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/Routine.h"
#include "Runtime/Entity.h"
#include "Runtime/PropertyFor.h"

namespace Kelbo {

class InstanceCollisions;
class InstancePropertyAudio;
class InstancePropertyEffects;

// Declares the kinds of this file.
void RegisterTravelProperties(Engine::AssetStore& assets);

// Sends whoever of an entity touches it to an instance of another one.
struct TeleportSettings {
  Setting<Entity> entityToTeleport{"entityToTeleport", "Sends"};
  Setting<Entity> teleportTo{"teleportTo", "To"};
  SharedSetting<EffectAsset> effect{"effect", "Effect"};
};
class InstancePropertyTeleport final : public InstanceProperty, public TeleportSettings {
 public:
  // Of the place where somebody arrives, so that it does not send them back at once.
  static constexpr float cooldownDuration = 0.5f;
  static void Describe(Engine::Fields<InstancePropertyTeleport>& f);

  void StartProperty(Game& game) override;
  void FixedUpdateProperty(Game&) override { _hasStepped = true; }
  void UpdateProperty(Game& game) override;

 private:
  Instance* ChooseTarget(const Game& game) const;

  bool _isValid = true;
  bool _isFromCheckpoint = false;  // until physics has told who stands on it
  bool _hasStepped = false;
  float _cooldownEndTime = 0;
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyEffects> _effects;
};
class PropertyTeleport final : public PropertyFor<InstancePropertyTeleport, TeleportSettings> {
 public:
  PropertyTeleport();
};

// Takes the player to another world.
struct PortalSettings {
  // The map of worlds joins them: here there is nothing to choose.
  SharedSetting<PortalLinksParameterType> portalLinks{"portalLinks", "Leads to",
                                                      [](auto& type) { type.SetHidden(true); }};
  std::string portalSound = "Portal";
};
class InstancePropertyPortal final : public InstanceProperty, public PortalSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyPortal>& f);
  void UpdateProperty(Game& game) override;

 private:
  Engine::Routine Enter(Engine::Ref<Game> game);

  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyAudio> _audio;
};
class PropertyPortal final : public PropertyFor<InstancePropertyPortal, PortalSettings> {
 public:
  PropertyPortal();
};

}  // namespace Kelbo

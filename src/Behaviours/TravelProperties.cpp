#include "Behaviours/TravelProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Storage/ParameterKinds.h"
#include "Tables/EffectsLibrary.h"

namespace Kelbo {

// ---- Teleports

void PropertyTeleport::Describe(Engine::Fields<PropertyTeleport>& f) {
  f.Base<Property>()
      .Bind("teleportTo", &PropertyTeleport::_teleportTo)
      .Bind("entityToTeleport", &PropertyTeleport::_entityToTeleport)
      .Bind("effect", &PropertyTeleport::_effect);
}
void InstancePropertyTeleport::Describe(Engine::Fields<InstancePropertyTeleport>& f) {
  f.Bind("teleportTo", &InstancePropertyTeleport::_teleportTo)
      .Bind("entityToTeleport", &InstancePropertyTeleport::_entityToTeleport)
      .Bind("effect", &InstancePropertyTeleport::_effect)
      .Require<CollisionsProperty>(&InstancePropertyTeleport::_collisions)
      .Require<PropertyEffects>(&InstancePropertyTeleport::_effects);
}

PropertyTeleport::PropertyTeleport() {
  guid = "d65cee3f-8594-4535-bef8-08223b3c5874";
  handlerName = "Teleporter";
  description = "Sends whoever touches it to another place in the world.";
  _entityToTeleport = AddParameter<EntityParameterType>("entityToTeleport", "Sends",
                                                        [](auto& type) { type.isPerInstance = true; });
  _teleportTo =
      AddParameter<EntityParameterType>("teleportTo", "To", [](auto& type) { type.isPerInstance = true; });
  _effect = AddParameter<EffectParameterType>("effect", "Effect");
}

void InstancePropertyTeleport::StartProperty(Game&) {
  if (_teleportTo.Value() != _entityToTeleport.Value()) return;
  Engine::Log::Warning("Trying to teleport to itself", this);
  _isValid = false;
}

void InstancePropertyTeleport::UpdateProperty(Game& game) {
  if (!_isValid || !_entityToTeleport.Value() || game.elapsedTime < _cooldownEndTime) return;
  Instance* traveller = _collisions->GetCollided(*_entityToTeleport.Value());
  Instance* target = traveller ? ChooseTarget(game) : nullptr;
  if (!target) return;
  _effects->PlayEffect(_effect.get());
  traveller->SetPosition(target->GetTransform().Position());
  if (auto* other = target->GetProperty<InstancePropertyTeleport>())
    other->_cooldownEndTime = game.elapsedTime + cooldownDuration;
}

Instance* InstancePropertyTeleport::ChooseTarget(const Game& game) const {
  const Stage& stage = *game.GetStage();
  std::vector<Instance*> targets;
  if (_teleportTo.Value())
    for (const auto& each : stage.GetInstances(*_teleportTo.Value()))
      if (each != &GetInstance() && !stage.IsDestroyed(each.Get())) targets.push_back(each.Get());
  if (targets.empty()) return nullptr;
  return targets[size_t(Engine::App::Current().random.Range(0, int(targets.size())))];
}

// ---- Portals

void PropertyPortal::Describe(Engine::Fields<PropertyPortal>& f) {
  f.Base<Property>().Bind("portalSound", &PropertyPortal::portalSound);
}
void InstancePropertyPortal::Describe(Engine::Fields<InstancePropertyPortal>& f) {
  f.Bind("portalSound", &InstancePropertyPortal::_portalSound)
      .Require<CollisionsProperty>(&InstancePropertyPortal::_collisions)
      .Require<PropertyAudio>(&InstancePropertyPortal::_audio);
}

PropertyPortal::PropertyPortal() {
  guid = "1d6cb2d0-6a9d-4eaa-8857-bf3dbd2d96bf";
  handlerName = "Portal";
  isRequired = true;
  description = "Takes the player to another world.";
  // The map of worlds joins them: here there is nothing to choose.
  AddParameter<PortalLinksParameterType>("portalLinks", "Leads to", [](auto& type) { type.SetHidden(true); });
}

void InstancePropertyPortal::UpdateProperty(Game& game) {
  if (!_collisions->CollidesWithPlayer() || !PresenceOf(GetInstance()).canWait) return;
  _audio->PlaySound(_portalSound);
  StartRoutine(Enter(&game));
}

// All others finish their turn in this world first.
Engine::Routine InstancePropertyPortal::Enter(Engine::Ref<Game> game) {
  co_await Engine::Wait::EndOfFrame();
  if (game) game->EnterPortal(GetInstance().Guid(), GetInstance().GetEntity());
}

void RegisterTravelProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyTeleport>("Teleport");
  assets.Declare<PropertyPortal>("Portal");
}

}  // namespace Kelbo

#include "Behaviours/TravelProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"

namespace Kelbo {

// ---- Teleports

void InstancePropertyTeleport::Describe(Engine::Fields<InstancePropertyTeleport>& f) {
  f.Require<CollisionsProperty>(&InstancePropertyTeleport::_collisions)
      .Require<PropertyEffects>(&InstancePropertyTeleport::_effects);
}

PropertyTeleport::PropertyTeleport()
    : PropertyFor("d65cee3f-8594-4535-bef8-08223b3c5874", "Teleporter",
                  "Sends whoever touches it to another place in the world.") {}

void InstancePropertyTeleport::StartProperty(Game&) {
  _isFromCheckpoint = GetInstance().state == ExecutionState::Update;
  _hasStepped = false;
  if (teleportTo.Value() != entityToTeleport.Value()) return;
  Engine::Log::Warning("Trying to teleport to itself", this);
  _isValid = false;
}

void InstancePropertyTeleport::UpdateProperty(Game& game) {
  // Who stood here when the checkpoint was stored has not stepped on it anew.
  if (_isFromCheckpoint) {
    _isFromCheckpoint = !_hasStepped;
    return;
  }
  if (!_isValid || !entityToTeleport.Value() || game.Now() < _cooldownEndTime) return;
  Instance* traveller = _collisions->GetCollided(*entityToTeleport.Value());
  Instance* target = traveller ? ChooseTarget(game) : nullptr;
  if (!target) return;
  _effects->PlayEffect(effect.Value().get());
  traveller->SetPosition(target->GetTransform().Position());
  if (auto* other = target->GetProperty<InstancePropertyTeleport>())
    other->_cooldownEndTime = game.Now() + cooldownDuration;
}

Instance* InstancePropertyTeleport::ChooseTarget(const Game& game) const {
  const Stage& stage = *game.GetStage();
  std::vector<Instance*> targets;
  if (teleportTo.Value())
    for (const auto& each : stage.GetInstances(*teleportTo.Value()))
      if (each != &GetInstance() && !stage.IsDestroyed(each.Get())) targets.push_back(each.Get());
  if (targets.empty()) return nullptr;
  return targets[size_t(Engine::App::Current().random.Range(0, int(targets.size())))];
}

// ---- Portals

void InstancePropertyPortal::Describe(Engine::Fields<InstancePropertyPortal>& f) {
  f.Require<CollisionsProperty>(&InstancePropertyPortal::_collisions)
      .Require<PropertyAudio>(&InstancePropertyPortal::_audio);
}

PropertyPortal::PropertyPortal()
    : PropertyFor("1d6cb2d0-6a9d-4eaa-8857-bf3dbd2d96bf", "Portal", "Takes the player to another world.") {
  isRequired = true;
}

void InstancePropertyPortal::UpdateProperty(Game& game) {
  if (!_collisions->CollidesWithPlayer() || !PresenceOf(GetInstance()).canWait) return;
  StartRoutine(Enter(&game));
}

// All others finish their turn in this world first.
Engine::Routine InstancePropertyPortal::Enter(Engine::Ref<Game> game) {
  co_await Engine::Wait::EndOfFrame();
  if (!game) co_return;
  const auto world = game->CurrentWorld();
  game->EnterPortal(GetInstance().Guid(), GetInstance().GetEntity());
  if (game->CurrentWorld() != world) _audio->PlayEverywhere(portalSound);
}

void RegisterTravelProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyTeleport>("Teleport");
  assets.Declare<PropertyPortal>("Portal");
}

}  // namespace Kelbo

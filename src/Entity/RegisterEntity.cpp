/*
 * Fills an asset store with the property kinds of the entity layer. Most of the work is handed to
 * one function per group, while a few single kinds are declared here directly. The calls run in
 * sequence on the same store, so whatever a group looks up while it registers has to be there by
 * then.
 */
#include "Entity/RegisterEntity.h"

#include "Engine/Assets/AssetStore.h"
#include "Entity/AttackProperties.h"
#include "Entity/CameraProperties.h"
#include "Entity/ContentKinds.h"
#include "Entity/DamageProperties.h"
#include "Entity/EffectProperties.h"
#include "Entity/GoalProperties.h"
#include "Entity/HealthProperties.h"
#include "Entity/InstanceAnimation.h"
#include "Entity/InstanceCollisions.h"
#include "Entity/InstanceSkinUI.h"
#include "Entity/InterfaceControls.h"
#include "Entity/InterfaceDisplays.h"
#include "Entity/LegacyCombat.h"
#include "Entity/LegacyPhysics.h"
#include "Entity/MovementKinds.h"
#include "Entity/PickupProperties.h"
#include "Entity/PropProperties.h"
#include "Entity/ScreenElements.h"
#include "Entity/SkinKinds.h"
#include "Entity/SpawnProperties.h"
#include "Entity/TravelProperties.h"
#include "Entity/TurretProperty.h"
#include "Entity/WorldProperties.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

void RegisterEntity(Engine::AssetStore& assets) {
  RegisterScreenElements(assets);
  RegisterTagProperties(assets);
  assets.Declare<CollisionsProperty>("Collisions");
  RegisterEffectProperties(assets);
  RegisterTravelProperties(assets);
  // Does more than declare: it also appends a "Steering" group to the PropertyUpdateConfig from
  // the store and makes the controllable, movable and pushable kinds exclude one another. A second
  // run on the same objects would append all of that again.
  RegisterMovementKinds(assets);
  RegisterHealthProperties(assets);
  RegisterDamageProperties(assets);
  RegisterGoalProperties(assets);
  RegisterSpawnProperties(assets);
  RegisterPropProperties(assets);
  RegisterPickupProperties(assets);
  RegisterAttackProperties(assets);
  assets.Declare<PropertyTurret>("Turret");
  assets.Declare<SkinPropertyUI>("SkinUI");
  RegisterSkinKinds(assets);
  // Declares the "Image" and "Text" kinds, whose instances draw on the skins of other properties.
  RegisterContentKinds(assets);
  assets.Declare<AnimationProperty>("Animation");
  RegisterCameraProperties(assets);
  RegisterWorldProperties(assets);
  RegisterInterfaceDisplays(assets);
  RegisterInterfaceControls(assets);
  RegisterLegacyPhysics(assets);
  RegisterLegacyCombat(assets);
}

}  // namespace Kelbo

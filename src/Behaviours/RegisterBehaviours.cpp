#include "Behaviours/RegisterBehaviours.h"

#include "Behaviours/AttackProperties.h"
#include "Behaviours/CameraProperties.h"
#include "Behaviours/ContentKinds.h"
#include "Behaviours/DamageProperties.h"
#include "Behaviours/EffectProperties.h"
#include "Behaviours/GoalProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Behaviours/InterfaceControls.h"
#include "Behaviours/InterfaceDisplays.h"
#include "Behaviours/LegacyCombat.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/MovementKinds.h"
#include "Behaviours/PickupProperties.h"
#include "Behaviours/PropProperties.h"
#include "Behaviours/ScreenElements.h"
#include "Behaviours/SkinKinds.h"
#include "Behaviours/SpawnProperties.h"
#include "Behaviours/TravelProperties.h"
#include "Behaviours/TurretProperty.h"
#include "Behaviours/WorldProperties.h"
#include "Engine/Assets/AssetStore.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

void RegisterBehaviours(Engine::AssetStore& assets) {
  RegisterScreenElements(assets);
  RegisterTagProperties(assets);
  assets.Declare<CollisionsProperty>("Collisions");
  RegisterEffectProperties(assets);
  RegisterTravelProperties(assets);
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

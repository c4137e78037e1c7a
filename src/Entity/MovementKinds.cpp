#include "Entity/MovementKinds.h"

#include "Engine/Assets/AssetStore.h"
#include "Entity/ControlProperties.h"
#include "Entity/MovableProperties.h"
#include "Entity/NavigationProperties.h"
#include "Entity/PerAxisProperties.h"
#include "Entity/PushableProperty.h"
#include "Entity/SteeringProperties.h"
#include "Runtime/PropertyUpdateConfig.h"

namespace Kelbo {

void RegisterMovementKinds(Engine::AssetStore& assets) {
  RegisterControllableProperty(assets);
  RegisterControlProperties(assets);
  RegisterSteeringProperties(assets);
  RegisterMovableProperties(assets);
  RegisterPushableProperty(assets);
  RegisterNavigationProperties(assets);
  RegisterPerAxisProperties(assets);

  // The last who moves a character in a frame wins: a chase goes before a walk.
  assets.Get<PropertyUpdateConfig>()->explicitUpdateGroups.push_back(
      {"Steering",
       {assets.Get<PropertyWander>(), assets.Get<PropertyRelativeMovement>(), assets.Get<PropertyDash>(),
        assets.Get<PropertyNavigation>()}});

  // An instance has one body, and only one of them can drive it.
  const std::shared_ptr<Property> drivers[] = {assets.Get<PropertyControllable>(),
                                               assets.Get<PropertyMovable>(), assets.Get<PropertyPushable>()};
  for (const auto& driver : drivers)
    for (const auto& other : drivers)
      if (other != driver) driver->exclusions.push_back(other);
}

}  // namespace Kelbo

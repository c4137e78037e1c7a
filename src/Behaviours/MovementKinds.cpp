#include "Behaviours/MovementKinds.h"

#include "Behaviours/ControlProperties.h"
#include "Behaviours/MovableProperties.h"
#include "Behaviours/NavigationProperties.h"
#include "Behaviours/PerAxisProperties.h"
#include "Behaviours/PushableProperty.h"
#include "Behaviours/SteeringProperties.h"
#include "Engine/Assets/AssetStore.h"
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

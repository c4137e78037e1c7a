#include "Entity/MovementKinds.h"

#include "Engine/Assets/AssetStore.h"
#include "Entity/ControlProperties.h"
#include "Entity/MovableProperties.h"
#include "Entity/NavigationProperties.h"
#include "Entity/PerAxisProperties.h"
#include "Entity/PushableProperty.h"
#include "Entity/SteeringProperties.h"

namespace Kelbo {

void RegisterMovementKinds(Engine::AssetStore& assets) {
  RegisterControllableProperty(assets);
  RegisterControlProperties(assets);
  RegisterSteeringProperties(assets);
  RegisterMovableProperties(assets);
  RegisterPushableProperty(assets);
  RegisterNavigationProperties(assets);
  RegisterPerAxisProperties(assets);

  // An instance has one body, and only one of them can drive it.
  const std::shared_ptr<Property> drivers[] = {assets.Get<PropertyControllable>(),
                                               assets.Get<PropertyMovable>(), assets.Get<PropertyPushable>()};
  for (const auto& driver : drivers)
    for (const auto& other : drivers)
      if (other != driver) driver->exclusions.push_back(other);
}

}  // namespace Kelbo

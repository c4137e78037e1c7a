/*
 * Lists an obstacle in the app's navigation world from when it is enabled until it is disabled;
 * the list doesn't own it.
 */
#include "Engine/Navigation/NavigationObstacle.h"

#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationWorld.h"

namespace Engine {

void NavigationObstacle::OnEnabled() { App::Current().System<NavigationWorld>().obstacles.push_back(this); }
void NavigationObstacle::OnDisabled() {
  std::erase(App::Current().System<NavigationWorld>().obstacles, this);
}

}  // namespace Engine

#pragma once

#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {

// A box, often a moving one, that agents walk around. It leaves the mesh as it is.
class NavigationObstacle : public Component {
 public:
  // In its object's space.
  Vector3 center, size = Vector3::One;

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace Engine

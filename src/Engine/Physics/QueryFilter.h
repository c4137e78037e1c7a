#pragma once

#include "Engine/Scene/SceneObject.h"

namespace Engine {

// Which colliders a query sees.
struct QueryFilter {
  // One bit for each layer.
  uint32_t layers = ~0u;
  bool withTriggers = true;

  template <class AnyCollider>
  bool Accepts(const AnyCollider& collider) const {
    return (withTriggers || !collider.IsTrigger()) && (layers >> (collider.Object().Layer() & 31) & 1) &&
           collider.IsLive();
  }
};

}  // namespace Engine

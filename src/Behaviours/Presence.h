#pragma once

#include "Engine/Scene/SceneObject.h"
#include "Runtime/Instance.h"

namespace Kelbo {

// What the parts of an instance do in each of its states. Kinds ask this instead of
// thinking of every state by themselves.
struct Presence {
  bool hasColliders = true;  // switched on; below a hidden object they touch nothing anyway
  bool isMoved = true;       // by physics; likewise
  bool blocksPaths = true;
  bool canWait = true;  // its routines run
};

// Of a hidden instance the kinds run on; of a disabled or destroyed one they don't.
inline constexpr Presence Hidden{.blocksPaths = false, .canWait = false};
inline constexpr Presence Disabled{.hasColliders = false, .isMoved = false, .blocksPaths = false};
inline constexpr Presence Carried{.isMoved = false};
inline constexpr Presence Destroyed{.blocksPaths = false, .canWait = false};

// Several states can hold at once.
inline Presence PresenceOf(const Instance& instance) {
  Presence presence;
  const auto apply = [&](bool holds, const Presence& state) {
    if (!holds) return;
    presence.hasColliders &= state.hasColliders;
    presence.isMoved &= state.isMoved;
    presence.blocksPaths &= state.blocksPaths;
    presence.canWait &= state.canWait;
  };
  apply(!instance.Object().IsActiveInHierarchy(), Hidden);
  apply(!instance.IsInstanceEnabled(), Disabled);
  apply(instance.GetParent() != nullptr, Carried);
  apply(instance.state == ExecutionState::Destroyed, Destroyed);
  return presence;
}

}  // namespace Kelbo

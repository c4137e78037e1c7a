#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "Engine/Core/Class.h"

// What players choose from in the settings of entities. Games store the members'
// enum objects, whose GUIDs come from the names: neither may ever change.
namespace Kelbo {

enum class ButtonShape { Square, RoundedSquare, Circle, Capsule, None };

// How an instance's collider follows its looks.
enum class DynamicBounds { Box, Tight, Boxes, BoxOverride, SphereOverride, CapsuleOverride, None };

enum class InputGesture {
  None = -1,
  Tap,
  OBSOLETE_DoubleTap,
  SwipeUp,
  SwipeLeft,
  SwipeRight,
  SwipeDown,
  JumpButton,
  InteractButton,
  Release,
  Press,
  Drag,
  UIDrag,
  Pinch,
  LongPress,
  UILongPress,
  UIRelease,
  Hold,
  FlickUp,
  FlickLeft,
  FlickRight,
  FlickDown
};

enum class MassCategory { Light, Medium, Heavy, SuperHeavy };
enum class PushDirection { ForwardBack, SideToSide, Free, Ball };
enum class RelativeMovementStyle { Chase, Flee };
enum class SpawnPositionStrategy { SpawnerPosition, AroundSpawner };
enum class UIAnchor { TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight };
enum class VisibilityControl { TurnOn, TurnOff, Toggle };
enum class WanderStyle { BackForth, ZigZag, Random, Stationary };
enum class WeaponAim { ManualAim, AutoAim };
enum class WeaponTrigger { ManualTrigger, AutoTrigger };

struct EnumMember {
  int64_t value;
  std::string_view name;
  std::string_view displayName;
};
// In the order in which they are offered; throws ArgumentError for an unknown enumeration.
std::span<const EnumMember> MembersOf(Engine::Class enumClass);

}  // namespace Kelbo

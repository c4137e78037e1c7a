#include "Storage/ParameterEnums.h"

#include <unordered_map>

#include "Engine/Core/Errors.h"
#include "Storage/WorldData.h"

namespace Kelbo {
namespace {

template <class E>
struct Member {
  E value;
  std::string_view name;
  std::string_view displayName;
};

std::unordered_map<Engine::Class, std::vector<EnumMember>> MakeTables() {
  std::unordered_map<Engine::Class, std::vector<EnumMember>> tables;
  auto add = [&]<class E>(std::initializer_list<Member<E>> members) {
    for (const Member<E>& member : members)
      tables[Engine::Class::Of<E>()].push_back({int64_t(member.value), member.name, member.displayName});
  };
  add.operator()<ButtonShape>({{ButtonShape::Square, "Square", "Square"},
                               {ButtonShape::RoundedSquare, "RoundedSquare", "Rounded"},
                               {ButtonShape::Circle, "Circle", "Circle"},
                               {ButtonShape::Capsule, "Capsule", "Capsule"},
                               {ButtonShape::None, "None", "None"}});
  add.operator()<CameraType>({{CameraType::ThirdPerson, "ThirdPerson", "Third Person"},
                              {CameraType::TopDown, "TopDown", "Top Down"},
                              {CameraType::TwoHalfD, "TwoHalfD", "2.5D"},
                              {CameraType::FirstPerson, "FirstPerson", "First Person"},
                              {CameraType::SideScrolling, "SideScrolling", "Side Scrolling"}});
  add.operator()<DynamicBounds>({{DynamicBounds::Box, "Box", "Box"},
                                 {DynamicBounds::Tight, "Tight", "Tight"},
                                 {DynamicBounds::Boxes, "Boxes", "Boxes"},
                                 {DynamicBounds::BoxOverride, "BoxOverride", "Custom Box"},
                                 {DynamicBounds::SphereOverride, "SphereOverride", "Custom Sphere"},
                                 {DynamicBounds::CapsuleOverride, "CapsuleOverride", "Custom Capsule"},
                                 {DynamicBounds::None, "None", "None"}});
  add.operator()<InputGesture>({{InputGesture::None, "None", "None"},
                                {InputGesture::Tap, "Tap", "Tap"},
                                {InputGesture::SwipeUp, "SwipeUp", "Swipe Up"},
                                {InputGesture::SwipeLeft, "SwipeLeft", "Swipe Left"},
                                {InputGesture::SwipeRight, "SwipeRight", "Swipe Right"},
                                {InputGesture::SwipeDown, "SwipeDown", "Swipe Down"},
                                {InputGesture::JumpButton, "JumpButton", "Jump Button"},
                                {InputGesture::InteractButton, "InteractButton", "Interact Button"},
                                {InputGesture::Release, "Release", "Release"},
                                {InputGesture::Press, "Press", "Press"},
                                {InputGesture::Drag, "Drag", "Drag"},
                                {InputGesture::UIDrag, "UIDrag", "Drag on Interface"},
                                {InputGesture::Pinch, "Pinch", "Pinch"},
                                {InputGesture::LongPress, "LongPress", "Long Press"},
                                {InputGesture::UILongPress, "UILongPress", "Long Press on Interface"},
                                {InputGesture::UIRelease, "UIRelease", "Release on Interface"},
                                {InputGesture::Hold, "Hold", "Hold"},
                                {InputGesture::FlickUp, "FlickUp", "Flick Up"},
                                {InputGesture::FlickLeft, "FlickLeft", "Flick Left"},
                                {InputGesture::FlickRight, "FlickRight", "Flick Right"},
                                {InputGesture::FlickDown, "FlickDown", "Flick Down"}});
  add.operator()<MassCategory>({{MassCategory::Light, "Light", "Light"},
                                {MassCategory::Medium, "Medium", "Medium"},
                                {MassCategory::Heavy, "Heavy", "Heavy"},
                                {MassCategory::SuperHeavy, "SuperHeavy", "Super Heavy"}});
  add.operator()<PushDirection>({{PushDirection::ForwardBack, "ForwardBack", "Forward and Back"},
                                 {PushDirection::SideToSide, "SideToSide", "Side to Side"},
                                 {PushDirection::Free, "Free", "Free"},
                                 {PushDirection::Ball, "Ball", "Ball"}});
  add.operator()<RelativeMovementStyle>(
      {{RelativeMovementStyle::Chase, "Chase", "Chase"}, {RelativeMovementStyle::Flee, "Flee", "Flee"}});
  add.operator()<SpawnPositionStrategy>(
      {{SpawnPositionStrategy::SpawnerPosition, "SpawnerPosition", "At its place"},
       {SpawnPositionStrategy::AroundSpawner, "AroundSpawner", "Around it"}});
  add.operator()<UIAnchor>({{UIAnchor::TopLeft, "TopLeft", "Top Left"},
                            {UIAnchor::Top, "Top", "Top"},
                            {UIAnchor::TopRight, "TopRight", "Top Right"},
                            {UIAnchor::Left, "Left", "Left"},
                            {UIAnchor::Centre, "Centre", "Centre"},
                            {UIAnchor::Right, "Right", "Right"},
                            {UIAnchor::BottomLeft, "BottomLeft", "Bottom Left"},
                            {UIAnchor::Bottom, "Bottom", "Bottom"},
                            {UIAnchor::BottomRight, "BottomRight", "Bottom Right"}});
  add.operator()<VisibilityControl>({{VisibilityControl::TurnOn, "TurnOn", "Turn On"},
                                     {VisibilityControl::TurnOff, "TurnOff", "Turn Off"},
                                     {VisibilityControl::Toggle, "Toggle", "Toggle"}});
  add.operator()<WanderStyle>({{WanderStyle::BackForth, "BackForth", "Back and Forth"},
                               {WanderStyle::ZigZag, "ZigZag", "Zigzag"},
                               {WanderStyle::Random, "Random", "Random"},
                               {WanderStyle::Stationary, "Stationary", "Stationary"}});
  add.operator()<WeaponAim>(
      {{WeaponAim::ManualAim, "ManualAim", "Manual"}, {WeaponAim::AutoAim, "AutoAim", "Automatic"}});
  add.operator()<WeaponTrigger>({{WeaponTrigger::ManualTrigger, "ManualTrigger", "Manual"},
                                 {WeaponTrigger::AutoTrigger, "AutoTrigger", "Automatic"}});
  return tables;
}

}  // namespace

std::span<const EnumMember> MembersOf(Engine::Class enumClass) {
  static const auto tables = MakeTables();
  const auto found = tables.find(enumClass);
  if (found == tables.end())
    throw Engine::ArgumentError(enumClass.Name() + " has no members to choose from.");
  return found->second;
}

}  // namespace Kelbo

#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/ParameterSetup.h"
#include "Runtime/InstanceInterfaces.h"

namespace Kelbo {

class InstancePropertyAudio;
enum class CameraType;

// Declares the kinds of this file.
void RegisterControlProperties(Engine::AssetStore& assets);

// The player's sticks steer the character, as seen by the camera.
struct ControlSettings {
  Setting<Number> speed{"speed", "Speed", NumberBetween(0, 20, 7)};
  float fpsTurnSpeed = 120;  // degrees per second
  // Below it, third-person characters only run straight back. A stick that goes
  // that far does not exist: ours turn and run in every direction.
  float thirdPersonYThreshold = -1.1f;
  // Above it, first-person characters only turn.
  float firstPersonXThreshold = 0.5f;
};
class InstancePropertyControl final : public ControllableAdapter, public ControlSettings {
 public:
  // Of the speed that the player sets, with a stick pushed to its end.
  static constexpr float joystickShare = 0.8f;

  // More fingers than that no player has.
  static constexpr size_t mostJoysticks = 10;

  // Until the instance reloads; each stick counts once.
  void AddJoystickInput(IJoystick& joystick) {
    if (std::ranges::find(_joysticks, &joystick, &Engine::Ref<IJoystick>::Get) != _joysticks.end()) return;
    std::erase_if(_joysticks, [](const auto& each) { return !each; });
    if (_joysticks.size() < mostJoysticks) _joysticks.emplace_back(&joystick);
  }

  void OnInstanceReloaded() override;
  void UpdateProperty(Game& game) override;

 private:
  struct Steering {
    Engine::Vector3 direction, facing;
  };
  // As the stick means it under a camera with this heading.
  Steering Steer(CameraType camera, const Engine::Quaternion& heading);

  std::vector<Engine::Ref<IJoystick>> _joysticks;
  CombinedJoystick _joystick;
};
class PropertyControl final : public PropertyFor<InstancePropertyControl, ControlSettings> {
 public:
  PropertyControl();
};

struct JumpSettings {
  Setting<Number> height{"height", "Height", NumberBetween(0, 10, 2)};
  std::string jumpSound = "Jump";
};
class InstancePropertyJump final : public ControllableAdapter, public JumpSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyJump>& f);
  // Only from the ground.
  void DoJump();
  // A landing is heard.
  void UpdateProperty(Game& game) override;

 private:
  float _inAir = 0;  // seconds
  Engine::Ref<InstancePropertyAudio> _audio;
};
class PropertyJump final : public PropertyFor<InstancePropertyJump, JumpSettings> {
 public:
  PropertyJump();
  Number GetHeight(const PropertyState& state) const { return height.In(state).Get(); }
};

}  // namespace Kelbo

#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "Behaviours/ControllableProperty.h"
#include "Runtime/InstanceInterfaces.h"

namespace Kelbo {

class InstancePropertyAudio;
class NumberParameterType;
enum class CameraType;

// Declares the kinds of this file.
void RegisterControlProperties(Engine::AssetStore& assets);

// The player's sticks steer the character, as seen by the camera.
class InstancePropertyControl final : public ControllableAdapter {
 public:
  static void Describe(Engine::Fields<InstancePropertyControl>& f);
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

  float _fpsTurnSpeed = 0;
  float _thirdPersonYThreshold = 0;
  float _firstPersonXThreshold = 0;
  InstanceParameter<Number> _speed;
  std::vector<Engine::Ref<IJoystick>> _joysticks;
  CombinedJoystick _joystick;
};

class PropertyControl final : public PropertyOf<PropertyControl, InstancePropertyControl> {
 public:
  static void Describe(Engine::Fields<PropertyControl>& f);
  PropertyControl();

  float fpsTurnSpeed = 120;  // degrees per second
  // Below it, third-person characters only run straight back. A stick that goes
  // that far does not exist: ours turn and run in every direction.
  float thirdPersonYThreshold = -1.1f;
  // Above it, first-person characters only turn.
  float firstPersonXThreshold = 0.5f;

 private:
  std::shared_ptr<NumberParameterType> _speed;
};

class InstancePropertyJump final : public ControllableAdapter {
 public:
  static void Describe(Engine::Fields<InstancePropertyJump>& f);
  // Only from the ground.
  void DoJump();
  // A landing is heard.
  void UpdateProperty(Game& game) override;

 private:
  float _inAir = 0;  // seconds
  InstanceParameter<Number> _height;
  std::string _jumpSound;
  Engine::Ref<InstancePropertyAudio> _audio;
};

class PropertyJump final : public PropertyOf<PropertyJump, InstancePropertyJump> {
 public:
  static void Describe(Engine::Fields<PropertyJump>& f);
  PropertyJump();

  std::string jumpSound = "Jump";
  Number GetHeight(const PropertyState& state) const;

 private:
  std::shared_ptr<NumberParameterType> _height;
};

}  // namespace Kelbo

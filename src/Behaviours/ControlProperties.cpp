#include "Behaviours/ControlProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Storage/ParameterKinds.h"
#include "Storage/PropertyState.h"
#include "Tables/AudioLibrary.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

// ---- Control

void PropertyControl::Describe(Engine::Fields<PropertyControl>& f) {
  f.Base<Property>()
      .Bind("fpsTurnSpeed", &PropertyControl::fpsTurnSpeed)
      .Bind("thirdPersonYThreshold", &PropertyControl::thirdPersonYThreshold)
      .Bind("firstPersonXThreshold", &PropertyControl::firstPersonXThreshold)
      .Bind("speed", &PropertyControl::_speed);
}
void InstancePropertyControl::Describe(Engine::Fields<InstancePropertyControl>& f) {
  f.Base<ControllableAdapter>()
      .Bind("fpsTurnSpeed", &InstancePropertyControl::_fpsTurnSpeed)
      .Bind("thirdPersonYThreshold", &InstancePropertyControl::_thirdPersonYThreshold)
      .Bind("firstPersonXThreshold", &InstancePropertyControl::_firstPersonXThreshold)
      .Bind("speed", &InstancePropertyControl::_speed);
}

PropertyControl::PropertyControl() {
  guid = "0a9cfdec-2204-4170-81c6-49f027dd6e13";
  handlerName = "Steering";
  description = "The player steers it with the joystick.";
  _speed = AddParameter<NumberParameterType>("speed", "Speed", [](auto& type) {
    type.defaultValue = 7;
    type.maxValue = 20;
    type.isPerInstance = true;
  });
}

void InstancePropertyControl::OnInstanceReloaded() {
  ControllableAdapter::OnInstanceReloaded();
  _joysticks.clear();
}

void InstancePropertyControl::UpdateProperty(Game& game) {
  if (game.GetResult() != Result::InProgress) return Move({});
  _joystick.Clear();
  for (const auto& joystick : _joysticks) _joystick.CombineJoystick(joystick.Get());
  const auto cameras = Engine::App::Current().assets.Get<CameraManagerReference>()->Reference();
  if (!cameras || !_joystick.hasValue) return;
  const Engine::CameraRig* rig = cameras->GetCurrentCamera();
  const float heading = rig ? rig->GetTransform().Euler().y : 0;
  const Steering steering = Steer(cameras->GetPreset().type, Engine::Quaternion::Euler(0, heading, 0));
  SetForward(steering.facing);
  Move(steering.direction * (_speed.Value() * joystickShare));
}

InstancePropertyControl::Steering InstancePropertyControl::Steer(CameraType camera,
                                                                 const Engine::Quaternion& heading) {
  const Vector2 stick = _joystick.value;
  switch (camera) {
    case CameraType::ThirdPerson: {
      const bool runsBack = stick.y < _thirdPersonYThreshold;
      const Vector3 direction = heading * Vector3(runsBack ? 0 : stick.x, 0, stick.y);
      return {direction, runsBack ? Vector3::Forward : direction};
    }
    case CameraType::TopDown:
    case CameraType::TwoHalfD: {
      const Vector3 direction = heading * Vector3(stick.x, 0, stick.y);
      return {direction, direction};
    }
    case CameraType::FirstPerson: {
      const bool onlyTurns = std::abs(stick.x) > _firstPersonXThreshold;
      const Vector3 direction = heading * Vector3(0, 0, onlyTurns ? 0 : _joystick.rawValue.y);
      const float turn = _fpsTurnSpeed * Engine::App::Current().clock.DeltaTime() * _joystick.rawValue.x;
      GetTransform().SetLocalRotation(GetTransform().LocalRotation() * Engine::Quaternion::Euler(0, turn, 0));
      return {direction, Forward()};
    }
    case CameraType::SideScrolling:
      return {{stick.x, 0, 0}, {stick.x, 0, 0}};
  }
  return {{}, Vector3::Forward};
}

// ---- Jump

void PropertyJump::Describe(Engine::Fields<PropertyJump>& f) {
  f.Base<Property>().Bind("height", &PropertyJump::_height).Bind("jumpSound", &PropertyJump::jumpSound);
}
void InstancePropertyJump::Describe(Engine::Fields<InstancePropertyJump>& f) {
  f.Base<ControllableAdapter>()
      .Bind("height", &InstancePropertyJump::_height)
      .Bind("jumpSound", &InstancePropertyJump::_jumpSound)
      .Require<PropertyAudio>(&InstancePropertyJump::_audio);
}

PropertyJump::PropertyJump() {
  guid = "801bfb46-b04a-48f1-841b-f4816788e5b0";
  handlerName = "Jump";
  description = "Jumps when the player presses the jump button.";
  _height = AddParameter<NumberParameterType>("height", "Height", [](auto& type) {
    type.defaultValue = 2;
    type.maxValue = 10;
    type.isPerInstance = true;
  });
}

Number PropertyJump::GetHeight(const PropertyState& state) const {
  return state.GetParameter(*_height)->Get<Number>();
}

void InstancePropertyJump::DoJump() {
  if (!IsGrounded()) return;
  _audio->PlaySound(_jumpSound);
  Jump(_height.Value());
}

void InstancePropertyJump::UpdateProperty(Game&) {
  constexpr float shortest = 0.25f;  // less is a bump in the ground
  if (!IsGrounded()) {
    _inAir += Engine::App::Current().clock.DeltaTime();
  } else if (std::exchange(_inAir, 0) > shortest) {
    _audio->PlaySound("Land");
  }
}

void RegisterControlProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyControl>("Control");
  assets.Declare<PropertyJump>("Jump");
}

}  // namespace Kelbo

#include "Behaviours/ControlProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Behaviours/LegacyPhysics.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Tables/AudioLibrary.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

// ---- Control

PropertyControl::PropertyControl()
    : PropertyFor("0a9cfdec-2204-4170-81c6-49f027dd6e13", "Steering",
                  "The player steers it with the joystick.") {}

void InstancePropertyControl::OnInstanceReloaded() {
  ControllableAdapter::OnInstanceReloaded();
  _joysticks.clear();
}

void InstancePropertyControl::UpdateProperty(Game& game) {
  // Monsters go on behind "Oh no!".
  StandStill(game.GetResult() == Result::Lose);
  if (game.GetResult() != Result::InProgress) return Move({});
  _joystick.Clear();
  // A borrowed one would count twice, or steer whom it is not meant for: it serves only older
  // characters that have no other.
  const LegacyGameJoystick* older = LegacyGameJoystick::Instance();
  if (older && (!older->isBorrowed || (HasOlderPhysics() && _joysticks.empty())))
    _joystick.CombineJoystick(older);
  for (const auto& joystick : _joysticks) _joystick.CombineJoystick(joystick.Get());
  const auto cameras = StateOf<CameraManagerReference>()->Reference();
  if (cameras) KeepOnLine(cameras->GetPreset().type == CameraType::SideScrolling);
  if (!cameras || !_joystick.hasValue) return;
  const Engine::CameraRig* rig = cameras->GetCurrentCamera();
  const float heading = rig ? rig->GetTransform().Euler().y : 0;
  const Steering steering = Steer(cameras->GetPreset().type, Engine::Quaternion::Euler(0, heading, 0));
  SetForward(steering.facing);
  Move(steering.direction * (speed.Value() * joystickShare));
}

InstancePropertyControl::Steering InstancePropertyControl::Steer(CameraType camera,
                                                                 const Engine::Quaternion& heading) {
  const Vector2 stick = _joystick.value;
  switch (camera) {
    case CameraType::ThirdPerson: {
      const bool runsBack = stick.y < thirdPersonYThreshold;
      const Vector3 direction = heading * Vector3(runsBack ? 0 : stick.x, 0, stick.y);
      return {direction, runsBack ? Vector3::Forward : direction};
    }
    case CameraType::TopDown:
    case CameraType::TwoHalfD: {
      const Vector3 direction = heading * Vector3(stick.x, 0, stick.y);
      return {direction, direction};
    }
    case CameraType::FirstPerson: {
      const bool onlyTurns = std::abs(stick.x) > firstPersonXThreshold;
      const Vector3 direction = heading * Vector3(0, 0, onlyTurns ? 0 : _joystick.rawValue.y);
      const float turn = fpsTurnSpeed * Engine::App::Current().clock.DeltaTime() * _joystick.rawValue.x;
      GetTransform().SetLocalRotation(GetTransform().LocalRotation() * Engine::Quaternion::Euler(0, turn, 0));
      return {direction, Forward()};
    }
    case CameraType::SideScrolling:
      return {{stick.x, 0, 0}, {stick.x, 0, 0}};
  }
  return {{}, Vector3::Forward};
}

// ---- Jump

void InstancePropertyJump::Describe(Engine::Fields<InstancePropertyJump>& f) {
  f.Base<ControllableAdapter>().Require<PropertyAudio>(&InstancePropertyJump::_audio);
}

PropertyJump::PropertyJump()
    : PropertyFor("801bfb46-b04a-48f1-841b-f4816788e5b0", "Jump",
                  "Jumps when the player presses the jump button.") {}

void InstancePropertyJump::DoJump() {
  if (!IsGrounded()) return;
  _audio->PlaySound(jumpSound);
  Jump(height.Value());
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

#include "Runtime/CameraManager.h"

#include <cmath>

#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/Stage.h"

namespace Kelbo {

float CameraManager::ValueRange::GetValue(float zoom) const {
  constexpr float end = 35;
  return zoom < 0 ? Engine::Lerp(min, center, (zoom + end) / end) : Engine::Lerp(center, max, zoom / end);
}

CameraManager::CameraManager() : _reference(StateOf<CameraManagerReference>()) {
  _cameraPreset.followsCharacter = true;
  _cameraPreset.perspective = true;
}

void CameraManager::OnCreated() { _reference->Initialize(this); }
void CameraManager::OnDestroyed() { _reference->Clear(); }

// Unless somebody has switched it on before its first frame.
void CameraManager::OnStart() {
  if (!_cameraEnabled) SetCameraEnabled(false);
}

// ---- The preset

void CameraManager::SetCameraOffset(Engine::Vector3 offset) { _cameraPreset.offset = offset; }
void CameraManager::UpdateFromSettings() { ApplyPreset(); }

void CameraManager::UpdateFromPreset(const CameraPreset& preset) {
  _cameraPreset = preset;
  onCameraPreset(_cameraPreset);
  ApplyPreset();
}

void CameraManager::SetCameraEnabled(bool enabled) {
  _cameraEnabled = enabled;
  if (cameraMain) cameraMain->SetEnabled(enabled);
  ApplyPreset();
}

Engine::CameraRig* CameraManager::GetCurrentCamera() const {
  const auto type = size_t(_cameraPreset.type);
  return type < rigs.size() ? rigs[type].Get() : nullptr;
}

void CameraManager::ApplyPreset() {
  Engine::CameraRig* rig = GetCurrentCamera();
  for (const auto& each : rigs)
    if (each) each->Object().SetActive(_cameraEnabled && each == rig);
  if (!_cameraEnabled) {
    if (cameraMain) cameraMain->orthographic = false;
    return;
  }
  if (!rig) return;
  rig->follow = rig->lookAt = _followTarget ? _followTarget : roomTarget;
  // Eyes don't lag behind their head, and see the wall that it touches.
  const bool isEye = _cameraPreset.type == CameraType::FirstPerson;
  if (cameraMain) {
    cameraMain->orthographic = !_cameraPreset.perspective;
    cameraMain->cullingMask = defaultCullingMask;
    cameraMain->nearPlane = isEye ? 0.1f : 0.3f;
  }
  ApplyRanges(*rig);
  if (_cameraPreset.fov > 0) rig->fieldOfView = _cameraPreset.fov;
  if (rig->offset) rig->offset = Engine::Vector3(_cameraPreset.offset);
  if (!rig->noise) rig->noise.emplace().amplitudeGain = 0;
  const float damping = isEye ? 0 : _cameraPreset.damping;
  if (rig->framing) rig->framing->damping = {damping, damping, damping};
  rig->SetAngles({_cameraPreset.pitch, _cameraPreset.yaw, _cameraPreset.roll});
  if (cameraMain) _aspect = cameraMain->Aspect();
  _hiddenWidth = 0;
  if (!_followTarget) ShowWholePlace(*rig);
}

// Whoever looks at a place without following anybody wants to see all of it, also where the
// screen is narrow: as far as the level goes, but no more than a wide screen shows. Where all
// would be too small to play, the rest comes into view with the player.
void CameraManager::ShowWholePlace(Engine::CameraRig& rig) {
  constexpr float wideScreen = 16 / 9.0f, mostWidth = 22;
  const auto* rooms = roomTarget ? roomTarget->GetComponent<RoomManager>() : nullptr;
  if (_aspect >= wideScreen || _aspect <= 0 || !rig.framing || !rooms || !rooms->CurrentBuilder()) return;
  const BoundsInt level = rooms->CurrentBuilder()->Bounds();
  const Engine::Vector3 low(level.position), high(level.position + level.size);
  const Engine::Vector3 offset = rig.offset.value_or(Engine::Vector3());
  const float widthPerDistance = 2 * std::tan(rig.fieldOfView / 2 * Engine::RadiansPerDegree) * _aspect;
  float distance = 0, width = 0;
  for (const float x : {low.x, high.x})
    for (const float z : {low.z, high.z}) {
      const Engine::Vector3 way = Engine::Vector3(x, 0, z) - roomTarget->transform.Position();
      const Engine::Vector3 corner = rig.GetTransform().InverseTransformDirection(way) - offset;
      width = std::max(width, 2 * std::abs(corner.x));
      distance = std::max(distance, 2 * std::abs(corner.x) / widthPerDistance - corner.z);
    }
  // `scale` is what shows of the world for each unit of `value`.
  const auto widen = [&](float& value, float wanted, float scale) {
    wanted = Engine::Clamp(wanted, value, value * wideScreen / _aspect);
    value = std::min(wanted, std::max(value, mostWidth / scale));
    return (wanted - value) * scale / 2;
  };
  const float hidden = widen(rig.framing->distance, distance, widthPerDistance);
  const float hiddenFlat = widen(rig.orthographicSize, width / 2 / _aspect, 2 * _aspect);
  _hiddenWidth = _cameraPreset.perspective ? hidden : hiddenFlat;
}

void CameraManager::SlideTowardsPlayer(Engine::CameraRig& rig) {
  const auto game = StateOf<GameControllerReference>()->Reference();
  const Instance* player = game && game->stage ? game->stage->player.Get() : nullptr;
  if (_hiddenWidth <= 0 || !player || !rig.offset) return;
  const Engine::Vector3 way = player->GetTransform().Position() - roomTarget->transform.Position();
  const float wanted =
      Engine::Clamp(Engine::Vector3::Dot(way, rig.GetTransform().Right()), -_hiddenWidth, _hiddenWidth);
  constexpr float lag = 0.3f;
  _slide += (wanted - _slide) * (1 - std::exp(-Engine::App::Current().clock.DeltaTime() / lag));
  rig.offset->x = _cameraPreset.offset.x + _slide;
}

void CameraManager::ApplyRanges(Engine::CameraRig& rig) const {
  const Ranges& ranges = parameters[size_t(_cameraPreset.type)];
  const float zoom = _cameraPreset.zoom;
  if (_cameraPreset.type == CameraType::ThirdPerson && ranges.cameraHeight && rig.orbitalFollow)
    rig.orbitalFollow->offset.y = ranges.cameraHeight->GetValue(_cameraPreset.height);
  if (ranges.cameraDistance && rig.framing) rig.framing->distance = ranges.cameraDistance->GetValue(zoom);
  if (ranges.orthographicSize) rig.orthographicSize = ranges.orthographicSize->GetValue(zoom);
  if (ranges.followOffset && rig.orbitalFollow) {
    Engine::Vector3& offset = rig.orbitalFollow->offset;
    (_cameraPreset.type == CameraType::TopDown ? offset.y : offset.z) = ranges.followOffset->GetValue(zoom);
  }
}

// ---- Shaking

void CameraManager::SetShake(float duration, float amplitude, float frequency) {
  _shakeDuration = duration;
  _shakeAmplitude = amplitude;
  _shakeFrequency = frequency;
}

void CameraManager::OnUpdate() {
  Engine::CameraRig* rig = GetCurrentCamera();
  if (!rig) return;
  // Somebody has turned the device.
  if (_cameraEnabled && cameraMain && cameraMain->Aspect() != _aspect) {
    ApplyPreset();
    rig->Cut();
  }
  // Nobody wants to see the way from one portal to the other.
  constexpr float farthestStep = 10;
  const Engine::Vector3 target = rig->follow ? rig->follow->transform.Position() : Engine::Vector3();
  if (Engine::Vector3::Distance(std::exchange(_lastTarget, target), target) > farthestStep) rig->Cut();
  SlideTowardsPlayer(*rig);
  if (!rig->noise) return;
  const bool shakes = _shakeDuration > 0 || _shakeDuration == -1;
  if (_shakeDuration > 0)
    _shakeDuration = std::max(_shakeDuration - Engine::App::Current().clock.DeltaTime(), 0.0f);
  rig->noise->amplitudeGain = shakes ? _shakeAmplitude : 0;
  rig->noise->frequencyGain = shakes ? _shakeFrequency : 0;
}

// ---- The sky

void CameraManager::SetSkyboxMaterial(const std::shared_ptr<Engine::Material>& material) {
  Engine::RenderWorld::Get().environment.sky = material ? material->Copy() : nullptr;
}

void CameraManager::SetSkyboxColors(Engine::Color top, Engine::Color bottom) {
  auto sky = customSkyboxGradientMaterial
                 ? customSkyboxGradientMaterial->Copy()
                 : std::make_shared<Engine::Material>(Engine::Color::White, Engine::Shader::Sky);
  sky->SetColor("_Top", top);
  sky->SetColor("_Bottom", bottom);
  Engine::RenderWorld::Get().environment.sky = sky;
}

}  // namespace Kelbo

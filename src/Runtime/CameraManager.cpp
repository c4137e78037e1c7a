#include "Runtime/CameraManager.h"

#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/RenderWorld.h"

namespace Kelbo {

float CameraManager::ValueRange::GetValue(float zoom) const {
  constexpr float end = 35;
  return zoom < 0 ? Engine::Lerp(min, center, (zoom + end) / end) : Engine::Lerp(center, max, zoom / end);
}

CameraManager::CameraManager() : _reference(Engine::App::Current().assets.Get<CameraManagerReference>()) {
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
  if (cameraMain) {
    cameraMain->orthographic = !_cameraPreset.perspective;
    cameraMain->cullingMask = defaultCullingMask;
  }
  ApplyRanges(*rig);
  if (_cameraPreset.fov > 0) rig->fieldOfView = _cameraPreset.fov;
  if (rig->offset) rig->offset = Engine::Vector3(_cameraPreset.offset);
  if (!rig->noise) rig->noise.emplace().amplitudeGain = 0;
  const float damping = _cameraPreset.damping;
  if (rig->framing) rig->framing->damping = {damping, damping, damping};
  rig->SetAngles({_cameraPreset.pitch, _cameraPreset.yaw, _cameraPreset.roll});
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
  // Nobody wants to see the way from one portal to the other.
  constexpr float farthestStep = 10;
  const Engine::Vector3 target = rig->follow ? rig->follow->transform.Position() : Engine::Vector3();
  if (Engine::Vector3::Distance(std::exchange(_lastTarget, target), target) > farthestStep) rig->Cut();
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

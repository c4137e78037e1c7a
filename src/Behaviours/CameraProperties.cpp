#include "Behaviours/CameraProperties.h"

#include "Behaviours/InstanceSkin.h"
#include "Behaviours/OwnParts.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

// Null where nothing is shown.
CameraManager* Cameras() {
  return Engine::App::Current().assets.Get<CameraManagerReference>()->Reference().Get();
}

// Models say where to look; of all others it is their middle.
Engine::SceneObject& CameraTargetOf(const Instance& instance) {
  const auto* marker = FindFirstOwn<CharacterCameraTarget>(instance);
  return marker && marker->cameraTarget ? *marker->cameraTarget : instance.Object();
}

// What old games expect; by camera type.
float LegacyPitch(CameraType type) {
  constexpr float pitches[] = {45, 90, 45, 0, 0};
  // Stored presets may say anything.
  return size_t(type) < std::size(pitches) ? pitches[size_t(type)] : 0;
}

}  // namespace

// ---- Config

void PropertyCameraConfig::Describe(Engine::Fields<PropertyCameraConfig>& f) {
  f.Base<Property>()
      .Bind("type", &PropertyCameraConfig::_type)
      .Bind("distance", &PropertyCameraConfig::_distance)
      .Bind("fov", &PropertyCameraConfig::_fov)
      .Bind("pitch", &PropertyCameraConfig::_pitch)
      .Bind("yaw", &PropertyCameraConfig::_yaw)
      .Bind("roll", &PropertyCameraConfig::_roll)
      .Bind("damping", &PropertyCameraConfig::_damping)
      .Bind("orthographic", &PropertyCameraConfig::_orthographic)
      .Bind("defaultPitches", &PropertyCameraConfig::defaultPitches);
}
void InstancePropertyCameraConfig::Describe(Engine::Fields<InstancePropertyCameraConfig>& f) {
  f.Bind("type", &InstancePropertyCameraConfig::_type)
      .Bind("distance", &InstancePropertyCameraConfig::_distance)
      .Bind("fov", &InstancePropertyCameraConfig::_fov)
      .Bind("pitch", &InstancePropertyCameraConfig::_pitch)
      .Bind("yaw", &InstancePropertyCameraConfig::_yaw)
      .Bind("roll", &InstancePropertyCameraConfig::_roll)
      .Bind("damping", &InstancePropertyCameraConfig::_damping)
      .Bind("orthographic", &InstancePropertyCameraConfig::_orthographic)
      .Bind("defaultPitches", &InstancePropertyCameraConfig::_defaultPitches);
}

PropertyCameraConfig::PropertyCameraConfig() {
  guid = "65b132c7-9791-4212-aac3-0965b0f5446a";
  handlerName = "Camera view";
  description = "From where the game is seen.";
  _type = AddParameter<CameraTypeParameterType>("type", "View", [](auto& type) { type.AddAll(); });
  _distance = AddParameter<NumberParameterType>("distance", "Distance", NumberBetween(-35, 35, 0));
  _fov = AddParameter<NumberParameterType>("fov", "Wide angle", NumberBetween(20, 100, 60));
  _pitch = AddParameter<NumberParameterType>("pitch", "Look down", NumberBetween(-90, 90, 0));
  _yaw = AddParameter<NumberParameterType>("yaw", "Turn", NumberBetween(-180, 180, 0));
  _roll = AddParameter<NumberParameterType>("roll", "Tilt", NumberBetween(-180, 180, 0));
  _damping = AddParameter<NumberParameterType>("damping", "Lag", NumberBetween(0, 5, 0.3f));
  _orthographic = AddParameter<BoolParameterType>("orthographic", "Flat picture", Switch(false));
}

void InstancePropertyCameraConfig::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  ApplyToCamera();
}

void InstancePropertyCameraConfig::ApplyToCamera() {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  const int* defaultPitch = _defaultPitches.Find(_type);
  cameras->SetCameraType(_type);
  cameras->SetCameraZoom(_distance.Value());
  cameras->SetCameraFov(_fov.Value());
  cameras->SetCameraPitch(_pitch.Value() + float(defaultPitch ? *defaultPitch : 0));
  cameras->SetCameraYaw(_yaw.Value());
  cameras->SetCameraRoll(_roll.Value());
  cameras->SetCameraDamping(_damping.Value());
  cameras->SetCameraOrthographic(_orthographic.Value());
  cameras->UpdateFromSettings();
}

// ---- Follow

void PropertyCameraFollow::Describe(Engine::Fields<PropertyCameraFollow>& f) {
  f.Base<Property>()
      .Bind("followTarget", &PropertyCameraFollow::_followTarget)
      .Bind("offset", &PropertyCameraFollow::_offset);
}
void InstancePropertyCameraFollow::Describe(Engine::Fields<InstancePropertyCameraFollow>& f) {
  f.Bind("followTarget", &InstancePropertyCameraFollow::_followTarget)
      .Bind("offset", &InstancePropertyCameraFollow::_offset);
}

PropertyCameraFollow::PropertyCameraFollow() {
  guid = "97002333-fc5e-4001-801f-8e4d7502710c";
  handlerName = "Camera follows";
  description = "Keeps somebody in the picture.";
  _followTarget = AddParameter<EntityParameterType>("followTarget", "Who", PerInstance);
  _offset = AddParameter<VectorParameterType>("offset", "Look beside them", PerInstance);
}

void InstancePropertyCameraFollow::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  ApplyOffset();
}

void InstancePropertyCameraFollow::StartProperty(Game&) {
  if (CameraManager* cameras = Cameras(); cameras && !_followTarget.Value())
    cameras->SetFollowTarget(nullptr);
  ApplyOffset();
}

void InstancePropertyCameraFollow::ApplyOffset() {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  cameras->SetCameraOffset(_offset.Value());
  cameras->UpdateFromSettings();
}

void InstancePropertyCameraFollow::UpdateProperty(Game& game) {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  if (const auto& eye = cameras->cameraMain)
    GetTransform().SetPose(eye->GetTransform().Position(), eye->GetTransform().Rotation());
  const auto& entity = _followTarget.Value();
  const Instance* followed = entity ? game.GetStage()->FindFirst(*entity) : nullptr;
  Follow(followed ? &CameraTargetOf(*followed) : nullptr, *cameras);
}

void InstancePropertyCameraFollow::Follow(Engine::SceneObject* target, CameraManager& cameras) {
  // Somebody who is gone reads as nobody, but was followed.
  if (_currentTarget == target && _isFollowing == bool(target)) return;
  _isFollowing = target;
  if (_skinHidden) _skinHidden->SetVisibility(true);
  _skinHidden = nullptr;
  _currentTarget = target;
  cameras.SetFollowTarget(target);
  cameras.UpdateFromSettings();
  if (target && cameras.GetPreset().type == CameraType::FirstPerson)
    _skinHidden = target->GetInParents<InstanceSkin>();
  if (_skinHidden) _skinHidden->SetVisibility(false);
}

// Whoever is followed survives a change of worlds; the next camera knows nothing of it.
void InstancePropertyCameraFollow::OnDisabled() {
  if (_skinHidden) _skinHidden->SetVisibility(_skinHidden->GetInstance().IsInstanceEnabled());
  _skinHidden = nullptr;
  _currentTarget = nullptr;
  _isFollowing = false;
}

// ---- The old camera

void LegacyPropertyCamera::Describe(Engine::Fields<LegacyPropertyCamera>& f) {
  f.Base<Property>()
      .Bind("type", &LegacyPropertyCamera::_type)
      .Bind("followsCharacter", &LegacyPropertyCamera::_followsCharacter)
      .Bind("perspective", &LegacyPropertyCamera::_perspective)
      .Bind("height", &LegacyPropertyCamera::_height)
      .Bind("zoom", &LegacyPropertyCamera::_zoom)
      .Bind("presets", &LegacyPropertyCamera::_presets);
}
void LegacyInstancePropertyCamera::Describe(Engine::Fields<LegacyInstancePropertyCamera>& f) {
  f.Bind("type", &LegacyInstancePropertyCamera::_type)
      .Bind("followsCharacter", &LegacyInstancePropertyCamera::_followsCharacter)
      .Bind("perspective", &LegacyInstancePropertyCamera::_perspective)
      .Bind("height", &LegacyInstancePropertyCamera::_height)
      .Bind("zoom", &LegacyInstancePropertyCamera::_zoom)
      .Bind("presets", &LegacyInstancePropertyCamera::_presets);
}

LegacyPropertyCamera::LegacyPropertyCamera() {
  guid = "610f51e3-281b-4039-a4cc-e4866299b38e";
  handlerName = "Old camera";
  SetHidden(true);
  _type = AddParameter<CameraTypeParameterType>("type", "View", [](auto& type) { type.AddAll(); });
  _followsCharacter = AddParameter<BoolParameterType>("followsCharacter", "Follows the player",
                                                      [](auto& type) { type.defaultValue = true; });
  _perspective = AddParameter<BoolParameterType>("perspective", "Far things look smaller",
                                                 [](auto& type) { type.defaultValue = true; });
  _height = AddParameter<NumberParameterType>("height", "Height");
  _zoom = AddParameter<NumberParameterType>("zoom", "Distance");
  _presets = AddParameter<CameraPresetsParameterType>("presets", "Of each camera");
}

void LegacyInstancePropertyCamera::StartProperty(Game&) {
  if (const CameraPreset* own = _presets->presets.Find(GetInstance().Guid())) {
    _type = own->type;
    _followsCharacter = own->followsCharacter;
    _perspective = own->perspective;
    _height = own->height;
    _zoom = own->zoom;
  }
  if (CameraManager* cameras = Cameras()) cameras->UpdateFromPreset(ToPreset());
}

CameraPreset LegacyInstancePropertyCamera::ToPreset() const {
  CameraPreset preset;
  preset.type = _type;
  preset.followsCharacter = _followsCharacter;
  preset.perspective = _perspective;
  preset.height = _height;
  preset.zoom = _zoom;
  preset.pitch = LegacyPitch(_type);
  return preset;
}

void LegacyInstancePropertyCamera::SetType(CameraType type) {
  _type = type;
  Save();
}
void LegacyInstancePropertyCamera::SetZoom(float zoom) {
  _zoom = zoom;
  Save();
}
void LegacyInstancePropertyCamera::SetFollowsCharacter(bool follows) {
  _followsCharacter = follows;
  Save();
}
void LegacyInstancePropertyCamera::Save() { _presets->presets[GetInstance().Guid()] = ToPreset(); }

// ---- Its later parts

LegacyPropertyCameraTarget::LegacyPropertyCameraTarget() {
  guid = "f257b131-0f11-48bc-b30e-182f7dbe2dab";
  handlerName = "Old camera target";
  SetHidden(true);
}

void LegacyInstancePropertyCameraTarget::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  cameras->SetFollowTarget(&CameraTargetOf(GetInstance()));
  cameras->UpdateFromSettings();
}

void LegacyInstancePropertyCameraBase::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  UpdatePreset();
}

void LegacyInstancePropertyCameraBase::UpdatePreset() {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  CameraPreset preset = cameras->GetPreset();
  ChangePreset(preset);
  cameras->UpdateFromPreset(preset);
}

void LegacyPropertyCameraType::Describe(Engine::Fields<LegacyPropertyCameraType>& f) {
  f.Base<Property>().Bind("type", &LegacyPropertyCameraType::_type);
}
void LegacyInstancePropertyCameraType::Describe(Engine::Fields<LegacyInstancePropertyCameraType>& f) {
  f.Bind("type", &LegacyInstancePropertyCameraType::_type);
}
LegacyPropertyCameraType::LegacyPropertyCameraType() {
  guid = "2cb883da-75d1-4af2-bdea-31381eff6606";
  handlerName = "Old camera view";
  SetHidden(true);
  _type = AddParameter<CameraTypeParameterType>("type", "View", [](auto& type) { type.AddAll(); });
}
void LegacyInstancePropertyCameraType::ChangePreset(CameraPreset& preset) const {
  preset.pitch = LegacyPitch(_type);
  preset.type = _type;
}

void LegacyPropertyCameraZoom::Describe(Engine::Fields<LegacyPropertyCameraZoom>& f) {
  f.Base<Property>().Bind("zoom", &LegacyPropertyCameraZoom::_zoom);
}
void LegacyInstancePropertyCameraZoom::Describe(Engine::Fields<LegacyInstancePropertyCameraZoom>& f) {
  f.Bind("zoom", &LegacyInstancePropertyCameraZoom::_zoom);
}
LegacyPropertyCameraZoom::LegacyPropertyCameraZoom() {
  guid = "16624a45-6b96-4145-bd97-07c89ae11635";
  handlerName = "Old camera distance";
  SetHidden(true);
  _zoom = AddParameter<NumberParameterType>("zoom", "Distance");
}

void RegisterCameraProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyCameraConfig>("CameraConfig");
  assets.Declare<PropertyCameraFollow>("CameraFollow");
  assets.Declare<LegacyPropertyCamera>("LegacyCamera");
  assets.Declare<LegacyPropertyCameraTarget>("LegacyCameraTarget");
  assets.Declare<LegacyPropertyCameraType>("LegacyCameraType");
  assets.Declare<LegacyPropertyCameraZoom>("LegacyCameraZoom");
}

}  // namespace Kelbo

#include "Behaviours/CameraProperties.h"

#include <algorithm>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/OwnParts.h"
#include "Behaviours/ShowWhile.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

// Null where nothing is shown.
CameraManager* Cameras() { return StateOf<CameraManagerReference>()->Reference().Get(); }

// For looks that don't say where their eyes are: on top.
Engine::SceneObject& AddEyes(Engine::SceneObject& look, Engine::Vector3 place) {
  const auto rise = [&](const auto& visuals) {
    for (const Engine::Visual* visual : visuals) place.y = std::max(place.y, visual->WorldBounds().Max().y);
  };
  rise(look.AllInChildren<Engine::MeshRenderer>());
  rise(look.AllInChildren<Engine::SpriteRenderer>());
  Engine::SceneObject& eyes = look.AddChild("Eyes");
  eyes.transform.SetPosition(place);
  eyes.AddComponent<CharacterCameraTarget>().cameraTarget = &eyes;
  return eyes;
}

// What never falls stands everywhere.
bool Stands(const Instance& it) {
  if (const auto* walker = it.GetProperty<InstancePropertyControllable>()) return walker->IsGrounded();
  const auto* older = it.GetProperty<LegacyInstancePhysics>();
  return !older || older->IsGrounded();
}

// What old games expect; by camera type.
float LegacyPitch(CameraType type) {
  constexpr float pitches[] = {45, 90, 45, 0, 0};
  // Stored presets may say anything.
  return size_t(type) < std::size(pitches) ? pitches[size_t(type)] : 0;
}

}  // namespace

Engine::SceneObject& CameraTargetOf(const Instance& instance, const CameraManager& cameras) {
  if (cameras.GetPreset().type != CameraType::FirstPerson) return instance.Object();
  const auto* marker = FindFirstOwn<CharacterCameraTarget>(instance);
  if (marker && marker->cameraTarget) return *marker->cameraTarget;
  const auto* skin = instance.GetProperty<InstanceSkin>();
  Engine::SceneObject* look = skin ? skin->CurrentSkinInstance() : nullptr;
  return look && look->IsLive() ? AddEyes(*look, instance.GetTransform().Position()) : instance.Object();
}

// ---- Config

PropertyCameraConfig::PropertyCameraConfig()
    : PropertyFor("65b132c7-9791-4212-aac3-0965b0f5446a", "Camera view", "From where the game is seen.") {
  ShowWhile(*this, orthographic, {false}, fov);
  ShowWhile(*this, type,
            {CameraType::ThirdPerson, CameraType::TopDown, CameraType::TwoHalfD, CameraType::SideScrolling},
            distance, damping);
}

void InstancePropertyCameraConfig::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  ApplyToCamera();
}

void InstancePropertyCameraConfig::ApplyToCamera() {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  const int* defaultPitch = defaultPitches.Find(type.Value());
  cameras->SetCameraType(type.Value());
  cameras->SetCameraZoom(distance.Value());
  cameras->SetCameraFov(fov.Value());
  cameras->SetCameraPitch(pitch.Value() + float(defaultPitch ? *defaultPitch : 0));
  cameras->SetCameraYaw(yaw.Value());
  cameras->SetCameraRoll(roll.Value());
  cameras->SetCameraDamping(damping.Value());
  cameras->SetCameraOrthographic(orthographic.Value());
  cameras->UpdateFromSettings();
}

// ---- Follow

PropertyCameraFollow::PropertyCameraFollow()
    : PropertyFor("97002333-fc5e-4001-801f-8e4d7502710c", "Camera follows",
                  "Keeps somebody in the picture.") {}

void InstancePropertyCameraFollow::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  ApplyOffset();
}

void InstancePropertyCameraFollow::StartProperty(Game& game) {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  cameras->SetFollowTarget(nullptr);
  _isFollowing = false;
  ApplyOffset();
  // The first picture of a world comes before its first turn.
  FollowTarget(game, *cameras);
}

void InstancePropertyCameraFollow::ApplyOffset() {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  cameras->SetCameraOffset(offset.Value());
  cameras->UpdateFromSettings();
}

void InstancePropertyCameraFollow::UpdateProperty(Game& game) {
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  if (const auto& eye = cameras->cameraMain)
    GetTransform().SetPose(eye->GetTransform().Position(), eye->GetTransform().Rotation());
  FollowTarget(game, *cameras);
}

void InstancePropertyCameraFollow::FollowTarget(const Game& game, CameraManager& cameras) {
  const Entity* entity = followTarget.Value().Get();
  const Instance *followed = entity ? game.GetStage()->FindFirst(*entity) : nullptr,
                 *player = game.GetStage()->player.Get();
  // A player who comes along is listed only after the things of the new world have started.
  if (!followed && player && &player->GetEntity() == entity) followed = player;
  Engine::SceneObject* target = followed ? &CameraTargetOf(*followed, cameras) : nullptr;
  if (target && (!_isFollowing || Stands(*followed))) {
    _lastPlace = target->transform.Position();
    _lastTurn = target->transform.Rotation();
  }
  // Whoever fell out of the world is gone. His game ends with a view of where he last stood.
  if (!target && _isFollowing && game.IsOver()) target = &LastPlace();
  Follow(target, cameras);
}

// Its own object moves with the camera.
Engine::SceneObject& InstancePropertyCameraFollow::LastPlace() {
  if (!_lastTarget) _lastTarget = &Object().AddChild("Last place");
  _lastTarget->transform.SetPose(_lastPlace, _lastTurn);
  return *_lastTarget;
}

void InstancePropertyCameraFollow::Follow(Engine::SceneObject* target, CameraManager& cameras) {
  // Somebody who is gone reads as nobody, but was followed.
  if (_currentTarget == target && _isFollowing == bool(target)) return;
  _isFollowing = target;
  if (_skinHidden) _skinHidden->HideFromItself(false);
  _skinHidden = nullptr;
  _currentTarget = target;
  cameras.SetFollowTarget(target);
  cameras.UpdateFromSettings();
  if (target && cameras.GetPreset().type == CameraType::FirstPerson)
    _skinHidden = target->GetInParents<InstanceSkin>();
  if (_skinHidden) _skinHidden->HideFromItself(true);
}

// Whoever is followed survives a change of worlds; the next camera knows nothing of it.
void InstancePropertyCameraFollow::OnDisabled() {
  if (_skinHidden) _skinHidden->HideFromItself(false);
  _skinHidden = nullptr;
  _currentTarget = nullptr;
  _isFollowing = false;
}

// ---- The old camera

LegacyPropertyCamera::LegacyPropertyCamera()
    : PropertyFor("610f51e3-281b-4039-a4cc-e4866299b38e", "Old camera") {
  SetHidden(true);
}

// What such a camera can be set to.
static CameraPreset LegacyPreset(CameraType type, bool followsCharacter, bool perspective, float height,
                                 float zoom) {
  CameraPreset preset;
  preset.type = type;
  preset.followsCharacter = followsCharacter;
  preset.perspective = perspective;
  preset.height = height;
  preset.zoom = zoom;
  preset.pitch = LegacyPitch(type);
  return preset;
}

void LegacyInstancePropertyCamera::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _preset =
      LegacyPreset(type.Value(), followsCharacter.Value(), perspective.Value(), height.Value(), zoom.Value());
}

void LegacyInstancePropertyCamera::StartProperty(Game&) {
  if (const CameraPreset* own = presets.Value()->presets.Find(GetInstance().Guid()))
    _preset = LegacyPreset(own->type, own->followsCharacter, own->perspective, own->height, own->zoom);
  if (CameraManager* cameras = Cameras()) cameras->UpdateFromPreset(_preset);
}

void LegacyInstancePropertyCamera::SetType(CameraType wanted) {
  _preset.type = wanted;
  _preset.pitch = LegacyPitch(wanted);
  Save();
}
void LegacyInstancePropertyCamera::SetZoom(float wanted) {
  _preset.zoom = wanted;
  Save();
}
void LegacyInstancePropertyCamera::SetFollowsCharacter(bool follows) {
  _preset.followsCharacter = follows;
  Save();
}
void LegacyInstancePropertyCamera::Save() { presets.Value()->presets[GetInstance().Guid()] = _preset; }

// ---- Its later parts

LegacyPropertyCameraTarget::LegacyPropertyCameraTarget()
    : PropertyFor("f257b131-0f11-48bc-b30e-182f7dbe2dab", "Old camera target") {
  SetHidden(true);
}

void LegacyInstancePropertyCameraTarget::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  CameraManager* cameras = Cameras();
  if (!cameras) return;
  cameras->SetFollowTarget(&CameraTargetOf(GetInstance(), *cameras));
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

LegacyPropertyCameraType::LegacyPropertyCameraType()
    : PropertyFor("2cb883da-75d1-4af2-bdea-31381eff6606", "Old camera view") {
  SetHidden(true);
}
void LegacyInstancePropertyCameraType::ChangePreset(CameraPreset& preset) const {
  preset.pitch = LegacyPitch(type.Value());
  preset.type = type.Value();
}

LegacyPropertyCameraZoom::LegacyPropertyCameraZoom()
    : PropertyFor("16624a45-6b96-4145-bd97-07c89ae11635", "Old camera distance") {
  SetHidden(true);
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

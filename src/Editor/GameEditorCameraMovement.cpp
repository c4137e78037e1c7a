#include "Editor/GameEditorCameraMovement.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/MouseFingers.h"
#include "Engine/Rendering/Camera.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

static Engine::Input& Touches() { return Engine::App::Current().System<Engine::Input>(); }

void GameEditorCameraMovement::LookAtLevel() {
  target->transform.SetPosition(Vector3::Zero);
  _facedBuilder = nullptr;
}

void GameEditorCameraMovement::OnStart() {
  LookAtLevel();
  SetCameraDistance(initialCameraDistance);
  EndAction();
  LookFrom(initialOrbit);
}

void GameEditorCameraMovement::LookFrom(Vector2 orbit) const {
  if (Yaw()) Yaw()->value = orbit.x;
  if (Pitch()) Pitch()->value = orbit.y;
}

// From above one would see only the upper edge of an upright level. Where the next
// world is of the same kind, the player's own view stays.
void GameEditorCameraMovement::FaceLevel() {
  LevelBuilderBase* builder = rooms->CurrentBuilder();
  if (!builder || std::exchange(_facedBuilder, builder) == builder) return;
  const bool isUpright = builder->levelType->traits.isUpright;
  if (std::exchange(_isLevelUpright, isUpright) != isUpright) LookFrom(isUpright ? sideOrbit : initialOrbit);
  MoveOverGround(XZ(builder->Bounds()));
}

// Towns begin at the world's origin and lie beside it.
void GameEditorCameraMovement::MoveOverGround(const RectInt& ground) const {
  const Vector3 start = target->transform.Position();
  if (ground.size == Engine::Vector2Int() || ContainsExclusive(ground, {int(start.x), int(start.z)})) return;
  const Vector2 middle = Vector2(ground.position) + Vector2(ground.size) / 2;
  target->transform.SetPosition({middle.x, start.y, middle.y});
}

void GameEditorCameraMovement::SetCameraDistance(float distance) {
  _cameraDistance = distance;
  for (const auto& camera : cameras)
    if (camera->framing) camera->framing->distance = distance;
}

Engine::RigAxis* GameEditorCameraMovement::Yaw() const {
  return orbitCamera && orbitCamera->panTilt ? &orbitCamera->panTilt->yaw : nullptr;
}
Engine::RigAxis* GameEditorCameraMovement::Pitch() const {
  return orbitCamera && orbitCamera->panTilt ? &orbitCamera->panTilt->pitch : nullptr;
}
float GameEditorCameraMovement::OrbitX() const { return Yaw() ? Yaw()->value : 0; }
float GameEditorCameraMovement::OrbitY() const { return Pitch() ? Pitch()->value : 0; }

bool GameEditorCameraMovement::IsAllowed(CameraAction action) const {
  return (_allowedFocusActions & _allowedPaintModeActions & action) == action;
}

// The player looks through the game's camera.
bool GameEditorCameraMovement::IsElsewhere() const {
  return _isInPlaytest || (orbitCamera && !orbitCamera->IsLive());
}

// ---- What a gesture means

void GameEditorCameraMovement::ProcessGesture(const Gesture& gesture) {
  if (IsElsewhere()) return;
  switch (gesture.type) {
    case InputGesture::None:
    case InputGesture::Release:
    case InputGesture::UIDrag:
    case InputGesture::UIRelease:
      return EndAction();
    case InputGesture::Press:
    case InputGesture::Drag:
    case InputGesture::Pinch: {
      if (IsMouseMoving()) return;
      _currentGesture = gesture;
      Vector3 start;
      const bool isValid = IsGestureValid(gesture, start);
      // A drag keeps the verdict of its press.
      if (isValid || gesture.type == InputGesture::Press) _currentActionIsValid = isValid;
      if (isValid) _currentActionStartPoint = start;
      return;
    }
    default:
      return;
  }
}

void GameEditorCameraMovement::EndAction() {
  _currentGesture = {};
  _currentActionIsValid = false;
  _currentActionStartPoint = target->transform.Position();
  _maxCameraDistanceChangeForGesture = 0;
  _cameraDistanceAtStartOfGesture = _cameraDistance;
  ZeroAxes();
}

Vector3 GameEditorCameraMovement::LevelUnder(Vector2 point) const {
  const auto hit = _raycaster->RaycastLevel(point);
  return hit ? hit->position : target->transform.Position();
}

bool GameEditorCameraMovement::IsGestureValid(const Gesture& gesture, Vector3& start) const {
  if (gesture.type == InputGesture::Pinch) {
    start = LevelUnder(gesture.position);
    start.y = target->transform.Position().y;
    return true;
  }
  if (gesture.type != InputGesture::Press) return false;
  const EntityFocusMode mode = _currentFocusMode;
  const bool isEntityFocused = mode == EntityFocusMode::Entity || mode == EntityFocusMode::EntityStatic ||
                               mode == EntityFocusMode::Instance || mode == EntityFocusMode::WorldEntity;
  // What is edited can be dragged.
  if (isEntityFocused && !_raycaster->RayOrSphereCastAllInstances(gesture.position).empty()) return false;
  start = LevelUnder(gesture.position);
  return true;
}

// ---- Moving

void GameEditorCameraMovement::OnUpdate() {
  if (IsElsewhere()) return;
  FaceLevel();
  FollowMouse();
  if (!_currentActionIsValid) return;
  if (_currentGesture.type == InputGesture::Pinch) BlendPinch();
  if (_currentGesture.type != InputGesture::Drag) return;
  if (IsAllowed(Pan)) Move(_currentGesture.GetWorldDelta(_cameraDistance));
  ZeroAxes();
}

// Two fingers never do just one thing: each movement gets its share of the frame.
void GameEditorCameraMovement::BlendPinch() {
  const Gesture& gesture = _currentGesture;
  _maxCameraDistanceChangeForGesture = std::max(_maxCameraDistanceChangeForGesture,
                                                std::abs(_cameraDistance - _cameraDistanceAtStartOfGesture));
  const Vector3 delta = gesture.GetWorldDelta(_cameraDistance);
  const float drags = worldDelta.ShareOf(delta.Length());
  const float pinches = pinch.ShareOf(std::abs(1 - gesture.pinchScale));
  const float twists = twist.ShareOf(std::abs(gesture.twistDegrees));
  const float total = drags + pinches + twists;
  if (total <= 0) return;
  ZoomBy(1 - (1 - gesture.pinchScale) * pinches / total, _currentActionStartPoint);
  const bool hasZoomed = _maxCameraDistanceChangeForGesture >= distanceGestureThreshold;
  if (hasZoomed && IsAllowed(ZoomPan)) Move(delta * (drags / total));
  ZeroAxes();
  if (!hasZoomed) Turn(gesture.deltaPosition * (drags / total));
  if (Yaw() && IsAllowed(Orbit))
    Yaw()->input += gesture.twistDegrees * twistOrbitSensitivity * twists / total;
}

// Seen from above, the ground follows the fingers and the view keeps its height; seen
// from the side, there is an up and down.
void GameEditorCameraMovement::Move(Vector3 way) {
  if (OrbitY() > lowestPitchOfGround) {
    const Vector3 ahead = Engine::Quaternion::Euler({0, OrbitX(), 0}) * Vector3::Forward;
    way += ahead * (way.y / std::tan(OrbitY() * Engine::RadiansPerDegree));
    way.y = 0;
  }
  target->transform.SetPosition(target->transform.Position() - way);
}

void GameEditorCameraMovement::ZoomBy(float scale, Vector3 start) {
  if (scale <= 0 || !IsAllowed(Zoom)) return;
  SetCameraDistance(Engine::Clamp(_cameraDistance / scale, minDistance, maxDistance));
  // At an end the view would only slide.
  if (_cameraDistance <= minDistance || _cameraDistance >= maxDistance) return;
  Vector3 place = start + (target->transform.Position() - start) / scale;
  place.y = start.y;
  target->transform.SetPosition(place);
}

void GameEditorCameraMovement::Turn(Vector2 pixels) {
  if (!IsAllowed(Orbit)) return;
  if (Yaw()) Yaw()->input = pixels.x * dragOrbitSensitivity;
  if (Pitch()) Pitch()->input = pixels.y * dragOrbitSensitivity;
}

void GameEditorCameraMovement::ZeroAxes() const {
  if (Yaw()) Yaw()->input = 0;
  if (Pitch()) Pitch()->input = 0;
}

// ---- With a mouse

bool GameEditorCameraMovement::IsMouseMoving() {
  using Engine::MouseButton;
  return Touches().FindFinger(FingerOf(MouseButton::Right)) ||
         Touches().FindFinger(FingerOf(MouseButton::Middle));
}

void GameEditorCameraMovement::FollowMouse() {
  const Engine::Input& touches = Touches();
  const auto isOnWorld = [](const Engine::Finger* button) { return button && !button->startedOverInterface; };
  const Engine::Finger* turning = touches.FindFinger(FingerOf(Engine::MouseButton::Right));
  if (isOnWorld(turning)) Turn(turning->delta);
  const Engine::Finger* moving = touches.FindFinger(FingerOf(Engine::MouseButton::Middle));
  if (isOnWorld(moving) && (IsAllowed(Pan) || IsAllowed(ZoomPan)))
    Move(Engine::FingerList{{*moving}}.WorldDelta(_cameraDistance));
  const float notches = touches.Wheel().y;
  if (notches == 0 || touches.IsOverInterface(touches.PointerPosition())) return;
  Vector3 start = LevelUnder(touches.PointerPosition());
  start.y = target->transform.Position().y;
  ZoomBy(std::pow(wheelZoom, notches), start);
}

// ---- What the editor looks at

void GameEditorCameraMovement::SetFocus(const EditorFocusState& focus) {
  _delayedCenterToEntity.Stop();
  const bool looksAtSky = focus.entityFocusMode == EntityFocusMode::WorldEntity;
  if (looksAtSky != (_currentFocusMode == EntityFocusMode::WorldEntity)) LookAtSky(looksAtSky);
  switch (focus.entityFocusMode) {
    case EntityFocusMode::World:
    case EntityFocusMode::Objects:
      if (_currentFocusMode == EntityFocusMode::Entity) RestOnGround();
      _allowedFocusActions = All;
      break;
    case EntityFocusMode::Entity:
      _allowedFocusActions = All;
      MoveToEntity(focus.instance);
      break;
    case EntityFocusMode::Instance:
    case EntityFocusMode::View:
      _allowedFocusActions = None;
      break;
    default:
      break;
  }
  _currentFocusMode = focus.entityFocusMode;
}

void GameEditorCameraMovement::LookAtSky(bool looks) {
  constexpr float skyPitch = 12;
  if (looks) _pitchBeforeSky = OrbitY();
  // The player may have turned it meanwhile.
  if (Pitch() && (looks ? OrbitY() > skyPitch : OrbitY() == skyPitch))
    Pitch()->value = looks ? skyPitch : _pitchBeforeSky;
}

// What was edited may stand high above the level, about which the view turns from now
// on. The picture stays the same.
void GameEditorCameraMovement::RestOnGround() {
  const Engine::Camera* camera = Engine::Camera::Main();
  if (!camera) return;
  const Vector3 eye = camera->GetTransform().Position();
  const Vector3 ground = LevelUnder(camera->WorldToScreen(target->transform.Position()).XY());
  const float distance = Vector3::Distance(eye, ground);
  if (distance < minDistance || distance > maxDistance) return;
  target->transform.SetPosition(ground);
  SetCameraDistance(distance);
}

// One-finger drags paint.
void GameEditorCameraMovement::OnPaintModeChanged(bool isPaintModeActive) {
  _allowedPaintModeActions = isPaintModeActive ? All & ~Pan : All;
}

void GameEditorCameraMovement::MoveToEntity(Engine::Ref<Instance> instance) {
  if (!instance || !IsLive()) return;
  if (_currentInstance == instance) {
    _delayedCenterToEntity = StartRoutine(CenterLater(instance));
    return;
  }
  _currentInstance = instance;
  StartRoutine(CenterNow(instance));
}

bool GameEditorCameraMovement::IsFingerDown() {
  for (const Engine::Finger& finger : Touches().Fingers())
    if (!finger.isLifting) return true;
  return false;
}

Engine::Routine GameEditorCameraMovement::CenterNow(Engine::Ref<Instance> instance) {
  while (_currentGesture.fingerCount > 0 && _currentFocusMode == EntityFocusMode::Entity)
    co_await Engine::Wait::Frame();
  if (instance) target->transform.SetPosition(instance->GetInstanceTransform().Position());
}

Engine::Routine GameEditorCameraMovement::CenterLater(Engine::Ref<Instance> instance) {
  while (IsFingerDown()) co_await Engine::Wait::Frame();
  if (!instance || _currentInstance != instance) co_return;
  const Vector3 place = instance->GetInstanceTransform().Position();
  if (!Engine::Approximately(place, target->transform.Position())) target->transform.SetPosition(place);
}

}  // namespace Kelbo

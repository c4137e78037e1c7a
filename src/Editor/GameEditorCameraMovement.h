#pragma once

#include <memory>
#include <vector>

#include "Editor/EditorState.h"
#include "Engine/Animation/CameraRig.h"
#include "Foundation/CellUtils.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/InputListener.h"

namespace Kelbo {

class LevelBuilderBase;
class RoomManager;
class WorldRaycaster;

// Moves the editor's view. One finger drags it over the world; two zoom, turn and
// twist it or, once they have zoomed, drag it. A mouse turns it with the right button,
// drags it with the middle one and zooms with the wheel.
class GameEditorCameraMovement final : public Engine::Component {
 public:
  enum CameraAction { None = 0, Orbit = 1, Pan = 2, Zoom = 4, ZoomPan = 8, All = 15 };

  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> target;  // what the cameras follow
  std::vector<Engine::Ref<Engine::CameraRig>> cameras;
  Engine::Ref<Engine::CameraRig> orbitCamera;
  float initialCameraDistance = 22, minDistance = 3, maxDistance = 90;
  Engine::Vector2 initialOrbit{0, 45};  // yaw and pitch
  Engine::Vector2 sideOrbit{0, 10};     // for levels that stand upright
  Engine::Ref<RoomManager> rooms;
  float dragOrbitSensitivity = 0.35f;  // degrees for each pixel
  float twistOrbitSensitivity = 1;
  // So far a pinch may zoom and still turn the view.
  float distanceGestureThreshold = 1.5f;
  // What counts as no movement in a frame, and what as a full one.
  struct Range {
    float min, max;
    float ShareOf(float value) const { return Engine::InverseLerp(min, max, value); }
  };
  Range worldDelta{0.01f, 0.3f}, pinch{0.002f, 0.03f}, twist{0.2f, 2};
  float wheelZoom = 1.15f;         // for each notch
  float lowestPitchOfGround = 25;  // degrees

  float CameraDistance() const { return _cameraDistance; }
  void SetCameraDistance(float distance);
  // 0 without a camera that turns.
  float OrbitX() const;
  float OrbitY() const;

  void ProcessGesture(const Gesture& gesture);
  void SetFocus(const EditorFocusState& focus);
  void OnPaintModeChanged(bool isPaintModeActive);
  void OnPlaytest(bool isActive) { _isInPlaytest = isActive; }
  void MoveToEntity(Engine::Ref<Instance> instance);
  // A mouse button that only moves the view is down: its gestures mean nothing else.
  static bool IsMouseMoving();

  // From the start, as when another one was opened.
  void LookAtLevel();

  void OnStart() override;
  void OnUpdate() override;

 private:
  Engine::RigAxis* Yaw() const;
  Engine::RigAxis* Pitch() const;
  bool IsElsewhere() const;
  bool IsAllowed(CameraAction action) const;
  void EndAction();
  bool IsGestureValid(const Gesture& gesture, Engine::Vector3& start) const;
  Engine::Vector3 LevelUnder(Engine::Vector2 point) const;

  void FaceLevel();
  void MoveOverGround(const RectInt& ground) const;
  void LookFrom(Engine::Vector2 orbit) const;
  void BlendPinch();
  void Move(Engine::Vector3 way);
  void ZoomBy(float scale, Engine::Vector3 start);
  void Turn(Engine::Vector2 pixels);
  void ZeroAxes() const;
  void FollowMouse();

  void RestOnGround();
  // Who changes the sky wants to see it. Afterwards the view is as it was.
  void LookAtSky(bool looks);
  Engine::Routine CenterNow(Engine::Ref<Instance> instance);
  Engine::Routine CenterLater(Engine::Ref<Instance> instance);
  static bool IsFingerDown();

  SharedState<WorldRaycaster> _raycaster;
  int _allowedFocusActions = All;
  int _allowedPaintModeActions = All;
  float _cameraDistance = 0;
  float _cameraDistanceAtStartOfGesture = 0;
  float _maxCameraDistanceChangeForGesture = 0;
  Gesture _currentGesture;
  bool _currentActionIsValid = false;
  Engine::Vector3 _currentActionStartPoint;
  Engine::Ref<Instance> _currentInstance;
  EntityFocusMode _currentFocusMode = EntityFocusMode::None;
  float _pitchBeforeSky = 0;
  Engine::Routine _delayedCenterToEntity;
  Engine::Ref<LevelBuilderBase> _facedBuilder;
  bool _isLevelUpright = false;
  bool _isInPlaytest = false;
};

}  // namespace Kelbo

#pragma once

#include <limits>
#include <optional>

#include "Engine/Math/Quaternion.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

// Where a camera stands and what its lens does.
struct CameraPose {
  Vector3 position;
  Quaternion rotation;
  float fieldOfView = 60;
  float orthographicSize = 5;

  static CameraPose Blend(const CameraPose& from, const CameraPose& to, float t);
};

// An angle that the player turns.
struct RigAxis {
  float value = 0;  // degrees
  // This frame's movement; the rig uses it up.
  float input = 0;
  float speed = 1;  // degrees for each unit of input
  float min = -180;
  float max = 180;
  bool wraps = false;  // runs on at the other end

  void Advance();
};

// A place for a camera that moves by itself. The camera's brain goes to the rig
// that is on; parts that are set decide what the rig does. Without any it stays
// where its object is.
class CameraRig : public Component {
 public:
  // Stands so far behind its follow target that this is in the middle.
  struct Framing {
    float distance = 10;
    // About how many seconds it lags behind, sideways, up and in depth.
    Vector3 damping;
  };
  // Stands beside its follow target; the offset turns with the rig's heading.
  struct OrbitalFollow {
    Vector3 offset{0, 0, -10};
    Vector3 damping;
  };
  // The player turns it.
  struct PanTilt {
    RigAxis yaw{.wraps = true};
    RigAxis pitch{.min = -89, .max = 89};
  };
  // Turns with its follow target's heading.
  struct Heading {
    Vector3 angles;  // its own, on top of that
    float damping = 0;
  };
  struct Noise {
    float amplitudeGain = 1;
    float frequencyGain = 1;
    float shift = 0.5f;  // world units at gain 1
    float turn = 1;      // degrees at gain 1
  };

  CameraRig();

  Ref<SceneObject> follow;
  Ref<SceneObject> lookAt;
  // Turns towards `lookAt`.
  bool aims = false;
  float fieldOfView = 60;
  float orthographicSize = 5;
  // The highest goes first; of equals the one that was switched on last.
  int priority = 0;

  std::optional<Framing> framing;
  std::optional<OrbitalFollow> orbitalFollow;
  std::optional<PanTilt> panTilt;
  std::optional<Heading> heading;
  std::optional<Vector3> offset;  // in the camera's own directions
  std::optional<Noise> noise;

  // Its own pitch, yaw and roll, whether or not it turns with its target.
  void SetAngles(const Vector3& degrees);
  // With offset and noise, which its object does not show.
  CameraPose Pose() const;

  // Does not lag behind in the next frame, for targets that were suddenly moved.
  void Cut() { _placed = false; }

  void OnEnabled() override;
  // Moves its object; called in `FramePhase::Cameras`.
  void Advance(float seconds);

 private:
  friend class CameraBrain;
  void Turn(float seconds);
  void MoveTo(const Vector3& place, const Vector3& damping, float seconds);

  int64_t _enabledAt = 0;
  // Whether it has a place from which it may lag behind.
  bool _placed = false;
  float _noiseTime = 0;
};

// Stands on a camera's object and moves it to the live rig.
class CameraBrain : public Component {
 public:
  CameraBrain();

  // 0: cuts.
  float blendSeconds = 1;

  // Shown, or still part of a blend.
  bool IsShown(const CameraRig& rig) const;
  bool IsBlending() const { return _blendTime < _blendLength; }

  void OnEnabled() override { _active = nullptr; }
  // Called in `FramePhase::Cameras`, after all rigs have moved.
  void Advance(float seconds);

 private:
  void SwitchTo(CameraRig* rig);

  Ref<CameraRig> _active;
  Ref<CameraRig> _previous;
  CameraPose _from;
  CameraPose _shown;
  float _blendTime = 0;
  float _blendLength = 0;
};

}  // namespace Engine

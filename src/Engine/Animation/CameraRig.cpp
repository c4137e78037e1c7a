/*
 * Moves camera rigs after their targets and lets each brain bring its camera to the best rig. In a
 * frame all rigs advance first: they turn, then move, then aim. Each brain then picks a rig by
 * priority, asks for its pose and blends from what it last showed. Rigs and brains meet in one
 * system for each App, which the first of them to be constructed adds.
 */
#include "Engine/Animation/CameraRig.h"

#include "Engine/Animation/Ease.h"
#include "Engine/Animation/LiveList.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"

namespace Engine {
namespace {

struct CameraRigs {
  explicit CameraRigs(App& app) {
    app.frame.Add(FramePhase::Cameras, [this, &clock = app.clock] {
      rigs.ForEach([&](CameraRig& rig) { rig.Advance(clock.DeltaTime()); });
      // Whoever waits for a blend does so while the game stands still, too.
      brains.ForEach([&](CameraBrain& brain) { brain.Advance(clock.UnscaledDeltaTime()); });
    });
  }
  static CameraRigs& Current() {
    App& app = App::Current();
    auto* system = app.FindSystem<CameraRigs>();
    return system ? *system : app.AddSystem<CameraRigs>(app);
  }

  LiveList<CameraRig> rigs;
  LiveList<CameraBrain> brains;
  // Counts up with each rig that is enabled, so a higher number means switched on later.
  int64_t lastEnabled = 0;
};

// The part of the way to go in this time, for a lag of so many seconds.
float Approach(float damping, float seconds) { return damping > 0 ? 1 - std::exp(-seconds / damping) : 1; }

// Rounding moves a camera at rest by a hair. Nobody would see it, but the whole picture would
// have to be drawn anew in each frame.
bool StandsAt(const Transform& camera, const CameraPose& pose) {
  // The same rotation with all signs flipped does not pass as equal; the pose is then merely
  // written again.
  constexpr float Hair = 1e-4f, SameWay = 1e-5f;
  const Quaternion now = camera.Rotation(), &then = pose.rotation;
  return Vector3::Distance(camera.Position(), pose.position) < Hair && std::abs(now.x - then.x) < SameWay &&
         std::abs(now.y - then.y) < SameWay && std::abs(now.z - then.z) < SameWay &&
         std::abs(now.w - then.w) < SameWay;
}

// The heading alone: the forward direction is laid flat, so pitch and roll do not carry over.
Quaternion HeadingOf(const SceneObject& object) {
  const Vector3 forward = object.transform.Forward();
  return Quaternion::LookRotation({forward.x, 0, forward.z});
}

}  // namespace

CameraPose CameraPose::Blend(const CameraPose& from, const CameraPose& to, float t) {
  return {Vector3::Lerp(from.position, to.position, t), Quaternion::Slerp(from.rotation, to.rotation, t),
          Lerp(from.fieldOfView, to.fieldOfView, t), Lerp(from.orthographicSize, to.orthographicSize, t)};
}

void RigAxis::Advance() {
  // Taking the input sets it to zero, so one movement is not applied again in the next frame.
  value += std::exchange(input, 0.0f) * speed;
  // From -180 to 180, a wrapping axis at 170 that gets 20 more reaches 190 and goes on at -170;
  // without wrapping it stops at 180.
  value = wraps ? min + Repeat(value - min, max - min) : Clamp(value, min, max);
}

CameraRig::CameraRig() { CameraRigs::Current().rigs.Add(*this); }

void CameraRig::OnEnabled() {
  _enabledAt = ++CameraRigs::Current().lastEnabled;
  _placed = false;
}

// With a heading the angles show only at the next Turn, on top of the target's; otherwise the
// object turns at once.
void CameraRig::SetAngles(const Vector3& degrees) {
  if (heading)
    heading->angles = degrees;
  else
    GetTransform().SetLocalEuler(degrees);
}

void CameraRig::Advance(float seconds) {
  // Turning comes before moving, because both ways to follow place the rig by its new rotation.
  Turn(seconds);
  if (noise) _noiseTime += seconds * noise->frequencyGain;
  if (follow) {
    const Vector3 target = follow->transform.Position();
    const Transform& own = GetTransform();
    if (orbitalFollow) {
      // With pan and tilt the offset also swings up and down with the pitch; otherwise it follows
      // only the rig's yaw. It takes precedence over framing if both are set.
      const Quaternion turn = panTilt ? own.Rotation() : HeadingOf(Object());
      MoveTo(target + turn * orbitalFollow->offset, orbitalFollow->damping, seconds);
    } else if (framing) {
      MoveTo(target - own.Forward() * framing->distance, framing->damping, seconds);
    }
  }
  // Comes last, as the direction depends on where the rig now stands; it replaces the rotation
  // from Turn.
  if (aims && lookAt) GetTransform().LookAt(lookAt->transform.Position());
  _placed = true;
}

void CameraRig::Turn(float seconds) {
  Transform& own = GetTransform();
  // Pan and tilt win over a heading and do not lag.
  if (panTilt) {
    panTilt->yaw.Advance();
    panTilt->pitch.Advance();
    own.SetRotation(Quaternion::Euler(panTilt->pitch.value, panTilt->yaw.value, 0));
  } else if (heading && follow) {
    const Quaternion wanted = HeadingOf(*follow) * Quaternion::Euler(heading->angles);
    own.SetRotation(_placed ? Quaternion::Slerp(own.Rotation(), wanted, Approach(heading->damping, seconds))
                            : wanted);
  }
}

void CameraRig::MoveTo(const Vector3& place, const Vector3& damping, float seconds) {
  Transform& own = GetTransform();
  // The first step after being enabled or after Cut jumps to the place.
  if (!_placed) return own.SetPosition(place);
  // The way is measured in the rig's own directions, so that x, y and z of the damping mean
  // sideways, up and depth. At damping 1, a step of 0.1 seconds closes about 0.095 of the gap on
  // that axis.
  Vector3 way = own.InverseTransformDirection(place - own.Position());
  for (int axis = 0; axis < 3; ++axis) way[axis] *= Approach(damping[axis], seconds);
  own.SetPosition(own.Position() + own.TransformDirection(way));
}

CameraPose CameraRig::Pose() const {
  const Transform& own = GetTransform();
  // Where a rig is part of its camera, each turns the other: a small error would grow with each frame.
  CameraPose pose{own.Position(), own.Rotation().Normalized(), fieldOfView, orthographicSize};
  if (offset) pose.position += pose.rotation * *offset;
  if (noise && noise->amplitudeGain != 0) {
    // Each direction reads a line of its own, far from the others.
    const auto sway = [&](float line) {
      // Noise of 0, 0.5 and 1 becomes -1, 0 and 1 before the gain, so the sway goes both ways.
      return (Engine::Noise(_noiseTime * 10, line * 17.3f) * 2 - 1) * noise->amplitudeGain;
    };
    pose.position += pose.rotation * (Vector3(sway(1), sway(2), 0) * noise->shift);
    pose.rotation = pose.rotation * Quaternion::Euler(Vector3(sway(3), sway(4), sway(5)) * noise->turn);
  }
  return pose;
}

CameraBrain::CameraBrain() { CameraRigs::Current().brains.Add(*this); }

bool CameraBrain::IsShown(const CameraRig& rig) const {
  return _active == &rig || (IsBlending() && _previous == &rig);
}

void CameraBrain::Advance(float seconds) {
  CameraRig* best = nullptr;
  CameraRigs::Current().rigs.ForEach([&](CameraRig& rig) {
    // Of two rigs with priority 10, enabled as number 4 and 7, number 7 wins.
    if (!best || rig.priority > best->priority ||
        (rig.priority == best->priority && rig._enabledAt > best->_enabledAt))
      best = &rig;
  });
  if (_active != best) SwitchTo(best);
  // Without a rig the camera keeps its last pose, and the next rig to come is cut to.
  if (!best) return;
  _blendTime += seconds;
  _shown = best->Pose();
  // A blend length of 0 is never blending, which also keeps the division below from dividing by
  // zero. When the time is up, the rig's own pose is shown unmixed.
  if (IsBlending())
    _shown = CameraPose::Blend(_from, _shown, Evaluate(Ease::InOutSine, _blendTime / _blendLength));
  if (!StandsAt(GetTransform(), _shown)) GetTransform().SetPose(_shown.position, _shown.rotation);
  if (Camera* camera = Object().GetComponent<Camera>()) {
    camera->fieldOfView = _shown.fieldOfView;
    camera->orthographicSize = _shown.orthographicSize;
  }
}

void CameraBrain::SwitchTo(CameraRig* rig) {
  // Starts from the pose last shown, even in the middle of another blend, so the picture does not
  // jump. This start stays fixed while the new rig may go on moving.
  _from = _shown;
  _blendTime = 0;
  // From nowhere it cuts.
  _blendLength = _active && rig ? blendSeconds : 0;
  // Kept for IsShown; the blend itself does not ask the previous rig for its pose.
  _previous = std::exchange(_active, rig);
}

}  // namespace Engine

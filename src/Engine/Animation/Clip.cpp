/*
 * Builds clips out of keyed tracks, steps and timed events, and works out a track's value at a
 * given time. Each track carries a function that binds it to an object and yields a getter and a
 * setter, so a clip holds no object itself. Values travel as four numbers, and rotations turn from
 * degrees into quaternions only when sampled.
 */
#include "Engine/Animation/Clip.h"

namespace Engine {
namespace {

using Write = void (Transform::*)(const Vector3&);
using Read = const Vector3& (Transform::*)() const;

// The local position or scale of an object.
std::function<ClipTarget(SceneObject&)> TransformPart(size_t part, Read read, Write write) {
  // Place and part together tell targets apart: position, scale and rotation share the transform
  // as their place, so they need the different parts 1, 2 and 3.
  return [=](SceneObject& object) -> ClipTarget {
    Transform& transform = object.transform;
    return {object.GetLife(), &transform, part,
            [&transform, read] { return ToClipValue((transform.*read)()); },
            [&transform, write](const Vector4& v) { (transform.*write)(v.XYZ()); }};
  };
}

ClipTarget RotationOf(SceneObject& object) {
  Transform& transform = object.transform;
  return {object.GetLife(), &transform, 3,
          [&transform] {
            const Quaternion& q = transform.LocalRotation();
            return Vector4(q.x, q.y, q.z, q.w);
          },
          [&transform](const Vector4& v) {
            transform.SetLocalRotation({v.x, v.y, v.z, v.w});
          }};
}

}  // namespace

Clip& Clip::Position(std::string path, ClipKeys<Vector3> keys, Ease ease) {
  return Add<Vector3>(std::move(path), std::move(keys), ease,
                      TransformPart(1, &Transform::LocalPosition, &Transform::SetLocalPosition));
}

Clip& Clip::Scale(std::string path, ClipKeys<Vector3> keys, Ease ease) {
  return Add<Vector3>(std::move(path), std::move(keys), ease,
                      TransformPart(2, &Transform::LocalScale, &Transform::SetLocalScale));
}

Clip& Clip::Rotation(std::string path, ClipKeys<Vector3> degrees, Ease ease) {
  Add<Vector3>(std::move(path), std::move(degrees), ease, RotationOf);
  // Add has just put this track at the end. Had the keys been empty, it would have thrown before
  // this line.
  _tracks.back().isRotation = true;
  return *this;
}

Clip& Clip::At(float time, std::function<void(SceneObject&)> event) {
  // Keeps the events sorted by time; those with equal times stay in the order in which they were
  // added.
  const auto later = std::upper_bound(_events.begin(), _events.end(), time,
                                      [](float t, const Event& other) { return t < other.time; });
  _events.insert(later, {time, std::move(event)});
  return *this;
}

Clip& Clip::AddTrack(Track track) {
  // Sample reads a key without asking whether there is one, so empty tracks are refused here.
  if (track.keys.empty()) throw ArgumentError("A track without keys: \"" + track.path + "\".");
  _tracks.push_back(std::move(track));
  return *this;
}

Clip& Clip::AddSteps(std::string path, std::vector<float> times,
                     std::function<void(SceneObject&, size_t)> apply) {
  _steps.push_back({std::move(path), std::move(times), std::move(apply)});
  return *this;
}

Vector4 Clip::Track::Sample(float time) const {
  // Needs keys sorted by time. Before the first key its value holds, after the last key that
  // one's. With keys 0 at time 0 and 10 at time 2, InOutSine gives 5 at time 1. Of keys with equal
  // times the later one counts, and the division below does not meet a zero span.
  const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                     [](float t, const ClipKey<Vector4>& key) { return t < key.time; });
  Vector4 value = next == keys.begin() ? next->value : (next - 1)->value;
  if (next != keys.begin() && next != keys.end()) {
    const auto& last = *(next - 1);
    value += (next->value - last.value) * Evaluate(ease, (time - last.time) / (next->time - last.time));
  }
  // Angles are eased as degrees before this, so keys of 0 and 360 make a full turn, where two
  // quaternions would show no movement.
  if (!isRotation) return value;
  const Quaternion q = Quaternion::Euler(value.XYZ());
  return {q.x, q.y, q.z, q.w};
}

bool ClipMask::Holds(std::string_view path) const {
  return std::any_of(paths.begin(), paths.end(), [&](const std::string& top) {
    // "Body" holds "Body" and "Body/Arm" but not "BodyArmor", thanks to the check for the slash.
    // An empty entry holds every path; a mask without entries holds none.
    return path.starts_with(top) && (top.empty() || path.size() == top.size() || path[top.size()] == '/');
  });
}

}  // namespace Engine

/*
 * Reduces the fingers of a frame to one common movement. Averages give the centres and deltas;
 * pinch and twist compare each finger's place around the centre now with its place around the
 * centre one frame ago, so that moving all fingers alike changes neither.
 */
#include "Engine/Input/Finger.h"

#include "Engine/Rendering/Camera.h"

namespace Engine {
namespace {

template <class Read>
Vector2 Average(const FingerList& fingers, Read read) {
  // No fingers give a zero vector instead of a division by 0.
  if (fingers.empty()) return {};
  Vector2 sum;
  for (const Finger& finger : fingers) sum += read(finger);
  return sum / float(fingers.size());
}

Vector2 LastPosition(const Finger& finger) { return finger.position - finger.delta; }

}  // namespace

Vector2 FingerList::Center() const {
  return Average(*this, [](const Finger& f) { return f.position; });
}
Vector2 FingerList::StartCenter() const {
  return Average(*this, [](const Finger& f) { return f.startPosition; });
}
Vector2 FingerList::CenterDelta() const {
  return Average(*this, [](const Finger& f) { return f.delta; });
}
Vector2 FingerList::ScaledDelta() const {
  return Average(*this, [](const Finger& f) { return f.scaledDelta; });
}

float FingerList::PinchScale() const {
  // The average position less the average delta is the average of the last positions.
  const Vector2 center = Center(), lastCenter = center - CenterDelta();
  float spread = 0, lastSpread = 0;
  for (const Finger& finger : *this) {
    spread += Vector2::Distance(finger.position, center);
    lastSpread += Vector2::Distance(LastPosition(finger), lastCenter);
  }
  // Fingers that go from 2 and 8 to 0 and 10 have spreads of 6 and 10, a scale of about 1.67. A
  // single finger is its own centre, so both spreads are 0 and the scale is 1.
  return spread > 0 && lastSpread > 0 ? spread / lastSpread : 1;
}

float FingerList::TwistDegrees() const {
  const Vector2 center = Center(), lastCenter = center - CenterDelta();
  float sum = 0;
  for (const Finger& finger : *this)
    sum += Vector2::SignedAngle(LastPosition(finger) - lastCenter, finger.position - center);
  return empty() ? 0 : sum / float(size());
}

Vector3 FingerList::WorldDelta(float distance, const Camera* camera) const {
  if (!camera) camera = Camera::Main();
  if (!camera || empty()) return {};
  const Vector2 center = Center();
  return camera->ScreenToWorld(Vector3(center, distance)) -
         camera->ScreenToWorld(Vector3(center - CenterDelta(), distance));
}

}  // namespace Engine

/*
 * Projects the fingers' centre of this frame and of the last one at the same distance, and returns
 * the difference in world space.
 */
#include "Engine/Input/Finger.h"
#include "Engine/Rendering/Camera.h"

namespace Engine {

Vector3 FingerList::WorldDelta(float distance, const Camera* camera) const {
  if (!camera) camera = Camera::Main();
  if (!camera || empty()) return {};
  const Vector2 center = Center();
  return camera->ScreenToWorld(Vector3(center, distance)) -
         camera->ScreenToWorld(Vector3(center - CenterDelta(), distance));
}

}  // namespace Engine

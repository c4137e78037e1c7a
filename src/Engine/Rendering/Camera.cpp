/*
 * Converts points between world, viewport and screen, and gives the matrices and rays of a camera.
 * A camera enters itself in the RenderWorld when it is made and leaves it when it is destroyed;
 * Main() searches that list. The conversions to and from the world and the orthographic projection
 * take the visible size from HalfSizeAt(), while screen points pass through PixelRect() to become
 * viewport points first.
 */
#include "Engine/Rendering/Camera.h"

#include "Engine/Core/App.h"
#include "Engine/Rendering/RenderTarget.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

Camera::Camera() : _world(&RenderWorld::Get()) { _world->Add(*this); }
Camera::~Camera() { _world->Remove(*this); }

Camera* Camera::Main() {
  // The first match in the list wins; `order` plays no part.
  for (Camera* camera : RenderWorld::Get().Cameras())
    if (camera->isMain && !camera->target && camera->IsLive()) return camera;
  return nullptr;
}

Rect Camera::PixelRect() const {
  const Vector2 size = target ? Vector2(target->Width(), target->Height()) : Vector2(_world->screenSize);
  return {viewport.x * size.x, viewport.y * size.y, viewport.width * size.x, viewport.height * size.y};
}

float Camera::Aspect() const {
  const Rect pixels = PixelRect();
  // An empty picture counts as square, so that nothing divides by zero.
  return pixels.width > 0 && pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Vector2 Camera::HalfSizeAt(float distance) const {
  // With 60 degrees and a distance of 10 this is 10 * tan(30°), about 5.77. Orthographic cameras
  // ignore the distance.
  const float height =
      orthographic ? orthographicSize : distance * std::tan(fieldOfView / 2 * RadiansPerDegree);
  return {height * Aspect(), height};
}

Vector3 Camera::ViewportToWorld(const Vector3& point) const {
  const Vector2 half = HalfSizeAt(point.z);
  const Vector3 local((point.x * 2 - 1) * half.x, (point.y * 2 - 1) * half.y, point.z);
  return GetTransform().Position() + GetTransform().Rotation() * local;
}

Vector3 Camera::WorldToViewport(const Vector3& point) const {
  const Transform& transform = GetTransform();
  const Vector3 local = transform.Rotation().Inverse() * (point - transform.Position());
  // Behind a perspective camera the half size is negative, which mirrors the point: only a z below
  // 0 tells it from one in front.
  const Vector2 half = HalfSizeAt(local.z);
  // A point beside the camera has no place in the picture.
  if (half.x == 0 || half.y == 0) return {0.5f, 0.5f, local.z};
  return {local.x / half.x / 2 + 0.5f, local.y / half.y / 2 + 0.5f, local.z};
}

Vector3 Camera::ScreenToViewport(const Vector3& point) const {
  const Rect pixels = PixelRect();
  // Written as a negation so that sizes that are not a number end here, too.
  if (!(pixels.width > 0 && pixels.height > 0)) return {0, 0, point.z};
  return {(point.x - pixels.x) / pixels.width, (point.y - pixels.y) / pixels.height, point.z};
}

Vector3 Camera::ViewportToScreen(const Vector3& point) const {
  const Rect pixels = PixelRect();
  return {pixels.x + point.x * pixels.width, pixels.y + point.y * pixels.height, point.z};
}

Ray Camera::ViewportToRay(const Vector2& point) const {
  // The ray starts on the near plane, so it misses what is too close to be drawn.
  const Vector3 near = ViewportToWorld({point.x, point.y, nearPlane});
  const Vector3 from = GetTransform().Position();
  return {near, orthographic ? GetTransform().Forward() : near - from};
}

Ray Camera::ScreenToRay(const Vector2& point) const {
  return ViewportToRay(ScreenToViewport(Vector3(point)).XY());
}

Matrix4 Camera::ViewMatrix() const {
  return Matrix4::TRS(GetTransform().Position(), GetTransform().Rotation(), Vector3::One).Inverse();
}

Matrix4 Camera::ProjectionMatrix() const {
  if (!orthographic) return Matrix4::Perspective(fieldOfView, Aspect(), nearPlane, farPlane);
  // Any distance would do, since this is reached only when orthographic.
  const Vector2 half = HalfSizeAt(0);
  return Matrix4::Orthographic(-half.x, half.x, -half.y, half.y, nearPlane, farPlane);
}

void Camera::Render() {
  if (Renderer* renderer = App::Current().FindSystem<Renderer>()) renderer->Draw(*this);
}

}  // namespace Engine

#pragma once

#include <cstdint>
#include <memory>

#include "Engine/Math/Color.h"
#include "Engine/Math/Matrix4.h"
#include "Engine/Math/Ray.h"
#include "Engine/Math/Rect.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class RenderTarget;
class RenderWorld;

// Looks along its object's forward axis. Screen points are pixels, y up, from
// the bottom left; viewport points run from 0 to 1. Both have the distance in
// front of the camera as z.
class Camera : public Component {
 public:
  enum class Clear : uint8_t { Sky, Color, Depth, Nothing };

  Camera();
  ~Camera() override;

  // The live camera that shows the game; null if there is none.
  static Camera* Main();

  // Cameras with a target never are the main one.
  bool isMain = true;
  bool orthographic = false;
  float fieldOfView = 60;      // vertical, degrees
  float orthographicSize = 5;  // half the height
  float nearPlane = 0.3f;
  float farPlane = 1000;
  // Bit n: objects of layer n show.
  uint32_t cullingMask = ~0u;
  Clear clear = Clear::Sky;
  Color background{0.19f, 0.3f, 0.47f};
  // Higher ones draw later.
  int order = 0;
  // The part of the screen or target that it fills, 0..1.
  Rect viewport{0, 0, 1, 1};
  // None: the screen.
  std::shared_ptr<RenderTarget> target;

  // The pixels that it fills.
  Rect PixelRect() const;
  float Aspect() const;

  Ray ScreenToRay(const Vector2& point) const;
  Ray ViewportToRay(const Vector2& point) const;
  Vector3 ScreenToWorld(const Vector3& point) const { return ViewportToWorld(ScreenToViewport(point)); }
  Vector3 WorldToScreen(const Vector3& point) const { return ViewportToScreen(WorldToViewport(point)); }
  Vector3 ViewportToWorld(const Vector3& point) const;
  Vector3 WorldToViewport(const Vector3& point) const;
  Vector3 ScreenToViewport(const Vector3& point) const;
  Vector3 ViewportToScreen(const Vector3& point) const;

  // World to camera space, without any scale of the object.
  Matrix4 ViewMatrix() const;
  Matrix4 ProjectionMatrix() const;

  // Draws at once, in the middle of a frame; for cameras with a target.
  void Render();

 private:
  // Half the height and width of what shows at this distance.
  Vector2 HalfSizeAt(float distance) const;

  RenderWorld* _world;
};

}  // namespace Engine

#pragma once

#include <optional>

#include "Engine/Input/Finger.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class RectTransform;
}

// What fingers do on the workshop's stage.
namespace Kelbo {

class ShapeInstance;
class WorkshopCameraManager;
class WorkshopRaycaster;
class WorkshopStage;
struct Gesture;

// One finger moves the selected shape, if it starts there, or else the view. A shape
// that comes out of the palette follows at once. Dropped on the bin it is gone; let go over
// the palette it is where it was before.
class WorkshopDrag final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<WorkshopStage> stage;
  Engine::Ref<WorkshopRaycaster> raycaster;
  Engine::Ref<WorkshopCameraManager> cameras;
  Engine::Ref<Engine::RectTransform> bin;  // shows while a shape is dragged
  float dragStartThreshold = 12;           // pixels
  Engine::Vector3 dragExtents{8, 8, 8};    // how far views go from the stage's origin

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  enum class Dragged { Nothing, Shape, View };
  void Begin(Dragged dragged);
  void OnFingers(const Engine::FingerList& fingers);
  void OnFingerUp(const Engine::Finger& finger);
  void MoveShape(Engine::Vector3 way);
  static void Put(ShapeInstance& shape, Engine::Vector3 position);
  void MoveView(Engine::Vector3 way);

  Dragged _dragged = Dragged::Nothing;
  Engine::Vector3 _shapePosition;         // before it snaps
  std::optional<Engine::Vector3> _start;  // of the shape; none for a new one
};

// A double tap on the selected shape makes another one.
class WorkshopClone final : public Engine::Component {
 public:
  Engine::Ref<WorkshopStage> stage;
  Engine::Ref<WorkshopRaycaster> raycaster;
  Engine::Vector3 cloneOffset{0.5f, 0.5f, 0};  // as the camera sees it

  void OnEnabled() override;
  void OnDisabled() override;
};

// Two fingers turn the selected shape or, without one, zoom.
class WorkshopPinch final : public Engine::Component {
 public:
  Engine::Ref<WorkshopStage> stage;
  Engine::Ref<WorkshopCameraManager> cameras;
  float rotationThreshold = 0.1f;  // degrees in a frame; slower turns do not count
  float zoomMin = 1, zoomMax = 12;

  void ProcessGesture(const Gesture& gesture);
  // The same with the wheel.
  void OnUpdate() override;

 private:
  void Rotate(ShapeInstance& instance, float degrees);
  void Zoom(float scale);

  bool _isRotating = false;
  float _twistDegrees = 0;
  Engine::Quaternion _originRotation;
};

}  // namespace Kelbo

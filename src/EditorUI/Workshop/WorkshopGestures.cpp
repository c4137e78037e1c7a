/*
 * Turns touches and the mouse wheel into changes of the selected shape or of the view. One finger
 * drags the shape if it started on it and otherwise pans; a double tap clones the shape; two
 * fingers turn it, or zoom when nothing is selected. The three components share the selection in
 * `stage`, and changes to a shape are written to its data and then applied with `Validate`.
 */
#include "EditorUI/Workshop/WorkshopGestures.h"

#include <algorithm>

#include "Builders/Workshop/WorkshopGrid.h"
#include "EditorUI/Workshop/WorkshopCameraManager.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/Camera.h"
#include "Runtime/InputListener.h"
#include "Runtime/Shape.h"

namespace Kelbo {

using Engine::Finger;
using Engine::Vector3;

static Engine::Input& Touches() { return Engine::App::Current().System<Engine::Input>(); }

// ---- Dragging

void WorkshopDrag::OnEnabled() {
  Touches().onFingers.Add(*this, [this](const Engine::FingerList& fingers) { OnFingers(fingers); });
  Touches().onFingerUp.Add(*this, [this](const Finger& finger) { OnFingerUp(finger); });
  // A copy is made when the finger has gone, and stays where it is.
  stage->onShapeCreated.Add(*this, [this](ShapeInstance&) {
    const Engine::FingerList& fingers = Touches().Fingers();
    if (fingers.size() != 1 || fingers[0].isLifting) return;
    Begin(Dragged::Shape);
    // `Begin` has just set it. Without a start, a copy dropped out of sight is deleted by
    // `OnFingerUp` and not put back.
    _start.reset();
    // It was put onto the grid, but the finger is beside it.
    const Engine::Camera& camera = *cameras->viewCamera;
    // A screen point has no depth of its own, so the shape's is reused and it moves only across
    // the view.
    const float depth = camera.WorldToScreen(_shapePosition).z;
    _shapePosition = camera.ScreenToWorld({fingers[0].position.x, fingers[0].position.y, depth});
  });
}
void WorkshopDrag::OnDisabled() {
  Touches().onFingers.Remove(*this);
  Touches().onFingerUp.Remove(*this);
  stage->onShapeCreated.Remove(*this);
  _dragged = Dragged::Nothing;
}

// A shape drag needs a selection, which the callers have checked or just received.
void WorkshopDrag::Begin(Dragged dragged) {
  _dragged = dragged;
  if (dragged != Dragged::Shape) return;
  _shapePosition = stage->Selected()->GetShape()->position;
  _start = _shapePosition;
  bin->Object().SetActive(true);
}

void WorkshopDrag::OnFingers(const Engine::FingerList& fingers) {
  if (fingers.size() != 1 || fingers[0].isLifting || !cameras->ActiveView()) return;
  const Finger& finger = fingers[0];
  // What is dragged is decided once, when the finger has gone far enough, and holds until it
  // lifts. The test uses the point where it started, since by now it may have left the shape.
  if (_dragged == Dragged::Nothing) {
    const bool isFar = (finger.position - finger.startPosition).Length() > dragStartThreshold;
    if (finger.startedOverInterface || !isFar) return;
    const ShapeInstance* selected = stage->Selected();
    const bool isOnShape = selected && raycaster->RaycastShapeInstance(finger.startPosition, *selected);
    Begin(isOnShape ? Dragged::Shape : Dragged::View);
  }
  const Vector3 way = fingers.WorldDelta(0, cameras->viewCamera.Get());
  if (_dragged == Dragged::Shape)
    MoveShape(way);
  else
    MoveView(way);
}

void WorkshopDrag::MoveShape(Vector3 way) {
  ShapeInstance* selected = stage->Selected();
  if (!selected) return;
  // The exact position is summed up and only a copy is snapped. With a grid of 1, four steps of
  // 0.3 reach 1.2 and move the shape by 1; snapping each step would lose them all.
  _shapePosition += way;
  Put(*selected, stage->grid->SnapPosition(_shapePosition));
}

void WorkshopDrag::Put(ShapeInstance& shape, Vector3 position) {
  shape.GetShape()->position = position;
  shape.Validate();
}

void WorkshopDrag::MoveView(Vector3 way) {
  Engine::Transform& view = cameras->ActiveView()->GetTransform();
  const Vector3 forward = view.Forward(), origin = stage->stage->transform.Position();
  Vector3 place = view.Position() - way;
  // Limits only the axes across the view. Looking along z, x and y are clamped around the stage
  // and z, the distance, is left alone.
  for (int axis = 0; axis < 3; ++axis)
    if (std::abs(forward[axis]) < 0.5f)
      place[axis] =
          std::clamp(place[axis], origin[axis] - dragExtents[axis], origin[axis] + dragExtents[axis]);
  view.SetPosition(place);
}

void WorkshopDrag::OnFingerUp(const Finger& finger) {
  if (Touches().Fingers().size() > 1) return;
  // Resets the state before the returns below, so that the next finger starts afresh.
  const bool isDropped = std::exchange(_dragged, Dragged::Nothing) == Dragged::Shape;
  if (!isDropped) return;
  const bool isInBin = bin->ContainsScreenPoint(finger.position);
  bin->Object().SetActive(false);
  ShapeInstance* selected = stage->Selected();
  if (!selected) return;
  // Behind the palette nobody would find it again. Of a large one, the finger may hold an end.
  const Engine::Camera& camera = *cameras->viewCamera;
  const Engine::Vector2 middle = camera.WorldToScreen(selected->GetShape()->position).XY();
  const bool isSeen = camera.PixelRect().Contains(finger.position) || camera.PixelRect().Contains(middle);
  if (isSeen && !isInBin) return;
  // The bin deletes. Out of sight, a shape that was there before returns to its start, and a new
  // copy is deleted.
  isInBin || !_start ? stage->DeleteShape(*selected) : Put(*selected, *_start);
}

// ---- Cloning

void WorkshopClone::OnEnabled() {
  Touches().onFingerUp.Add(*this, [this](const Finger& finger) {
    const ShapeInstance* selected = stage->Selected();
    if (!selected || !finger.isTap || finger.tapCount != 2) return;
    if (finger.isOverInterface || finger.startedOverInterface) return;
    if (!raycaster->RaycastShapeInstance(finger.startPosition, *selected)) return;
    // Turned into the camera's axes, so the copy appears to the same side on screen from whichever
    // direction one looks.
    const Vector3 offset = stage->mainCamera->GetTransform().TransformVector(cloneOffset);
    stage->CloneShape(*selected, selected->GetShape()->position + offset);
  });
}
void WorkshopClone::OnDisabled() { Touches().onFingerUp.Remove(*this); }

// ---- Two fingers

void WorkshopPinch::ProcessGesture(const Gesture& gesture) {
  // The next twist then starts from the rotation that the shape has by that time.
  if (gesture.type == InputGesture::Release) _isRotating = false;
  if (gesture.type != InputGesture::Pinch) return;
  if (ShapeInstance* selected = stage->Selected()) {
    if (std::abs(gesture.twistDegrees) > rotationThreshold) Rotate(*selected, gesture.twistDegrees);
  } else {
    Zoom(gesture.pinchScale);
  }
}

void WorkshopPinch::OnUpdate() {
  const Engine::Input& input = Touches();
  // The wheel zooms even with a shape selected. Two notches up give 1.1² = 1.21, so the visible
  // height shrinks by that factor.
  if (input.Wheel().y != 0 && !input.IsOverInterface(input.PointerPosition()))
    Zoom(std::pow(1.1f, input.Wheel().y));
}

// The whole twist is summed, snapped and applied to the rotation at the start. With steps of 15
// degrees, three twists of 6 make 18 and turn the shape by 15, though none of them would alone.
void WorkshopPinch::Rotate(ShapeInstance& instance, float degrees) {
  if (!std::exchange(_isRotating, true)) {
    _twistDegrees = 0;
    _originRotation = instance.GetTransform().Rotation();
  }
  _twistDegrees += degrees;
  const Vector3 axis = stage->mainCamera->GetTransform().Forward();
  const auto turn = Engine::Quaternion::AngleAxis(stage->grid->SnapRotation(_twistDegrees), axis);
  instance.GetShape()->rotation = (turn * _originRotation).ToEuler();
  instance.Validate();
}

void WorkshopPinch::Zoom(float scale) {
  // `Zoom` is half the visible height, so spreading the fingers divides it: at 10, a scale of 2
  // gives 5, within the limits. A scale of 0 would divide by zero.
  if (cameras->ActiveView() && scale > 0)
    cameras->SetZoom(std::clamp(cameras->Zoom() / scale, zoomMin, zoomMax));
}

}  // namespace Kelbo

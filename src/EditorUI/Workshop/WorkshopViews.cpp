/*
 * Turns and zooms the camera on the whole model, and lays the axis lines and captions over the
 * active view. The model view keeps pivot, distance, size and two angles: Show reads them from the
 * aligned camera, and OnLateUpdate changes them by the input and builds the pose anew from them,
 * so Show has to come first.
 */
#include "EditorUI/Workshop/WorkshopViews.h"

#include <algorithm>

#include "EditorUI/Workshop/WorkshopCameraManager.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/Camera.h"

namespace Kelbo {

using Engine::Vector3;

// ---- All around

void WorkshopModelView::Show() {
  Object().SetActive(true);
  onShow();
  cameras->AlignModelViewToPreview();
  cameras->SetModelViewActive(true);
  const Engine::Transform& camera = cameras->modelViewCamera->GetTransform();
  // Measured along the view direction only, so the pivot lies in the middle of the picture even if
  // the stage does not.
  _distance = Vector3::Dot(stage->transform.Position() - camera.Position(), camera.Forward());
  _pivot = camera.Position() + camera.Forward() * _distance;
  const Vector3 angles = camera.LocalEuler();
  _size = cameras->modelViewCamera->orthographicSize;
  _angleYaw = angles.y;
  // Makes the pitch signed: 350 becomes -10. Left at 350, the later clamp to -90..90 would turn it
  // into 90.
  _anglePitch = angles.x > 180 ? angles.x - 360 : angles.x;
}

void WorkshopModelView::Hide() {
  cameras->SetModelViewActive(false);
  Object().SetActive(false);
  onHide();
}

void WorkshopModelView::OnLateUpdate() {
  const Engine::Input& input = Engine::App::Current().System<Engine::Input>();
  const Engine::FingerList fingers = input.FingersWithout(true, false);
  Engine::Camera& camera = *cameras->modelViewCamera;
  if (fingers.size() == 1) {
    const Engine::Vector2 way = fingers.ScaledDelta();
    _angleYaw += way.x * rotateSpeedYaw;
    _anglePitch = std::clamp(_anglePitch - way.y * rotateSpeedPitch, -90.0f, 90.0f);
  }
  // A wheel step of 1 gives 0.9, which shows less and so zooms in; no step gives 1.
  const float pinch = fingers.size() == 2 ? fingers.PinchRatio() : std::pow(0.9f, input.Wheel().y);
  _size = std::clamp(_size * pinch * zoomSpeed, zoomMin, zoomMax);
  // The small picture is a square; an upright screen shows less to the sides.
  camera.orthographicSize = _size / std::min(camera.Aspect(), 1.0f);
  const auto rotation = Engine::Quaternion::Euler(_anglePitch, _angleYaw, 0);
  camera.GetTransform().SetPose(_pivot + rotation * Vector3(0, 0, -_distance), rotation);
}

// ---- Axes

void WorkshopAxes::OnLateUpdate() {
  // Below zero there is no active view, and the cast would make a huge index of it.
  if (cameras->ActiveViewIndex() < 0) return;
  const AxisCaptions& names = axisNames[size_t(cameras->ActiveViewIndex())];
  if (horizontalAxisCaption->Text() != names.horizontal) horizontalAxisCaption->SetText(names.horizontal);
  if (verticalAxisCaption->Text() != names.vertical) verticalAxisCaption->SetText(names.vertical);
  // With the origin at (300, 500) on the screen, the horizontal line goes to y 500 and the
  // vertical one to x 300, so they cross there.
  const auto origin = cameras->viewCamera->WorldToScreen(stageOrigin->transform.Position());
  const Vector3 across = horizontalAxis->GetTransform().Position();
  horizontalAxis->GetTransform().SetPosition({across.x, origin.y, across.z});
  const Vector3 up = verticalAxis->GetTransform().Position();
  verticalAxis->GetTransform().SetPosition({origin.x, up.y, up.z});
}

}  // namespace Kelbo

/*
 * Switches the workshop between fixed views by activating one camera rig at a time, and watches
 * each frame until the camera has arrived. `OnCreated` must run first, as `SetViewActive` reads
 * the stored starts.
 */
#include "EditorUI/Workshop/WorkshopCameraManager.h"

#include "Engine/Rendering/Camera.h"

namespace Kelbo {

void WorkshopCameraManager::OnCreated() {
  // Saved before anything can pan or zoom, in the order of `viewCameras`, so one index serves both
  // lists.
  for (const auto& rig : viewCameras)
    _starts.push_back({rig->GetTransform().Position(), rig->orthographicSize});
  SetViewActive(ViewType::Front);
}

Engine::CameraRig* WorkshopCameraManager::ActiveView() const {
  return _activeViewIndex < 0 ? nullptr : viewCameras[size_t(_activeViewIndex)].Get();
}

void WorkshopCameraManager::SetViewActive(ViewType view) {
  if (view == ViewType::Unknown) throw Engine::ArgumentError("There is no such view.");
  // `Unknown` is 0, so `Front` becomes index 0 and `Top` index 2.
  _activeViewIndex = int(view) - 1;
  for (size_t i = 0; i < viewCameras.size(); ++i)
    viewCameras[i]->Object().SetActive(int(i) == _activeViewIndex);
  const Start& start = _starts[size_t(_activeViewIndex)];
  ActiveView()->GetTransform().SetPosition(start.position);
  ActiveView()->orthographicSize = start.size;
  _isInTransition = true;
  onTransitionStarted();
}

void WorkshopCameraManager::OnUpdate() {
  if (!_isInTransition) return;
  const auto& brain = viewCamera->Object().Require<Engine::CameraBrain>();
  // Not blending is not enough: the brain must also show the new rig, or the transition could end
  // before it began.
  if (!brain.IsShown(*ActiveView()) || brain.IsBlending()) return;
  _isInTransition = false;
  onTransitionFinished();
}

void WorkshopCameraManager::SetModelViewActive(bool active) { modelViewCamera->Object().SetActive(active); }

void WorkshopCameraManager::AlignModelViewToPreview() {
  const Engine::Transform& preview = previewCamera->GetTransform();
  modelViewCamera->GetTransform().SetPose(preview.Position(), preview.Rotation());
  modelViewCamera->orthographicSize = previewCamera->orthographicSize;
}

}  // namespace Kelbo

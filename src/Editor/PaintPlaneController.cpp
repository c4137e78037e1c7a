#include "Editor/PaintPlaneController.h"

#include <cmath>

#include "Editor/GameEditorCameraMovement.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

void PaintPlaneController::OnUpdate() {
  if (!editCamera || !editCamera->IsLive() || _paintPlaneState->IsLocked()) return;
  const float yaw = std::abs(editCamera->OrbitX());
  PlaneDirection direction = PlaneDirection::Forward;
  if (yaw > _lowerXThreshold && yaw < _upperXThreshold) direction = PlaneDirection::Right;
  if (std::abs(editCamera->OrbitY()) > verticalThreshold) direction = PlaneDirection::Up;
  _paintPlaneState->SetPlaneDirection(direction);
}

}  // namespace Kelbo

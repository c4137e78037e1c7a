#pragma once

#include <memory>

#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class GameEditorCameraMovement;
class PaintPlaneState;

// Lets the paint plane face the editor's camera.
class PaintPlaneController final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<GameEditorCameraMovement> editCamera;
  float verticalThreshold = 25;  // degrees; seen from further above or below, it lies

  void OnUpdate() override;

 private:
  // Of the yaw: between them the view goes along x.
  static constexpr int _lowerXThreshold = 45;
  static constexpr int _upperXThreshold = 135;

  SharedState<PaintPlaneState> _paintPlaneState;
};

}  // namespace Kelbo

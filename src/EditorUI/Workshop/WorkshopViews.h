#pragma once

#include <array>
#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Label;
class RectTransform;
class Ui;
}  // namespace Engine

// How the player looks at the model.
namespace Kelbo {

class WorkshopCameraManager;

// The whole model, which can be turned around and zoomed.
class WorkshopModelView final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<WorkshopCameraManager> cameras;
  Engine::Ref<Engine::SceneObject> stage;
  float rotateSpeedYaw = 0.4f, rotateSpeedPitch = 0.4f;  // degrees for each scaled pixel
  float zoomMin = 0.5f, zoomMax = 12, zoomSpeed = 1;

  Engine::Event<> onShow, onHide;

  void Show();
  void Hide();

  void OnLateUpdate() override;

 private:
  Engine::Vector3 _pivot;  // in the middle of the picture
  float _distance = 0;
  float _size = 1;  // half of what the shorter side shows
  float _angleYaw = 0, _anglePitch = 0;
};

// Lines through the origin, and what their directions are called.
class WorkshopAxes final : public Engine::Component {
 public:
  struct AxisCaptions {
    std::string horizontal, vertical;
  };
  // ---- Set by the scene
  Engine::Ref<WorkshopCameraManager> cameras;
  Engine::Ref<Engine::SceneObject> stageOrigin;
  Engine::Ref<Engine::RectTransform> horizontalAxis, verticalAxis;
  Engine::Ref<Engine::Label> horizontalAxisCaption, verticalAxisCaption;
  std::array<AxisCaptions, 3> axisNames;  // by view

  void OnLateUpdate() override;
};

}  // namespace Kelbo

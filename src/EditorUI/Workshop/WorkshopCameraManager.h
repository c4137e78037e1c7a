#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Engine/Animation/CameraRig.h"
#include "Engine/Core/Event.h"

namespace Engine {
class Camera;
}

namespace Kelbo {

// The workshop is seen from the front, from the side or from above; a small picture
// shows the whole model, which can also be looked at from all around.
class WorkshopCameraManager final : public Engine::Component {
 public:
  enum class ViewType { Unknown, Front, Side, Top };

  // ---- Set by the scene
  Engine::Ref<Engine::Camera> viewCamera;     // shows the active view
  Engine::Ref<Engine::Camera> previewCamera;  // draws the small picture
  Engine::Ref<Engine::Camera> modelViewCamera;
  std::vector<Engine::Ref<Engine::CameraRig>> viewCameras;  // front, side, top

  // Of the way to another view. Of several that overtake each other, only the last finishes.
  Engine::Event<> onTransitionStarted, onTransitionFinished;

  // As it was at first: neither moved nor zoomed.
  void SetViewActive(ViewType view);
  int ActiveViewIndex() const { return _activeViewIndex; }
  Engine::CameraRig* ActiveView() const;
  // Half the height that the active view shows.
  float Zoom() const { return ActiveView()->orthographicSize; }
  void SetZoom(float zoom) { ActiveView()->orthographicSize = zoom; }

  void SetModelViewActive(bool active);
  void AlignModelViewToPreview();

  void OnCreated() override;
  void OnUpdate() override;

 private:
  struct Start {
    Engine::Vector3 position;
    float size;
  };
  std::vector<Start> _starts;
  int _activeViewIndex = -1;
  bool _isInTransition = false;
};

}  // namespace Kelbo

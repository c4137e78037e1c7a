#pragma once

#include <vector>

#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Vector3.h"

namespace Engine {
class Camera;
class Ui;
}  // namespace Engine

namespace Kelbo {

class ScaleHandle;
class ShapeInstance;
class WorkshopStage;

// A handle on each side of the selected shape that can be seen from the side. Pulling
// one moves that side; the opposite one stays.
class WorkshopScale final : public Engine::Component {
 public:
  static WorkshopScale& AddTo(const Engine::Ui& container, WorkshopStage& stage, Engine::Camera& camera);

  // For the handles: the side's middle is to be at this point.
  void OnHandleDragged(const ScaleHandle& handle, Engine::Vector3 point);

  void OnLateUpdate() override;

 private:
  Engine::Ref<WorkshopStage> _stage;
  std::vector<Engine::Ref<ScaleHandle>> _handles;
};

class ScaleHandle final : public Engine::Component, public Engine::DragHandler {
 public:
  // Between these angles to the view a side's movement can be seen.
  static constexpr float normalMin = 30, normalMax = 150;

  // ---- Set by its owner
  int axisIndex = 0;
  Engine::Vector3 direction;  // as the shape sees it
  Engine::Ref<WorkshopScale> owner;
  Engine::Ref<Engine::Camera> camera;

  // Hides for null, and where the side cannot be seen moving.
  void Redraw(const ShapeInstance* instance);
  bool IsDragged() const { return _isDragged; }

  void OnDrag(const Engine::Pointer& pointer) override;
  void OnDragEnd(const Engine::Pointer&) override { _isDragged = false; }
  void OnDisabled() override { _isDragged = false; }

 private:
  void Place();

  Engine::Vector3 _center, _position, _direction;  // of the shape and its side, in the world
  bool _isDragged = false;
};

}  // namespace Kelbo

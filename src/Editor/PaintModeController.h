#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class SceneObject;
class Toggle;
}  // namespace Engine

namespace Kelbo {

class RoomManager;
struct Gesture;

// Whoever can be painted with has an answer for each way of painting.
class IPaintModeState {
 public:
  virtual ~IPaintModeState() = default;
  virtual void ProcessGestureInPaintModeFree(const Gesture& gesture) = 0;
  virtual void ProcessGestureInPaintModeFill(const Gesture& gesture) = 0;
  virtual void ProcessGestureInPaintModeReplace(const Gesture& gesture) = 0;
};

// Whether fingers paint or place one thing at a time.
class PaintModeController final : public Engine::Component {
 public:
  enum class PaintMode { Free, Fill, Replace };

  // ---- Set by the scene
  Engine::Ref<RoomManager> roomManager;
  // What shows the mode; each may be absent.
  Engine::Ref<Engine::Toggle> paintModeToggle;
  Engine::Ref<Engine::Button> fillModeToggle, replaceToggle, intoToggle;
  Engine::Ref<Engine::SceneObject> paintPlaneButtons;  // for levels of blocks alone

  Engine::Event<bool> onPaintModeToggled;

  bool IsPaintModeActive() const { return _isPaintModeActive; }
  void SetPaintModeActive(bool isActive);
  PaintMode CurrentMode() const { return _currentMode; }
  // Whether the current kind of level can be painted in this way.
  bool IsOffered(PaintMode mode) const;
  void TogglePaintFillMode(PaintMode mode) { _currentMode = mode; }
  // Changes the block that one touches, not the free place before it. Ends with painting.
  void ToggleRaycastInto(bool into);
  bool IsRaycastInto() const { return _isRaycastInto; }
  void SetFillToggleInteractable(bool setInteractable);
  void ProcessGesture(const Gesture& gesture, IPaintModeState& state) const;

 private:
  bool _isPaintModeActive = false;
  bool _isRaycastInto = false;
  PaintMode _currentMode = PaintMode::Free;
};

}  // namespace Kelbo

#pragma once

#include <cstdint>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {

// A finger, as elements see it. Positions are screen pixels, y up.
struct Pointer {
  int64_t finger = 0;
  Vector2 position;
  Vector2 pressPosition;
  Vector2 delta;         // since the last frame
  double pressTime = 0;  // unscaled
  // Both may be absent: what was pressed, and what is under the pointer now.
  Ref<SceneObject> pressed;
  Ref<SceneObject> over;
  bool isDragging = false;
  Vector2 wheel;  // notches, of wheel events only
};

// Components that implement one of these get the events of their element. An
// event goes to the nearest object, from the touched one upwards, that has a
// handler of its kind; there every such component gets it, in list order.

class PressHandler {
 public:
  virtual ~PressHandler() = default;
  virtual void OnPointerDown(const Pointer&) {}
  virtual void OnPointerUp(const Pointer&) {}
  // A pressing finger comes onto the element, or something in it, and leaves it.
  // A lifted finger leaves, too, after its click.
  virtual void OnPointerEnter(const Pointer&) {}
  virtual void OnPointerExit(const Pointer&) {}
};

// Down and up on the same element, without having dragged something around it.
class ClickHandler {
 public:
  virtual ~ClickHandler() = default;
  virtual void OnPointerClick(const Pointer& pointer) = 0;
};

class DragHandler {
 public:
  virtual ~DragHandler() = default;
  // The finger went down; it may or may not move.
  virtual void OnBeforeDrag(const Pointer&) {}
  virtual void OnDragBegin(const Pointer&) {}
  virtual void OnDrag(const Pointer&) {}
  virtual void OnDragEnd(const Pointer&) {}
  // Takes a finger that came down here earlier: on nothing, or on what is gone now.
  virtual bool TakesOver() const { return false; }
};

// Something that is dragged was let go over the element.
class DropHandler {
 public:
  virtual ~DropHandler() = default;
  virtual void OnDrop(const Pointer& pointer, SceneObject& dragged) = 0;
};

class WheelHandler {
 public:
  virtual ~WheelHandler() = default;
  virtual void OnWheel(const Pointer& pointer) = 0;
};

// The same as events, for objects whose builder has something to add.
class PressEvents final : public Component, public PressHandler, public ClickHandler {
 public:
  Event<const Pointer&> onDown, onUp, onEnter, onExit, onClick;

  void OnPointerDown(const Pointer& pointer) override { onDown(pointer); }
  void OnPointerUp(const Pointer& pointer) override { onUp(pointer); }
  void OnPointerEnter(const Pointer& pointer) override { onEnter(pointer); }
  void OnPointerExit(const Pointer& pointer) override { onExit(pointer); }
  void OnPointerClick(const Pointer& pointer) override { onClick(pointer); }
};

class DragEvents final : public Component, public DragHandler {
 public:
  Event<const Pointer&> onBegin, onDrag, onEnd;

  void OnDragBegin(const Pointer& pointer) override { onBegin(pointer); }
  void OnDrag(const Pointer& pointer) override { onDrag(pointer); }
  void OnDragEnd(const Pointer& pointer) override { onEnd(pointer); }
};

}  // namespace Engine

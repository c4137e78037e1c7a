#pragma once

#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Rect.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class RectTransform;

// Shows a part of its content, and lets fingers and the wheel move it. One that
// can't go where a drag starts to go leaves the whole drag to the next scroll
// view around it.
class ScrollView : public Component, public DragHandler, public WheelHandler {
 public:
  // The viewport is the object itself where none is set.
  Ref<RectTransform> content, viewport;
  bool horizontal = false, vertical = true;
  // Goes on after a flick, and gives way at the ends.
  bool hasInertia = true;
  // Moved along to show which part is seen; hidden while all of it is.
  Ref<RectTransform> verticalBar, horizontalBar;

  // 0..1: left to right, bottom to top (1 is the top). A content that fits has 0
  // across and 1 upwards.
  Vector2 NormalizedPosition() const;
  void SetNormalizedPosition(const Vector2& position);
  void SetHorizontalPosition(float position) { SetNormalizedPosition({position, NormalizedPosition().y}); }
  void SetVerticalPosition(float position) { SetNormalizedPosition({NormalizedPosition().x, position}); }
  Event<const Vector2&> onScrolled;

  // Just so far that the element is seen.
  void ScrollTo(const RectTransform& element);

  const Vector2& Velocity() const { return _velocity; }
  void SetVelocity(const Vector2& velocity) { _velocity = velocity; }
  bool IsDragged() const { return _isDragged; }
  // Gets the drags that this one cannot follow.
  virtual ScrollView* Outer() const;

  void OnBeforeDrag(const Pointer& pointer) override;
  void OnDragBegin(const Pointer& pointer) override;
  void OnDrag(const Pointer& pointer) override;
  void OnDragEnd(const Pointer& pointer) override;
  void OnWheel(const Pointer& pointer) override;

  void OnCreated() override;
  void OnLateUpdate() override;
  void OnDisabled() override;

 protected:
  // Whether the outer view is to have a drag that starts like this.
  virtual bool LeavesToOuter(const Vector2& movement) const;

 private:
  RectTransform& Viewport() const;
  Rect View() const;
  // The content's rectangle in the viewport's coordinates.
  Rect Content() const;
  // How far the content has to move to lie within the ends again.
  Vector2 Overshoot(const Rect& content) const;
  void MoveBy(const Vector2& delta);
  void Settle();
  void ShowBars();

  Ref<ScrollView> _draggedOuter;
  Vector2 _dragStart, _contentStart;
  Vector2 _velocity;
  Vector2 _lastPosition, _shownPosition;
  bool _isDragged = false;
};

}  // namespace Engine

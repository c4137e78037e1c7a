#pragma once

#include <array>
#include <optional>

#include "Engine/Core/Event.h"
#include "Engine/Math/Ray.h"
#include "Engine/Math/Rect.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class Canvas;

// Makes its object an element of the interface. The anchors, 0..1, are points of
// the parent's rectangle; the element keeps its offsets to them. Moving the
// object's transform moves the element, too. Can be added to any object later.
class RectTransform final : public Component {
 public:
  // Null for ordinary objects.
  static RectTransform* Of(const SceneObject& object);
  static RectTransform& GetOrAdd(SceneObject& object);

  const Vector2& AnchorMin() const { return _anchorMin; }
  const Vector2& AnchorMax() const { return _anchorMax; }
  const Vector2& Pivot() const { return _pivot; }
  // How much larger the element is than the rectangle between its anchors.
  const Vector2& SizeDelta() const { return _sizeDelta; }
  // From the anchors to the pivot.
  Vector2 AnchoredPosition() const { return AnchoredPosition3D().XY(); }
  const Vector3& AnchoredPosition3D() const;

  // All keep the other values, so the element may move.
  void SetAnchorMax(const Vector2& anchor) { SetAnchors(_anchorMin, anchor); }
  void SetAnchors(const Vector2& min, const Vector2& max);
  void SetAnchors(const Vector2& point) { SetAnchors(point, point); }
  void SetPivot(const Vector2& pivot);
  void SetSizeDelta(const Vector2& delta);
  void SetAnchoredPosition(const Vector2& position);
  void SetAnchoredPosition3D(const Vector3& position);

  // From the lower left anchor to the lower left corner, and so for the upper right.
  Vector2 OffsetMin() const;
  Vector2 OffsetMax() const;
  void SetOffsets(const Vector2& min, const Vector2& max);
  // Fills the parent but for margins.
  void Fill(float left = 0, float bottom = 0, float right = 0, float top = 0);

  Vector2 Size() const { return GetRect().Size(); }
  float Width() const { return Size().x; }
  float Height() const { return Size().y; }
  // The anchors stay.
  void SetSize(const Vector2& size);
  void SetWidth(float width) { SetSize({width, Height()}); }
  void SetHeight(float height) { SetSize({Width(), height}); }
  // Axis 0: so far from the parent's left edge. Axis 1: from its top edge.
  void SetInset(int axis, float inset, float size);

  // In its own coordinates, whose origin is the pivot.
  Rect GetRect() const;
  // From the bottom left, clockwise.
  std::array<Vector3, 4> WorldCorners() const;
  Vector3 WorldCenter() const;

  // The canvas that shows it; null outside of any.
  Canvas* GetCanvas() const;
  // Where its middle shows on the screen.
  Vector2 ScreenCenter() const;
  // Nothing where the ray never meets the element's plane, or the element is flat.
  std::optional<Vector2> LocalPoint(const Ray& ray) const;
  std::optional<Vector2> ScreenToLocal(const Vector2& screenPoint) const;
  bool ContainsScreenPoint(const Vector2& screenPoint) const;

  // Its size has changed.
  Event<> onResized;

  void OnCreated() override { Place(); }
  void OnEnabled() override;
  void OnDisabled() override;
  void OnParentChanged() override;
  void OnChildrenChanged() override;

 private:
  friend class LayoutPass;

  // Takes over where somebody has moved the transform.
  void Adopt() const;
  void Place();
  Vector2 Reference(const RectTransform* parent) const;
  RectTransform* ParentRect() const;

  Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f};
  Vector2 _pivot{0.5f, 0.5f};
  Vector2 _sizeDelta{100, 100};
  mutable Vector3 _anchored;
  // What this class gave the transform last.
  mutable Vector3 _placedAt;
  Vector2 _size;
  bool _placed = false;
  // The layout pass that includes the element now.
  int _pass = 0;
};

}  // namespace Engine

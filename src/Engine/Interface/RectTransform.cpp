/*
 * Derives an element's size and local position from its anchors, pivot and offsets within the
 * parent's rectangle, and converts between local, world and screen points. Setters change the
 * stored values and then call Place, which writes the position to the transform and hands a new
 * size on to the children. Since the transform can also be moved directly, _placedAt remembers the
 * position last written, and Adopt takes a difference into the anchored position. What overwrites
 * that position must call Adopt first.
 */
#include "Engine/Interface/RectTransform.h"

#include <typeinfo>

#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

RectTransform* RectTransform::Of(const SceneObject& object) {
  // Nearly always the first one.
  for (const auto& component : object.Components())
    if (Component& each = *component; typeid(each) == typeid(RectTransform))
      return static_cast<RectTransform*>(&each);
  return nullptr;
}

RectTransform& RectTransform::GetOrAdd(SceneObject& object) {
  RectTransform* found = Of(object);
  return found ? *found : object.AddComponent<RectTransform>();
}

RectTransform* RectTransform::ParentRect() const {
  return Object().Parent() ? Of(*Object().Parent()) : nullptr;
}

void RectTransform::Adopt() const {
  const Vector3& position = GetTransform().LocalPosition();
  if (position == _placedAt) return;
  // Written at x 10 and since moved to 15, the transform adds 5 to the anchored position.
  _anchored += position - _placedAt;
  _placedAt = position;
}

// The anchors' point, seen from the parent's pivot.
Vector2 RectTransform::Reference(const RectTransform* parent) const {
  if (!parent) return {};
  // Anchors at 0 and 1 with a pivot of 0.5 give 0.5; in a parent 200 wide with its pivot at 0, the
  // point is at 100.
  Vector2 anchor = _anchorMin + Vector2::Scale(_anchorMax - _anchorMin, _pivot);
  return Vector2::Scale(anchor - parent->_pivot, parent->Size());
}

void RectTransform::Place() {
  _placed = true;
  Adopt();
  const RectTransform* parent = ParentRect();
  // Remembered before the transform is set, so that Adopt does not take this move for one from
  // outside.
  _placedAt = _anchored + Vector3(Reference(parent));
  if (_placedAt != GetTransform().LocalPosition()) GetTransform().SetLocalPosition(_placedAt);
  Vector2 size = _sizeDelta;
  // Between anchors at 0 and 1 in a parent 200 wide, a delta of -20 gives a width of 180.
  if (parent) size += Vector2::Scale(_anchorMax - _anchorMin, parent->Size());
  // Children depend on this size, not on the position, so they need no new place while it stays
  // the same. This also ends the recursion early.
  if (size == _size) return;
  _size = size;
  for (SceneObject* child : Object().Children())
    if (RectTransform* rect = Of(*child)) rect->Place();
  // Comes after the children have been placed, so listeners find them up to date.
  onResized();
}

Rect RectTransform::GetRect() const {
  // Inert objects get no callback that would have placed them.
  if (!_placed) const_cast<RectTransform*>(this)->Place();
  // Measured from the pivot: a width of 100 with a pivot of 0.5 starts at -50.
  return {-Vector2::Scale(_pivot, _size), _size};
}

const Vector3& RectTransform::AnchoredPosition3D() const {
  Adopt();
  return _anchored;
}

void RectTransform::SetAnchors(const Vector2& min, const Vector2& max) {
  Adopt();
  _anchorMin = min;
  _anchorMax = max;
  Place();
}

void RectTransform::SetPivot(const Vector2& pivot) {
  Adopt();
  _pivot = pivot;
  Place();
  // Their anchors' points are measured from here.
  for (SceneObject* child : Object().Children())
    if (RectTransform* rect = Of(*child)) rect->Place();
}

void RectTransform::SetSizeDelta(const Vector2& delta) {
  _sizeDelta = delta;
  Place();
}

void RectTransform::SetAnchoredPosition(const Vector2& position) {
  SetAnchoredPosition3D({position.x, position.y, AnchoredPosition3D().z});
}

void RectTransform::SetAnchoredPosition3D(const Vector3& position) {
  // A move from outside is taken in before the position is replaced; otherwise Place would add it
  // to the new one.
  Adopt();
  _anchored = position;
  Place();
}

// How far the lower left corner lies from the lower left anchor; with OffsetMax the same goes for
// the upper right.
Vector2 RectTransform::OffsetMin() const { return AnchoredPosition() - Vector2::Scale(_sizeDelta, _pivot); }

Vector2 RectTransform::OffsetMax() const { return OffsetMin() + _sizeDelta; }

void RectTransform::SetOffsets(const Vector2& min, const Vector2& max) {
  Adopt();
  _sizeDelta = max - min;
  Vector2 position = min + Vector2::Scale(_sizeDelta, _pivot);
  _anchored = {position.x, position.y, _anchored.z};
  Place();
}

void RectTransform::Fill(float left, float bottom, float right, float top) {
  SetAnchors({0, 0}, {1, 1});
  // Margins count inwards, hence the minus signs. In a parent 200 wide, 10 on the left and 20 on
  // the right leave 170.
  SetOffsets({left, bottom}, {-right, -top});
}

// Changes the delta by what is missing, so stretched anchors keep their part: from 180 to 150, a
// delta of -20 becomes -50.
void RectTransform::SetSize(const Vector2& size) { SetSizeDelta(_sizeDelta + size - Size()); }

void RectTransform::SetInset(int axis, float inset, float size) {
  Adopt();
  // Both anchors go to the left edge for axis 0, and to the top edge for axis 1, as y points up.
  // With inset 10, size 40 and a pivot of 0.5, x becomes 30, or y -30.
  _anchorMin[axis] = _anchorMax[axis] = float(axis);
  _sizeDelta[axis] = size;
  if (axis == 0)
    _anchored.x = inset + size * _pivot.x;
  else
    _anchored.y = -inset - size * (1 - _pivot.y);
  Place();
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
  Rect rect = GetRect();
  const Matrix4& world = GetTransform().LocalToWorld();
  auto corner = [&](float x, float y) { return world.MultiplyPoint({x, y, 0}); };
  return {corner(rect.x, rect.y), corner(rect.x, rect.Max().y), corner(rect.Max().x, rect.Max().y),
          corner(rect.Max().x, rect.y)};
}

Vector3 RectTransform::WorldCenter() const {
  Rect rect = GetRect();
  return GetTransform().TransformPoint(Vector3(rect.Center()));
}

Canvas* RectTransform::GetCanvas() const { return Object().GetInParents<Canvas>(); }

Vector2 RectTransform::ScreenCenter() const {
  Canvas* canvas = GetCanvas();
  // Without a canvas, world positions count as screen points.
  return canvas ? canvas->WorldToScreen(WorldCenter()) : WorldCenter().XY();
}

std::optional<Vector2> RectTransform::LocalPoint(const Ray& ray) const {
  // Without the inverse matrix: a depth scale of 0 has none, but is no hindrance.
  const Matrix4& world = GetTransform().LocalToWorld();
  Vector3 right = world.MultiplyVector(Vector3::Right), up = world.MultiplyVector(Vector3::Up);
  Vector3 normal = Vector3::Cross(right, up);
  float approach = Vector3::Dot(normal, ray.direction);
  float area = normal.SquaredLength();
  // Gives up on a rectangle scaled to nothing and on a ray nearly parallel to its plane, before
  // dividing by either value. Written with a negation, the first test also catches NaN.
  if (!(area > 1e-20f) || approach * approach <= area * 1e-10f) return std::nullopt;
  float distance = Vector3::Dot(normal, world.MultiplyPoint(Vector3::Zero) - ray.origin) / approach;
  // The plane lies behind the start of the ray.
  if (distance < 0) return std::nullopt;
  Vector3 point = ray.At(distance) - world.MultiplyPoint(Vector3::Zero);
  // Splits the point into parts along right and up, scale included: where right is 2 long, a point
  // 6 along it has x 3.
  return Vector2(Vector3::Dot(Vector3::Cross(point, up), normal) / area,
                 Vector3::Dot(Vector3::Cross(right, point), normal) / area);
}

std::optional<Vector2> RectTransform::ScreenToLocal(const Vector2& screenPoint) const {
  Canvas* canvas = GetCanvas();
  return LocalPoint(canvas ? canvas->ScreenToRay(screenPoint) : Canvas::OverlayRay(screenPoint));
}

bool RectTransform::ContainsScreenPoint(const Vector2& screenPoint) const {
  auto local = ScreenToLocal(screenPoint);
  return local && GetRect().Contains(*local);
}

void RectTransform::OnEnabled() { InterfaceSystem::MarkStructureChanged(); }
void RectTransform::OnDisabled() { InterfaceSystem::MarkStructureChanged(); }
void RectTransform::OnChildrenChanged() { InterfaceSystem::MarkStructureChanged(); }

void RectTransform::OnParentChanged() {
  InterfaceSystem::MarkStructureChanged();
  // A transform that was moved meanwhile has kept its pose in the world; else
  // the offsets to the new parent count.
  const Vector3& position = GetTransform().LocalPosition();
  if (position != _placedAt) {
    // The reverse of what Place does, so that Place then arrives at the same position again.
    _anchored = position - Vector3(Reference(ParentRect()));
    _placedAt = position;
  }
  Place();
}

}  // namespace Engine

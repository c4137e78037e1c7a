/*
 * Keeps a flat, back-to-front list of the graphics below a canvas and uses it both to draw them
 * and to find what a screen point hits. Refresh rebuilds that list through Collect when the
 * interface's structure version has moved; Draw and FindAt both call it first. Items refer to
 * masks and opacity groups by index, and each of those names its outer one, so nesting is followed
 * without walking the tree again. Canvases without a list of their own draw and hit nothing, since
 * the one above has their items. FitToScreen sizes roots separately.
 */
#include "Engine/Interface/Canvas.h"

#include <algorithm>

#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// The world box around an area of an element.
Bounds BoundsOf(const RectTransform& rect, const Rect& area) {
  // Each world axis gets the absolute share of both half sizes, so rotation widens the box: a 100
  // by 20 area turned a quarter around z has extents 10 and 50.
  const Matrix4& world = rect.GetTransform().LocalToWorld();
  Bounds bounds;
  for (int axis = 0; axis < 3; ++axis) {
    float right = world.At(axis, 0), up = world.At(axis, 1);
    Vector2 center = area.Center();
    bounds.center[axis] = world.At(axis, 3) + right * center.x + up * center.y;
    bounds.extents[axis] = (std::abs(right) * area.width + std::abs(up) * area.height) / 2;
  }
  return bounds;
}

}  // namespace

Canvas* Canvas::Outer() const {
  SceneObject* parent = Object().Parent();
  return parent ? parent->GetInParents<Canvas>() : nullptr;
}

Canvas& Canvas::Root() {
  Canvas* canvas = this;
  while (Canvas* outer = canvas->Outer()) canvas = outer;
  return *canvas;
}

// Only the root's mode counts; that of a nested canvas is not read. Root merely walks up the
// parents, so casting const away changes nothing.
bool Canvas::IsOverlay() const { return const_cast<Canvas*>(this)->Root().mode == CanvasMode::Overlay; }

float Canvas::ScaleFactor() const { return const_cast<Canvas*>(this)->Root().GetTransform().WorldScale().x; }

const Camera* Canvas::EventCamera() const {
  const Canvas& root = const_cast<Canvas*>(this)->Root();
  if (root.mode == CanvasMode::Overlay) return nullptr;
  return root.camera ? root.camera.Get() : Camera::Main();
}

Ray Canvas::ScreenToRay(const Vector2& point) const {
  const Camera* eye = EventCamera();
  return eye ? eye->ScreenToRay(point) : OverlayRay(point);
}

Vector2 Canvas::WorldToScreen(const Vector3& point) const {
  const Camera* eye = EventCamera();
  return eye ? eye->WorldToScreen(point).XY() : point.XY();
}

float Canvas::DistanceAt(const Vector2& screenPoint) const {
  RectTransform* rect = RectTransform::Of(Object());
  Ray ray = ScreenToRay(screenPoint);
  auto local = rect ? rect->LocalPoint(ray) : std::nullopt;
  // A point that misses the plane, or a canvas without a rect, counts as very far away, so nearer
  // hits win.
  return local ? Vector3::Distance(GetTransform().TransformPoint(Vector3(*local)), ray.origin) : 1e9f;
}

void Canvas::FitToScreen() {
  RectTransform& rect = RectTransform::GetOrAdd(Object());
  if (mode == CanvasMode::World || !IsRoot()) return;
  Rect screen({}, InterfaceSystem::Get().screen.Size());
  const Camera* eye = EventCamera();
  if (eye) screen = eye->PixelRect();
  // An empty screen would give a scale of zero, by which the size is divided below.
  if (screen.width <= 0 || screen.height <= 0) return;

  float pixels = 1;  // for each unit
  if (referenceSize.x > 0 && referenceSize.y > 0) {
    // The tighter side decides. At 1080 by 2400 with the default reference, 1080 / 390 = 2.77
    // beats 2400 / 720 = 3.33, which makes the canvas about 390 by 867 units.
    pixels = std::min(screen.width / referenceSize.x, screen.height / referenceSize.y);
    // A phone held sideways is short, not small: fingers stay as thick as they are.
    const float shorter = std::min(screen.width, screen.height);
    // At 800 by 360 the line above gives 0.5, but 360 / 390 = 0.92 raises it, for about 867 by 390
    // units. The cap of 1 keeps this from enlarging anything beyond one pixel per unit.
    pixels = std::max(pixels, std::min(1.0f, shorter / std::min(referenceSize.x, referenceSize.y)));
  }
  float scale = pixels;
  Vector3 middle(screen.Center());
  Quaternion rotation;
  if (mode == CanvasMode::Camera && eye) {
    auto at = [&](float y) { return eye->ScreenToWorld({screen.Center().x, y, planeDistance}); };
    // Turns pixels per unit into world units per unit, by measuring how tall the view is at the
    // plane's distance.
    scale *= Vector3::Distance(at(screen.y), at(screen.y + screen.height)) / screen.height;
    middle = at(screen.Center().y);
    rotation = eye->GetTransform().Rotation();
  }
  if (rect.Pivot() != Vector2(0.5f, 0.5f)) rect.SetPivot({0.5f, 0.5f});
  Transform& own = GetTransform();
  if (own.LocalScale() != Vector3::One * scale) own.SetLocalScale(Vector3::One * scale);
  if (own.Rotation() != rotation) own.SetRotation(rotation);
  if (own.Position() != middle) own.SetPosition(middle);
  // Divided by pixels and not by scale: the size is in canvas units, and the scale set above
  // brings it back to the full screen or view.
  if (rect.Size() != screen.Size() / pixels) rect.SetSize(screen.Size() / pixels);
}

void Canvas::OnCreated() { FitToScreen(); }

void Canvas::OnEnabled() {
  FitToScreen();
  InterfaceSystem::Get().Add(*this);
}

void Canvas::OnDisabled() { InterfaceSystem::Get().Remove(*this); }

Bounds Canvas::WorldBounds() const {
  RectTransform* rect = RectTransform::Of(Object());
  return rect ? BoundsOf(*rect, rect->GetRect()) : Bounds(GetTransform().Position(), Vector3::Zero);
}

// --- The list of what shows, from back to front.

void Canvas::Refresh() {
  int64_t version = InterfaceSystem::Get().StructureVersion();
  if (_version == version) return;
  _version = version;
  _items.clear();
  _clips.clear();
  _fades.clear();
  // Groups around a canvas with an order of its own fade it all the same.
  std::vector<OpacityGroup*> around;
  for (SceneObject* object = Object().Parent(); object; object = object->Parent())
    if (auto* group = object->GetComponent<OpacityGroup>()) around.push_back(group);
  // The groups were gathered from the inside out and are added from the outside in, so an outer
  // group has the lower index. With two around, the outer gets index 0, the inner gets index 1
  // with outer 0, and Collect starts from group 1.
  int group = None;
  for (size_t i = around.size(); i-- > 0; group = int(_fades.size()) - 1)
    _fades.push_back({around[i], group});
  Collect(Object(), None, group);
}

// Visits an object before its children and the children in order, so later items lie in front. The
// mask and group are passed by value and thus hold for this branch only.
void Canvas::Collect(SceneObject& object, int mask, int group) {
  if (!object.IsLive()) return;
  RectTransform* rect = nullptr;
  size_t first = _items.size();
  Mask* ownMask = nullptr;
  std::vector<GraphicEffect*> effects;
  for (const auto& component : object.Components()) {
    Component& each = *component;
    // A canvas that is off hides its part; one that has ended does not.
    if (!each.IsLive() && (typeid(each) != typeid(Canvas) || each.IsDying())) continue;
    if (typeid(each) == typeid(RectTransform)) {
      rect = static_cast<RectTransform*>(&each);
    } else if (typeid(each) == typeid(Canvas)) {
      auto& canvas = static_cast<Canvas&>(each);
      // The nested canvas draws this object itself or is switched off, so graphics already taken
      // from it are dropped and its children are not visited.
      if (&canvas != this && (canvas.ownOrder || !canvas.IsEnabled())) {
        _items.resize(first);
        return;
      }
    } else if (typeid(each) == typeid(OpacityGroup)) {
      _fades.push_back({static_cast<OpacityGroup*>(&each), group});
      group = int(_fades.size()) - 1;
    } else if (typeid(each) == typeid(Mask)) {
      ownMask = static_cast<Mask*>(&each);
    } else if (auto* graphic = dynamic_cast<Graphic*>(&each)) {
      // The rect and group are filled in after the loop, as their components may come later on the
      // object than the graphic.
      _items.push_back({graphic, nullptr, mask, None});
    } else if (auto* effect = dynamic_cast<GraphicEffect*>(&each)) {
      effects.push_back(effect);
    }
  }
  // Without a rect the object's own graphics have no place and are dropped; its children are still
  // visited.
  if (!rect) _items.resize(first);
  for (size_t i = first; i < _items.size(); ++i) {
    _items[i].rect = rect;
    _items[i].group = group;
    _items[i].graphic->SetEffects(effects);
  }
  // Comes after the items were made, so a mask clips the children but not the graphics of its own
  // object.
  if (ownMask && rect) {
    _clips.push_back({ownMask, rect, mask, {}});
    mask = int(_clips.size()) - 1;
  }
  for (SceneObject* child : object.Children()) Collect(*child, mask, group);
}

// Masks nest like their objects, so the clips form a stack.
void Canvas::SetClips(QuadBatch& batch, int& current, int wanted) const {
  if (current == wanted) return;
  auto isAround = [&](int outer, int inner) {
    while (inner != None && inner != outer) inner = _clips[size_t(inner)].outer;
    return inner == outer;
  };
  // Pops up to the nearest clip that also surrounds the wanted one; None surrounds all, which ends
  // the loop. Going from clip 2 to clip 3, both inside 0, pops 2, keeps 0 and pushes 3.
  while (!isAround(current, wanted)) {
    batch.PopClip();
    current = _clips[size_t(current)].outer;
  }
  if (current == wanted) return;
  const Clip& clip = _clips[size_t(wanted)];
  // Pushes the missing outer clips first, from the outside in.
  SetClips(batch, current, clip.outer);
  batch.SetTransform(clip.rect->GetTransform().LocalToWorld());
  batch.PushClip(clip.mask->Area());
  current = wanted;
}

void Canvas::Draw(QuadBatch& batch) {
  if (!IsSeparate()) return;
  Refresh();
  // One pass is enough, because a group's outer one stands before it in the list: 0.5 inside 0.5
  // gives 0.25.
  _alphas.clear();
  for (const Fade& fade : _fades)
    _alphas.push_back(fade.group->alpha * (fade.outer == None ? 1 : _alphas[size_t(fade.outer)]));
  // Taken anew at each draw, since a kept list says nothing about what has moved.
  for (Clip& clip : _clips) clip.seen = BoundsOf(*clip.rect, clip.mask->Area());
  int clip = None;
  for (const Item& item : _items) {
    // The list may be older than the graphic's present state, so this is asked again here.
    if (!item.graphic->IsLive()) continue;
    float alpha = item.group == None ? 1 : _alphas[size_t(item.group)];
    if (alpha <= 0) continue;
    if (item.mask != None && IsOutside(item)) continue;
    SetClips(batch, clip, item.mask);
    batch.SetTransform(item.rect->GetTransform().LocalToWorld());
    batch.SetAlpha(alpha);
    item.graphic->DrawWithEffects(batch, item.rect->GetRect());
  }
  // Pops whatever is still pushed, so that clips and opacity do not leak into what the batch draws
  // next.
  SetClips(batch, clip, None);
  batch.SetAlpha(1);
}

// Spares the long lists in scroll views the work on rows that are far away.
bool Canvas::IsOutside(const Item& item) const {
  // Compares world boxes, and with the innermost mask only. Boxes that overlap prove nothing, but
  // then the pushed clips still cut the graphic.
  Rect area = item.graphic->DrawnArea(item.rect->GetRect());
  return !BoundsOf(*item.rect, area).Intersects(_clips[size_t(item.mask)].seen);
}

// Unlike the test for drawing, this is exact and goes through all masks around the item.
bool Canvas::IsClippedAway(int mask, const Ray& ray) const {
  for (; mask != None; mask = _clips[size_t(mask)].outer) {
    const Clip& clip = _clips[size_t(mask)];
    auto point = clip.rect->LocalPoint(ray);
    if (!point || !clip.mask->Area().Contains(*point)) return true;
  }
  return false;
}

Graphic* Canvas::FindAt(const Vector2& screenPoint) {
  if (!IsSeparate()) return nullptr;
  Refresh();
  Ray ray = ScreenToRay(screenPoint);
  // One group that does not catch pointers is enough, however far out it is.
  auto letsThrough = [&](int group) {
    for (; group != None; group = _fades[size_t(group)].outer)
      if (!_fades[size_t(group)].group->catchesPointers) return true;
    return false;
  };
  // From front to back, so the first match is the topmost. A graphic that is clipped away at the
  // point does not end the search, and what lies behind it can still be hit.
  for (size_t i = _items.size(); i-- > 0;) {
    const Item& item = _items[i];
    if (!item.graphic->catchesPointers || !item.graphic->IsLive()) continue;
    auto point = item.rect->LocalPoint(ray);
    if (!point || !item.graphic->HitArea(item.rect->GetRect()).Contains(*point)) continue;
    if (!letsThrough(item.group) && !IsClippedAway(item.mask, ray)) return item.graphic;
  }
  return nullptr;
}

}  // namespace Engine

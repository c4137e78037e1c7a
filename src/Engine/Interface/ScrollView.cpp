#include "Engine/Interface/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// What is left of the speed after a second.
constexpr float KeptSpeed = 0.08f;
constexpr float ReturnSeconds = 0.08f;
constexpr float WheelStep = 60;

// The further beyond its end, the less a content follows the finger.
float Yield(float overshoot, float viewLength) {
  float length = std::max(viewLength, 1.0f);
  return std::copysign((1 - 1 / (std::abs(overshoot) * 0.55f / length + 1)) * length, overshoot);
}

// Whether a view around this one can go up and down.
bool IsInPage(const ScrollView& view) {
  for (const ScrollView* outer = view.Outer(); outer; outer = outer->Outer()) {
    const RectTransform* seen = outer->viewport ? outer->viewport.Get() : RectTransform::Of(outer->Object());
    if (outer->vertical && outer->content && outer->content->Height() > seen->Height() + 0.5f) return true;
  }
  return false;
}

}  // namespace

RectTransform& ScrollView::Viewport() const { return viewport ? *viewport : *RectTransform::Of(Object()); }

ScrollView* ScrollView::Outer() const {
  SceneObject* parent = Object().Parent();
  return parent ? parent->GetInParents<ScrollView>() : nullptr;
}

Rect ScrollView::View() const { return Viewport().GetRect(); }

Rect ScrollView::Content() const {
  Rect rect = content->GetRect();
  const Transform& inner = content->GetTransform();
  const Vector3& scale = inner.LocalScale();
  // The content lies directly in the viewport.
  return {inner.LocalPosition().XY() + Vector2::Scale(rect.Min(), scale.XY()),
          Vector2::Scale(rect.Size(), scale.XY())};
}

// Shorter contents stay at the left and at the top.
Vector2 ScrollView::Overshoot(const Rect& inner) const {
  Rect view = View();
  Vector2 by;
  if (inner.width <= view.width || inner.x > view.x)
    by.x = view.x - inner.x;
  else if (inner.Max().x < view.Max().x)
    by.x = view.Max().x - inner.Max().x;
  if (inner.height <= view.height || inner.Max().y < view.Max().y)
    by.y = view.Max().y - inner.Max().y;
  else if (inner.y > view.y)
    by.y = view.y - inner.y;
  if (!horizontal || std::abs(by.x) < 0.01f) by.x = 0;
  if (!vertical || std::abs(by.y) < 0.01f) by.y = 0;
  return by;
}

void ScrollView::MoveBy(const Vector2& delta) {
  if (delta != Vector2::Zero) content->SetAnchoredPosition(content->AnchoredPosition() + delta);
}

Vector2 ScrollView::NormalizedPosition() const {
  if (!content) return {0, 1};
  Rect inner = Content(), view = View();
  Vector2 hidden = inner.Size() - view.Size();
  return {hidden.x > 0.01f ? (view.x - inner.x) / hidden.x : 0,
          hidden.y > 0.01f ? (view.y - inner.y) / hidden.y : 1};
}

void ScrollView::SetNormalizedPosition(const Vector2& position) {
  if (!content) return;
  Rect inner = Content(), view = View();
  Vector2 hidden = Vector2::Max(inner.Size() - view.Size(), {});
  Vector2 target = view.Min() - Vector2::Scale(hidden, position);
  if (inner.height <= view.height) target.y = view.Max().y - inner.height;
  Vector2 by = target - inner.Min();
  MoveBy({horizontal ? by.x : 0, vertical ? by.y : 0});
  _velocity = {};
}

void ScrollView::ScrollTo(const RectTransform& element) {
  Vector3 low, high;
  auto corners = element.WorldCorners();
  const Transform& view = Viewport().GetTransform();
  low = view.InverseTransformPoint(corners[0]);
  high = view.InverseTransformPoint(corners[2]);
  Rect seen = View();
  auto shift = [](float from, float to, float start, float end) {
    return from < start ? start - from : to > end ? std::max(end - to, start - from) : 0;
  };
  MoveBy({horizontal ? shift(low.x, high.x, seen.x, seen.Max().x) : 0,
          vertical ? shift(low.y, high.y, seen.y, seen.Max().y) : 0});
  MoveBy(Overshoot(Content()));
  _velocity = {};
}

bool ScrollView::LeavesToOuter(const Vector2& movement) const {
  bool isUpright = std::abs(movement.y) > std::abs(movement.x);
  if (isUpright ? vertical : horizontal) return false;
  const ScrollView* outer = Outer();
  while (outer && !(isUpright ? outer->vertical : outer->horizontal)) outer = outer->Outer();
  return outer != nullptr;
}

void ScrollView::OnBeforeDrag(const Pointer& pointer) {
  _velocity = {};
  if (ScrollView* outer = Outer()) outer->OnBeforeDrag(pointer);
}

void ScrollView::OnDragBegin(const Pointer& pointer) {
  _draggedOuter = LeavesToOuter(pointer.position - pointer.pressPosition) ? Outer() : nullptr;
  if (_draggedOuter) return _draggedOuter->OnDragBegin(pointer);
  auto start = Viewport().ScreenToLocal(pointer.position);
  if (!content || !start) return;
  _isDragged = true;
  _dragStart = *start;
  _contentStart = Content().Min();
  _lastPosition = _contentStart;
}

void ScrollView::OnDrag(const Pointer& pointer) {
  if (_draggedOuter) return _draggedOuter->OnDrag(pointer);
  if (!_isDragged || !content) return;
  auto point = Viewport().ScreenToLocal(pointer.position);
  if (!point) return;
  Rect inner = Content(), view = View();
  Vector2 wanted = _contentStart + *point - _dragStart;
  Vector2 beyond = -Overshoot({wanted, inner.Size()});
  wanted += Vector2(Yield(beyond.x, view.width), Yield(beyond.y, view.height)) - beyond;
  if (!hasInertia) wanted += Overshoot({wanted, inner.Size()});
  Vector2 by = wanted - inner.Min();
  MoveBy({horizontal ? by.x : 0, vertical ? by.y : 0});
}

void ScrollView::OnDragEnd(const Pointer& pointer) {
  if (_draggedOuter) _draggedOuter->OnDragEnd(pointer);
  _draggedOuter = nullptr;
  _isDragged = false;
  if (!hasInertia) _velocity = {};
}

void ScrollView::OnWheel(const Pointer& pointer) {
  if (!content) return;
  // A sideways list follows the usual wheel, too, where that turns no page around it.
  Vector2 by = pointer.wheel;
  if (horizontal && !vertical && by.x == 0 && !IsInPage(*this)) by = {-by.y, 0};
  Vector2 step{horizontal ? -by.x * WheelStep : 0, vertical ? -by.y * WheelStep : 0};
  Rect inner = Content();
  Vector2 target = inner.Min() + step;
  target += Overshoot({target, inner.Size()});
  if (Approximately(target, inner.Min())) {
    if (ScrollView* outer = Outer()) outer->OnWheel(pointer);
    return;
  }
  MoveBy(target - inner.Min());
  _velocity = {};
}

void ScrollView::OnCreated() {
  InterfaceSystem::Get().onAfterLayout.Add(*this, [this] {
    if (IsLive() && content) Settle();
  });
}

void ScrollView::OnLateUpdate() {
  if (!content) return;
  float seconds = App::Current().clock.UnscaledDeltaTime();
  Vector2 now = Content().Min();
  if (_isDragged) {
    Vector2 speed = (now - _lastPosition) / seconds;
    _velocity = Vector2::Lerp(_velocity, speed, seconds * 10);
  } else if (_velocity != Vector2::Zero) {
    _velocity *= std::pow(KeptSpeed, seconds);
    if (_velocity.SquaredLength() < 25) _velocity = {};
    MoveBy({horizontal ? _velocity.x * seconds : 0, vertical ? _velocity.y * seconds : 0});
  }
  _lastPosition = now;
}

// Brings back what went, or was made, too far.
void ScrollView::Settle() {
  Rect inner = Content();
  if (Vector2 by = Overshoot(inner); !_isDragged && by != Vector2::Zero) {
    bool fits = inner.width <= View().width && inner.height <= View().height;
    float share = 1 - std::exp(-App::Current().clock.UnscaledDeltaTime() / ReturnSeconds);
    bool jumps = !hasInertia || fits || by.SquaredLength() < 1;
    MoveBy(jumps ? by : by * share);
    if (by.x != 0) _velocity.x = 0;
    if (by.y != 0) _velocity.y = 0;
  }
  ShowBars();
  Vector2 position = Content().Min();
  if (position == _shownPosition) return;
  _shownPosition = position;
  onScrolled(NormalizedPosition());
}

void ScrollView::ShowBars() {
  Rect inner = Content(), view = View();
  auto show = [&](const Ref<RectTransform>& bar, int axis) {
    if (!bar) return;
    float seen = view.Size()[axis] / std::max(inner.Size()[axis], 1.0f);
    bool isNeeded = seen < 0.999f;
    if (bar->Object().IsActive() != isNeeded) bar->Object().SetActive(isNeeded);
    if (!isNeeded) return;
    float start = (view.Min()[axis] - inner.Min()[axis]) / inner.Size()[axis];
    Vector2 min = bar->AnchorMin(), max = bar->AnchorMax();
    min[axis] = Clamp01(start);
    max[axis] = Clamp01(start + seen);
    if (min != bar->AnchorMin() || max != bar->AnchorMax()) bar->SetAnchors(min, max);
  };
  show(horizontalBar, 0);
  show(verticalBar, 1);
}

void ScrollView::OnDisabled() {
  _isDragged = false;
  _draggedOuter = nullptr;
  _velocity = {};
}

}  // namespace Engine

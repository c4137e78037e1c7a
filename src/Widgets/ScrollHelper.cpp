/*
 * Scrolls a list to one of its rows and sorts drags between nested scroll views. ScrollTo starts a
 * routine that works out the row's place after layout. ScrollRectNested overrides the hooks that
 * say which drags leave it, and raises its events only for those it keeps.
 */
#include "Widgets/ScrollHelper.h"

#include "Engine/Interface/RectTransform.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void ScrollHelper::ScrollTo(const Engine::RectTransform& target) {
  if (IsLive()) StartRoutine(ScrollAfterLayout(const_cast<Engine::RectTransform*>(&target)));
}

Engine::Routine ScrollHelper::ScrollAfterLayout(Engine::Ref<Engine::RectTransform> target) {
  co_await Engine::Wait::EndOfFrame();
  // Each of these may be gone after the wait.
  if (!target || !scrollRect || !scrollRect->content) co_return;
  const Engine::RectTransform& content = *scrollRect->content;
  const float y = content.GetTransform().InverseTransformPoint(target->GetTransform().Position()).y;
  const float height = std::max(content.Height(), std::numeric_limits<float>::min());
  // A y of -300 in a content 1200 high gives 1 - 0.25 = 0.75.
  scrollRect->SetVerticalPosition(Engine::Clamp01(1 - std::abs(y / height)));
}

Engine::ScrollView* ScrollRectNested::Outer() const {
  return parentScrollRect ? parentScrollRect.Get() : ScrollView::Outer();
}

bool ScrollRectNested::LeavesToOuter(const Engine::Vector2& movement) const {
  // A movement of (4, 9) leaves a sideways view.
  return !vertical && std::abs(movement.y) > std::abs(movement.x) && Outer();
}

void ScrollRectNested::OnDragBegin(const Engine::Pointer& pointer) {
  ScrollView::OnDragBegin(pointer);
  if (IsDragged()) onBeginDrag();
}

void ScrollRectNested::OnDrag(const Engine::Pointer& pointer) {
  ScrollView::OnDrag(pointer);
  if (IsDragged()) onDrag();
}

}  // namespace Kelbo

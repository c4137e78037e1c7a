#include "EditorUI/Rules/DraggableRuleLine.h"

#include <algorithm>
#include <cmath>

#include "EditorUI/Rules/FunctionUI.h"
#include "Engine/Interface/Build.h"

namespace Kelbo {

using Engine::RectTransform;
using Engine::Ui;

// ---- Moving lines

std::vector<DraggableRuleLine::Gap> DraggableRuleLine::FindGaps() const {
  std::vector<Gap> gaps;
  for (MultiExpressionsUI* list : line->page->Lists()) {
    if (list->Object().IsUnder(*_lifted)) continue;
    const auto& rows = list->Rows();
    const auto around = RectTransform::Of(list->Object())->WorldCorners();
    for (size_t i = 0; i <= rows.size(); ++i) {
      const float height = i < rows.size() ? RectTransform::Of(*rows[i])->WorldCorners()[1].y
                           : rows.empty()  ? around[1].y
                                           : RectTransform::Of(*rows.back())->WorldCorners()[0].y;
      gaps.push_back({list, int(i), height, around[0].x, around[2].x});
    }
  }
  return gaps;
}

const DraggableRuleLine::Gap* DraggableRuleLine::NearestTo(float height) const {
  const auto nearest =
      std::ranges::min_element(_gaps, {}, [height](const Gap& gap) { return std::abs(gap.height - height); });
  return nearest == _gaps.end() ? nullptr : &*nearest;
}

void DraggableRuleLine::OnDragBegin(const Engine::Pointer&) {
  const int index = line->list->IndexOf(*line->GetSegment());
  _lifted = line->list->Rows().at(size_t(index));
  _lifted->GetOrAdd<Engine::OpacityGroup>().alpha = 0.5f;
  _gaps = FindGaps();
  const Ui bar = Ui(line->page->Content()).AddPanel("Gap").Fill().Background(Engine::Theme::Get().accent, 3);
  bar.Get<Engine::Image>().catchesPointers = false;
  bar.Element().SetAnchors({0, 0});
  _bar = &bar.Object();
}

void DraggableRuleLine::OnDrag(const Engine::Pointer& pointer) {
  const Gap* gap = _bar ? NearestTo(pointer.position.y) : nullptr;
  if (!gap) return;
  RectTransform& bar = *RectTransform::Of(*_bar);
  const float scale = bar.GetTransform().WorldScale().x;
  bar.SetSize({(gap->right - gap->left) / scale, 6});
  bar.GetTransform().SetPosition({(gap->left + gap->right) / 2, gap->height, 0});
}

void DraggableRuleLine::OnDragEnd(const Engine::Pointer& pointer) {
  if (!_bar) return;
  _bar->Destroy();
  _lifted->GetOrAdd<Engine::OpacityGroup>().alpha = 1;
  const Gap* gap = NearestTo(pointer.position.y);
  const int from = line->list->IndexOf(*line->GetSegment());
  if (!gap) return;
  if (gap->list != line->list) return line->list->ChangeParent(from, *gap->list, gap->index);
  const int to = gap->index > from ? gap->index - 1 : gap->index;
  if (to != from) line->list->ReorderExpression(from, to);
}

// ---- Swipes

void ExpressionEditActions::OnBeforeDrag(const Engine::Pointer& pointer) {
  _scrolled = Object().GetInParents<Engine::ScrollView>();
  if (_scrolled) _scrolled->OnBeforeDrag(pointer);
}

void ExpressionEditActions::OnDragBegin(const Engine::Pointer& pointer) {
  const Engine::Vector2 way = pointer.position - pointer.pressPosition;
  if (std::abs(way.x) <= std::abs(way.y)) {
    if (_scrolled) _scrolled->OnDragBegin(pointer);
    return;
  }
  _scrolled = nullptr;
  if (line->GetKind() != LineExpressionUI::Kind::Return) line->page->onMenu(*line);
}

void ExpressionEditActions::OnDrag(const Engine::Pointer& pointer) {
  if (_scrolled) _scrolled->OnDrag(pointer);
}

void ExpressionEditActions::OnDragEnd(const Engine::Pointer& pointer) {
  if (_scrolled) _scrolled->OnDragEnd(pointer);
}

}  // namespace Kelbo

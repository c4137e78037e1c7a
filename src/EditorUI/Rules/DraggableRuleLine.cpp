#include "EditorUI/Rules/DraggableRuleLine.h"

#include <algorithm>
#include <cmath>

#include "EditorUI/Rules/FunctionUI.h"
#include "Engine/Interface/Build.h"

namespace Kelbo {

using Engine::RectTransform;
using Engine::Ui;

// ---- Moving lines

float DraggableRuleLine::PageHeight() const { return line->page->Content().transform.Position().y; }

std::vector<DraggableRuleLine::Gap> DraggableRuleLine::FindGaps() const {
  const float page = PageHeight();
  std::vector<Gap> gaps;
  for (MultiExpressionsUI* list : line->page->Lists()) {
    if (list->Object().IsUnder(*_lifted)) continue;
    const auto& rows = list->Rows();
    const auto around = RectTransform::Of(list->Object())->WorldCorners();
    for (size_t i = 0; i <= rows.size(); ++i) {
      const float height = i < rows.size() ? RectTransform::Of(*rows[i])->WorldCorners()[1].y
                           : rows.empty()  ? around[1].y
                                           : RectTransform::Of(*rows.back())->WorldCorners()[0].y;
      gaps.push_back({list, int(i), height - page, around[0].x, around[2].x});
    }
  }
  return gaps;
}

const DraggableRuleLine::Gap* DraggableRuleLine::NearestTo(float height) const {
  height -= PageHeight();
  const auto nearest =
      std::ranges::min_element(_gaps, {}, [height](const Gap& gap) { return std::abs(gap.height - height); });
  return nearest == _gaps.end() ? nullptr : &*nearest;
}

void DraggableRuleLine::OnDragBegin(const Engine::Pointer& pointer) {
  _finger = pointer.position;
  const int index = line->list->IndexOf(*line->GetSegment());
  _lifted = line->list->Rows().at(size_t(index));
  _lifted->GetOrAdd<Engine::OpacityGroup>().alpha = 0.5f;
  _gaps = FindGaps();
  const Ui bar =
      Ui(line->page->Content()).AddPanel("Gap").Fill().Background(Engine::InterfaceTheme::Get().accent, 3);
  bar.Get<Engine::Image>().catchesPointers = false;
  bar.Element().SetAnchors({0, 0});
  _bar = &bar.Object();
}

// A long page comes to the finger.
void DraggableRuleLine::ScrollAtEdges() const {
  constexpr float edge = 0.15f, speed = 5;
  auto& view = *line->page->Content().GetInParents<Engine::ScrollView>();
  const auto window = RectTransform::Of(view.Object())->WorldCorners();
  const float reach = (window[1].y - window[0].y) * edge;
  const float below = std::clamp(window[0].y + reach - _finger.y, 0.0f, reach);
  const float above = std::clamp(_finger.y - window[1].y + reach, 0.0f, reach);
  view.SetVelocity({0, (below - above) * speed});
}

void DraggableRuleLine::OnUpdate() {
  if (!_bar) return;
  ScrollAtEdges();
  const Gap* gap = NearestTo(_finger.y);
  if (!gap) return;
  RectTransform& bar = *RectTransform::Of(*_bar);
  const float scale = bar.GetTransform().WorldScale().x;
  bar.SetSize({(gap->right - gap->left) / scale, 6});
  bar.GetTransform().SetPosition({(gap->left + gap->right) / 2, gap->height + PageHeight(), 0});
}

void DraggableRuleLine::OnDragEnd(const Engine::Pointer& pointer) {
  if (!_bar) return;
  _bar->Destroy();
  line->page->Content().GetInParents<Engine::ScrollView>()->SetVelocity({});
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

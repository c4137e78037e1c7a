#pragma once

#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class ScrollView;
}

// How fingers move the lines of a rule.
namespace Kelbo {

class LineExpressionUI;
class MultiExpressionsUI;

// Stands on a line's handle. Lifts the line, or the block whose condition it is, and
// puts it down in whatever list it is let go over; a bar shows where.
class DraggableRuleLine final : public Engine::Component, public Engine::DragHandler {
 public:
  Engine::Ref<LineExpressionUI> line;

  void OnDragBegin(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override { _finger = pointer.position; }
  void OnDragEnd(const Engine::Pointer& pointer) override;
  void OnUpdate() override;

 private:
  struct Gap {
    Engine::Ref<MultiExpressionsUI> list;
    int index = 0;
    float height = 0;  // above the page's own place, which scrolls
    float left = 0, right = 0;
  };
  // Not inside of what is dragged: it would vanish in itself.
  std::vector<Gap> FindGaps() const;
  const Gap* NearestTo(float height) const;
  float PageHeight() const;
  void ScrollAtEdges() const;

  Engine::Ref<Engine::SceneObject> _lifted, _bar;
  std::vector<Gap> _gaps;
  Engine::Vector2 _finger;
};

// Stands on a line: a swipe to the side shows what can be done with it. All other
// movements scroll the page.
class ExpressionEditActions final : public Engine::Component, public Engine::DragHandler {
 public:
  Engine::Ref<LineExpressionUI> line;

  void OnBeforeDrag(const Engine::Pointer& pointer) override;
  void OnDragBegin(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;
  void OnDragEnd(const Engine::Pointer& pointer) override;

 private:
  Engine::Ref<Engine::ScrollView> _scrolled;  // it has this drag
};

}  // namespace Kelbo

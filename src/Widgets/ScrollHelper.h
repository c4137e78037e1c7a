#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Interface/ScrollView.h"

namespace Kelbo {

// Brings a row of an upright list into view.
class ScrollHelper final : public Engine::Component {
 public:
  Engine::Ref<Engine::ScrollView> scrollRect;

  // At the end of the frame, when a fresh list has been laid out.
  void ScrollTo(const Engine::RectTransform& target);

 private:
  Engine::Routine ScrollAfterLayout(Engine::Ref<Engine::RectTransform> target);
};

// Lies in another scroll view, and leaves it the drags that go across its own
// direction. Where no parent is set, it is the scroll view around it.
class ScrollRectNested final : public Engine::ScrollView {
 public:
  Engine::Ref<Engine::ScrollView> parentScrollRect;
  // Of drags that stay here.
  Engine::Event<> onBeginDrag, onDrag;

  Engine::ScrollView* Outer() const override;

  void OnDragBegin(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;

 protected:
  bool LeavesToOuter(const Engine::Vector2& movement) const override;
};

}  // namespace Kelbo

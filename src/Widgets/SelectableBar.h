#pragma once

#include <vector>

#include "Engine/Interface/Layout.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class ScrollView;
class Ui;
}  // namespace Engine

namespace Kelbo {

// What a carousel shows, one component for each element.
class SelectableBarElement : public Engine::Component {
 public:
  virtual void OnSelected() {}
  virtual void OnDeselected() {}
  virtual void OnInitializeElement() {}
  virtual Engine::Vector2 PreferredSize() const { return Element().Size(); }
  virtual Engine::Vector2 PreferredScale() const;

  Engine::RectTransform& Element() const { return Engine::RectTransform::GetOrAdd(Object()); }
  // Once, when it is first laid out.
  void InitializeElement();
  float Width() const;
  // Of its middle, from the left edge of what holds the elements.
  float LocalCenterPosition() const;
  void DestroyElement() { Object().Destroy(); }

 private:
  bool _isInitialized = false;
};

// A row of elements that is dragged sideways, gives way at its ends and goes on
// after a flick. It lays the elements out itself and costs nothing while it rests.
// A drag that starts upwards belongs to the scroll view around the bar.
class SelectableBar : public Engine::Component, public Engine::PressHandler, public Engine::DragHandler {
 public:
  Engine::Ref<Engine::RectTransform> content, viewport;
  Engine::Margins padding;
  float spacing = 10;
  float decelerationRate = 0.135f;  // what is left of the speed after a second
  float elasticity = 0.1f;          // seconds of the way back into the limits
  bool elasticMovement = true;

  const std::vector<Engine::Ref<SelectableBarElement>>& Elements() const { return _elements; }
  int SelectedIndex() const { return _selectedElementIndex; }

  void AddElement(SelectableBarElement& element, bool recalculateLayout);
  void Clear();
  void RecalculateLayout(float contentOffset);
  int ClampIndex(int index, bool includeCount) const;

  void OnPointerDown(const Engine::Pointer& pointer) override;
  void OnPointerUp(const Engine::Pointer& pointer) override;
  void OnBeforeDrag(const Engine::Pointer& pointer) override;
  void OnDragBegin(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;
  void OnDragEnd(const Engine::Pointer& pointer) override;

  void OnCreated() override;
  void OnLateUpdate() override;
  void OnDisabled() override;
  void OnParentChanged() override { ShowNewSize(); }

 protected:
  // For builders: what a bar consists of. `JoinFrame` comes while the content is its
  // first child.
  static Engine::Ui AddFrame(const Engine::Ui& parent, std::string name, float height);
  void JoinFrame(const Engine::Ui& frame);

  int Count() const { return int(_elements.size()); }
  // Null outside of the list, and where somebody has destroyed the element.
  SelectableBarElement* At(int index) const;
  float ContentX() const { return content->AnchoredPosition().x; }
  void SetContentX(float x) { content->SetAnchoredPosition({x, 0}); }
  float Overflow(float x) const;
  // Goes on after a flick.
  void Coast(float seconds);

  virtual void PlaceAnchors(Engine::RectTransform& element) const = 0;
  virtual void UpdateMovementLimits() = 0;
  virtual void OnPressed() {}
  virtual void OnElementClicked(int index) = 0;
  // Between the limits, while no finger holds the content.
  virtual void Settle(float seconds) = 0;
  // The limits are right by then.
  virtual void OnViewportResized() {}

  std::vector<Engine::Ref<SelectableBarElement>> _elements;
  float _velocity = 0;
  float _leftMovementLimit = 0, _rightMovementLimit = 0;
  int _prevSelectedElementIndex = 0, _selectedElementIndex = 0;
  bool _anyElementSelected = false;
  bool _editRequired = false;

 private:
  void ShowNewSize();
  void FollowFinger(float seconds);
  void ReturnToLimits(float overflow, float seconds);

  Engine::Ref<Engine::ScrollView> _draggedOuter;
  float _prevContentPos = 0, _contentStartDragPos = 0;
  bool _isDragging = false;
  bool _userInputActive = false;
  bool _canClick = false;
};

}  // namespace Kelbo

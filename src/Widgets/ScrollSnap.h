#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Curve.h"
#include "Widgets/SelectableBar.h"

namespace Engine {
class Label;
class Template;
class Ui;
}  // namespace Engine

namespace Kelbo {

// Always comes to rest with one element in its middle, which is the selected one.
class ScrollSnap : public SelectableBar {
 public:
  float swipeElementWidthThreshold = 0.15f;  // how far a swipe must move the element to leave it
  float snapVelocity = 300;                  // units per second
  float maxSnapDuration = 1;
  float snapVelocityThreshold = 300;  // slower than this, coasting ends
  Engine::Curve snapVelocityChangeCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
  bool fireRepeatSelectionEvents = false;
  bool fireSnappingEvents = false;

  Engine::Event<int> onElementSelected, onElementDeselectedEvent;
  Engine::Event<int> onBeginSnappingEvent, onEndSnappingEvent;
  // The element, and how far the snap is, 0..1.
  Engine::Event<int, float> onSnappingProgressEvent;

  // Null while the list is empty.
  SelectableBarElement* SnappedElement() const { return At(_selectedElementIndex); }
  SelectableBarElement* PotentialSnappedElement() const { return At(_potentialSnappedElementIndex); }

  void AddElementAt(SelectableBarElement& element, int index, bool recalculateLayout);
  void AddElementsRange(const std::vector<SelectableBarElement*>& elements, bool recalculateLayout);
  void AddElementsRangeAt(const std::vector<SelectableBarElement*>& elements, int index,
                          bool recalculateLayout);
  // An element that is not in the list throws ArgumentError.
  void RemoveElement(SelectableBarElement& element, bool recalculateLayout, bool fireEventIfRemoveSelected);
  void RemoveElementAt(int index, bool recalculateLayout, bool fireEventIfRemoveSelected);
  // Otherwise the snap takes its time, and its end raises the events.
  void SelectElementAt(int index, bool instantSelection, bool fireInstantEvents);

 protected:
  void PlaceAnchors(Engine::RectTransform& element) const override;
  void UpdateMovementLimits() override;
  void OnPressed() override;
  void OnElementClicked(int index) override;
  void Settle(float seconds) override;
  void OnViewportResized() override;

 private:
  float DistanceToSnapPoint(const SelectableBarElement& element) const;
  int FindClosestElementToSnapPoint() const;
  void CalculateSnapValuesForDrag();
  void CalculateSnapValuesForClick(int index);
  void SetSnapWay(float target);
  void Snap(float seconds);
  void EndSnap();
  void ResetSnap();
  // Makes it the selected one, and says so.
  void Choose(int index);
  void FireSelectionEvents();

  float _snapTargetPosition = 0, _snapStartPosition = 0, _snapProgress = 0;
  int _potentialSnappedElementIndex = 0;
  bool _snapValuesCalculated = false;
  bool _selectionEventsFired = false;
  bool _beginSnappingEventFired = false;
};

class ScrollSnapTextElement final : public SelectableBarElement {
 public:
  Engine::Ref<Engine::Label> elementText;
  Engine::Vector2 elementScale{1, 1}, elementSizeOffset;
  Engine::Color selectedColor, deselectedColor;

  void SetText(const std::string& text);

  void OnSelected() override { Show(selectedColor, true); }
  void OnDeselected() override { Show(deselectedColor, false); }
  void OnInitializeElement() override;
  Engine::Vector2 PreferredSize() const override;
  Engine::Vector2 PreferredScale() const override { return elementScale; }

 private:
  void Show(const Engine::Color& color, bool isBold);
};

class TextScrollSnap : public ScrollSnap {
 public:
  std::shared_ptr<Engine::Template> item;

  // A wheel of words in the common look.
  static TextScrollSnap& AddTo(const Engine::Ui& parent);

  // Not selecting at once, it moves to the first element.
  void Populate(const std::vector<std::string>& texts, bool select);
  void AppendItem(const std::string& text);
  ScrollSnapTextElement& CreateScrollItem(const std::string& text);
};

}  // namespace Kelbo

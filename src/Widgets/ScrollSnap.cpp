/*
 * Moves a row of elements until one lies in the middle of the viewport, and reports which. After a
 * release or a click, Settle coasts while the content is fast and then calls Snap frame by frame,
 * until EndSnap selects the element. The potential index names the element a snap is heading for,
 * the selected index the one last chosen, so the two can differ while a snap runs. Instant
 * selection skips the way and sets both at once. The text classes build a wheel of words on top.
 */
#include "Widgets/ScrollSnap.h"

#include <limits>

#include "Engine/Core/Errors.h"
#include "Engine/Interface/Build.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

// ---- The list

void ScrollSnap::AddElementAt(SelectableBarElement& element, int index, bool recalculateLayout) {
  AddElementsRangeAt({&element}, index, recalculateLayout);
}

void ScrollSnap::AddElementsRange(const std::vector<SelectableBarElement*>& elements,
                                  bool recalculateLayout) {
  for (SelectableBarElement* element : elements) AddElement(*element, false);
  if (recalculateLayout) RecalculateLayout(0);
}

void ScrollSnap::AddElementsRangeAt(const std::vector<SelectableBarElement*>& elements, int index,
                                    bool recalculateLayout) {
  const int place = ClampIndex(index, true);
  _elements.insert(_elements.begin() + place, elements.begin(), elements.end());
  // Indices at or behind the gap move along with their elements: two new ones at place 1 turn
  // index 3 into 5.
  for (int* each : {&_selectedElementIndex, &_prevSelectedElementIndex, &_potentialSnappedElementIndex})
    if (*each >= place) *each += int(elements.size());
  if (!recalculateLayout) return;
  RecalculateLayout(0);
  SelectElementAt(_potentialSnappedElementIndex, true, false);
}

void ScrollSnap::RemoveElement(SelectableBarElement& element, bool recalculateLayout,
                               bool fireEventIfRemoveSelected) {
  if (_elements.empty()) return;
  const auto found = std::ranges::find_if(_elements, [&](const auto& each) { return each == &element; });
  if (found == _elements.end()) throw Engine::ArgumentError("The element is not in the list.");
  const int removed = int(found - _elements.begin());
  const bool wasPotential = removed == _potentialSnappedElementIndex;
  _elements.erase(found);
  element.DestroyElement();
  if (recalculateLayout) RecalculateLayout(0);
  // With the potential element gone nothing counts as selected, so the selection below raises no
  // deselected event for it.
  _anyElementSelected = !_elements.empty() && !wasPotential;
  if (_elements.empty()) return;
  // An index equal to the removed one stays and so names the next element; if the last one was
  // removed, SelectElementAt clamps the potential index.
  for (int* each : {&_selectedElementIndex, &_prevSelectedElementIndex, &_potentialSnappedElementIndex})
    if (*each > removed) --*each;
  SelectElementAt(_potentialSnappedElementIndex, true, fireEventIfRemoveSelected && wasPotential);
}

void ScrollSnap::RemoveElementAt(int index, bool recalculateLayout, bool fireEventIfRemoveSelected) {
  if (SelectableBarElement* element = At(ClampIndex(index, false)))
    RemoveElement(*element, recalculateLayout, fireEventIfRemoveSelected);
}

void ScrollSnap::PlaceAnchors(Engine::RectTransform& element) const { element.SetAnchors({0, 0.5f}); }

void ScrollSnap::UpdateMovementLimits() {
  const SelectableBarElement *first = At(0), *last = At(Count() - 1);
  if (!first || !last) return;
  const float center = viewport->Width() / 2;
  // At the left limit the last element is centred, at the right limit the first. With a viewport
  // of 300, a content of 500, no padding, a first element 80 wide and a last one 100 wide, x runs
  // from 150 - 450 = -300 to 150 - 40 = 110.
  _leftMovementLimit = center - (content->Width() - last->Width() / 2 - padding.right);
  _rightMovementLimit = center - (first->Width() / 2 + padding.left);
}

// A turned phone leaves the selected element in the middle.
void ScrollSnap::OnViewportResized() {
  // A snap under way aims at the same element again, measured with the new width. Without one, a
  // drag or coasting goes on and finds its target later.
  if (_editRequired) {
    if (_snapValuesCalculated) CalculateSnapValuesForClick(_potentialSnappedElementIndex);
  } else if (const SelectableBarElement* element = SnappedElement()) {
    SetContentX(ContentX() + DistanceToSnapPoint(*element));
  }
}

// ---- Selection

void ScrollSnap::FireSelectionEvents() {
  // The old element is told before the new one, so that an element chosen again ends in its
  // selected look.
  if (_anyElementSelected) {
    onElementDeselectedEvent(_prevSelectedElementIndex);
    if (SelectableBarElement* element = At(_prevSelectedElementIndex)) element->OnDeselected();
  }
  onElementSelected(_selectedElementIndex);
  if (SelectableBarElement* element = SnappedElement()) element->OnSelected();
  _anyElementSelected = true;
}

void ScrollSnap::Choose(int index) {
  _prevSelectedElementIndex = std::exchange(_selectedElementIndex, index);
  FireSelectionEvents();
}

void ScrollSnap::OnElementClicked(int index) {
  if (index != _potentialSnappedElementIndex || !_anyElementSelected || fireRepeatSelectionEvents) {
    Choose(index);
    // The click is reported now, ahead of the movement; the flag keeps EndSnap from reporting it a
    // second time.
    _selectionEventsFired = true;
  }
  SelectElementAt(index, false, true);
}

void ScrollSnap::SelectElementAt(int index, bool instantSelection, bool fireInstantEvents) {
  if (_elements.empty()) return;
  const int chosen = ClampIndex(index, false);
  // Also clears the velocity, so that Settle snaps at once instead of coasting on.
  ResetSnap();
  CalculateSnapValuesForClick(chosen);
  if (!instantSelection) {
    // The selected index is left to EndSnap. Marking the values as calculated keeps Snap from
    // choosing a target of its own.
    _snapValuesCalculated = _editRequired = true;
    return;
  }
  SetContentX(_snapTargetPosition);
  _editRequired = false;
  const bool isSame = chosen == _selectedElementIndex;
  _prevSelectedElementIndex = std::exchange(_selectedElementIndex, chosen);
  if (!fireInstantEvents) return;
  // A first selection raises no snapping events, and is reported even when its index equals the
  // stored one.
  if (_anyElementSelected) {
    if (isSame && !fireRepeatSelectionEvents) return;
    if (fireSnappingEvents) {
      onBeginSnappingEvent(chosen);
      onSnappingProgressEvent(chosen, 1);
      onEndSnappingEvent(chosen);
    }
  }
  FireSelectionEvents();
}

// ---- Snapping

void ScrollSnap::ResetSnap() {
  _snapValuesCalculated = _beginSnappingEventFired = false;
  _velocity = _snapProgress = 0;
}

void ScrollSnap::OnPressed() {
  ResetSnap();
  _selectionEventsFired = false;
}

void ScrollSnap::Settle(float seconds) {
  // Coasting lowers the velocity until it falls below the threshold, and the next frame snaps.
  if (std::abs(_velocity) < snapVelocityThreshold)
    Snap(seconds);
  else if (std::abs(_velocity) > 1)
    Coast(seconds);
}

void ScrollSnap::Snap(float seconds) {
  if (_elements.empty()) {
    _editRequired = false;
    return;
  }
  if (!_snapValuesCalculated) CalculateSnapValuesForDrag();
  _snapValuesCalculated = true;
  if (fireSnappingEvents && !_beginSnappingEventFired) onBeginSnappingEvent(_potentialSnappedElementIndex);
  _beginSnappingEventFired = true;
  const float way = _snapTargetPosition - _snapStartPosition;
  // A way of 150 at 300 per second takes 0.5 seconds, and a frame of 0.05 adds 0.1 to the
  // progress; a way of 900 is cut to 1 second. With no way to go, the snap ends in this call.
  const float duration = std::min(std::abs(way) / snapVelocity, maxSnapDuration);
  _snapProgress = duration > 0 ? Engine::Clamp01(_snapProgress + seconds / duration) : 1;
  const float eased = Engine::Clamp01(snapVelocityChangeCurve.Evaluate(_snapProgress));
  SetContentX(_snapStartPosition + way * eased);
  if (fireSnappingEvents) onSnappingProgressEvent(_potentialSnappedElementIndex, _snapProgress);
  if (_snapProgress >= 1) EndSnap();
}

void ScrollSnap::EndSnap() {
  // Before the events: a listener may start the next snap.
  _editRequired = false;
  // Copied, like the two flags below, because listeners of the end event may start a new
  // selection.
  const int chosen = _potentialSnappedElementIndex;
  const bool isNews = chosen != _selectedElementIndex || !_anyElementSelected || fireRepeatSelectionEvents;
  const bool isTold = std::exchange(_selectionEventsFired, false);
  if (fireSnappingEvents) onEndSnappingEvent(chosen);
  if (!isTold && isNews) Choose(chosen);
}

// How far the content must move to centre the element, positive when the element lies left of the
// middle. A viewport of 300, content at -60 and a centre at 180 give 150 + 60 - 180 = 30.
float ScrollSnap::DistanceToSnapPoint(const SelectableBarElement& element) const {
  return viewport->Width() / 2 - ContentX() - element.LocalCenterPosition();
}

int ScrollSnap::FindClosestElementToSnapPoint() const {
  int closest = 0;
  float least = std::numeric_limits<float>::max();
  for (int i = 0; i < Count(); ++i) {
    const float distance = At(i) ? std::abs(DistanceToSnapPoint(*At(i))) : least;
    if (distance >= least) continue;
    least = distance;
    closest = i;
  }
  return closest;
}

void ScrollSnap::SetSnapWay(float target) {
  // Content pulled past a limit is brought back there before Settle runs, so the snap starts from
  // the limit.
  _snapStartPosition = Engine::Clamp(ContentX(), _leftMovementLimit, _rightMovementLimit);
  _snapTargetPosition = target;
}

void ScrollSnap::CalculateSnapValuesForDrag() {
  const int closest = FindClosestElementToSnapPoint();
  _potentialSnappedElementIndex = closest;
  const SelectableBarElement* element = At(closest);
  if (!element) return SetSnapWay(ContentX());
  const float distance = DistanceToSnapPoint(*element);
  // A short swipe is enough to leave the selected element: one 100 wide, moved 20 to the left,
  // passes the 15 and hands over to its right neighbour. At the ends the clamp leads back to the
  // same element.
  if (closest == _selectedElementIndex && std::abs(distance) >= element->Width() * swipeElementWidthThreshold)
    return CalculateSnapValuesForClick(ClampIndex(closest + (distance > 0 ? 1 : -1), false));
  SetSnapWay(ContentX() + distance);
}

void ScrollSnap::CalculateSnapValuesForClick(int index) {
  _potentialSnappedElementIndex = index;
  const SelectableBarElement* element = At(index);
  SetSnapWay(ContentX() + (element ? DistanceToSnapPoint(*element) : 0));
}

// ---- Words

void ScrollSnapTextElement::Show(const Engine::Color& color, bool isBold) {
  elementText->color = color;
  elementText->SetBold(isBold);
}

void ScrollSnapTextElement::OnInitializeElement() { elementText->color = deselectedColor; }
void ScrollSnapTextElement::SetText(const std::string& text) { elementText->SetText(text); }

Engine::Vector2 ScrollSnapTextElement::PreferredSize() const {
  return Engine::Vector2(elementText->PreferredWidth(), elementText->PreferredHeight()) + elementSizeOffset;
}

ScrollSnapTextElement& TextScrollSnap::CreateScrollItem(const std::string& text) {
  auto& element = item->Instantiate<ScrollSnapTextElement>(&content->Object());
  element.Object().SetActive(true);
  element.SetText(text);
  return element;
}

void TextScrollSnap::Populate(const std::vector<std::string>& texts, bool select) {
  // Words already in the bar stay, and these go behind them.
  for (const std::string& text : texts) AddElement(CreateScrollItem(text), false);
  // A snap's target is computed from laid out positions, so the layout comes first.
  RecalculateLayout(0);
  SelectElementAt(0, select, select);
}

void TextScrollSnap::AppendItem(const std::string& text) {
  AddElement(CreateScrollItem(text), true);
  SelectElementAt(Count() - 1, true, true);
}

TextScrollSnap& TextScrollSnap::AddTo(const Engine::Ui& parent) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Engine::Ui bar = AddFrame(parent, "Wheel", 56);
  const Engine::Ui mark = bar.AddPanel("Mark").Background(look.paleAccent, 22);
  mark.At({0.5f, 0.5f}).Size(120, 44);
  mark.Get<Engine::Image>().catchesPointers = false;
  return bar.Object().AddComponentWith<TextScrollSnap>([&](TextScrollSnap& snap) {
    // Before the mark moves to the front of the children, as JoinFrame takes the first child for
    // the content.
    snap.JoinFrame(bar);
    mark.Object().SetSiblingIndex(0);  // behind the words
    snap.spacing = 20;
    snap.item = std::make_shared<Engine::Template>("Word", [](Engine::SceneObject& object) {
      const Engine::Ui word(object);
      word.Element();
      Engine::Label& text = word.AddText("");
      text.SetAlign(Engine::TextAlign::Center);
      auto& element = word.Get<ScrollSnapTextElement>();
      element.elementText = &text;
      element.elementSizeOffset = {40, 24};
      element.selectedColor = Engine::InterfaceTheme::Get().accent;
      element.deselectedColor = Engine::InterfaceTheme::Get().mutedText;
    });
  });
}

}  // namespace Kelbo

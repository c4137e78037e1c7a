/*
 * Keeps a horizontal row of elements in a viewport and moves it by finger, while derived bars
 * decide where it comes to rest. The pointer handlers record the press and move the content.
 * OnLateUpdate does the rest while _editRequired is set: it measures speed during a drag, waits
 * while the finger rests, returns overstretched content to its limits, and otherwise calls Settle.
 * RecalculateLayout sets positions and then limits, and must run before either is used. Drags that
 * go more up or down than sideways are handed to a scroll view around the bar.
 */
#include "Widgets/SelectableBar.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {
namespace {

// The overflow that needs no correction, and the share of the viewport within
// which a dragged content gives way.
constexpr float RubberBandCalculationThreshold = 0.1f;
constexpr const char* DefaultElementName = "Element";

float RubberBand(float overstretch, float viewSize) {
  // The result stays below the size however far the pull: 60 against a size of 30 gives (1 - 1 /
  // 2.1) * 30, about 15.7. The floor of 1 prevents a division by zero.
  const float size = std::max(viewSize, 1.0f);
  return std::copysign((1 - 1 / (std::abs(overstretch) * 0.55f / size + 1)) * size, overstretch);
}

}  // namespace

// ---- Elements

Engine::Vector2 SelectableBarElement::PreferredScale() const { return GetTransform().LocalScale().XY(); }

void SelectableBarElement::InitializeElement() {
  if (!_isInitialized) OnInitializeElement();
  _isInitialized = true;
}

float SelectableBarElement::Width() const { return Element().Width() * GetTransform().LocalScale().x; }

float SelectableBarElement::LocalCenterPosition() const {
  return Element().AnchoredPosition().x - Width() * Element().Pivot().x + Width() / 2;
}

// ---- Building

Engine::Ui SelectableBar::AddFrame(const Engine::Ui& parent, std::string name, float height) {
  const Engine::Ui bar = parent.AddPanel(std::move(name)).Background(Engine::Color::Clear).Height(height);
  bar.Get<Engine::Mask>();
  bar.Get<Engine::LayoutElement>().flexible.x = 1;
  Engine::RectTransform& elements = bar.AddPanel("Content").Element();
  // Anchor and pivot at the left edge make the content's x the offset of that edge, on which
  // limits and centres are computed.
  elements.SetAnchors({0, 0}, {0, 1});
  elements.SetPivot({0, 0.5f});
  elements.SetOffsets({}, {});
  return bar;
}

void SelectableBar::JoinFrame(const Engine::Ui& frame) {
  viewport = &frame.Element();
  content = Engine::RectTransform::Of(*frame.Object().Children().front());
}

// ---- The list

SelectableBarElement* SelectableBar::At(int index) const {
  return index >= 0 && index < Count() ? _elements[size_t(index)].Get() : nullptr;
}

int SelectableBar::ClampIndex(int index, bool includeCount) const {
  // With 3 elements, 7 becomes 2, or 3 where the place behind the last is allowed. An empty list
  // gives 0, for which At returns null.
  return std::max(0, std::min(index, includeCount ? Count() : Count() - 1));
}

void SelectableBar::AddElement(SelectableBarElement& element, bool recalculateLayout) {
  _elements.emplace_back(&element);
  if (recalculateLayout) RecalculateLayout(0);
}

void SelectableBar::Clear() {
  for (const auto& element : _elements)
    if (element) element->DestroyElement();
  _elements.clear();
  _anyElementSelected = false;
  RecalculateLayout(0);
}

void SelectableBar::RecalculateLayout(float contentOffset) {
  // Destroyed elements go first, as the loop dereferences each one.
  std::erase_if(_elements, [](const auto& element) { return !element; });
  float x = padding.left;
  for (int i = 0; i < Count(); ++i) {
    SelectableBarElement& element = *At(i);
    Engine::RectTransform& rect = element.Element();
    if (element.Object().Parent() != &content->Object()) element.Object().SetParent(&content->Object());
    element.InitializeElement();
    const Engine::Vector2 size = element.PreferredSize(), scale = element.PreferredScale();
    PlaceAnchors(rect);
    rect.SetPivot({0.5f, 0.5f});
    rect.SetSize({size.x, rect.AnchorMin().y == rect.AnchorMax().y ? size.y : content->Height()});
    element.GetTransform().SetLocalScale({scale.x, scale.y, 1});
    element.Object().name = std::string(DefaultElementName) + " " + std::to_string(i);
    // Size and scale must be set by now, as Width reads both. With padding 10, spacing 20 and
    // widths 100 and 60, the centres are 60 and 160.
    rect.SetAnchoredPosition({x + element.Width() / 2, 0});
    x += element.Width() + (i + 1 < Count() ? spacing : 0);
  }
  content->SetSizeDelta({x + padding.right, 0});
  SetContentX(ContentX() + contentOffset);
  UpdateMovementLimits();
}

// ---- Fingers

void SelectableBar::OnPointerDown(const Engine::Pointer&) {
  _contentStartDragPos = _prevContentPos = ContentX();
  _userInputActive = _editRequired = _canClick = true;
  OnPressed();
}

void SelectableBar::OnBeforeDrag(const Engine::Pointer& pointer) {
  if (auto* outer = Object().GetInParents<Engine::ScrollView>()) outer->OnBeforeDrag(pointer);
}

void SelectableBar::OnDragBegin(const Engine::Pointer& pointer) {
  _canClick = false;
  const Engine::Vector2 way = pointer.position - pointer.pressPosition;
  auto* outer = Object().GetInParents<Engine::ScrollView>();
  // Decided once per drag: a way of (3, 10) from the press goes to the outer view. Without one,
  // the bar keeps the drag.
  _draggedOuter = std::abs(way.y) > std::abs(way.x) ? outer : nullptr;
  if (_draggedOuter) return _draggedOuter->OnDragBegin(pointer);
  _isDragging = true;
}

void SelectableBar::OnDrag(const Engine::Pointer& pointer) {
  if (_draggedOuter) return _draggedOuter->OnDrag(pointer);
  const Engine::Canvas* canvas = content->GetCanvas();
  if (!_isDragging || !canvas) return;
  // Counted from the press and not from the last frame, so the damping doesn't add up. At a scale
  // factor of 2, 30 pixels move it by 15.
  float x = _contentStartDragPos + (pointer.position.x - pointer.pressPosition.x) / canvas->ScaleFactor();
  if (const float overflow = Overflow(x); overflow != 0) {
    x -= overflow;
    if (elasticMovement) x += RubberBand(overflow, viewport->Width() * RubberBandCalculationThreshold);
  }
  SetContentX(x);
}

void SelectableBar::OnDragEnd(const Engine::Pointer& pointer) {
  if (_draggedOuter) _draggedOuter->OnDragEnd(pointer);
  _draggedOuter = nullptr;
}

void SelectableBar::OnPointerUp(const Engine::Pointer& pointer) {
  _isDragging = _userInputActive = false;
  // A drag has cleared the flag, so only a press without one counts as a click, on the first
  // element found at the press position.
  if (!std::exchange(_canClick, false)) return;
  for (int i = 0; i < Count(); ++i)
    if (At(i) && At(i)->Element().ContainsScreenPoint(pointer.pressPosition)) return OnElementClicked(i);
}

// ---- Movement

float SelectableBar::Overflow(float x) const {
  return x < _leftMovementLimit    ? x - _leftMovementLimit
         : x > _rightMovementLimit ? x - _rightMovementLimit
                                   : 0;
}

void SelectableBar::OnLateUpdate() {
  if (!_editRequired) return;
  const float seconds = Engine::App::Current().clock.UnscaledDeltaTime();
  if (_isDragging) return FollowFinger(seconds);
  if (_userInputActive) return;
  const float overflow = Overflow(ContentX());
  if (std::abs(overflow) > RubberBandCalculationThreshold)
    ReturnToLimits(overflow, seconds);
  else
    Settle(seconds);
}

void SelectableBar::FollowFinger(float seconds) {
  const float speed = (ContentX() - _prevContentPos) / seconds;
  // A frame of 0.02 seconds takes over 20% of the difference, which smooths jitter; a finger that
  // rests before release lets the velocity die away.
  _velocity += Engine::Clamp01(seconds * 10) * (speed - _velocity);
  _prevContentPos = ContentX();
}

void SelectableBar::ReturnToLimits(float overflow, float seconds) {
  const float x = ContentX();
  if (!elasticMovement) {
    _velocity = 0;
    return SetContentX(x - overflow);
  }
  // SmoothDamp changes _velocity too. The small remainder is dropped, so that Settle finds the
  // content at rest.
  SetContentX(Engine::SmoothDamp(x, x - overflow, _velocity, elasticity, seconds));
  if (std::abs(_velocity) < 1) _velocity = 0;
}

void SelectableBar::Coast(float seconds) {
  // The power makes the slowdown independent of the frame rate: a rate of 0.1 turns 500 into 50
  // after one second.
  _velocity *= std::pow(decelerationRate, seconds);
  SetContentX(ContentX() + _velocity * seconds);
}

void SelectableBar::OnCreated() {
  Engine::RectTransform::GetOrAdd(Object()).onResized.Add(*this, [this] { ShowNewSize(); });
  // A viewport on the bar's own object would otherwise report each new size twice.
  if (viewport && &viewport->Object() != &Object()) viewport->onResized.Add(*this, [this] { ShowNewSize(); });
}

void SelectableBar::ShowNewSize() {
  if (!content || !viewport) return;
  UpdateMovementLimits();
  OnViewportResized();
}

void SelectableBar::OnDisabled() {
  // Without this, a press cut short by disabling could leave OnLateUpdate waiting for the finger.
  _isDragging = _userInputActive = _canClick = false;
  _draggedOuter = nullptr;
}

}  // namespace Kelbo

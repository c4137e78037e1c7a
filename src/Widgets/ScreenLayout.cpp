/*
 * Adapts panels, grids and paged lists to the current screen. Safe area and orientation work
 * together: a usable turn of the phone is noticed by polling, and the panels of both canvases then
 * get new anchors. The keyboard lift and the page snapping run in each frame. For pages,
 * `Initialize` counts them, gestures choose one, and `OnUpdate` moves there and reports the
 * arrival.
 */
#include "Widgets/ScreenLayout.h"

#include <cfloat>
#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Layout.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/InterfaceUtils.h"
#include "Storage/ParameterEnums.h"

namespace Kelbo {

using Engine::DeviceOrientation;
using Engine::RectTransform;
using Engine::Vector2;

static Engine::ScreenInfo& Screen() { return Engine::InterfaceSystem::Get().screen; }

// ---- The safe area

void IgnoreSafeArea::CacheTransform() {
  _position = GetTransform().Position();
  _scale = GetTransform().LocalScale();
  _rotation = GetTransform().Rotation();
}

void IgnoreSafeArea::RestoreTransform() {
  GetTransform().SetPose(_position, _rotation);
  GetTransform().SetLocalScale(_scale);
}

void SafeArea::ApplySafeArea() {
  const Vector2 screen = Screen().Size();
  const Engine::Rect area = Screen().SafeArea();
  if (screen.x <= 0 || screen.y <= 0) return;
  // Anchors are shares of the screen: of 2000 pixels in height, an area from 100 to 1900 gives
  // 0.05 and 0.95.
  RectTransform::GetOrAdd(Object()).SetAnchors({area.x / screen.x, area.y / screen.y},
                                               {area.Max().x / screen.x, area.Max().y / screen.y});
}

void SafeArea::Process() {
  // New anchors on the panel move its children as well. All poses must be saved before that and
  // put back after it.
  for (const auto& ignored : _ignoreComponents) ignored->CacheTransform();
  ApplySafeArea();
  for (const auto& ignored : _ignoreComponents) ignored->RestoreTransform();
}

void SafeArea::OnStart() {
  for (IgnoreSafeArea* ignored : Object().AllInChildren<IgnoreSafeArea>(true))
    _ignoreComponents.push_back(ignored);
  Process();
}

// ---- How the phone is held

void Orientation::ReapplySafeArea() {
  uiCanvas->ApplySafeArea();
  controlCanvas->ApplySafeArea();
}

void Orientation::OnStart() {
  if (currentScene != CurrentScene::Play) {
    Screen().orientation = DeviceOrientation::Portrait;
    return;
  }
  // Taken as the starting point, so the first check acts only if the phone has been turned since.
  _currentOrientation = Screen().HeldAs();
  StartRoutine(Watch());
}

Engine::Routine Orientation::Watch() {
  while (true) {
    Check();
    co_await Engine::Wait::Seconds(checkEvery);
  }
}

void Orientation::Check() {
  const DeviceOrientation held = Screen().HeldAs();
  const bool isUsable = held == DeviceOrientation::LandscapeLeft ||
                        held == DeviceOrientation::LandscapeRight || held == DeviceOrientation::Portrait;
  // Positions outside these three, such as lying flat, keep the last orientation.
  if (!isUsable || held == _currentOrientation) return;
  _currentOrientation = Screen().orientation = held;
  ReapplySafeArea();
}

void AboveTouchscreenKeyboard::OnUpdate() {
  Vector2 position;
  if (Screen().IsKeyboardVisible()) {
    const Engine::SceneObject* parent = element->Object().Parent();
    const RectTransform* around = parent ? RectTransform::Of(*parent) : nullptr;
    // The keyboard's height is in screen pixels and the element's position in its parent's units,
    // hence the conversion.
    const auto local =
        around ? around->ScreenToLocal({0, float(PlatformUtils::GetKeyboardHeight())}) : std::nullopt;
    position = {element->AnchoredPosition().x, local ? std::max(local->y, 0.0f) : 0};
  }
  if (element->AnchoredPosition() != position) element->SetAnchoredPosition(position);
}

// ---- Grids and pages

void AdjustGridCellSize::UpdateCellSize() {
  const int columns = std::max(grid->columns, 1);
  const float room = RectTransform::GetOrAdd(Object()).Width() - grid->padding.Sum(0);
  // Gaps lie only between columns: 620 of room, three columns and a spacing of 10 give (620 - 20)
  // / 3 = 200, and so a height of 300.
  const float width = (room - grid->spacing.x * float(columns - 1)) / float(columns);
  grid->cellSize = {width, 1.5f * width};
  grid->MarkChanged();
}

void HorizontalScrollSnap::Initialize() {
  int pages = 0;
  // Children on their way out are still in the list but are no pages any more.
  for (const Engine::SceneObject* child : Object().Children()) pages += !child->IsDying();
  _childCount = std::max(pages, 1);
  MoveTowards(_currentChild);
}

void HorizontalScrollSnap::MoveTowards(int childIndex) {
  _currentChild = Engine::Clamp(childIndex, 0, _childCount - 1);
  _maxDelta = CalculateMaxDelta();
  _doMove = true;
}

float HorizontalScrollSnap::CalculateMaxDelta() const {
  if (_childCount < 2) return 0;
  const float width = scrollRect->content->Width();
  // Turns units per second into scroll position per second. Three pages 3000 wide can travel 2000,
  // so 1500 becomes 0.75.
  return width > 0 ? float(velocity) / (width * float(_childCount - 1) / float(_childCount)) : 0;
}

int HorizontalScrollSnap::CalculateNearestChildIndex() const {
  // With four pages, position 0.4 gives 1.2 and so page 1.
  return int(std::nearbyint(scrollRect->NormalizedPosition().x * float(_childCount - 1)));
}

void HorizontalScrollSnap::ProcessGesture(InputGesture type) {
  if (!IsLive()) return;
  if (type == InputGesture::FlickLeft) return MoveTowards(_currentChild + 1);
  if (type == InputGesture::FlickRight) return MoveTowards(_currentChild - 1);
  const bool isRelease = type == InputGesture::Release || type == InputGesture::UIRelease;
  // A flick may already have set a page before the release arrives; that choice stands.
  if (isRelease && !_doMove) MoveTowards(CalculateNearestChildIndex());
}

void HorizontalScrollSnap::OnUpdate() {
  // Whoever takes hold of the pages decides anew.
  if (scrollRect && scrollRect->IsDragged()) _doMove = false;
  if (!_doMove) return;
  // Pages that were just made had no width yet.
  if (_maxDelta <= 0) _maxDelta = CalculateMaxDelta();
  const float target = float(_currentChild) / float(std::max(_childCount - 1, 1));
  const float position = scrollRect->NormalizedPosition().x;
  const float step = Engine::App::Current().clock.DeltaTime() * _maxDelta;
  // The step is limited to what is left, so it cannot overshoot the page.
  const float next = position + Engine::Clamp(target - position, -step, step);
  // The tolerance grows with the values. Its tiny floor is for page 0, where both are zero and a
  // difference of zero would not be less than zero.
  const float tolerance = std::max(1e-6f * std::max(std::abs(next), std::abs(target)), 8 * FLT_TRUE_MIN);
  // A single page has no way to go.
  const bool isThere = _childCount < 2 || std::abs(target - next) < tolerance;
  scrollRect->SetHorizontalPosition(isThere ? target : next);
  if (!isThere) return;
  // Cleared before the event, so a listener may call `MoveTowards` and have its move kept.
  _doMove = false;
  onMovedTo(_currentChild);
}

}  // namespace Kelbo

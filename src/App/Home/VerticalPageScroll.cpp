#include "App/Home/VerticalPageScroll.h"

#include "App/Home/FeedPageElement.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/OpenPanels.h"
#include "Storage/GameData.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/UserPictures.h"

namespace Kelbo {

using Engine::Ease;
using Engine::Vector2;

// ---- A page

static double Now() { return Engine::App::Current().clock.UnscaledTime(); }

void VerticalPageScrollElement::OnCreated() {
  constexpr double patience = 4;
  thumbnail->onLoadFailed = [this] { _nextTry = Now() + patience; };
}

// There may be a connection by now.
void VerticalPageScrollElement::OnUpdate() {
  if (!_nextTry || Now() < *_nextTry) return;
  _nextTry.reset();
  thumbnail->ForceUpdateThumbnail();
}

void VerticalPageScrollElement::SetData(Game data, int index) {
  _elementData = std::move(data);
  _pageIndex = index;
  const bool isGame = _elementData && !_elementData->guid.empty();
  button->SetInteractable(isGame);
  contents->SetActive(isGame);
  endOfFeed->SetActive(_elementData && !isGame);
  if (isGame)
    SetGameInfo();
  else
    ClearGameInfo();
}

void VerticalPageScrollElement::SetGameInfo() {
  const GameData& game = *_elementData;
  thumbnail->SetData(ThumbnailType::Game, game);
  title->SetText(game.title);
  description->SetText(game.description.empty() ? game.teaser : game.description);
  userThumbnail->SetData(_elementData);
  for (const auto& element : feedPageElements) element->SetData(_elementData);
}

void VerticalPageScrollElement::ClearGameInfo() {
  description->SetText("");
  userThumbnail->Clear();
  // Where nothing is known yet, the picture stays.
  if (_elementData) thumbnail->gameGuid = thumbnail->assetGuid = "";
}

void VerticalPageScrollElement::Deactivate() { moreToggle->SetOn(false); }

// ---- The views

Engine::RectTransform& VerticalPageScroll::Rect(const Page& page) {
  return *Engine::RectTransform::Of(page->Object());
}
float VerticalPageScroll::Y(const Page& page) { return Rect(page).AnchoredPosition().y; }
float VerticalPageScroll::Scale() const {
  return Engine::RectTransform::Of(Object())->GetCanvas()->ScaleFactor();
}

void VerticalPageScroll::OnCreated() {
  Engine::RectTransform::GetOrAdd(Object()).onResized.Add(*this, [this] {
    _pageHeight = Rect(MiddlePage).Height();
    if (!_isDragging && !_isSnapping) Rect(MiddlePage).SetAnchoredPosition({});
    DragPages({});
  });
}

void VerticalPageScroll::Initialize(DataGetter dataGetter, int initialIndex) {
  _dataGetter = std::move(dataGetter);
  SetIndex(initialIndex, true);
  OnPageSnappedEvent(initialIndex, ActiveGameData());
}

void VerticalPageScroll::SetIndex(int index, bool resetDrag) {
  _middlePageIndex = index;
  if (resetDrag) {
    _pageHeight = Rect(MiddlePage).Height();
    Rect(MiddlePage).SetAnchoredPosition({});
    DragPages({});
  }
  UpperPage->SetData(DataAt(index - 1), index - 1);
  MiddlePage->SetData(DataAt(index), index);
  LowerPage->SetData(DataAt(index + 1), index + 1);
  UpdatePageState();
}

void VerticalPageScroll::UpdatePageState() {
  UpperPage->Deactivate();
  LowerPage->Deactivate();
}

std::shared_ptr<Engine::Sprite> VerticalPageScroll::ActiveGamePlayerSprite() const {
  return MiddlePage->userThumbnail->GetSprite();
}

void VerticalPageScroll::DragPages(const Vector2& delta) {
  const Vector2 height(0, _pageHeight);
  const Vector2 middle = Rect(MiddlePage).AnchoredPosition() + delta;
  Rect(MiddlePage).SetAnchoredPosition(middle);
  Rect(UpperPage).SetAnchoredPosition(middle + height);
  Rect(LowerPage).SetAnchoredPosition(middle - height);
  if (_pageHeight <= 0 || !_dataGetter) return;
  if (Y(LowerPage) >= -0.5f * _pageHeight)
    Advance();
  else if (Y(UpperPage) <= 0.5f * _pageHeight)
    GoBack();
}

void VerticalPageScroll::Advance() {
  ++_middlePageIndex;
  const Page free = UpperPage;
  UpperPage = MiddlePage;
  MiddlePage = LowerPage;
  LowerPage = free;
  Rect(LowerPage).SetAnchoredPosition(Rect(MiddlePage).AnchoredPosition() - Vector2(0, _pageHeight));
  LowerPage->SetData(DataAt(_middlePageIndex + 1), _middlePageIndex + 1);
  UpdatePageState();
}

void VerticalPageScroll::GoBack() {
  --_middlePageIndex;
  const Page free = LowerPage;
  LowerPage = MiddlePage;
  MiddlePage = UpperPage;
  UpperPage = free;
  Rect(UpperPage).SetAnchoredPosition(Rect(MiddlePage).AnchoredPosition() + Vector2(0, _pageHeight));
  UpperPage->SetData(DataAt(_middlePageIndex - 1), _middlePageIndex - 1);
  UpdatePageState();
}

// ---- Fingers

void VerticalPageScroll::OnDragBegin(const Engine::Pointer& pointer) {
  if (!_dataGetter) return;
  _isDragging = true;
  StopAutoScrollPages();
  _isSnapping = false;
  _pageHeight = Rect(MiddlePage).Height();
  _pointerPos = _prevPointerPos = pointer.position;
  _velocity = {};
  _dataChecked = false;
  _startUpperPage = UpperPage;
  _startMiddlePage = MiddlePage;
  _startLowerPage = LowerPage;
}

void VerticalPageScroll::OnLateUpdate() {
  if (!_isDragging) return;
  const float seconds = Engine::App::Current().clock.UnscaledDeltaTime();
  const Vector2 target = (_pointerPos - _prevPointerPos) / seconds / Scale();
  _velocity += (target - _velocity) * Engine::Clamp01(seconds * 10);
  _prevPointerPos = _pointerPos;
}

void VerticalPageScroll::OnDrag(const Engine::Pointer& pointer) {
  if (!_isDragging) return;
  _pointerPos = pointer.position;
  float way = pointer.delta.y / Scale();
  const float rest = -Y(MiddlePage);
  if (way < 0 && _middlePageIndex < 1) {
    way = std::max(way, rest);
  } else if (way > 0 && !LowerPage->ElementData()) {
    if (EnableUpdateOnDrag && way > rest && !_dataChecked) {
      _dataChecked = true;
      LowerPage->SetData(DataAt(_middlePageIndex + 1), _middlePageIndex + 1);
    }
    if (!LowerPage->ElementData()) way = std::min(way, rest);
  }
  DragPages({0, way});
}

void VerticalPageScroll::OnDragEnd(const Engine::Pointer&) {
  if (!_isDragging) return;
  _isDragging = false;
  const bool hasLower = _startLowerPage->ElementData() != nullptr;
  const bool hasUpper = _startUpperPage->ElementData() != nullptr;
  const float speed = _velocity.y, way = Y(_startMiddlePage), threshold = _pageHeight * PagePercentThreshold;
  if (speed >= SwipeSpeedThreshold && hasLower)
    GoTo(_startLowerPage, SwipeScrollTime, SwipeScrollCurve);
  else if (speed < -SwipeSpeedThreshold && hasUpper)
    GoTo(_startUpperPage, SwipeScrollTime, SwipeScrollCurve);
  else if (way > threshold && hasLower)
    GoTo(_startLowerPage, ThresholdScrollTime, ThresholdScrollCurve);
  else if (way < -threshold && hasUpper)
    GoTo(_startUpperPage, ThresholdScrollTime, ThresholdScrollCurve);
  else
    StartAutoScrollPages(Rect(_startMiddlePage).AnchoredPosition(), ScrollBackTime, ScrollBackCurve);
}

void VerticalPageScroll::Turn(int direction) {
  if (!_dataGetter || _isDragging || _isSnapping) return;
  const Page& target = direction > 0 ? LowerPage : UpperPage;
  if (target->ElementData()) GoTo(target, SwipeScrollTime, SwipeScrollCurve);
}

void VerticalPageScroll::OnWheel(const Engine::Pointer& pointer) {
  if (pointer.wheel.y != 0) Turn(pointer.wheel.y < 0 ? 1 : -1);
}

void VerticalPageScroll::OnUpdate() {
  if (Engine::InterfaceSystem::Get().Focused() || OpenPanels::Get().Covers(Object())) return;
  const auto& input = Engine::App::Current().System<Engine::Input>();
  if (input.WasPressed(Engine::Key::Down)) Turn(1);
  if (input.WasPressed(Engine::Key::Up)) Turn(-1);
}

// ---- Snapping

void VerticalPageScroll::GoTo(const Page& target, float time, Ease curve) {
  const Page chosen = target;
  StartAutoScrollPages(Rect(chosen).AnchoredPosition(), time, curve);
  OnNewPageSelectedEvent(chosen->PageIndex(), chosen->ElementData());
}

void VerticalPageScroll::StartAutoScrollPages(const Vector2& target, float time, Ease curve) {
  StopAutoScrollPages();
  if (ScaleScrollTime) time *= std::abs(target.y) / Engine::RectTransform::Of(Object())->Height();
  _isSnapping = true;
  StartRoutine(AutoScroll(-target.y, time, curve));
}

Engine::Routine VerticalPageScroll::AutoScroll(float way, float time, Ease curve) {
  float progress = time > 0 ? 0 : 1, done = 0;
  do {
    co_await Engine::Wait::Frame();
    if (progress < 1) progress += Engine::App::Current().clock.UnscaledDeltaTime() / time;
    const float now = way * Engine::Clamp01(Engine::Evaluate(curve, std::min(progress, 1.0f)));
    DragPages({0, now - done});
    done = now;
  } while (progress < 1);
  _isSnapping = false;
  OnPageSnappedEvent(_middlePageIndex, ActiveGameData());
}

// Another tab: the page is at rest when the player comes back.
void VerticalPageScroll::OnDisabled() {
  _isDragging = _isSnapping = false;
  if (!_dataGetter) return;
  Rect(MiddlePage).SetAnchoredPosition({});
  DragPages({});
}

}  // namespace Kelbo

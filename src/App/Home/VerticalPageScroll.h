#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "Engine/Animation/Ease.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Label;
class Toggle;
class Button;
class RectTransform;
class Sprite;
}  // namespace Engine

namespace Kelbo {

class FeedPageElement;
class Thumbnail;
class UserProfileThumbnail;
struct GameData;

// Shows one game, the end of the feed (a game without a GUID), or nothing (null).
class VerticalPageScrollElement final : public Engine::Component {
 public:
  using Game = std::shared_ptr<GameData>;

  Engine::Ref<Thumbnail> thumbnail;
  Engine::Ref<UserProfileThumbnail> userThumbnail;
  Engine::Ref<Engine::Button> button;  // a tap plays
  Engine::Ref<Engine::Label> title, description;
  Engine::Ref<Engine::Toggle> moreToggle;      // shows the whole text
  Engine::Ref<Engine::SceneObject> contents;   // only where there is a game
  Engine::Ref<Engine::SceneObject> endOfFeed;  // only where there are no more
  std::vector<Engine::Ref<FeedPageElement>> feedPageElements;
  Engine::Event<const Game&> onScrollElementClicked;

  const Game& ElementData() const { return _elementData; }
  int PageIndex() const { return _pageIndex; }
  void SetData(Game data, int index);
  void OnTapped() const { onScrollElementClicked(_elementData); }
  void Deactivate();

  void OnCreated() override;
  void OnUpdate() override;

 private:
  void SetGameInfo();
  void ClearGameInfo();

  Game _elementData;
  int _pageIndex = 0;
  std::optional<double> _nextTry;  // where the picture is missing
};

// Swipes through any number of pages with three views, which take turns.
class VerticalPageScroll final : public Engine::Component,
                                 public Engine::DragHandler,
                                 public Engine::WheelHandler {
 public:
  using Game = std::shared_ptr<GameData>;
  using DataGetter = std::function<Game(int index)>;

  Engine::Ref<VerticalPageScrollElement> UpperPage, MiddlePage, LowerPage;
  bool ScaleScrollTime = false;
  bool EnableUpdateOnDrag = true;
  float SwipeSpeedThreshold = 500;  // units per second
  float PagePercentThreshold = 0.35f;
  float SwipeScrollTime = 0.3f, ThresholdScrollTime = 0.3f, ScrollBackTime = 0.3f;
  Engine::Ease SwipeScrollCurve = Engine::Ease::OutCubic;
  Engine::Ease ThresholdScrollCurve = Engine::Ease::OutCubic;
  Engine::Ease ScrollBackCurve = Engine::Ease::OutCubic;
  // A page came to rest; the player chose another one.
  Engine::Event<int, const Game&> OnPageSnappedEvent, OnNewPageSelectedEvent;

  void Initialize(DataGetter dataGetter, int initialIndex);
  bool IsDragging() const { return _isDragging; }
  bool IsInitialized() const { return _dataGetter != nullptr; }
  void SetIndex(int index, bool resetDrag);
  // Binds the views anew where they are.
  void UpdateData() { SetIndex(_middlePageIndex, false); }
  void UpdatePageState();
  int MiddlePageIndex() const { return _middlePageIndex; }
  const Game& ActiveGameData() const { return MiddlePage->ElementData(); }
  std::shared_ptr<Engine::Sprite> ActiveGamePlayerSprite() const;
  // As a swipe does; nothing happens where there is no page.
  void Turn(int direction);

  void OnDragBegin(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;
  void OnDragEnd(const Engine::Pointer& pointer) override;
  void OnWheel(const Engine::Pointer& pointer) override;

  void OnCreated() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDisabled() override;

 private:
  using Page = Engine::Ref<VerticalPageScrollElement>;
  static Engine::RectTransform& Rect(const Page& page);
  static float Y(const Page& page);
  Game DataAt(int index) const { return _dataGetter(index); }
  float Scale() const;
  void DragPages(const Engine::Vector2& delta);
  void Advance();
  void GoBack();
  void GoTo(const Page& target, float time, Engine::Ease curve);
  void StartAutoScrollPages(const Engine::Vector2& target, float time, Engine::Ease curve);
  void StopAutoScrollPages() { StopRoutines(); }
  Engine::Routine AutoScroll(float way, float time, Engine::Ease curve);

  Page _startUpperPage, _startMiddlePage, _startLowerPage;
  Engine::Vector2 _velocity, _pointerPos, _prevPointerPos;
  bool _isDragging = false, _isSnapping = false, _dataChecked = false;
  float _pageHeight = 0;
  int _middlePageIndex = 0;
  DataGetter _dataGetter;
};

}  // namespace Kelbo

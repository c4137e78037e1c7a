/*
 * Follows each finger from press to lift and tells the handlers on the touched objects about it.
 * In each frame a finger goes through press, move and lift, as far as they apply, with a Track
 * that remembers the targets found at the press. Press, click and drag targets are looked up
 * separately, so that one finger can press a row and drag the list around it. The wheel needs no
 * track and goes straight to what is under the pointer. Targets are held by Ref, because handlers
 * may destroy them between two events.
 */
#include "Engine/Interface/PointerDispatcher.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// The handler interfaces are not Components themselves, so a cast across to the Component tells
// whether the handler is live.
template <class Handler>
std::vector<Handler*> HandlersOn(const SceneObject& object) {
  std::vector<Handler*> handlers;
  for (Handler* handler : object.GetComponents<Handler>())
    if (dynamic_cast<Component&>(*handler).IsLive()) handlers.push_back(handler);
  return handlers;
}

template <class Handler>
SceneObject* NearestWith(SceneObject* object) {
  while (object && HandlersOn<Handler>(*object).empty()) object = object->Parent();
  return object;
}

// One handler may destroy the next, or fail; the others get the event.
template <class Handler, class Call>
void Tell(const Ref<SceneObject>& target, Call call) {
  if (!target || !target->IsLive()) return;
  std::vector<Ref<Handler>> handlers;
  for (Handler* handler : HandlersOn<Handler>(*target)) handlers.push_back(handler);
  for (const auto& handler : handlers) {
    // Asked again right before the call, as an earlier handler may have destroyed or disabled this
    // one.
    if (!handler || !dynamic_cast<Component&>(*handler).IsLive()) continue;
    try {
      call(*handler);
    } catch (...) {
      Log::CurrentException(target.Get());
    }
  }
}

}  // namespace

void PointerDispatcher::AddHitTester(const Trackable& owner, HitTester tester) {
  _testers.push_back({owner.GetLife(), std::move(tester)});
}

SceneObject* PointerDispatcher::FindAt(const Vector2& point) {
  if (Graphic* graphic = InterfaceSystem::Get().FindAt(point)) return &graphic->Object();
  // Testers whose owner is gone are dropped before any is called, since they may refer to it.
  std::erase_if(_testers, [](const Tester& tester) { return !tester.owner.IsAlive(); });
  for (size_t i = 0; i < _testers.size(); ++i)
    if (SceneObject* found = _testers[i].test(point)) return found;
  return nullptr;
}

void PointerDispatcher::RunFrame(const Input& input) {
  // Events may run code that looks at the fingers; the copy stays as it is.
  FingerList fingers = input.Fingers();
  for (const Finger& finger : fingers) {
    auto isSame = [&](const Track& track) { return track.pointer.finger == finger.id; };
    if (finger.isNew) {
      // A track left over with the same id would be found below instead of the new one.
      std::erase_if(_tracks, isSame);
      _tracks.emplace_back();
      Pointer& pointer = _tracks.back().pointer;
      pointer.finger = finger.id;
      // Begins at the start position, so that the way covered within the first frame shows up as
      // delta in Move.
      pointer.position = pointer.pressPosition = finger.startPosition;
      pointer.pressTime = App::Current().clock.UnscaledTime();
      Press(_tracks.back());
    }
    auto track = std::find_if(_tracks.begin(), _tracks.end(), isSame);
    if (track == _tracks.end()) continue;
    Move(*track, finger);
    if (!track->pointer.pressed) PressSuccessor(*track);
    // A finger that is new and lifting in the same frame has gone through Press and Move by now,
    // so it can still click.
    if (!finger.isLifting) continue;
    Lift(*track, finger.isCancelled);
    _tracks.erase(track);
  }
  if (input.Wheel() != Vector2::Zero) TurnWheel(input);
}

void PointerDispatcher::Press(Track& track) {
  SceneObject* hit = FindAt(track.pointer.pressPosition);
  track.pointer.pressed = hit;
  track.pressTarget = NearestWith<PressHandler>(hit);
  track.clickTarget = NearestWith<ClickHandler>(hit);
  track.dragTarget = NearestWith<DragHandler>(hit);
  // Entered before it is pressed, so OnPointerEnter comes ahead of OnPointerDown.
  Enter(track, hit);
  Tell<PressHandler>(track.pressTarget, [&](auto& handler) { handler.OnPointerDown(track.pointer); });
  Tell<DragHandler>(track.dragTarget, [&](auto& handler) { handler.OnBeforeDrag(track.pointer); });
}

void PointerDispatcher::Move(Track& track, const Finger& finger) {
  Pointer& pointer = track.pointer;
  pointer.delta = finger.position - pointer.position;
  pointer.position = finger.position;
  // A resting finger is looked up too, since objects can move or vanish beneath it. Only a new one
  // that has not moved is left out: Press has just entered its object.
  if (!finger.isNew || pointer.delta != Vector2::Zero) Enter(track, FindAt(pointer.position));
  if (!track.dragTarget || pointer.delta == Vector2::Zero) return;
  if (!pointer.isDragging) {
    // Shorter moves drag nothing. The frame that reaches dragLength sends OnDragBegin and, right
    // after it, the first OnDrag.
    if (finger.scaledMove.Length() < dragLength) return;
    pointer.isDragging = true;
    // Whoever moves a list does not mean the row under the finger.
    if (!(track.dragTarget == track.clickTarget)) CancelPress(track);
    Tell<DragHandler>(track.dragTarget, [&](auto& handler) { handler.OnDragBegin(pointer); });
  }
  Tell<DragHandler>(track.dragTarget, [&](auto& handler) { handler.OnDrag(pointer); });
}

void PointerDispatcher::PressSuccessor(Track& track) {
  // Looks where the finger came down, not where it is now. One handler that takes over is enough
  // to start the whole press again, with new targets and a new OnPointerDown.
  const SceneObject* target = NearestWith<DragHandler>(FindAt(track.pointer.pressPosition));
  if (!target) return;
  const auto handlers = HandlersOn<DragHandler>(*target);
  if (std::ranges::any_of(handlers, [](const DragHandler* handler) { return handler->TakesOver(); }))
    Press(track);
}

void PointerDispatcher::CancelPress(Track& track) {
  track.canClick = false;
  // An object that is both pressed and dragged stays pressed until the lift. Otherwise it gets its
  // OnPointerUp now, and clearing the target keeps Lift from sending a second one.
  if (track.pressTarget == track.dragTarget) return;
  Tell<PressHandler>(track.pressTarget, [&](auto& handler) { handler.OnPointerUp(track.pointer); });
  track.pressTarget = nullptr;
}

void PointerDispatcher::Lift(Track& track, bool isCancelled) {
  Pointer& pointer = track.pointer;
  Tell<PressHandler>(track.pressTarget, [&](auto& handler) { handler.OnPointerUp(pointer); });
  // Compares the nearest objects with a click handler, not the touched ones: down on a button's
  // icon and up on its text is still a click.
  bool isSame = track.clickTarget && track.clickTarget == NearestWith<ClickHandler>(pointer.over.Get());
  if (isSame && track.canClick && !isCancelled)
    Tell<ClickHandler>(track.clickTarget, [&](auto& handler) { handler.OnPointerClick(pointer); });
  // The drop comes before the end of the drag. A cancelled finger drops nothing, but its drag
  // still ends.
  if (pointer.isDragging) {
    if (track.dragTarget && !isCancelled)
      Tell<DropHandler>(NearestWith<DropHandler>(pointer.over.Get()),
                        [&](auto& handler) { handler.OnDrop(pointer, *track.dragTarget); });
    Tell<DragHandler>(track.dragTarget, [&](auto& handler) { handler.OnDragEnd(pointer); });
  }
  // Sends OnPointerExit to what is still entered, after up, click and drop.
  Enter(track, nullptr);
}

// An object is entered with all those around it.
void PointerDispatcher::Enter(Track& track, SceneObject* over) {
  if (track.pointer.over == over) return;
  track.pointer.over = over;
  auto before = std::move(track.entered);
  track.entered.clear();
  for (SceneObject* object = over; object; object = object->Parent()) track.entered.push_back(object);
  auto isIn = [](const auto& list, const Ref<SceneObject>& object) {
    return std::find(list.begin(), list.end(), object) != list.end();
  };
  auto entered = track.entered;
  // Objects in both chains hear nothing. When a finger goes from one button to another in the same
  // panel, the first gets OnPointerExit, then the second OnPointerEnter, and the panel neither.
  for (const auto& object : before)
    if (object && !isIn(entered, object))
      Tell<PressHandler>(object, [&](auto& handler) { handler.OnPointerExit(track.pointer); });
  for (const auto& object : entered)
    if (object && !isIn(before, object))
      Tell<PressHandler>(object, [&](auto& handler) { handler.OnPointerEnter(track.pointer); });
}

void PointerDispatcher::TurnWheel(const Input& input) {
  Pointer pointer;
  pointer.position = pointer.pressPosition = input.PointerPosition();
  pointer.wheel = input.Wheel();
  pointer.over = FindAt(pointer.position);
  Tell<WheelHandler>(NearestWith<WheelHandler>(pointer.over.Get()),
                     [&](auto& handler) { handler.OnWheel(pointer); });
}

}  // namespace Engine

/*
 * Turns queued input into the state of one frame and raises its events. `Push` keeps the queue
 * sorted by time; `RunFrame` then clears what belonged to the last frame, takes what is due,
 * measures the fingers and tells the listeners. A `Take` that returns false leaves its event at
 * the front, which holds back everything behind it until the next frame and so keeps the order.
 */
#include "Engine/Input/Input.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"

namespace Engine {
namespace {

constexpr float ReferencePixelsPerInch = 200;

// An exception from a listener is logged here, so the remaining fingers and events still get their
// turn.
template <class... Args, class Argument>
void RaiseGuarded(const Event<Args...>& event, const Argument& argument) {
  try {
    event.Raise(argument);
  } catch (...) {
    Log::CurrentException();
  }
}

}  // namespace

Input::Input(App& app) : _app(app) {
  app.frame.Add(FramePhase::Input, [this] { RunFrame(); });
}

void Input::Push(InputEvent event, double delay) {
  const double time = _app.clock.UnscaledTime() + delay;
  // The upper bound puts an event behind those of the same time, so equal times keep the order of
  // their pushes.
  const auto later = std::upper_bound(_queue.begin(), _queue.end(), time,
                                      [](double t, const Queued& queued) { return t < queued.time; });
  _queue.insert(later, {time, std::move(event)});
}

FingerList Input::FingersWithout(bool startedOverInterface, bool overInterface) const {
  FingerList kept;
  for (const Finger& finger : _fingers)
    if (!(startedOverInterface && finger.startedOverInterface) && !(overInterface && finger.isOverInterface))
      kept.push_back(finger);
  return kept;
}

// Points into `_fingers`, so the result is stale once a finger is added or removed.
const Finger* Input::FindFinger(int64_t id) const {
  const auto found =
      std::find_if(_fingers.begin(), _fingers.end(), [&](const Finger& f) { return f.id == id; });
  return found == _fingers.end() ? nullptr : &*found;
}

void Input::AddHitTester(const Trackable& owner, HitTester tester) {
  // Testers of vanished owners are removed only here; until then `IsOverInterface` skips them.
  std::erase_if(_testers, [](const Tester& old) { return !old.owner.IsAlive(); });
  _testers.push_back({owner.GetLife(), std::move(tester)});
}

bool Input::IsOverInterface(const Vector2& point) const {
  return std::any_of(_testers.begin(), _testers.end(),
                     [&](const Tester& tester) { return tester.owner.IsAlive() && tester.test(point); });
}

// Looks through the frame's events rather than the held keys, so a key that went down and up
// within one frame still counts.
bool Input::WasPressed(Key key) const {
  return std::any_of(_typed.begin(), _typed.end(), [&](const InputEvent& event) {
    const auto* typed = std::get_if<KeyEvent>(&event);
    return typed && typed->key == key && typed->down && !typed->repeated;
  });
}

// Opposite keys cancel out, and a letter together with its arrow still counts as 1. Two directions
// give (1, 1), which is longer than 1.
Vector2 Input::KeyStick() const {
  const auto held = [this](Key letter, Key arrow) { return float(IsHeld(letter) || IsHeld(arrow)); };
  return {held(Key::D, Key::Right) - held(Key::A, Key::Left),
          held(Key::W, Key::Up) - held(Key::S, Key::Down)};
}

void Input::RunFrame() {
  BeginFrame();
  // Half a microsecond: sums of frame lengths round differently.
  const double now = _app.clock.UnscaledTime() + 5e-7;
  while (!_queue.empty() && _queue.front().time <= now) {
    const Queued& next = _queue.front();
    if (!std::visit([&](const auto& event) { return Take(event, next.time); }, next.event)) break;
    _queue.pop_front();
  }
  MeasureFingers();
  RaiseEvents();
}

void Input::BeginFrame() {
  // Lifted fingers have been listed for their one frame. They go before new events are taken, so
  // that the same id can come down again.
  std::erase_if(_fingers, [](const Finger& finger) { return finger.isLifting; });
  for (Finger& finger : _fingers) {
    finger.isNew = false;
    finger.delta = {};
  }
  _typed.clear();
  _wheel = {};
}

// A finger goes down and up in different frames, so that nobody misses either.
bool Input::Take(const PointerEvent& event, double time) {
  auto* finger = const_cast<Finger*>(FindFinger(event.finger));
  if (event.phase == PointerPhase::Down && !finger) {
    Finger& added = _fingers.emplace_back();
    added.id = event.finger;
    added.position = added.startPosition = _pointer = event.position;
    added.startTime = time;
    added.isNew = true;
    return true;
  }
  const bool lifts = event.phase == PointerPhase::Up || event.phase == PointerPhase::Cancel;
  // Two events have to wait: the end of a finger that is new in this frame, and a new press of one
  // that is lifting. If down and up are both due in frame 10, the up is taken in frame 11, after
  // `BeginFrame` has cleared `isNew`.
  if (finger && (lifts ? finger->isNew : event.phase == PointerPhase::Down && finger->isLifting))
    return false;
  // The pointer also follows events that belong to no finger that is down.
  _pointer = event.position;
  if (!finger || finger->isLifting) return true;
  // Several moves in a frame add up: from 10 to 13 to 15 gives 5.
  finger->delta += event.position - finger->position;
  finger->position = event.position;
  // Has to be set before `Lift`, which reads it to rule out tap and swipe.
  finger->isCancelled = event.phase == PointerPhase::Cancel;
  if (lifts) Lift(*finger, time);
  return true;
}

bool Input::Take(const KeyEvent& event, double) {
  // Updated before the modifiers are read, so the press of Shift itself already counts as with
  // Shift.
  _held[size_t(event.key)] = event.down;
  KeyEvent typed = event;
  typed.withShift = IsHeld(Key::Shift);
  typed.withControl = IsHeld(Key::Control);
  _typed.push_back(typed);
  return true;
}

bool Input::Take(const TextEvent& event, double) {
  _typed.push_back(event);
  return true;
}

bool Input::Take(const WheelEvent& event, double) {
  _wheel += event.delta;
  return true;
}

// `time` is that of the event, not of the frame, so an up that had to wait a frame does not make
// the touch longer.
void Input::Lift(Finger& finger, double time) {
  finger.isLifting = true;
  if (finger.isCancelled || time - finger.startTime > tapSeconds) return;
  // At 400 pixels per inch the scale is 0.5, so a move of 100 pixels counts as 50.
  const float scale = ReferencePixelsPerInch / pixelsPerInch;
  finger.isSwipe = Vector2::Distance(finger.position, finger.startPosition) * scale > swipeLength;
  finger.isTap = !finger.isSwipe;
  if (!finger.isTap) return;
  // Measured from the lift of the last tap to the start of this one. A tap that comes too late or
  // too far away starts again at 1.
  const bool inRow = finger.startTime - _lastTap.time <= tapSeconds &&
                     Vector2::Distance(finger.position, _lastTap.position) * scale <= swipeLength;
  finger.tapCount = inRow ? _lastTap.count + 1 : 1;
  _lastTap = {finger.position, time, finger.tapCount};
}

void Input::MeasureFingers() {
  const float scale = ReferencePixelsPerInch / pixelsPerInch;
  for (Finger& finger : _fingers) {
    // `RunFrame` takes events up to half a microsecond early, which could make the age slightly
    // negative.
    finger.age = float(std::max(_app.clock.UnscaledTime() - finger.startTime, 0.0));
    finger.scaledDelta = finger.delta * scale;
    finger.scaledMove = (finger.position - finger.startPosition) * scale;
    finger.isOverInterface = IsOverInterface(finger.position);
    // Tested in the first frame only; the answer then stays with the finger, wherever it moves.
    if (finger.isNew) finger.startedOverInterface = IsOverInterface(finger.startPosition);
  }
}

// Listeners hear of new fingers first, then of the whole list, which still holds the lifting ones.
// For each lifting finger a swipe comes before its up, and a tap after it.
void Input::RaiseEvents() {
  for (const Finger& finger : _fingers)
    if (finger.isNew) RaiseGuarded(onFingerDown, finger);
  if (!_fingers.empty()) RaiseGuarded(onFingers, _fingers);
  for (const Finger& finger : _fingers) {
    if (!finger.isLifting) continue;
    if (finger.isSwipe) RaiseGuarded(onSwipe, finger);
    RaiseGuarded(onFingerUp, finger);
    if (finger.isTap) RaiseGuarded(onTap, finger);
  }
}

}  // namespace Engine

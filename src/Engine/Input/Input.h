#pragma once

#include <bitset>
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Input/Finger.h"
#include "Engine/Input/InputEvents.h"

namespace Engine {

class App;

// What the player does, frame by frame: fingers, keys, text, wheel. An app
// system. All sources, real and scripted, push into one queue, which is read in
// `FramePhase::Input`.
class Input {
 public:
  explicit Input(App& app);
  Input(const Input&) = delete;

  // Counts from now on, or from so many unscaled seconds later.
  void Push(InputEvent event, double delay = 0);
  // Everything pushed so far has been read.
  bool IsIdle() const { return _queue.empty(); }

  // Those that are down or were lifted in this frame, oldest first.
  const FingerList& Fingers() const { return _fingers; }
  FingerList FingersWithout(bool startedOverInterface, bool overInterface) const;
  const Finger* FindFinger(int64_t id) const;
  // Where the last pointer was seen, pressed or not.
  const Vector2& PointerPosition() const { return _pointer; }

  // In this order within a frame; new fingers first, then the whole list once,
  // then what lifted fingers did. Called before anything else in the frame.
  Event<const Finger&> onFingerDown;
  Event<const FingerList&> onFingers;  // in each frame that has fingers
  Event<const Finger&> onSwipe;
  Event<const Finger&> onFingerUp;
  Event<const Finger&> onTap;

  // Whether a screen point is over the interface: if any live tester says so.
  using HitTester = std::function<bool(const Vector2& point)>;
  void AddHitTester(const Trackable& owner, HitTester tester);
  bool IsOverInterface(const Vector2& point) const;

  bool IsHeld(Key key) const { return _held[size_t(key)]; }
  // In this frame.
  bool WasPressed(Key key) const;
  // The frame's keys and texts in the order in which they came, with repeats.
  const std::vector<InputEvent>& Typed() const { return _typed; }
  // Notches of the wheel in this frame.
  const Vector2& Wheel() const { return _wheel; }
  // WASD and arrow keys as one stick; each axis -1, 0 or 1.
  Vector2 KeyStick() const;

  // Longest age of a tap or swipe, and longest pause between taps in a row.
  float tapSeconds = 0.3f;
  // Scaled length that makes a quick movement a swipe.
  float swipeLength = 100;
  // Of the screen; the window sets it.
  float pixelsPerInch = 200;

 private:
  struct Queued {
    double time;
    InputEvent event;
  };
  struct Tap {
    Vector2 position;
    double time = -1e9;
    int count = 0;
  };
  struct Tester {
    Life owner;
    HitTester test;
  };

  void RunFrame();
  void BeginFrame();
  // Each says whether the event is done; if not, it waits for the next frame.
  bool Take(const PointerEvent& event, double time);
  bool Take(const KeyEvent& event, double time);
  bool Take(const TextEvent& event, double time);
  bool Take(const WheelEvent& event, double time);
  void MeasureFingers();
  void Lift(Finger& finger, double time);
  void RaiseEvents();

  App& _app;
  std::deque<Queued> _queue;  // by time
  FingerList _fingers;
  Tap _lastTap;
  Vector2 _pointer;
  std::vector<Tester> _testers;
  std::bitset<size_t(Key::Count)> _held;
  std::vector<InputEvent> _typed;
  Vector2 _wheel;
};

}  // namespace Engine

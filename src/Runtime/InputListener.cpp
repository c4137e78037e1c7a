#include "Runtime/InputListener.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Foundation/ScriptableReference.h"

namespace Kelbo {
namespace {

class InputListenerReference final : public ScriptableReference<InputListener> {};

ScriptableReference<InputListener>& Live() { return *StateOf<InputListenerReference>(); }

Engine::Input& Touches() { return Engine::App::Current().System<Engine::Input>(); }

bool IsOnInterface(const Engine::Finger& finger) {
  return finger.startedOverInterface || finger.isOverInterface;
}

Gesture OneFinger(const Engine::Finger& finger) {
  return {.position = finger.position,
          .startPosition = finger.startPosition,
          .deltaPosition = finger.delta,
          .fingerCount = 1};
}

}  // namespace

Engine::Vector3 Gesture::GetWorldDelta(float cameraDistance) const {
  return Touches().Fingers().WorldDelta(cameraDistance);
}

InputListener* InputListener::Instance() { return Live().Reference().Get(); }

void InputListener::OnEnabled() {
  Live().Initialize(this);
  Engine::Input& touches = Touches();
  touches.onFingerDown.Add(*this, [this](const Engine::Finger& finger) { OnFingerDown(finger); });
  touches.onFingers.Add(*this, [this](const Engine::FingerList&) { OnFingers(); });
  touches.onSwipe.Add(
      *this, [this](const Engine::Finger&) { DetectDirection(InputGesture::FlickUp, _flickDetected); });
  touches.onFingerUp.Add(*this, [this](const Engine::Finger& finger) { OnFingerUp(finger); });
}

void InputListener::OnDisabled() {
  if (Instance() == this) Live().Clear();
  Engine::Input& touches = Touches();
  touches.onFingerDown.Remove(*this);
  touches.onFingers.Remove(*this);
  touches.onSwipe.Remove(*this);
  touches.onFingerUp.Remove(*this);
  _swipeDetected = _flickDetected = false;
  _newGestures.clear();
  _gestures.clear();
}

// ---- What rules ask

std::optional<Gesture> InputListener::TryGetGesture(InputGesture type) const {
  const auto found = std::ranges::find(_gestures, type, &Gesture::type);
  return found == _gestures.end() ? std::nullopt : std::optional(*found);
}

bool InputListener::GetButtonDown(GameplayButton button) const { return Has(_activeButtons, button); }
bool InputListener::GetButtonPressed(GameplayButton button) const {
  return Has(_activeButtons, button) && !Has(_lastActiveButtons, button);
}
bool InputListener::GetButtonReleased(GameplayButton button) const {
  return Has(_lastActiveButtons, button) && !Has(_activeButtons, button);
}
bool InputListener::Has(const Buttons& buttons, GameplayButton button) {
  return button != GameplayButton::None && buttons[size_t(button)];
}

void InputListener::OnLateUpdate() {
  std::swap(_gestures, _newGestures);
  _newGestures.clear();
  _lastActiveButtons = _activeButtons;
}

// ---- Finding gestures

void InputListener::ProcessGesture(InputGesture type) { _newGestures.push_back({.type = type}); }

void InputListener::ProcessGesture(InputGesture type, Gesture gesture) {
  gesture.type = type;
  _newGestures.push_back(gesture);
  onGestureData(gesture);
}

void InputListener::OnFingerDown(const Engine::Finger& finger) {
  const auto fingers = Touches().FingersWithout(!allowStartedOverGui, true);
  if (fingers.size() != 1) return;
  _longPress = StartRoutine(DetectLongPress(fingers.front()));
  _isResting = !IsOnInterface(finger);
  if (_isResting) ProcessGesture(InputGesture::Press, {.position = finger.position, .fingerCount = 1});
}

Engine::Routine InputListener::DetectLongPress(Engine::Finger pressed) {
  co_await Engine::Wait::Seconds(longPressDuration);
  const Engine::Finger* finger = Touches().FindFinger(pressed.id);
  if (!finger || finger->startTime != pressed.startTime) co_return;
  if ((finger->position - finger->startPosition).Length() > longPressDistanceThreshold) co_return;
  Gesture gesture = OneFinger(*finger);
  gesture.tap = finger->isTap;
  ProcessGesture(IsOnInterface(*finger) ? InputGesture::UILongPress : InputGesture::LongPress, gesture);
}

void InputListener::OnFingers() {
  const auto fingers = Touches().FingersWithout(!allowStartedOverGui, false);
  if (fingers.size() > 1) _isResting = false;
  if (fingers.size() == 1 && !fingers.front().isLifting) OnOneFinger(fingers.front());
  if (fingers.size() == 2) OnTwoFingers(fingers);
}

void InputListener::OnOneFinger(const Engine::Finger& finger) {
  const bool isOnInterface = IsOnInterface(finger);
  if ((finger.position - finger.startPosition).Length() > longPressDistanceThreshold) {
    _isResting = false;
    ProcessGesture(isOnInterface ? InputGesture::UIDrag : InputGesture::Drag, OneFinger(finger));
  }
  if (!isOnInterface) ProcessGesture(InputGesture::Hold, OneFinger(finger));
  const Engine::Input& touches = Touches();
  if (finger.age <= touches.tapSeconds && finger.scaledMove.Length() > touches.swipeLength)
    DetectDirection(InputGesture::SwipeUp, _swipeDetected);
}

void InputListener::OnTwoFingers(const Engine::FingerList& fingers) {
  ProcessGesture(InputGesture::Pinch, {.position = fingers.Center(),
                                       .startPosition = fingers.StartCenter(),
                                       .deltaPosition = fingers.CenterDelta(),
                                       .pinchScale = fingers.PinchScale(),
                                       .twistDegrees = fingers.TwistDegrees(),
                                       .fingerCount = 2});
  const auto lifted = std::ranges::find(fingers, true, &Engine::Finger::isLifting);
  if (lifted != fingers.end())
    ProcessGesture(InputGesture::Release, {.position = lifted->position, .fingerCount = 2});
}

void InputListener::DetectDirection(InputGesture up, bool& wasDetected) {
  const Engine::FingerList& fingers = Touches().Fingers();
  if (wasDetected || int(fingers.size()) != swipeFingerCount) return;
  wasDetected = true;
  const Engine::Vector2 move = fingers.Center() - fingers.StartCenter();
  // Anticlockwise from up, in steps.
  const float angle = std::atan2(-move.x, move.y) * Engine::DegreesPerRadian;
  const int turned = swipeAccuracy * int(std::nearbyint(angle / float(swipeAccuracy)));
  if (turned % 90 != 0) return;
  // Swipes and flicks alike are listed as up, left, right, down.
  constexpr int places[] = {0, 1, 3, 2};
  const int quarter = (turned / 90 + 4) % 4;
  ProcessGesture(InputGesture(int(up) + places[quarter]), {.position = fingers.Center(),
                                                           .startPosition = fingers.StartCenter(),
                                                           .deltaPosition = move,
                                                           .fingerCount = swipeFingerCount});
}

void InputListener::OnFingerUp(const Engine::Finger& finger) {
  _longPress.Stop();
  if (Touches().FingersWithout(false, true).size() <= 1) {
    if (!finger.isOverInterface) {
      Gesture gesture = OneFinger(finger);
      gesture.tap = finger.isTap;
      ProcessGesture(InputGesture::Release, gesture);
      gesture.type = InputGesture::Tap;
      if (finger.isTap && !finger.startedOverInterface) ProcessGesture(InputGesture::Tap, gesture);
      const bool hasMoved = (finger.position - finger.startPosition).Length() > longPressDistanceThreshold;
      if (_isResting && !hasMoved && !finger.isTap && !finger.isCancelled) onSlowTap(gesture);
    } else if (finger.startedOverInterface) {
      ProcessGesture(InputGesture::UIRelease, {.position = finger.position});
    }
  }
  _isResting = _swipeDetected = _flickDetected = false;
}

}  // namespace Kelbo

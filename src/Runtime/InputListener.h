#pragma once

#include <bitset>
#include <optional>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Input/Finger.h"
#include "Engine/Scene/Component.h"
#include "Storage/ParameterEnums.h"

namespace Kelbo {

enum class GameplayButton { None = -1, Jump, Interact, Count };

// Positions are pixels; what a kind of gesture does not have is 0.
struct Gesture {
  InputGesture type = InputGesture::None;
  Engine::Vector2 position;
  Engine::Vector2 startPosition;
  Engine::Vector2 deltaPosition;
  float pinchScale = 0;
  float twistDegrees = 0;
  int fingerCount = 0;
  bool tap = false;

  // How far the fingers that are down now move the world, at this distance from the camera.
  Engine::Vector3 GetWorldDelta(float cameraDistance) const;
};

// Turns touches into gestures, for the editor and for rules. Rules see a frame's
// gestures in the next frame.
class InputListener final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::GestureSwap;
  // The one that was switched on last; null if there is none.
  static InputListener* Instance();

  // ---- Set by the scene
  int swipeAccuracy = 90;  // degrees; never 0
  int swipeFingerCount = 1;
  float longPressDuration = 0.5f;         // seconds
  float longPressDistanceThreshold = 20;  // pixels; a drag is longer
  bool allowStartedOverGui = false;

  Engine::Event<const Gesture&> onGestureData;
  // A finger was lifted where it was pressed, but later than in a tap. Rules hear nothing of it; for
  // makers, who press long, it is one.
  Engine::Event<const Gesture&> onSlowTap;

  bool HasGesture(InputGesture type) const { return TryGetGesture(type).has_value(); }
  std::optional<Gesture> TryGetGesture(InputGesture type) const;
  bool GetButtonDown(GameplayButton button) const;
  bool GetButtonPressed(GameplayButton button) const;
  bool GetButtonReleased(GameplayButton button) const;

  // For controls on the screen: no listener hears of it.
  void ProcessGesture(InputGesture type);
  void SetButton(GameplayButton button, bool isDown) { _activeButtons[size_t(button)] = isDown; }

  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateUpdate() override;

 private:
  using Buttons = std::bitset<size_t(GameplayButton::Count)>;
  static bool Has(const Buttons& buttons, GameplayButton button);
  void ProcessGesture(InputGesture type, Gesture gesture);
  void OnFingerDown(const Engine::Finger& finger);
  void OnFingers();
  void OnOneFinger(const Engine::Finger& finger);
  void OnTwoFingers(const Engine::FingerList& fingers);
  void OnFingerUp(const Engine::Finger& finger);
  Engine::Routine DetectLongPress(Engine::Finger pressed);
  // Of the four kinds from `up` on, at most once for each touch.
  void DetectDirection(InputGesture up, bool& wasDetected);

  Engine::Routine _longPress;
  bool _isResting = false;  // one finger, which has not moved since it was pressed
  bool _swipeDetected = false;
  bool _flickDetected = false;
  std::vector<Gesture> _newGestures;
  std::vector<Gesture> _gestures;
  Buttons _activeButtons;
  Buttons _lastActiveButtons;
};

}  // namespace Kelbo

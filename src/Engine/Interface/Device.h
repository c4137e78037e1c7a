#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "Engine/Math/Rect.h"

namespace Engine {

enum class DeviceOrientation : uint8_t {
  Unknown,
  Portrait,
  PortraitUpsideDown,
  LandscapeLeft,
  LandscapeRight,
  FaceUp,
  FaceDown
};

// The screen that the interface has to fit. A window on Linux has neither notches
// nor a keyboard on top of it, and turning the device changes its shape: that is
// what the defaults say. Other devices, and tests, set the fields.
struct ScreenInfo {
  Vector2 Size() const;
  // The part without notches and round corners, in pixels; by default all of it.
  std::optional<Rect> safeArea;
  Rect SafeArea() const { return safeArea.value_or(Rect({}, Size())); }

  // How the device is held; by default as the shape of the screen says.
  std::optional<DeviceOrientation> heldAs;
  DeviceOrientation HeldAs() const;
  // How the app wants to be shown.
  DeviceOrientation orientation = DeviceOrientation::Portrait;

  // Of the on-screen keyboard, in pixels; 0 while it is hidden.
  float keyboardHeight = 0;
  bool IsKeyboardVisible() const { return keyboardHeight > 0; }
};

// Text that is copied and pasted. Without a window it stays within the app.
class Clipboard {
 public:
  std::string Get() const;
  void Set(const std::string& text);
  // For runs with a window: shares it with other programs.
  void UseSystem() { _usesSystem = true; }

 private:
  std::string _text;
  bool _usesSystem = false;
};

}  // namespace Engine

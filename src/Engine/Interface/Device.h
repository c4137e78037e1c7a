#pragma once

#include <cstdint>
#include <functional>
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

// The screen that the interface has to fit. The window keeps it up to date, and
// tests set it.
struct ScreenInfo {
  Vector2 Size() const;
  // The part without notches and round corners, in pixels; by default all of it.
  std::optional<Rect> safeArea;
  Rect SafeArea() const { return safeArea.value_or(Rect({}, Size())); }

  // How the device is held, and how the app wants to be shown.
  DeviceOrientation deviceOrientation = DeviceOrientation::Unknown;
  DeviceOrientation orientation = DeviceOrientation::Portrait;

  // Of the on-screen keyboard, in pixels; 0 while it is hidden.
  float keyboardHeight = 0;
  bool IsKeyboardVisible() const { return keyboardHeight > 0; }
};

// Text that is copied and pasted. The window joins it with the system's.
struct Clipboard {
  std::string text;
  std::function<std::string()> read;
  std::function<void(const std::string&)> write;

  std::string Get() const { return read ? read() : text; }
  void Set(const std::string& copied) {
    text = copied;
    if (write) write(copied);
  }
};

}  // namespace Engine

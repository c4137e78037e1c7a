#pragma once

#include <vector>

namespace Kelbo {

// What a phone offers beside picture, sound and touch. An app system; another
// one has to be added before the first use.
class Device {
 public:
  virtual ~Device() = default;
  // The app's one; on Linux a `RecordingDevice`.
  static Device& Get();

  // One of the platform's haptic effects, by its number.
  virtual void TriggerHapticFeedback(int effect) = 0;
  // Pixels that the on-screen keyboard and its strip cover; 0 without one.
  virtual int GetKeyboardHeight() const = 0;

  // Frames per second; -1: as the platform likes.
  int targetFrameRate = -1;
  // Draws only every so manieth frame, while all frames are played.
  int renderFrameInterval = 1;
};

// Does nothing but remember what was asked.
class RecordingDevice : public Device {
 public:
  std::vector<int> hapticEffects;
  int keyboardHeight = 0;

  void TriggerHapticFeedback(int effect) override;
  int GetKeyboardHeight() const override { return keyboardHeight; }
};

namespace PlatformUtils {
inline int GetKeyboardHeight() { return Device::Get().GetKeyboardHeight(); }
}  // namespace PlatformUtils

}  // namespace Kelbo

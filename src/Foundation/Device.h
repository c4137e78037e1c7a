#pragma once

#include <string>
#include <vector>

namespace Kelbo {

// What a phone offers beside screen, sound and touch. An app system; another
// one has to be added before the first use.
class Device {
 public:
  virtual ~Device() = default;
  // The app's one; on Linux a `RecordingDevice`.
  static Device& Get();

  // One of the platform's haptic effects, by its number.
  virtual void TriggerHapticFeedback(int effect) = 0;

  // For reports.
  std::string model = "Linux";

  // Frames per second; -1: as the platform likes.
  int targetFrameRate = -1;
  // Draws only every nth frame, while all frames are played.
  int renderFrameInterval = 1;
};

// Does nothing but remember what was asked.
class RecordingDevice : public Device {
 public:
  std::vector<int> hapticEffects;

  void TriggerHapticFeedback(int effect) override;
};

}  // namespace Kelbo

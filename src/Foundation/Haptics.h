#pragma once

#include <string_view>

namespace Kelbo {

// The one way to make the device vibrate; respects the player's setting.
class Haptics {
 public:
  enum class Feedback { light, medium, heavy, soft, rigid, success, error };
  static constexpr std::string_view settingKey = "haptic_setting";

  // The app's one.
  static Haptics& Get();

  static void TriggerFeedback(Feedback feedback);
  static void LightFeedback() { TriggerFeedback(Feedback::light); }
  static void MediumFeedback() { TriggerFeedback(Feedback::medium); }
  static void HeavyFeedback() { TriggerFeedback(Feedback::heavy); }
  static void SoftFeedback() { TriggerFeedback(Feedback::soft); }
  static void RigidFeedback() { TriggerFeedback(Feedback::rigid); }
  static void SuccessFeedback() { TriggerFeedback(Feedback::success); }
  static void ErrorFeedback() { TriggerFeedback(Feedback::error); }

  // 1 on, 0 off, -1 not read yet. The settings write it beside the preference.
  int isEnabled = -1;
};

}  // namespace Kelbo

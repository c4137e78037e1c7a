#include "Foundation/Haptics.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Preferences.h"
#include "Foundation/Device.h"

namespace Kelbo {

Haptics& Haptics::Get() {
  Engine::App& app = Engine::App::Current();
  Haptics* haptics = app.FindSystem<Haptics>();
  return haptics ? *haptics : app.AddSystem<Haptics>();
}

void Haptics::TriggerFeedback(Feedback feedback) {
  // The platform's numbers, in the order of `Feedback`.
  constexpr int effects[] = {6, 1, 0, 4, 3, 16, 17};
  int& isEnabled = Get().isEnabled;
  if (isEnabled == -1) isEnabled = Engine::App::Current().preferences.GetInt(settingKey, 1);
  if (isEnabled == 1) Device::Get().TriggerHapticFeedback(effects[int(feedback)]);
}

}  // namespace Kelbo

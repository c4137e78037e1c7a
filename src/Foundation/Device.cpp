#include "Foundation/Device.h"

#include "Engine/Core/App.h"

namespace Kelbo {

Device& Device::Get() {
  Engine::App& app = Engine::App::Current();
  if (!app.FindSystem<Device>()) app.AddSystem(std::shared_ptr<Device>(std::make_shared<RecordingDevice>()));
  return app.System<Device>();
}

void RecordingDevice::TriggerHapticFeedback(int effect) {
  // A long game must not fill the memory.
  if (hapticEffects.size() >= 1000) hapticEffects.erase(hapticEffects.begin());
  hapticEffects.push_back(effect);
}

}  // namespace Kelbo

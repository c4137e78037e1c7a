#pragma once

#include <functional>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Toggle;
}

namespace Kelbo {

// The switches for music, sounds and vibration, on the settings screen.
class SettingsManager : public Engine::Component {
 public:
  Engine::Ref<Engine::Toggle> musicToggle, sfxToggle, hapticsToggle;

  static void EnableMusic(bool isOn);
  static void EnableSfx(bool isOn);
  static void EnableHaptics(bool isOn);
  // What was chosen in an earlier run.
  static void ApplyStored();
  // For a new game. Whoever wants no music wants none then, either.
  static void DeleteOtherPreferences();

  void OnCreated() override;
};

// Gives the music of a machine's game to the groups that the settings turn down.
class MiniGameVolume : public Engine::Component {
 public:
  void OnStart() override;
};

}  // namespace Kelbo

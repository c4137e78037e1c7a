/*
 * Keeps the player's switches as numbers in the preferences and passes them on to the audio groups
 * and the vibration. A changed toggle is stored first, and then all settings are applied anew from
 * the store, so the preferences are the one source of what is on. `ApplyStored` is static and uses
 * no toggle, so it works without the settings screen.
 */
#include "Catch/Settings/SettingsManager.h"

#include <map>

#include "Catch/Core/Audio/CatchMixers.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Audio/AudioMixer.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Haptics.h"
#include "Runtime/RoomManager.h"

namespace Kelbo {

static constexpr std::string_view musicKey = "music_setting", sfxKey = "sfx_setting";

static Engine::Preferences& Stored() { return Engine::App::Current().preferences; }
// A key that was never stored counts as on; of the stored values just 1 does.
static bool IsOn(std::string_view key) { return Stored().GetInt(key, 1) == 1; }

static void SetVolume(std::string_view key,
                      std::initializer_list<std::shared_ptr<Engine::AudioGroup>> groups) {
  // 0 dB leaves a group at its own level and -80 dB makes it all but silent; nothing is stopped,
  // so it can be turned up again at any time.
  for (const auto& group : groups) group->decibels = IsOn(key) ? 0 : -80;
}

void SettingsManager::ApplyStored() {
  SetVolume(musicKey, {CatchMixers::Music(), CatchMixers::MiniGame("Volume_Music"),
                       CatchMixers::MiniGame("Volume_Ambience")});
  // A machine's game makes its sounds as it goes, and names no group.
  const auto others = Engine::Audio::Current().commonGroup = CatchMixers::MiniGame("Volume_FX");
  SetVolume(sfxKey, {CatchMixers::Sounds(), others});
  Haptics::Get().isEnabled = IsOn(Haptics::settingKey);
}

static void Enable(std::string_view key, bool isOn) {
  Stored().SetInt(key, isOn);
  SettingsManager::ApplyStored();
}
void SettingsManager::EnableMusic(bool isOn) { Enable(musicKey, isOn); }
void SettingsManager::EnableSfx(bool isOn) { Enable(sfxKey, isOn); }
void SettingsManager::EnableHaptics(bool isOn) { Enable(Haptics::settingKey, isOn); }

void SettingsManager::DeleteOtherPreferences() {
  std::map<std::string_view, int> settings;
  // Has to come before `DeleteAll`, after which each key would read as on: music stored as 0 is
  // held in the map and written back as 0. A key without a value gets an explicit 1.
  for (const auto key : {musicKey, sfxKey, Haptics::settingKey}) settings[key] = IsOn(key);
  Stored().DeleteAll();
  for (const auto& [key, isOn] : settings) Stored().SetInt(key, isOn);
}

void SettingsManager::OnCreated() {
  ApplyStored();
  // Silently, since showing a stored value is no new choice and need not be stored again.
  musicToggle->SetOnSilently(IsOn(musicKey));
  sfxToggle->SetOnSilently(IsOn(sfxKey));
  hapticsToggle->SetOnSilently(IsOn(Haptics::settingKey));
  musicToggle->onChanged.Add(*this, EnableMusic);
  sfxToggle->onChanged.Add(*this, EnableSfx);
  hapticsToggle->onChanged.Add(*this, EnableHaptics);
}

void MiniGameVolume::OnStart() {
  Engine::SceneManager& scenes = Engine::App::Current().scenes;
  for (auto* room : scenes.FindAll<RoomAudio>(true)) {
    if (room->soundMusic) room->soundMusic->group = CatchMixers::MiniGame("Volume_Music");
    if (room->soundAmbience) room->soundAmbience->group = CatchMixers::MiniGame("Volume_Ambience");
  }
}

}  // namespace Kelbo

/*
 * Plays short sounds through one shared source, and background music through a source on the
 * controller's own object. A sound asked for by id is looked up in the map that Initialize
 * fetches, gets a random pitch and goes on to the overload for clips. Music starts a frame after
 * the controller is enabled, and again with each call of OnWeatherChange.
 */
#include "Catch/Core/Audio/AudioManager.h"

#include "Catch/Core/Audio/CatchMixers.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void AudioClipData::Describe(Engine::Fields<AudioClipData>& f) {
  f.Field("clip", &AudioClipData::clip).Field("volume", &AudioClipData::volume);
}

void AudioManager::Initialize() {
  _map = Engine::App::Current().assets.Get<AudioMap>();
  _oneShotSource = &Object().GetOrAdd<Engine::AudioSource>();
  _oneShotSource->group = CatchMixers::Sounds();
}

void AudioManager::PlayOneShot(SFX sfx) {
  const auto data = _map->Find(sfx);
  if (!data) return Engine::Log::Warning("There is no sound " + std::to_string(int(sfx)) + ".");
  // The pitch belongs to the source, so it stays until the next sound by id.
  _oneShotSource->pitch = Engine::App::Current().random.Range(minPitch, maxPitch);
  PlayOneShot(data->clip, data->volume);
}

void AudioManager::PlayOneShot(const std::shared_ptr<Engine::AudioClip>& clip, float volume) {
  _oneShotSource->PlayOneShot(clip, volume);
}

void AudioPlayOneShot::PlaySound() const {
  // Without a manager the sound is left out.
  if (auto* audio = AudioManager::Instance()) audio->PlayOneShot(sfx);
}

void AudioBGMController::OnEnabled() { StartRoutine(Begin()); }

// By the next frame the weather has been chosen.
Engine::Routine AudioBGMController::Begin() const {
  co_await Engine::Wait::Frame();
  OnWeatherChange(StateOf<CurrentWeather>()->current);
}

void AudioBGMController::OnWeatherChange(const std::shared_ptr<WeatherData>& weather) const {
  const auto world = StateOf<CurrentCatchWorld>()->current();
  auto& source = Object().Require<Engine::AudioSource>();
  // With no music from either, the clip is null.
  source.clip = weather && weather->bgm ? weather->bgm : world ? world->bgm : nullptr;
  source.Play();
}

}  // namespace Kelbo

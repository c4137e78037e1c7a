#pragma once

#include <memory>

#include "Catch/Core/DynamicEnumMap.h"
#include "Catch/Core/Ids.h"
#include "Foundation/Singleton.h"

namespace Engine {
class AudioClip;
class AudioSource;
}  // namespace Engine

namespace Kelbo {

class WeatherData;

// Named like its member of `SFX`.
class AudioClipData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<AudioClipData>& f);
  std::shared_ptr<Engine::AudioClip> clip;
  float volume = 1;
};

class AudioMap : public DynamicEnumMap<SFX, AudioClipData> {
 public:
  using StartsEmpty = void;
};

// Plays the short sounds of the catching game.
class AudioManager : public Singleton<AudioManager> {
 public:
  float minPitch = 0.95f, maxPitch = 1.05f;

  // A little higher or lower each time.
  void PlayOneShot(SFX sfx);
  void PlayOneShot(const std::shared_ptr<Engine::AudioClip>& clip, float volume = 1);

 protected:
  void Initialize() override;

 private:
  std::shared_ptr<AudioMap> _map;
  Engine::Ref<Engine::AudioSource> _oneShotSource;
};

// For buttons and animations that make a sound.
class AudioPlayOneShot : public Engine::Component {
 public:
  SFX sfx = SFX::None;
  void PlaySound() const;
};

// The weather's music, else that of the world. Plays on the source beside it.
class AudioBGMController : public Engine::Component {
 public:
  void OnEnabled() override;
  void OnWeatherChange(const std::shared_ptr<WeatherData>& weather) const;

 private:
  Engine::Routine Begin() const;
};

}  // namespace Kelbo

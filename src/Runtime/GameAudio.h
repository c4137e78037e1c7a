#pragma once

#include <memory>
#include <vector>

#include "Engine/Scene/Component.h"

namespace Engine {
class AudioClip;
class AudioGroup;
class AudioSource;
}  // namespace Engine

namespace Kelbo {

// The sounds of a run that come from no place.
class GameAudio final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::Sounds;

  int audioSourceCount = 8;
  std::shared_ptr<Engine::AudioClip> winGame;
  std::shared_ptr<Engine::AudioClip> loseGame;
  float defaultPitch = 1;
  float defaultVolume = 1;
  std::shared_ptr<Engine::AudioGroup> mixerGroup;

  // Plays at the end of the frame; until then the caller may set up the source.
  Engine::AudioSource& PlayClip(std::shared_ptr<Engine::AudioClip> clip);
  // The music makes room for them.
  void PlayWinSound() { PlayJingle(winGame); }
  void PlayLoseSound() { PlayJingle(loseGame); }

  void OnCreated() override;
  void OnLateUpdate() override;

 private:
  void PlayJingle(const std::shared_ptr<Engine::AudioClip>& clip);

  std::vector<Engine::Ref<Engine::AudioSource>> _audioSources;
  std::vector<Engine::Ref<Engine::AudioSource>> _audioSourcesPendingPlay;
  size_t _currentSourceIndex = 0;
};

}  // namespace Kelbo

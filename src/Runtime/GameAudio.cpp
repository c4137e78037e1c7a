#include "Runtime/GameAudio.h"

#include <algorithm>

#include "Engine/Audio/Audio.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/GameController.h"

namespace Kelbo {

void GameAudio::OnCreated() {
  for (int i = 0; i < audioSourceCount; ++i) {
    auto& source = Object().AddComponent<Engine::AudioSource>();
    source.group = mixerGroup;
    _audioSources.emplace_back(&source);
  }
}

Engine::AudioSource& GameAudio::PlayClip(std::shared_ptr<Engine::AudioClip> clip) {
  if (_audioSources.empty()) throw Engine::MissingObjectError("There is no source to play a sound with.");
  const auto source = _audioSources[_currentSourceIndex];
  _currentSourceIndex = (_currentSourceIndex + 1) % _audioSources.size();
  source->volume = defaultVolume;
  source->pitch = defaultPitch;
  source->clip = std::move(clip);
  if (std::ranges::find(_audioSourcesPendingPlay, source) == _audioSourcesPendingPlay.end())
    _audioSourcesPendingPlay.push_back(source);
  return *source;
}

void GameAudio::PlayJingle(const std::shared_ptr<Engine::AudioClip>& clip) {
  constexpr float seconds = 2.5f;
  PlayClip(clip);
  Engine::Audio::Current().HushBackground(seconds);
}

void GameAudio::OnLateUpdate() {
  const auto game = StateOf<GameControllerReference>()->Reference();
  for (const auto& source : std::exchange(_audioSourcesPendingPlay, {}))
    if (source && !(game && game->IsQuiet())) source->PlayOneShot(source->clip);
}

}  // namespace Kelbo

#include "Editor/EditorAudio.h"

#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"

namespace Kelbo {

void EditorAudio::PlayClip(const std::shared_ptr<Engine::AudioClip>& clip) {
  if (audioSource) audioSource->PlayOneShot(clip);
}

void EditorAudio::PlaySound(const std::shared_ptr<Engine::AudioClip>& clip) {
  if (!audioSource) return;
  Engine::Random& random = Engine::App::Current().random;
  audioSource->pitch = random.Range(minPitch, maxPitch);
  audioSource->volume = random.Range(minVolume, maxVolume);
  PlayClip(clip);
}

}  // namespace Kelbo

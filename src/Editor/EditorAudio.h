#pragma once

#include <memory>

#include "Engine/Scene/Component.h"

namespace Engine {
class AudioClip;
class AudioSource;
}  // namespace Engine

namespace Kelbo {

// The editor's sounds, never twice quite the same.
class EditorAudio final : public Engine::Component {
 public:
  Engine::Ref<Engine::AudioSource> audioSource;
  float minPitch = 0.9f, maxPitch = 1.1f;
  float minVolume = 0.7f, maxVolume = 0.9f;
  std::shared_ptr<Engine::AudioClip> deleteEntity, editEntity;

  void PlayDeleteSound() { PlayClip(deleteEntity); }
  void PlayEditSound() { PlayClip(editEntity); }
  // With the pitch and volume of the last `PlaySound`.
  void PlayClip(const std::shared_ptr<Engine::AudioClip>& clip);
  void PlaySound(const std::shared_ptr<Engine::AudioClip>& clip);
};

}  // namespace Kelbo

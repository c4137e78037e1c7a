#pragma once

#include <memory>
#include <string_view>

#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
class AudioClip;
class AudioSource;
}  // namespace Engine

// How other behaviours are seen and heard.
namespace Kelbo {

class EffectAsset;

// Declares the kinds of this file.
void RegisterEffectProperties(Engine::AssetStore& assets);

class InstancePropertyEffects final : public InstanceProperty {
 public:
  // At the instance; none for null.
  void PlayEffect(const EffectAsset* effect) const;
};
class PropertyEffects final : public PropertyFor<InstancePropertyEffects> {
 public:
  PropertyEffects();
};

// Sounds by name are those that games can use as short sounds; an unknown one, or
// no clip, plays nothing.
struct AudioSettings {
  float minPitch = 0.95f;
  float maxPitch = 1.05f;
  float minVolume = 0.9f;
  float maxVolume = 1;
};
class InstancePropertyAudio final : public InstanceProperty, public AudioSettings {
 public:
  // Each time a little different, over those that still sound.
  void PlaySound(std::shared_ptr<const Engine::AudioClip> clip);
  void PlaySound(std::string_view clipName);
  // Outlasts the instance.
  void PlayAtPoint(std::shared_ptr<const Engine::AudioClip> clip, Engine::Vector3 point,
                   float pitch = 1) const;
  void PlayAtPoint(std::string_view clipName, Engine::Vector3 point) const;
  // Outlasts its world, too: equally loud wherever one is.
  void PlayEverywhere(std::string_view clipName) const;

  void OnInitialized() override;

 private:
  Engine::Ref<Engine::AudioSource> _audioSource;
};
class PropertyAudio final : public PropertyFor<InstancePropertyAudio, AudioSettings> {
 public:
  PropertyAudio();
};

}  // namespace Kelbo

#include "Behaviours/EffectProperties.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Runtime/EffectsPool.h"
#include "Runtime/GameController.h"
#include "Tables/AudioLibrary.h"
#include "Tables/EffectsLibrary.h"

namespace Kelbo {
namespace {

std::shared_ptr<Engine::AudioClip> FindSound(std::string_view clipName) {
  const auto library = Engine::App::Current().assets.Get<AudioLibrary>();
  return library->GetAudio(AudioLibrary::AssetType::Sound, clipName);
}

bool IsQuiet() {
  const auto game = StateOf<GameControllerReference>()->Reference();
  return game && game->IsQuiet();
}

}  // namespace

// ---- Effects

PropertyEffects::PropertyEffects()
    : PropertyFor("5dead940-5cb6-4856-8dd2-dfbc40b0a115", "Effects",
                  "Lets its other abilities and rules show sparks, puffs and stars.") {}

void InstancePropertyEffects::PlayEffect(const EffectAsset* effect) const {
  if (!effect) return;
  const auto pool = StateOf<EffectsPoolReference>()->Reference();
  pool->Get(*effect).transform.SetPose(GetTransform().Position(), GetTransform().Rotation());
}

// ---- Sounds

PropertyAudio::PropertyAudio()
    : PropertyFor("b26f7a4d-1343-421f-9d35-cea8cd91ea98", "Sounds",
                  "Lets its other abilities and rules make sounds.") {}

void InstancePropertyAudio::OnInitialized() { _audioSource = &Object().AddComponent<Engine::AudioSource>(); }

void InstancePropertyAudio::PlaySound(std::shared_ptr<const Engine::AudioClip> clip) {
  if (IsQuiet()) return;
  Engine::Random& random = Engine::App::Current().random;
  _audioSource->pitch = random.Range(minPitch, maxPitch);
  _audioSource->volume = random.Range(minVolume, maxVolume);
  _audioSource->PlayOneShot(std::move(clip));
}
void InstancePropertyAudio::PlaySound(std::string_view clipName) { PlaySound(FindSound(clipName)); }

void InstancePropertyAudio::PlayAtPoint(std::shared_ptr<const Engine::AudioClip> clip, Engine::Vector3 point,
                                        float pitch) const {
  if (clip && !IsQuiet())
    Engine::Audio::Current().Start({.clip = std::move(clip), .pitch = pitch, .point = point});
}
void InstancePropertyAudio::PlayAtPoint(std::string_view clipName, Engine::Vector3 point) const {
  PlayAtPoint(FindSound(clipName), point);
}
void InstancePropertyAudio::PlayEverywhere(std::string_view clipName) const {
  if (auto clip = FindSound(clipName)) Engine::Audio::Current().Start({.clip = std::move(clip)});
}

void RegisterEffectProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyEffects>("Effects");
  assets.Declare<PropertyAudio>("Audio");
}

}  // namespace Kelbo

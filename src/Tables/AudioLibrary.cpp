/*
 * Finds sounds by type, then by name or identity. GetAudio and HasClip both go through Find, which
 * searches the list that GetClips builds, so silence is found in each type that has a table.
 */
#include "Tables/AudioLibrary.h"

#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/Fields.h"

namespace Kelbo {

void AudioLibrary::Table::Describe(Engine::Fields<Table>& f) {
  f.Enum("type", &Table::type,
         {{"Music", AssetType::Music}, {"Ambience", AssetType::Ambience}, {"Sound", AssetType::Sound}})
      .Field("clips", &Table::clips);
}

void AudioLibrary::Describe(Engine::Fields<AudioLibrary>& f) {
  f.Field("tables", &AudioLibrary::tables).Field("noAudioClip", &AudioLibrary::noAudioClip);
}

AudioLibrary::Clips AudioLibrary::GetClips(AssetType type) const {
  for (const Table& table : tables) {
    if (table.type != type) continue;
    // A copy, so that adding silence leaves the table itself unchanged. The first table of the
    // type wins; later ones are not read.
    Clips clips = table.clips;
    if (noAudioClip) clips.push_back(noAudioClip);
    return clips;
  }
  return {};
}

// Can be defined here rather than in the header because only this file's methods call it.
template <class Test>
std::shared_ptr<Engine::AudioClip> AudioLibrary::Find(AssetType type, Test test) const {
  for (const auto& clip : GetClips(type))
    if (test(*clip)) return clip;
  return nullptr;
}

std::shared_ptr<Engine::AudioClip> AudioLibrary::GetAudio(AssetType type, std::string_view clipName) const {
  return Find(type, [&](const Engine::AudioClip& clip) { return clip.name == clipName; });
}

bool AudioLibrary::HasClip(AssetType type, const Engine::AudioClip& clip) const {
  // Compares addresses: another clip of the same name does not count.
  return Find(type, [&](const Engine::AudioClip& known) { return &known == &clip; }) != nullptr;
}

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Asset.h"

namespace Engine {
class AudioClip;
}

namespace Kelbo {

// All sounds that games can use, by type and name.
class AudioLibrary : public Engine::Asset {
 public:
  using StartsEmpty = void;
  enum class AssetType { None, Music, Ambience, Sound };
  using Clips = std::vector<std::shared_ptr<Engine::AudioClip>>;
  struct Table {
    static void Describe(Engine::Fields<Table>& f);
    AssetType type = AssetType::None;
    Clips clips;
  };
  static void Describe(Engine::Fields<AudioLibrary>& f);

  std::vector<Table> tables;
  // Silence; it belongs to every type.
  std::shared_ptr<Engine::AudioClip> noAudioClip;

  // As pickers list them: silence comes last. None for a type without a table.
  Clips GetClips(AssetType type) const;
  // Null if the type has no such clip.
  std::shared_ptr<Engine::AudioClip> GetAudio(AssetType type, std::string_view clipName) const;
  bool HasClip(AssetType type, const Engine::AudioClip& clip) const;

 private:
  template <class Test>
  std::shared_ptr<Engine::AudioClip> Find(AssetType type, Test test) const;
};

}  // namespace Kelbo

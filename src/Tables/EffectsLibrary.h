#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Foundation/IDataProvider.h"

namespace Engine {
class Template;
}

namespace Kelbo {

// A burst, spark or puff that games show for a moment.
class EffectAsset : public Engine::Asset, public IDataProvider {
 public:
  static void Describe(Engine::Fields<EffectAsset>& f);

  std::string title;
  std::string guid;
  std::shared_ptr<Engine::Template> effectTemplate;
  std::shared_ptr<Engine::Sprite> thumbnail;
  float lifetime = 1;  // in seconds

  ThumbnailData Icon() const override { return ThumbnailData(thumbnail); }
  std::string Title() const override { return title; }
};

// All effects that games can use.
class EffectsLibrary : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<EffectsLibrary>& f);

  std::vector<std::shared_ptr<EffectAsset>> effects;

  // Null, with an error in the log, for an unknown one.
  std::shared_ptr<EffectAsset> GetEffectAsset(std::string_view guid) const;
};

}  // namespace Kelbo

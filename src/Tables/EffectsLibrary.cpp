/*
 * Describes effects and the library that lists them, and finds an effect by GUID. The search runs
 * through the list in order, so the first match wins when a GUID occurs twice.
 */
#include "Tables/EffectsLibrary.h"

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void EffectAsset::Describe(Engine::Fields<EffectAsset>& f) {
  f.Field("title", &EffectAsset::title)
      .Field("guid", &EffectAsset::guid)
      .Field("effectTemplate", &EffectAsset::effectTemplate)
      .Field("thumbnail", &EffectAsset::thumbnail)
      .Field("lifetime", &EffectAsset::lifetime);
}

void EffectsLibrary::Describe(Engine::Fields<EffectsLibrary>& f) {
  f.Field("effects", &EffectsLibrary::effects);
}

std::shared_ptr<EffectAsset> EffectsLibrary::GetEffectAsset(std::string_view guid) const {
  for (const auto& effect : effects)
    if (effect->guid == guid) return effect;
  // Reached only when no entry matched. The caller gets null after this and has to check for it
  // before using the effect.
  Engine::Log::Error("Missing effect in EffectsLibrary, guid: " + std::string(guid));
  return nullptr;
}

}  // namespace Kelbo

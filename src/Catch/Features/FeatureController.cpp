/*
 * Answers whether a feature is open to the player, from data looked up by feature: its area must
 * be unlocked, and so must its custom condition where it has one. The map is fetched in
 * Initialize, which has to run before a lookup.
 */
#include "Catch/Features/FeatureController.h"

#include "Catch/Region/AreaData.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void FeatureData::Describe(Engine::Fields<FeatureData>& f) {
  f.Field("requiredArea", &FeatureData::requiredArea)
      .Field("title", &FeatureData::title)
      .Field("description", &FeatureData::description)
      .Field("requiredText", &FeatureData::requiredText)
      .Field("icon", &FeatureData::icon)
      .Field("suppressPopup", &FeatureData::suppressPopup)
      .Field("customUnlock", &FeatureData::customUnlock);
}

void FeatureController::Initialize() { _features = Engine::App::Current().assets.Get<FeatureMap>(); }

bool FeatureController::IsOpen(Feature feature) {
  const auto* features = Instance();
  return feature == Feature::None || (features && features->IsFeatureUnlocked(feature));
}

bool FeatureController::IsFeatureUnlocked(Feature feature) const {
  if (feature == Feature::None) return true;
  const auto data = GetFeature(feature);
  // A feature without a required area stays locked, even if its custom unlock would say yes.
  return data->requiredArea && data->requiredArea->isUnlocked() &&
         (!data->customUnlock || data->customUnlock->IsUnlocked());
}

}  // namespace Kelbo

/*
 * Reserves room for a banner once the feature is unlocked, then has the ad service fill it. The
 * element starts out ignored by the layout, each update checks for the unlock, and a single
 * routine waits for AdsManager before it creates the view.
 */
#include "Catch/Ads/AdsBanner.h"

#include <cmath>
#include <utility>

#include "Catch/Ads/AdsManager.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Layout.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"
#include "Services/AdService.h"

namespace Kelbo {

void AdsBanner::OnCreated() {
  Object().GetOrAdd<Engine::LayoutElement>().SetIgnored(true);
  // Checks at once, so a feature that is already unlocked need not wait for the first update.
  OnUpdate();
}

void AdsBanner::OnUpdate() {
  const auto* features = FeatureController::Instance();
  if (!_initialised && features && features->IsFeatureUnlocked(Feature::BannerAds))
    _loading = CoroutineInstance::Instance()->StartRoutine(Load());
}

// The room stays reserved whether or not a banner comes: nothing moves under a finger.
Engine::Routine AdsBanner::Load() {
  // Set before the first wait, or the next update would start a second load.
  _initialised = true;
  Object().Require<Engine::LayoutElement>().SetIgnored(false);
  while (!AdsManager::Instance() || !AdsManager::Instance()->isInitialized()) co_await Engine::Wait::Frame();
  const Engine::Vector2 size = Engine::RectTransform::Of(Object())->Size();
  _bannerView = Engine::App::Current().System<Services::AdService>().CreateBanner(
      bannerAdUnitID, int(std::nearbyint(size.x)), int(std::nearbyint(size.y)));
  _bannerView->loaded.Add([] { Engine::Log::Info("Banner Loaded"); });
  _bannerView->failedToLoad.Add([](const std::string& message) { Engine::Log::Error(message); });
  _bannerView->Load();
}

void AdsBanner::OnDestroyed() {
  // The routine runs on CoroutineInstance and not on this component, so it must be stopped here
  // before it can touch a destroyed object.
  _loading.Stop();
  if (_bannerView) std::exchange(_bannerView, nullptr)->Destroy();
}

}  // namespace Kelbo

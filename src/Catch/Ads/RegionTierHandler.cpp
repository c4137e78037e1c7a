/*
 * Chooses the ad tier for the player's country. The country is requested once at the start, while
 * the tier is looked up among the assets on demand and then cached.
 */
#include "Catch/Ads/RegionTierHandler.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Foundation/Collections.h"
#include "Services/WebRequests.h"

namespace Kelbo {

void RegionTier::Describe(Engine::Fields<RegionTier>& f) {
  f.Field("countryCodes", &RegionTier::countryCodes)
      .Field("isDefault", &RegionTier::isDefault)
      .Field("adInterval", &RegionTier::adInterval);
}

bool RegionTier::IsCountryInRegion(const std::string& code) const { return Contains(countryCodes, code); }

void RegionTierHandler::Initialize() { GetCountryCode().Detach(); }

Engine::Task<> RegionTierHandler::GetCountryCode() {
  auto* web = Engine::App::Current().FindSystem<Services::WebRequests>();
  const std::string address = web ? web->Address("country") : "";
  // With no service or address the country stays empty, as it does before an answer.
  if (address.empty()) co_return;
  const Engine::Task<Engine::Value> asking = web->GetJson(address);
  const Engine::Value answer = co_await asking;
  if (const Engine::Value* country = answer.Find("country")) _country = country->AsText();
  // A tier cached before the answer was chosen without a country, so the next call has to choose
  // again.
  _tier = nullptr;
}

std::shared_ptr<RegionTier> RegionTierHandler::currentTier() const {
  if (_tier) return _tier;
  const auto tiers = Engine::App::Current().assets.All<RegionTier>();
  _tier = Kelbo::Find(tiers, [this](const auto& tier) { return tier->IsCountryInRegion(_country); });
  // The first tier that lists the country wins, then the first default. If neither exists, null is
  // returned and the next call searches again.
  if (!_tier) _tier = Kelbo::Find(tiers, [](const auto& tier) { return tier->isDefault; });
  return _tier;
}

}  // namespace Kelbo

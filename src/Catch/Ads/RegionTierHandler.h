#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Task.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

// Countries in which ads come equally often.
class RegionTier : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<RegionTier>& f);

  std::vector<std::string> countryCodes;
  bool isDefault = false;  // for countries in no tier, and while none is known
  float adInterval = 300;  // seconds in the hub between ads that come by themselves

  bool IsCountryInRegion(const std::string& code) const;
};

// Asks once where the player is, if an address for that is set: "country" in the
// services' settings.
class RegionTierHandler : public Singleton<RegionTierHandler> {
 public:
  // Null only where the data has no default.
  std::shared_ptr<RegionTier> currentTier() const;
  const std::string& region() const { return _country; }  // empty until it is known

 protected:
  void Initialize() override;

 private:
  Engine::Task<> GetCountryCode();

  std::string _country;
  mutable std::shared_ptr<RegionTier> _tier;  // once it was asked for
};

}  // namespace Kelbo

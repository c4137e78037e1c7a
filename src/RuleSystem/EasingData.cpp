#include "RuleSystem/EasingData.h"

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"

namespace Kelbo {

void EasingData::Describe(Engine::Fields<EasingData>& f) {
  f.Field("title", &EasingData::title).Field("guid", &EasingData::guid).Field("curve", &EasingData::curve);
}

void EasingLibrary::Describe(Engine::Fields<EasingLibrary>& f) { f.Field("eases", &EasingLibrary::eases); }

std::shared_ptr<EasingData> EasingLibrary::GetEase(std::string_view guid) const {
  for (const auto& ease : eases)
    if (ease->guid == guid) return ease;
  Engine::Log::Error("Missing ease in EasingLibrary, guid: " + std::string(guid));
  return nullptr;
}

}  // namespace Kelbo

#include "Runtime/PropertyUpdateConfig.h"

#include <algorithm>

#include "Engine/Core/Fields.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Property.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

void PropertyUpdateConfig::PropertyUpdateEntry::Describe(Engine::Fields<PropertyUpdateEntry>& f) {
  f.Field("group", &PropertyUpdateEntry::group).Field("properties", &PropertyUpdateEntry::properties);
}

void PropertyUpdateConfig::Describe(Engine::Fields<PropertyUpdateConfig>& f) {
  f.Base<Engine::Asset>().Field("explicitUpdateGroups", &PropertyUpdateConfig::explicitUpdateGroups);
}

std::pair<int, int> PropertyUpdateConfig::Find(const Property& property) const {
  for (size_t group = 0; group < explicitUpdateGroups.size(); ++group) {
    const auto& properties = explicitUpdateGroups[group].properties;
    for (size_t i = 0; i < properties.size(); ++i)
      if (properties[i].get() == &property) return {int(group), int(i)};
  }
  return {-1, -1};
}

std::vector<std::shared_ptr<PropertyState>> PropertyUpdateConfig::Sort(
    const std::vector<std::shared_ptr<PropertyState>>& states) const {
  using Placed = std::pair<std::pair<int, int>, std::shared_ptr<PropertyState>>;
  std::vector<Placed> placed;
  for (const auto& state : states)
    if (const auto property = state->GetProperty()) {
      const bool isRule = dynamic_cast<const Rule*>(property.get());
      placed.emplace_back(isRule ? std::pair(int(explicitUpdateGroups.size()), 0) : Find(*property), state);
    }
  std::ranges::stable_sort(placed, {}, &Placed::first);
  std::vector<std::shared_ptr<PropertyState>> sorted;
  for (auto& [place, state] : placed) sorted.push_back(std::move(state));
  return sorted;
}

}  // namespace Kelbo

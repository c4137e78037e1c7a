#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"

namespace Kelbo {

class Property;

// The order in which an instance's properties are applied, and so run.
class PropertyUpdateConfig : public Engine::Asset {
 public:
  struct PropertyUpdateEntry {
    static void Describe(Engine::Fields<PropertyUpdateEntry>& f);
    std::string group;  // for the designer
    std::vector<std::shared_ptr<Property>> properties;
  };
  static void Describe(Engine::Fields<PropertyUpdateConfig>& f);

  std::vector<PropertyUpdateEntry> explicitUpdateGroups;

  // The first group that has it, and its place there; -1 if none has it.
  int GetIndexOfGroupForProperty(const Property& property) const;
  int GetIndexOfPropertyInGroup(const Property& property) const;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Assets/Asset.h"

namespace Kelbo {

class Property;
class PropertyState;

// The order in which an instance's properties are applied, and so run.
class PropertyUpdateConfig : public Engine::Asset {
 public:
  using StartsEmpty = void;
  struct PropertyUpdateEntry {
    static void Describe(Engine::Fields<PropertyUpdateEntry>& f);
    std::string group;  // for the designer
    std::vector<std::shared_ptr<Property>> properties;
  };
  static void Describe(Engine::Fields<PropertyUpdateConfig>& f);

  std::vector<PropertyUpdateEntry> explicitUpdateGroups;

  // The first group that has the property, and its place there; -1 if none has it.
  int GetIndexOfGroupForProperty(const Property& property) const { return Find(property).first; }
  int GetIndexOfPropertyInGroup(const Property& property) const { return Find(property).second; }
  // An entity's states in the order in which to apply them: first what no group
  // names, in the entity's own order; last the rules, which have the last word. Leaves out states without a
  // property.
  std::vector<std::shared_ptr<PropertyState>> Sort(
      const std::vector<std::shared_ptr<PropertyState>>& states) const;

 private:
  std::pair<int, int> Find(const Property& property) const;
};

}  // namespace Kelbo

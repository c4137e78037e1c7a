/*
 * Turns authored prototypes into numbered modules, each with lists by side of the modules that may
 * stand there, found by testing all pairs with CanConnect.
 */
#include "Builders/Edifice/Prototype.h"

#include "Foundation/Collections.h"

namespace Kelbo::EdificeLevelEditor {

bool Prototype::IsExcluded(const Prototype& other, Direction side) const {
  return Contains(excludedNeighbors[side], &other);
}

bool Prototype::CanConnect(const Prototype& other, Direction side) const {
  if (!type->CanConnect(*other.type, side)) return false;
  const Direction back = type->inverseDirections[side];
  // Connectors are compared by address, so equal descriptions in two objects do not fit, while two
  // null ones do. One exclusion, listed on either of the two, forbids the pair.
  return connectors[side] == other.connectors[back] && !IsExcluded(other, side) &&
         !other.IsExcluded(*this, back);
}

std::vector<Module> BuildModules(const std::vector<std::unique_ptr<Prototype>>& prototypes) {
  std::vector<Module> modules;
  for (const auto& prototype : prototypes) {
    Module& module = modules.emplace_back();
    module.id = int(modules.size()) - 1;
    module.name = std::to_string(module.id) + ": " + prototype->name;
    module.weight = prototype->weight;
    module.shape = prototype->shape;
    // The other index counts up, so the lists are ascending; a prototype is tested against itself,
    // too.
    for (int side = 0; side < directionCount; ++side)
      for (size_t other = 0; other < prototypes.size(); ++other)
        if (prototype->CanConnect(*prototypes[other], Direction(side)))
          module.neighbors[size_t(side)].push_back(int(other));
  }
  return modules;
}

}  // namespace Kelbo::EdificeLevelEditor

#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Builders/Edifice/Module.h"

namespace Kelbo::EdificeLevelEditor {

// What a side shows to its neighbour. Sides fit if they have the same one, or none.
struct Connector {
  std::string description;
};

// A place within a block. Each of its sides meets one other place.
struct ModuleType {
  Cube<const ModuleType*> neighbors{};
  // The side with which that neighbour looks back.
  Cube<Direction> inverseDirections{};

  bool CanConnect(const ModuleType& other, Direction side) const { return neighbors[side] == &other; }
};

// A module as it is authored.
struct Prototype {
  std::string name;
  const ModuleType* type = nullptr;
  float weight = 1;  // how often it is taken, compared to others
  Cube<const Connector*> connectors{};
  // Those that may not be there although they would fit.
  Cube<std::vector<const Prototype*>> excludedNeighbors;
  std::shared_ptr<const PieceTemplate> shape;

  bool IsExcluded(const Prototype& other, Direction side) const;
  bool CanConnect(const Prototype& other, Direction side) const;
};

// Prototype n becomes module n.
std::vector<Module> BuildModules(const std::vector<std::unique_ptr<Prototype>>& prototypes);

}  // namespace Kelbo::EdificeLevelEditor

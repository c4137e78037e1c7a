#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Foundation/CellUtils.h"

namespace Kelbo::EdificeLevelEditor {

class PieceSet;
struct PieceTemplate;

// A block is split into 3 x 3 x 3 slots, and each of them gets a module.
inline constexpr int slotsPerBlock = 3;

// The sides of a module or a slot, in the order in which tables list them.
enum Direction { Right, Left, Up, Down, Forward, Back };
inline constexpr int directionCount = 6;
inline constexpr std::array<Vector3Int, directionCount> directionOffsets = {
    {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}};
// One for each direction.
template <class T>
using Cube = std::array<T, directionCount>;

// Slots turn around the middle of their block, so that one corner module and one edge
// module serve all sides. In quarter turns, which take forward to right.
int GetSlotRotation(Vector3Int slot);
// Which side of a module faces a direction of the grid once it is turned.
Direction ToModuleSide(int rotation, int gridDirection);

// One piece of a building, and what may stand beside it.
struct Module {
  std::string name;
  int id = 0;  // its place in the collection
  float weight = 1;
  Cube<std::vector<int>> neighbors;            // their ids, by its own sides
  std::shared_ptr<const PieceTemplate> shape;  // null: nothing shows

  // Where a shape goes that was drawn for the first corner or edge of a block.
  struct Placement {
    Engine::Vector3 position;
    float yaw;  // degrees
  };
  static Placement GetPlacement(Vector3Int slot, int scale);
};

// What buildings are made of.
class ModuleCollection : public Engine::Asset {
 public:
  using StartsEmpty = void;
  std::vector<Module> modules;
  int moduleScale = 4;  // of a block, in units
  // The kinds of blocks; the first one is the empty one.
  std::vector<std::shared_ptr<PieceSet>> pieceSets;
  // What may stand on the ground in the middle of a block, and at the borders of a level.
  std::vector<int> floorIds, openIds;
};

}  // namespace Kelbo::EdificeLevelEditor

#pragma once

#include <optional>
#include <span>
#include <unordered_set>
#include <vector>

#include "Foundation/CellUtils.h"

namespace Kelbo {

class LevelBase;
class VoxelGrid;

// Where somebody can stand in a level, whether it is shown or not: on land, with room
// for a head.
class WalkableGround {
 public:
  // With a line (z), only what lies on it: of a level that is seen from the side.
  explicit WalkableGround(const LevelBase& level, std::optional<float> line = {});

  // Nobody gets past a closed door.
  void Close(Engine::Vector3 door);
  // Whoever comes out of a portal beside a monster would soon be pushed back, or into the spikes.
  void Avoid(Engine::Vector3 danger) { _dangers.push_back(danger); }

  // The nearest place; the point itself where nobody can stand anywhere.
  Engine::Vector3 FindNear(Engine::Vector3 point) const;
  // For the portal to the neighbour in this direction: towards that edge, but inside, where
  // one gets to from `start`, and beside what stands there already.
  Engine::Vector3 CalculatePortalPosition(Engine::Vector2Int direction, Engine::Vector3 start,
                                          std::span<const Engine::Vector3> taken) const;

 private:
  using Cell = Engine::Vector3Int;
  using Cells = std::vector<Cell>;

  Engine::Vector3 PlaceOf(Cell cell) const { return Engine::Vector3(cell) * _size + _middle; }
  // Those that one can walk or jump to from each other. Small ones are hardly meant, unless they
  // lie before a door.
  std::vector<Cells> FindLargeAreas() const;
  Cells FindAreaAt(Engine::Vector3 start) const;
  int CountNeighbors(Cell cell) const;
  // For somebody who comes out of a portal on this side.
  bool HasRoom(Cell cell, Engine::Vector3 way, std::span<const Engine::Vector3> taken) const;
  // On a line a portal stands in the way: who jumps over it needs room before the next gap.
  bool IsBrink(Cell cell, Engine::Vector3 way) const;
  void FindHidden(const VoxelGrid& walls);
  float DangerAt(Engine::Vector3 place) const;

  Cells _cells;  // the free ones above the ground
  std::unordered_set<Cell> _known;
  std::unordered_set<Cell> _hidden;  // behind something high
  float _size = 1;
  Engine::Vector3 _middle;  // of a cell's floor
  bool _isUpright = false;
  bool _hasDoors = false;
  std::vector<Engine::Vector3> _dangers;
};

}  // namespace Kelbo

#pragma once

#include <unordered_map>
#include <vector>

#include "Builders/Voxel/GridUtils.h"
#include "Storage/Grids.h"

namespace Kelbo::VoxelLevelEditor {

// A level's grid that also knows the lowest filled cell of each column (x, z).
// Cells too far away to be shown keep what they have, but are never listed or
// written. Over no grid it holds nothing and keeps nothing.
class VoxelEditorGrid final : public IGrid3 {
 public:
  // As far as a level keeps cells.
  static constexpr int reach = VoxelGrid::maxCoordinate;
  static bool IsInReach(Engine::Vector3Int cell);

  explicit VoxelEditorGrid(IGrid3* grid = nullptr);

  int Get(Engine::Vector3Int cell) const override { return _grid ? _grid->Get(cell) : 0; }
  void Set(Engine::Vector3Int cell, int type) override;
  std::vector<int> GetTypes() const override;
  std::vector<Engine::Vector3Int> GetCells(int type) const override;
  std::vector<Engine::Vector3Int> GetCells() const override;

  // Those that were emptied since, too.
  std::vector<Engine::Vector2Int> GetColumns() const;
  // `GridUtils::largeValue` where a column holds nothing.
  int GetMinimum(Engine::Vector2Int column) const;
  // All cells of the same type that are joined by faces; the first one must be filled.
  std::vector<Engine::Vector3Int> GetConnectedGroup(Engine::Vector3Int initialPosition) const;

 private:
  IGrid3* _grid;
  struct Column {
    int lowest = GridUtils::largeValue;
    int cells = 0;
  };
  std::unordered_map<Engine::Vector2Int, Column> _columns;
};

// A box of cells from (0, 0, 0) on. Outside of it there is nothing.
class ArrayGrid final : public IGrid3 {
 public:
  void Initialize(Engine::Vector3Int size);
  Engine::Vector3Int Size() const { return _size; }

  int Get(Engine::Vector3Int cell) const override { return IsInside(cell) ? _data[GetIndex(cell)] : 0; }
  void Set(Engine::Vector3Int cell, int type) override;
  std::vector<int> GetTypes() const override;
  std::vector<Engine::Vector3Int> GetCells(int type) const override;
  std::vector<Engine::Vector3Int> GetCells() const override;

 private:
  bool IsInside(Engine::Vector3Int cell) const;
  size_t GetIndex(Engine::Vector3Int cell) const;
  template <class Predicate>
  std::vector<Engine::Vector3Int> Find(Predicate isWanted) const;

  Engine::Vector3Int _size;
  std::vector<int> _data;
};

}  // namespace Kelbo::VoxelLevelEditor

#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "Storage/LevelData.h"

namespace Kelbo {

// The cells of a level, each with the type of what fills it; type 0 is empty.
template <class Cell>
class IGrid {
 public:
  virtual ~IGrid() = default;
  virtual int Get(Cell cell) const = 0;
  virtual void Set(Cell cell, int type) = 0;
  // In ascending order.
  virtual std::vector<int> GetTypes() const = 0;
  virtual std::vector<Cell> GetCells(int type) const = 0;
  virtual std::vector<Cell> GetCells() const = 0;
};
using IGrid2 = IGrid<Engine::Vector2Int>;
using IGrid3 = IGrid<Engine::Vector3Int>;

// Keeps only the cells that hold something, in the order in which they were
// filled; removing one moves the last into its place. Record is the stored cell.
// Cells too far out are left empty: a stranger's level must not make anything huge.
// Those of a stored level are stored again.
template <class Cell, class Record>
class SparseGrid : public IGrid<Cell> {
 public:
  static constexpr int maxCoordinate = 1000;  // either way, on each axis

  int Get(Cell cell) const final;
  void Set(Cell cell, int type) final;
  std::vector<int> GetTypes() const final;
  std::vector<Cell> GetCells(int type) const final;
  std::vector<Cell> GetCells() const final;

  // Replaces all cells. Unlike `Set` it also keeps those of type 0.
  void ReadFrom(const std::vector<Record>& records);
  void WriteTo(std::vector<Record>& records) const;

 private:
  void Put(Cell cell, int type);

  std::vector<std::pair<Cell, int>> _cells;
  std::unordered_map<Cell, uint32_t> _places;
  std::vector<Record> _tooFar;
};

extern template class SparseGrid<Engine::Vector3Int, VoxelData>;
extern template class SparseGrid<Engine::Vector2Int, TileData>;
class VoxelGrid final : public SparseGrid<Engine::Vector3Int, VoxelData> {};
class TileGrid final : public SparseGrid<Engine::Vector2Int, TileData> {};

}  // namespace Kelbo

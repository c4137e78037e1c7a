#pragma once

#include <cstdint>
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
// Those of a stored level are stored again, as are those that nobody can read.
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
  // Where the cell is listed, or would be.
  size_t SlotOf(Cell cell) const;
  void ClearSlot(size_t slot);
  void MakeRoom(size_t count);

  std::vector<std::pair<Cell, int>> _cells;
  // Finds cells: their places, plus one, in the slots that their hashes name or in
  // the next free ones. At least half of the slots are 0. Editing a large level reads
  // thousands of cells in a frame, which a map of nodes is too slow for.
  std::vector<uint32_t> _slots = std::vector<uint32_t>(16);
  std::vector<Record> _hidden;  // too far out, or unreadable
};

extern template class SparseGrid<Engine::Vector3Int, VoxelData>;
extern template class SparseGrid<Engine::Vector2Int, TileData>;
class VoxelGrid final : public SparseGrid<Engine::Vector3Int, VoxelData> {};
class TileGrid final : public SparseGrid<Engine::Vector2Int, TileData> {};

}  // namespace Kelbo

#pragma once

#include <array>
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

// Numbers for cells. Those of neighbours lie together, since whoever draws a level asks
// for thousands of them in a row.
class CellPlaces {
 public:
  static constexpr uint32_t none = UINT32_MAX;

  uint32_t Find(Engine::Vector3Int cell) const {
    const auto block = _blocks.find(BlockOf(cell));
    return block == _blocks.end() ? none : block->second[IndexIn(cell)];
  }
  uint32_t Find(Engine::Vector2Int cell) const { return Find({cell.x, cell.y, 0}); }
  void Set(Engine::Vector3Int cell, uint32_t place) {
    _blocks.try_emplace(BlockOf(cell), Empty()).first->second[IndexIn(cell)] = place;
  }
  void Set(Engine::Vector2Int cell, uint32_t place) { Set({cell.x, cell.y, 0}, place); }
  void Clear() { _blocks.clear(); }

 private:
  using Block = std::array<uint32_t, 64>;
  static Engine::Vector3Int BlockOf(Engine::Vector3Int cell) {
    return {cell.x >> 2, cell.y >> 2, cell.z >> 2};
  }
  static size_t IndexIn(Engine::Vector3Int cell) {
    return size_t((cell.x & 3) | (cell.y & 3) << 2 | (cell.z & 3) << 4);
  }
  static Block Empty() {
    Block block;
    block.fill(none);
    return block;
  }

  std::unordered_map<Engine::Vector3Int, Block> _blocks;
};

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
  CellPlaces _places;
  std::vector<Record> _tooFar;
};

extern template class SparseGrid<Engine::Vector3Int, VoxelData>;
extern template class SparseGrid<Engine::Vector2Int, TileData>;
class VoxelGrid final : public SparseGrid<Engine::Vector3Int, VoxelData> {};
class TileGrid final : public SparseGrid<Engine::Vector2Int, TileData> {};

}  // namespace Kelbo

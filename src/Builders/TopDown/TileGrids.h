#pragma once

#include <array>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/CellUtils.h"
#include "Storage/Grids.h"

namespace Kelbo {

// There is never anything in it.
class EmptyGrid final : public IGrid2 {
 public:
  static EmptyGrid Default;

  int Get(Vector2Int) const override { return 0; }
  void Set(Vector2Int, int) override {}
  std::vector<int> GetTypes() const override { return {}; }
  std::vector<Vector2Int> GetCells(int) const override { return {}; }
  std::vector<Vector2Int> GetCells() const override { return {}; }
};
inline EmptyGrid EmptyGrid::Default;

}  // namespace Kelbo

namespace Kelbo::TopDownLevelEditor {

// A rectangle of cells from (0, 0) on. Outside of it there is nothing.
class ArrayGrid final : public IGrid2 {
 public:
  void Initialize(Vector2Int size);
  Vector2Int Size() const { return _size; }

  int Get(Vector2Int cell) const override { return IsInside(cell) ? _data[GetIndex(cell)] : 0; }
  void Set(Vector2Int cell, int type) override;
  std::vector<int> GetTypes() const override;
  std::vector<Vector2Int> GetCells(int type) const override;
  std::vector<Vector2Int> GetCells() const override;

 private:
  bool IsInside(Vector2Int cell) const { return Vector2IntUtils::IsInRange(_size, cell); }
  size_t GetIndex(Vector2Int cell) const { return size_t(_size.x) * size_t(cell.y) + size_t(cell.x); }

  Vector2Int _size;
  std::vector<int> _data;
};

namespace GridUtils {

// From a dual cell, which lies between the middles of four cells, to these.
constexpr std::array<Vector2Int, 4> dualOffsets = {{{0, 0}, {1, 0}, {0, 1}, {1, 1}}};

// Which of the four hold the type, a bit for each.
int CalculateDual(const IGrid2& primal, Vector2Int cell, int type);
// Of all dual cells that touch the type.
Engine::OrderedMap<Vector2Int, int> CalculateDual(const IGrid2& primal, int type);
// Around all cells that hold something.
RectInt GetBoundary(const IGrid2& grid);

}  // namespace GridUtils

namespace GridExtensions {

// Returns the type from before.
int Set(IGrid2& grid, Vector2Int cell, int type);
// Fills the rectangle between two cells, both included.
void SetRange(IGrid2& grid, Vector2Int min, Vector2Int max, int type);

}  // namespace GridExtensions

}  // namespace Kelbo::TopDownLevelEditor

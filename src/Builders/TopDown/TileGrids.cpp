/*
 * Stores a rectangle of tiles row by row and works out which dual cells touch a type. The dual
 * functions read through the grid interface, so they also work for grids stored in another way.
 * `ArrayGrid` answers reads outside its rectangle with 0 and ignores writes there.
 */
#include "Builders/TopDown/TileGrids.h"

#include <algorithm>

namespace Kelbo::TopDownLevelEditor {

void ArrayGrid::Initialize(Vector2Int size) {
  _size = size;
  _data.assign(size_t(size.x) * size_t(size.y), 0);
}

void ArrayGrid::Set(Vector2Int cell, int type) {
  if (IsInside(cell)) _data[GetIndex(cell)] = type;
}

// Has 0 in it if a cell is empty. The building of meshes relies on this to show the shore.
std::vector<int> ArrayGrid::GetTypes() const {
  std::vector<int> types = _data;
  std::ranges::sort(types);
  types.erase(std::unique(types.begin(), types.end()), types.end());
  return types;
}

std::vector<Vector2Int> ArrayGrid::GetCells(int type) const {
  std::vector<Vector2Int> cells;
  for (const Vector2Int& cell : Vector2IntUtils::Range(_size))
    if (Get(cell) == type) cells.push_back(cell);
  return cells;
}

std::vector<Vector2Int> ArrayGrid::GetCells() const {
  std::vector<Vector2Int> cells;
  for (const Vector2Int& cell : Vector2IntUtils::Range(_size))
    if (Get(cell) > 0) cells.push_back(cell);
  return cells;
}

// If (3, 3) alone holds the type, cell (2, 3) finds it at offset (1, 0), which is bit 1, and gets
// code 2.
int GridUtils::CalculateDual(const IGrid2& primal, Vector2Int cell, int type) {
  int code = 0;
  for (size_t i = 0; i < dualOffsets.size(); ++i) code |= int(primal.Get(cell + dualOffsets[i]) == type) << i;
  return code;
}

Engine::OrderedMap<Vector2Int, int> GridUtils::CalculateDual(const IGrid2& primal, int type) {
  Engine::OrderedMap<Vector2Int, int> codes;
  // A cell touches four dual cells, which it shares with its neighbours, so each is worked out
  // once and no code is 0.
  for (const Vector2Int& cell : primal.GetCells(type))
    for (const Vector2Int& offset : dualOffsets)
      if (!codes.Contains(cell - offset))
        codes.Insert(cell - offset, CalculateDual(primal, cell - offset, type));
  return codes;
}

RectInt GridUtils::GetBoundary(const IGrid2& grid) {
  const std::vector<Vector2Int> cells = grid.GetCells();
  if (cells.empty()) return {};
  RectInt bounds{cells[0], {}};
  for (const Vector2Int& cell : cells) bounds = bounds.Encapsulate(cell);
  // Turns the distance between the outermost cells into a count, so a single cell gets size (1,
  // 1).
  bounds.size += Vector2Int::One;
  return bounds;
}

int GridExtensions::Set(IGrid2& grid, Vector2Int cell, int type) {
  const int previous = grid.Get(cell);
  grid.Set(cell, type);
  return previous;
}

void GridExtensions::SetRange(IGrid2& grid, Vector2Int min, Vector2Int max, int type) {
  for (const Vector2Int& cell : Vector2IntUtils::Range(min, max)) grid.Set(cell, type);
}

}  // namespace Kelbo::TopDownLevelEditor

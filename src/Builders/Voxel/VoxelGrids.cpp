/*
 * Holds two grids of cell types. `VoxelEditorGrid` wraps a grid that it does not own and keeps a
 * count and the lowest cell for each column, filled once by its constructor and then kept up by
 * `Set`; writes that go straight to the wrapped grid make these wrong. `ArrayGrid` keeps a box of
 * cells in one flat array, where `IsInside` guards each access by position.
 */
#include "Builders/Voxel/VoxelGrids.h"

#include <algorithm>
#include <unordered_set>

#include "Builders/Voxel/GridUtils.h"

namespace Kelbo::VoxelLevelEditor {

using Engine::Vector2Int;
using Engine::Vector3Int;

namespace {

constexpr Vector3Int NeighborOffsets[] = {Vector3Int::Right, Vector3Int::Left,    Vector3Int::Up,
                                          Vector3Int::Down,  Vector3Int::Forward, Vector3Int::Back};

// Filters what the wrapped grid lists, as it may hold cells beyond the reach.
std::vector<Vector3Int> WithinReach(std::vector<Vector3Int> cells) {
  std::erase_if(cells, [](const Vector3Int& cell) { return !VoxelEditorGrid::IsInReach(cell); });
  return cells;
}

}  // namespace

bool VoxelEditorGrid::IsInReach(Vector3Int cell) {
  return Vector3IntUtils::IsInRange(Vector3Int::One * -reach, Vector3Int::One * reach, cell);
}

VoxelEditorGrid::VoxelEditorGrid(IGrid3* grid) : _grid(grid) {
  for (const Vector3Int& cell : GetCells()) {
    // A stored level may list empty cells, too.
    if (!Get(cell)) continue;
    Column& column = _columns[{cell.x, cell.z}];
    column.lowest = std::min(column.lowest, cell.y);
    ++column.cells;
  }
}

void VoxelEditorGrid::Set(Vector3Int cell, int type) {
  const int previous = Get(cell);
  if (!_grid || previous == type || !IsInReach(cell)) return;
  _grid->Set(cell, type);
  // One type in place of another leaves the column's count and lowest cell as they are.
  if (previous && type) return;

  Column& column = _columns[{cell.x, cell.z}];
  // An emptied column stays in the map, so `GetColumns` still lists it. Otherwise the search
  // upwards must end, since a counted cell is left: with cells at 0, 3 and 5, clearing 0 moves the
  // lowest to 3.
  column.cells += type ? 1 : -1;
  if (type) {
    column.lowest = std::min(column.lowest, cell.y);
  } else if (column.cells == 0) {
    column.lowest = GridUtils::largeValue;
  } else {
    while (!Get({cell.x, column.lowest, cell.z})) ++column.lowest;
  }
}

std::vector<int> VoxelEditorGrid::GetTypes() const { return _grid ? _grid->GetTypes() : std::vector<int>(); }
std::vector<Vector3Int> VoxelEditorGrid::GetCells(int type) const {
  return _grid ? WithinReach(_grid->GetCells(type)) : std::vector<Vector3Int>();
}
std::vector<Vector3Int> VoxelEditorGrid::GetCells() const {
  return _grid ? WithinReach(_grid->GetCells()) : std::vector<Vector3Int>();
}

std::vector<Vector2Int> VoxelEditorGrid::GetColumns() const {
  std::vector<Vector2Int> columns;
  for (const auto& [column, held] : _columns) columns.push_back(column);
  return columns;
}

int VoxelEditorGrid::GetMinimum(Vector2Int column) const {
  const auto found = _columns.find(column);
  return found == _columns.end() ? GridUtils::largeValue : found->second.lowest;
}

std::vector<Vector3Int> VoxelEditorGrid::GetConnectedGroup(Vector3Int initialPosition) const {
  const int type = Get(initialPosition);
  // The group is also the queue of cells whose neighbours are still to be seen. Starting from an
  // empty cell would never end, as empty space has no border.
  std::vector<Vector3Int> group{initialPosition};
  std::unordered_set<Vector3Int> known{initialPosition};
  for (size_t i = 0; i < group.size(); ++i)
    for (const Vector3Int& offset : NeighborOffsets) {
      const Vector3Int neighbor = group[i] + offset;
      if (Get(neighbor) == type && known.insert(neighbor).second) group.push_back(neighbor);
    }
  return group;
}

void ArrayGrid::Initialize(Vector3Int size) {
  _size = size;
  // Widened before multiplying, so that the product does not overflow an int. Earlier contents are
  // lost.
  _data.assign(size_t(size.x) * size_t(size.y) * size_t(size.z), 0);
}

bool ArrayGrid::IsInside(Vector3Int cell) const {
  return cell.x >= 0 && cell.y >= 0 && cell.z >= 0 && cell.x < _size.x && cell.y < _size.y &&
         cell.z < _size.z;
}

size_t ArrayGrid::GetIndex(Vector3Int cell) const {
  // x runs fastest, then y, then z: with size (4, 3, 2), cell (1, 2, 1) lies at 1 + 4 * (2 + 3 *
  // 1) = 21. The cell must be inside.
  return size_t(cell.x) + size_t(_size.x) * (size_t(cell.y) + size_t(_size.y) * size_t(cell.z));
}

void ArrayGrid::Set(Vector3Int cell, int type) {
  if (IsInside(cell)) _data[GetIndex(cell)] = type;
}

std::vector<int> ArrayGrid::GetTypes() const {
  std::vector<int> types = _data;
  // `unique` only drops equal neighbours, hence the sorting. Type 0 is listed if a cell is empty.
  std::ranges::sort(types);
  types.erase(std::unique(types.begin(), types.end()), types.end());
  return types;
}

template <class Predicate>
std::vector<Vector3Int> ArrayGrid::Find(Predicate isWanted) const {
  std::vector<Vector3Int> cells;
  // The cells come sorted by x, then y, then z.
  for (int x = 0; x < _size.x; ++x)
    for (int y = 0; y < _size.y; ++y)
      for (int z = 0; z < _size.z; ++z)
        if (isWanted(_data[GetIndex({x, y, z})])) cells.push_back({x, y, z});
  return cells;
}

std::vector<Vector3Int> ArrayGrid::GetCells(int type) const {
  return Find([&](int held) { return held == type; });
}
std::vector<Vector3Int> ArrayGrid::GetCells() const {
  return Find([](int held) { return held > 0; });
}

}  // namespace Kelbo::VoxelLevelEditor

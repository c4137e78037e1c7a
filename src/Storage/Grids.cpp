#include "Storage/Grids.h"

#include <set>
#include <string>

#include "Engine/Core/Log.h"

namespace Kelbo {

static bool IsInReach(Engine::Vector2Int cell, int limit) {
  return -limit <= cell.x && cell.x <= limit && -limit <= cell.y && cell.y <= limit;
}
static bool IsInReach(Engine::Vector3Int cell, int limit) {
  return IsInReach(Engine::Vector2Int(cell.x, cell.y), limit) && -limit <= cell.z && cell.z <= limit;
}

template <class Cell, class Record>
int SparseGrid<Cell, Record>::Get(Cell cell) const {
  const uint32_t place = _places.Find(cell);
  return place == CellPlaces::none ? 0 : _cells[place].second;
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::Set(Cell cell, int type) {
  if (type != 0) return Put(cell, type);
  const uint32_t place = _places.Find(cell);
  if (place == CellPlaces::none) return;
  _cells[place] = _cells.back();
  _places.Set(_cells.back().first, place);
  _cells.pop_back();
  _places.Set(cell, CellPlaces::none);
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::Put(Cell cell, int type) {
  if (!IsInReach(cell, maxCoordinate)) return;
  const uint32_t place = _places.Find(cell);
  if (place != CellPlaces::none) {
    _cells[place].second = type;
    return;
  }
  _places.Set(cell, uint32_t(_cells.size()));
  _cells.emplace_back(cell, type);
}

template <class Cell, class Record>
std::vector<int> SparseGrid<Cell, Record>::GetTypes() const {
  std::set<int> types;
  for (const auto& [cell, type] : _cells) types.insert(type);
  return {types.begin(), types.end()};
}

template <class Cell, class Record>
std::vector<Cell> SparseGrid<Cell, Record>::GetCells(int wanted) const {
  std::vector<Cell> cells;
  for (const auto& [cell, type] : _cells)
    if (type == wanted) cells.push_back(cell);
  return cells;
}

template <class Cell, class Record>
std::vector<Cell> SparseGrid<Cell, Record>::GetCells() const {
  std::vector<Cell> cells;
  cells.reserve(_cells.size());
  for (const auto& [cell, type] : _cells) cells.push_back(cell);
  return cells;
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::ReadFrom(const std::vector<Record>& records) {
  _cells.clear();
  _places.Clear();
  _cells.reserve(records.size());
  _tooFar.clear();
  for (const Record& record : records)
    if (IsInReach(Cell(record.position), maxCoordinate))
      Put(record.position, record.type);
    else
      _tooFar.push_back(record);
  if (!_tooFar.empty())
    Engine::Log::Warning(std::to_string(_tooFar.size()) + " cells of a level lie too far out to be shown.");
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::WriteTo(std::vector<Record>& records) const {
  records.clear();
  records.reserve(_cells.size());
  for (const auto& [cell, type] : _cells) records.push_back({cell, type});
  records.insert(records.end(), _tooFar.begin(), _tooFar.end());
}

template class SparseGrid<Engine::Vector3Int, VoxelData>;
template class SparseGrid<Engine::Vector2Int, TileData>;

}  // namespace Kelbo

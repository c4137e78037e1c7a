/*
 * Holds the filled cells of a level in a dense list and finds them through a hash table of places
 * in that list. A slot holds the place plus one, and 0 marks it free. Each change must keep list
 * and table in step, and the helpers rely on free slots being left. ReadFrom sets aside records it
 * cannot show, and WriteTo appends them again.
 */
#include "Storage/Grids.h"

#include <bit>
#include <set>
#include <string>

#include "Engine/Core/Log.h"

namespace Kelbo {

// Both ends count: with a limit of 1000, -1000 and 1000 are in and 1001 is out.
static bool IsInReach(Engine::Vector2Int cell, int limit) {
  return -limit <= cell.x && cell.x <= limit && -limit <= cell.y && cell.y <= limit;
}
static bool IsInReach(Engine::Vector3Int cell, int limit) {
  return IsInReach(Engine::Vector2Int(cell.x, cell.y), limit) && -limit <= cell.z && cell.z <= limit;
}

template <class Cell, class Record>
size_t SparseGrid<Cell, Record>::SlotOf(Cell cell) const {
  const size_t last = _slots.size() - 1;
  // The number of slots is a power of two, so the mask acts as a remainder: of 16 slots, hash 37
  // names slot 5. The search below wraps round and ends because MakeRoom keeps slots free.
  size_t slot = std::hash<Cell>()(cell) & last;
  while (_slots[slot] && _cells[_slots[slot] - 1].first != cell) slot = (slot + 1) & last;
  return slot;
}

// Those behind it move up, so that no search ends before it finds them.
template <class Cell, class Record>
void SparseGrid<Cell, Record>::ClearSlot(size_t slot) {
  const size_t last = _slots.size() - 1;
  for (size_t next = (slot + 1) & last; _slots[next]; next = (next + 1) & last) {
    const size_t wanted = std::hash<Cell>()(_cells[_slots[next] - 1].first) & last;
    // An entry stays if its search starts behind the gap. With the gap at 5 and an entry at 6 of
    // 16 slots, one that wants 6 gives 0 < 1 and stays; one that wants 5 gives 1 < 1 and moves to
    // 5, which makes 6 the new gap.
    if (((next - wanted) & last) < ((next - slot) & last)) continue;
    _slots[slot] = _slots[next];
    slot = next;
  }
  _slots[slot] = 0;
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::MakeRoom(size_t count) {
  // 8 cells fit into 16 slots; a ninth needs 18, which is rounded up to 32. All places are then
  // entered anew, as the mask has changed.
  if (count * 2 <= _slots.size()) return;
  _slots.assign(std::bit_ceil(count * 2), 0);
  for (size_t i = 0; i < _cells.size(); ++i) _slots[SlotOf(_cells[i].first)] = uint32_t(i + 1);
}

template <class Cell, class Record>
int SparseGrid<Cell, Record>::Get(Cell cell) const {
  const uint32_t place = _slots[SlotOf(cell)];
  return place ? _cells[place - 1].second : 0;
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::Set(Cell cell, int type) {
  if (type != 0) return Put(cell, type);
  const size_t slot = SlotOf(cell);
  const uint32_t place = _slots[slot];
  if (!place) return;
  // Runs while the list is still whole, since it hashes the cells of the entries behind the slot.
  ClearSlot(slot);
  if (place < _cells.size()) {
    // Looked up afresh because ClearSlot may have moved this entry, and before the list changes.
    // Removing place 2 of 5 enters the fifth cell as 2 and then copies it there.
    _slots[SlotOf(_cells.back().first)] = place;
    _cells[place - 1] = _cells.back();
  }
  _cells.pop_back();
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::Put(Cell cell, int type) {
  if (!IsInReach(cell, maxCoordinate)) return;
  // Must come before the slot is taken: growing replaces the slots and would leave the reference
  // dangling.
  MakeRoom(_cells.size() + 1);
  uint32_t& place = _slots[SlotOf(cell)];
  if (place) {
    _cells[place - 1].second = type;
    return;
  }
  _cells.emplace_back(cell, type);
  place = uint32_t(_cells.size());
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
  // Dropping the old slots along with the cells keeps MakeRoom from leaving entries that point at
  // cells no longer there.
  _slots.assign(16, 0);
  _cells.reserve(records.size());
  MakeRoom(records.size());
  _hidden.clear();
  // If two records share a cell, the later type wins at the earlier one's place in the list.
  for (const Record& record : records)
    if (!record.unread && IsInReach(Cell(record.position), maxCoordinate))
      Put(record.position, record.type);
    else
      _hidden.push_back(record);
  if (!_hidden.empty())
    Engine::Log::Warning(std::to_string(_hidden.size()) +
                         " cells of a level are unreadable or too far out to be shown.");
}

template <class Cell, class Record>
void SparseGrid<Cell, Record>::WriteTo(std::vector<Record>& records) const {
  records.clear();
  records.reserve(_cells.size());
  for (const auto& [cell, type] : _cells) records.push_back({cell, type});
  records.insert(records.end(), _hidden.begin(), _hidden.end());
}

// The header declares these two as extern, so their code is made here; a grid of other types needs
// a line of its own.
template class SparseGrid<Engine::Vector3Int, VoxelData>;
template class SparseGrid<Engine::Vector2Int, TileData>;

}  // namespace Kelbo

#include "Editor/Differences.h"

#include <algorithm>
#include <type_traits>
#include <vector>

#include "Engine/Core/Value.h"
#include "Storage/LevelData.h"

namespace Kelbo {

using Engine::Value;
using Engine::Vector3Int;

namespace {

Vector3Int PlaceOf(const VoxelData& cell) { return cell.position; }
Vector3Int PlaceOf(const TileData& cell) { return {cell.position.x, cell.position.y, 0}; }

template <class Record>
std::unordered_map<Vector3Int, Differences::Cell> FindCells(const std::vector<Record>& before,
                                                            const std::vector<Record>& now) {
  std::unordered_map<Vector3Int, Differences::Cell> changed;
  for (size_t i = 0; i < std::max(before.size(), now.size()); ++i) {
    const Record* old = i < before.size() ? &before[i] : nullptr;
    const Record* cell = i < now.size() ? &now[i] : nullptr;
    if (old && cell && PlaceOf(*old) == PlaceOf(*cell) && old->type == cell->type) continue;
    if (old && !old->unread) changed[PlaceOf(*old)].before = old->type;
    if (cell && !cell->unread) changed[PlaceOf(*cell)].now = cell->type;
  }
  // Some only stand at another place in the list.
  std::erase_if(changed, [](const auto& cell) { return cell.second.before == cell.second.now; });
  return changed;
}

// Those without a GUID are left out.
std::unordered_map<std::string_view, const Value*> ByGuid(const Value* record, std::string_view list) {
  std::unordered_map<std::string_view, const Value*> entries;
  const Value* all = record ? record->Find(list) : nullptr;
  if (!all || all->GetKind() != Value::Kind::List) return entries;
  for (const Value& entry : all->AsList())
    if (const Value* guid = entry.Find("guid"); guid && guid->GetKind() == Value::Kind::Text)
      entries.emplace(guid->AsText(), &entry);
  return entries;
}

}  // namespace

std::unordered_map<Vector3Int, Differences::Cell> Differences::FindCells(LevelData& before, LevelData& now) {
  const auto find = [](auto* old, auto* cells) {
    if constexpr (std::is_same_v<decltype(old), decltype(cells)>)
      return Kelbo::FindCells(*old, *cells);
    else
      return std::unordered_map<Vector3Int, Cell>();
  };
  return std::visit(find, before.GetCells(), now.GetCells());
}

std::set<std::string> Differences::FindEntries(const Value* before, const Value* now, std::string_view list) {
  const auto old = ByGuid(before, list), entries = ByGuid(now, list);
  std::set<std::string> changed;
  for (const auto& [guid, entry] : old)
    if (!entries.contains(guid)) changed.emplace(guid);
  for (const auto& [guid, entry] : entries)
    if (const auto known = old.find(guid); known == old.end() || *known->second != *entry)
      changed.emplace(guid);
  return changed;
}

}  // namespace Kelbo

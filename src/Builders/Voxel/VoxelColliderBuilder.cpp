/*
 * Turns the filled cells of each chunk into boxes and keeps one collider for each box. `Rebuild`
 * gathers the cells by chunk, `FindBoxes` covers them greedily, and `RebuildChunk` compares the
 * result with the colliders in `_colliders`, so that only boxes that differ are destroyed or
 * added. The same cells must come in the same order each time, or other boxes would result and
 * colliders would be replaced for nothing.
 */
#include "Builders/Voxel/VoxelColliderBuilder.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Engine/Physics/Collider.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo::VoxelLevelEditor {
namespace {

// `None` marks cells that a box already holds; empty cells are not in the map at all.
enum class Cover : uint8_t { None, Trigger, Solid };
using Covers = std::unordered_map<Vector3Int, Cover>;

// Calls `step` for each direction in turn, until none of them goes on.
template <class Step>
void TakeTurns(Step step) {
  // A direction that failed once is not tried again. Turns go x, z, y, so boxes grow evenly
  // instead of far along one axis.
  std::array<bool, 3> goesOn{true, true, true};
  while (goesOn[0] || goesOn[1] || goesOn[2])
    for (int axis : {0, 2, 1})
      if (goesOn[size_t(axis)]) goesOn[size_t(axis)] = step(axis);
}

int& Along(Vector3Int& cell, int axis) { return axis == 0 ? cell.x : axis == 1 ? cell.y : cell.z; }

}  // namespace

std::vector<VoxelColliderBuilder::Box> VoxelColliderBuilder::FindBoxes(const IGrid3& grid,
                                                                       const Cells& filled) const {
  Covers cells;
  cells.reserve(filled.size());
  for (const Vector3Int& cell : filled) cells[cell] = IsSolid(grid.Get(cell)) ? Cover::Solid : Cover::Trigger;

  std::vector<Box> boxes;
  for (size_t i = 0; i < filled.size();) {
    Vector3Int min = filled[i];
    const Cover kind = cells[min];
    // The box around a cell may grow past it: the cell is done when one holds it.
    if (kind == Cover::None) {
      ++i;
      continue;
    }
    const auto isFree = [&](Vector3Int cell) {
      const auto found = cells.find(cell);
      return found != cells.end() && found->second == kind;
    };
    // Walks to a low corner first. It may leave the start outside the box: from (0, 1, 0) over (0,
    // 1, -1) to (0, 0, -1), where only the upward step may succeed.
    TakeTurns([&](int axis) {
      Vector3Int next = min;
      Along(next, axis) -= 1;
      if (!isFree(next)) return false;
      min = next;
      return true;
    });
    Vector3Int size = Vector3Int::One;
    TakeTurns([&](int axis) {
      Vector3Int first = min, last = min + size - Vector3Int::One;
      // Both ends move to the layer just past the box, so only that slab is tested: for x from 0
      // with size 2, it is x = 2.
      Along(first, axis) = Along(last, axis) += 1;
      for (const Vector3Int& cell : Vector3IntUtils::Range(first, last))
        if (!isFree(cell)) return false;
      Along(size, axis) += 1;
      return true;
    });
    for (const Vector3Int& cell : Vector3IntUtils::Range(min, min + size - Vector3Int::One))
      cells[cell] = Cover::None;
    boxes.push_back({min, size, kind == Cover::Solid});
  }
  return boxes;
}

void VoxelColliderBuilder::Rebuild(const IGrid3& grid, const ChunkIds* wanted) {
  std::unordered_map<Vector3Int, Cells> chunks;
  if (AreFew(wanted)) {
    for (const Vector3Int& id : *wanted) {
      const Vector3Int first = StartOf(id) + Vector3Int::One;
      for (const Vector3Int& cell : Vector3IntUtils::Range(first, first + ChunkSize - Vector3Int::One))
        if (grid.Get(cell) != 0) chunks[id].push_back(cell);
    }
  } else {
    for (const Vector3Int& cell : grid.GetCells())
      if (const Vector3Int id = ChunkOfCell(cell); grid.Get(cell) && (!wanted || wanted->contains(id)))
        chunks[id].push_back(cell);
    // In the same order as above, which gives the same boxes.
    for (auto& [id, cells] : chunks) std::ranges::sort(cells);
  }
  // Chunks that lost their last cell must be visited, too, to drop their colliders. The ids are
  // copied because `RebuildChunk` erases from `_colliders`.
  ChunkIds ids;
  if (wanted) ids = *wanted;
  if (!wanted)
    for (const auto& [id, colliders] : _colliders) ids.insert(id);
  for (const auto& [id, cells] : chunks) ids.insert(id);
  for (const Vector3Int& id : ids) RebuildChunk(grid, id, chunks[id]);
}

void VoxelColliderBuilder::RebuildChunk(const IGrid3& grid, Vector3Int id, const Cells& filled) {
  // Kept nodes move from the old map to the new one with their collider. A box that only changed
  // between solid and trigger counts as another one.
  Colliders& colliders = _colliders[id];
  Colliders old = std::exchange(colliders, {});
  std::vector<Box> added;
  for (const Box& box : FindBoxes(grid, filled))
    if (auto kept = old.extract(box))
      colliders.insert(std::move(kept));
    else
      added.push_back(box);
  for (const auto& [box, collider] : old)
    if (collider) collider->Destroy();
  for (const Box& box : added) colliders[box] = &AddCollider(box);
  // Has to come last, as it ends the life of `colliders`.
  if (colliders.empty()) _colliders.erase(id);
}

void VoxelColliderBuilder::Clear() {
  for (const auto& [id, colliders] : std::exchange(_colliders, {}))
    for (const auto& [box, collider] : colliders)
      if (collider) collider->Destroy();
}

Engine::BoxCollider& VoxelColliderBuilder::AddCollider(const Box& box) {
  return Object().AddComponentWith<Engine::BoxCollider>([&](Engine::BoxCollider& collider) {
    // A box from (2, 0, 0) with size (3, 1, 1) has its middle at (3.5, 0.5, 0.5), before the
    // offset.
    collider.SetCenter(colliderOffset + Engine::Vector3(box.min) + Engine::Vector3(box.size) / 2);
    collider.SetSize(Engine::Vector3(box.size));
    collider.SetTrigger(!box.isSolid);
  });
}

}  // namespace Kelbo::VoxelLevelEditor

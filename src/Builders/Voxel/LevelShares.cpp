/*
 * Estimates the work in each chunk by its edges and corners, and splits a set of chunks into those
 * to build now and those for later. `ChunksToBuild` uses the same split to cap a whole level.
 */
#include "Builders/Voxel/LevelShares.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_map>

namespace Kelbo::LevelShares {

using namespace VoxelLevelEditor;

static int EdgesOf(const IGrid3& grid, Vector3Int cell) {
  const int type = grid.Get(cell);
  int ends = 0;
  for (const Vector3Int step : {Vector3Int(1, 0, 0), Vector3Int(0, 1, 0), Vector3Int(0, 0, 1)})
    ends += grid.Get(cell + step) != type || grid.Get(cell - step) != type;
  // Counts axes with a differing neighbour: a flat floor has one and gives 0, an edge gives 1, a
  // lone block 4.
  return ends == 3 ? edgesOfACorner : ends == 2;
}

ChunkIds Postpone(const IGrid3& grid, ChunkIds& now, int most) {
  // A single edit does not go through the whole level.
  if (now.size() <= 4) return {};
  const auto cells = grid.GetCells();
  // Even if every cell were a corner, the limit would hold: 6000 cells for 24000.
  if (cells.size() <= size_t(most / edgesOfACorner)) return {};
  std::unordered_map<Vector3Int, int> edges;
  for (const Vector3Int& cell : cells)
    if (const Vector3Int id = ChunkOfCell(cell); now.contains(id)) edges[id] += EdgesOf(grid, cell);

  std::vector<Vector3Int> ids(now.begin(), now.end());
  std::ranges::sort(
      ids, {}, [](Vector3Int id) { return std::pair(std::abs(id.x) + std::abs(id.y) + std::abs(id.z), id); });
  ChunkIds later;
  int sum = 0;
  for (const Vector3Int& id : ids)
    if (sum < most)
      sum += edges[id];
    else
      later.insert(now.extract(id));
  return later;
}

ChunkIds ChunksToBuild(const IGrid3& grid, bool& isCutShort) {
  ChunkIds ids;
  for (const Vector3Int& cell : grid.GetCells())
    for (const Vector3Int& id : Vector3IntUtils::Range(ChunkOfCell(cell), ChunkOf(cell))) ids.insert(id);
  isCutShort = !Postpone(grid, ids, mostEdges).empty();
  return ids;
}

}  // namespace Kelbo::LevelShares

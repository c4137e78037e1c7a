/*
 * Helpers that turn cells into bit codes, bounds and filled boxes.
 */
#include "Builders/Voxel/GridUtils.h"

namespace Kelbo::VoxelLevelEditor::GridUtils {

// Bit i stands for `dualOffsets[i]`: the type at places 0 and 3 alone gives 1 + 8 = 9.
uint8_t CalculateDual(const std::array<int, 8>& types, int type) {
  unsigned code = 0;
  for (size_t i = 0; i < types.size(); ++i) code |= unsigned(types[i] == type) << i;
  return uint8_t(code);
}

BoundsInt GetBoundary(const IGrid3& grid) {
  const std::vector<Vector3Int> cells = grid.GetCells();
  if (cells.empty()) return {};
  BoundsInt bounds{cells[0], {}};
  for (const Vector3Int& cell : cells) bounds = bounds.Encapsulate(cell);
  // Takes in the highest cell too: from x 2 to 5 the size is 4, not 3.
  bounds.size += Vector3Int::One;
  return bounds;
}

void SetRange(IGrid3& grid, Vector3Int min, Vector3Int max, int type) {
  for (const Vector3Int& cell : Vector3IntUtils::Range(min, max)) grid.Set(cell, type);
}

}  // namespace Kelbo::VoxelLevelEditor::GridUtils

#pragma once

#include <array>
#include <cstdint>

#include "Foundation/CellUtils.h"
#include "Storage/Grids.h"

// Pieces lie in dual cells. These are as large as cells, but each starts at the
// middle of the cell after which it is named, and so touches eight of them.
namespace Kelbo::VoxelLevelEditor::GridUtils {

// The lowest cell of a column that holds nothing.
constexpr int largeValue = 536870911;

// From a dual cell to the cells that it touches.
constexpr std::array<Vector3Int, 8> dualOffsets = {
    {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}, {1, 1, 1}}};

// Which of those cells hold the type, a bit for each. Other types count as empty.
uint8_t CalculateDual(const std::array<int, 8>& types, int type);

// Around all cells that hold something.
BoundsInt GetBoundary(const IGrid3& grid);

// Fills the box between two cells, both included.
void SetRange(IGrid3& grid, Vector3Int min, Vector3Int max, int type);

}  // namespace Kelbo::VoxelLevelEditor::GridUtils

/*
 * Writes tiles into the bound grid of a level and leaves what follows from a change to
 * OnTileChanged; cells come with three coordinates, but reading and writing use only x and y.
 */
#include "Builders/FlatLevelBuilder.h"

#include "Engine/Rendering/MeshRenderer.h"
#include "Runtime/LevelBase.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

bool FlatLevelBuilder::SetCell(Vector3Int place, int type) {
  if (type < 0) return false;
  const Vector2Int cell = XY(place);
  const int previous = TopDownLevelEditor::GridExtensions::Set(*_tiles, cell, type);
  // Cells too far out stay as they are.
  if (_tiles->Get(cell) == previous) return false;
  // Reached only if the cell now holds another type than before; writing the same type again
  // returns false without a notice.
  OnTileChanged(cell);
  return true;
}

// Tiles have their middle where blocks have a corner.
void FlatLevelBuilder::AddGrids(const MakeGrid& make) {
  _grid = levelType->traits.isUpright ? &make(PlaneDirection::Forward, {0.5f, 0, -0.5f})
                                      : &make(PlaneDirection::Up, {0.5f, 0, 0.5f});
}

void FlatLevelBuilder::SetPaintModeActive(bool isActive) {
  // There is no grid to switch until AddGrids has run.
  if (_grid) _grid->SetEnabled(isActive);
}

Vector3Int FlatLevelBuilder::CalculatePaintCell(Engine::Vector3 position) const {
  const Vector2Int cell = CalculateCell(position);
  return {cell.x, cell.y, 0};
}

LevelBuilderBase::CellPair FlatLevelBuilder::GetRange(Vector3Int begin, Vector3Int end) const {
  const BoundsInt box = BoundsInt::CreateMinMax(begin, end);
  return {box.Min(), box.Max()};
}

}  // namespace Kelbo

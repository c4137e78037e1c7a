#include "Builders/FlatLevelBuilder.h"

#include <algorithm>

#include "Engine/Rendering/MeshRenderer.h"
#include "Runtime/PlayLimits.h"

namespace Kelbo {

int FlatLevelBuilder::SetPiece(Engine::Vector3 position, int pieceIndex) {
  const bool isNew = pieceIndex > 0 && GetPiece(position) == 0;
  if (isNew && _addedPieces >= PlayLimits::addedBlocks) return 0;
  const int previous = SetTile(CalculateCell(position), pieceIndex);
  _addedPieces += isNew;
  if (previous > 0 && pieceIndex == 0 && _addedPieces > 0) --_addedPieces;
  return previous;
}

int FlatLevelBuilder::SetTile(Vector2Int cell, int type) {
  if (type < 0) return _tiles->Get(cell);
  const int previous = TopDownLevelEditor::GridExtensions::Set(*_tiles, cell, type);
  // Cells too far out stay as they are.
  if (_tiles->Get(cell) != previous) OnTileChanged(cell);
  return previous;
}

void FlatLevelBuilder::SetPaintModeActive(bool isActive) {
  if (gridRenderer) gridRenderer->SetEnabled(isActive);
}

Vector3Int FlatLevelBuilder::CalculatePaintCell(Engine::Vector3 position) const {
  const Vector2Int cell = CalculateCell(position);
  return {cell.x, cell.y, 0};
}

LevelBuilderBase::CellPair FlatLevelBuilder::GetRange(Vector3Int begin, Vector3Int end) const {
  const BoundsInt box = BoundsInt::CreateMinMax(begin, end);
  return {box.Min(), box.Max()};
}

int FlatLevelBuilder::DoFill(const std::vector<Vector3Int>& cells) {
  if (_selectedPieceIndex < 0) return 0;
  return int(std::ranges::count_if(cells, [&](const Vector3Int& cell) {
    return SetTile(XY(cell), _selectedPieceIndex) != _selectedPieceIndex;
  }));
}

}  // namespace Kelbo

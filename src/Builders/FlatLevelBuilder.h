#pragma once

#include "Builders/TopDown/TileGrids.h"
#include "Runtime/LevelBuilderBase.h"

namespace Kelbo {

// What levels of tiles have in common, whichever way these lie. Where cells have three
// axes, tile (x, y) is (x, y, 0). What is written is shown, and can be touched, from
// the end of the frame on.
class FlatLevelBuilder : public LevelBuilderBase {
 public:
  const PieceSets& GetPieceSets() const override { return _pieceSets; }
  virtual Vector2Int CalculateCell(Engine::Vector3 position) const = 0;
  int GetPiece(Engine::Vector3 position) const override { return _tiles->Get(CalculateCell(position)); }
  bool SetPiece(Engine::Vector3 position, int pieceIndex) override {
    return SetTile(CalculateCell(position), pieceIndex);
  }
  bool SetTile(Vector2Int cell, int type);

  void AddGrids(const MakeGrid& make) override;
  void SetPaintModeActive(bool isActive) override;

 protected:
  // What it shows from now on, and out of what.
  template <class Sets>
  void Bind(IGrid2& tiles, const Sets& pieceSets) {
    _tiles = &tiles;
    _pieceSets.assign(pieceSets.begin(), pieceSets.end());
    ForgetRequests();
  }
  virtual void OnTileChanged(Vector2Int cell) = 0;

  Vector3Int CalculatePaintCell(Engine::Vector3 position) const override;
  CellPair GetRange(Vector3Int begin, Vector3Int end) const override;
  int DoFill(const std::vector<Vector3Int>& cells) override;

  IGrid2* _tiles = &EmptyGrid::Default;  // of the level

 private:
  PieceSets _pieceSets;
  Engine::Ref<Engine::MeshRenderer> _grid;  // editors only
};

}  // namespace Kelbo

#pragma once

#include "Builders/TopDown/TileGrids.h"
#include "Runtime/LevelBuilderBase.h"

namespace Kelbo {

// What levels of tiles have in common, whichever way these lie. What is written is shown,
// and can be touched, from the end of the frame on.
class FlatLevelBuilder : public LevelBuilderBase {
 public:
  const PieceSets& GetPieceSets() const override { return _pieceSets; }
  virtual Vector2Int CalculateCell(Engine::Vector3 position) const = 0;
  int GetCell(Vector3Int cell) const override { return _tiles->Get(XY(cell)); }
  bool SetCell(Vector3Int cell, int type) override;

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

  IGrid2* _tiles = &EmptyGrid::Default;  // of the level

 private:
  PieceSets _pieceSets;
  Engine::Ref<Engine::MeshRenderer> _grid;  // editors only
};

}  // namespace Kelbo

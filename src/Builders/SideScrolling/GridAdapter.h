#pragma once

#include "Builders/TopDown/TileGrids.h"

namespace Kelbo::SideScrollingLevelEditor {

// Tiles as the blocks with z = 0.
class GridAdapter final : public IGrid3 {
 public:
  IGrid2* grid = &EmptyGrid::Default;

  int Get(Engine::Vector3Int cell) const override { return cell.z == 0 ? grid->Get({cell.x, cell.y}) : 0; }
  void Set(Engine::Vector3Int cell, int type) override { grid->Set({cell.x, cell.y}, type); }
  std::vector<int> GetTypes() const override { return grid->GetTypes(); }
  std::vector<Engine::Vector3Int> GetCells(int type) const override { return ToCells(grid->GetCells(type)); }
  std::vector<Engine::Vector3Int> GetCells() const override { return ToCells(grid->GetCells()); }

 private:
  static std::vector<Engine::Vector3Int> ToCells(const std::vector<Engine::Vector2Int>& tiles) {
    std::vector<Engine::Vector3Int> cells;
    cells.reserve(tiles.size());
    for (const Engine::Vector2Int& tile : tiles) cells.emplace_back(tile.x, tile.y, 0);
    return cells;
  }
};

}  // namespace Kelbo::SideScrollingLevelEditor

#include <gmock/gmock.h>

#include "Storage/Grids.h"

namespace Kelbo {
namespace {

using Engine::Vector2Int;
using Engine::Vector3Int;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(VoxelGrid, KeepsOnlyFilledCells) {
  VoxelGrid grid;
  for (int x = 0; x < 4; ++x) grid.Set({x, 0, 0}, x + 1);
  grid.Set({1, 0, 0}, 0);
  grid.Set({3, 0, 0}, 0);
  grid.Set({9, 9, 9}, 0);
  grid.Set({2, 0, 0}, 1);
  EXPECT_EQ(grid.Get({0, 0, 0}), 1);
  EXPECT_EQ(grid.Get({1, 0, 0}), 0);
  EXPECT_EQ(grid.Get({2, 0, 0}), 1);
  EXPECT_THAT(grid.GetCells(), ElementsAre(Vector3Int(0, 0, 0), Vector3Int(2, 0, 0)));
  EXPECT_THAT(grid.GetTypes(), ElementsAre(1));
  EXPECT_THAT(grid.GetCells(4), IsEmpty());
}

TEST(TileGrid, ReadsAndWritesItsCells) {
  TileGrid grid;
  grid.Set({5, 5}, 5);
  grid.ReadFrom({{Vector2Int(0, 1), 7}, {Vector2Int(-1, 0), 2}, {Vector2Int(0, 1), 3}});
  EXPECT_THAT(grid.GetTypes(), ElementsAre(2, 3));
  TileGridData data;
  data.tiles.resize(9);
  grid.WriteTo(data.tiles);
  ASSERT_EQ(data.tiles.size(), 2u);
  EXPECT_EQ(Vector2Int(data.tiles[0].position), Vector2Int(0, 1));
  EXPECT_EQ(data.tiles[0].type, 3);
}

TEST(TileGrid, StoresAgainWhatLiesTooFarOut) {
  TileGrid grid;
  std::vector<TileData> tiles{{Vector2Int(1500, 0), 7}, {Vector2Int(1, 0), 2}};
  grid.ReadFrom(tiles);
  EXPECT_THAT(grid.GetCells(), ElementsAre(Vector2Int(1, 0)));
  grid.WriteTo(tiles);
  ASSERT_EQ(tiles.size(), 2u);
  EXPECT_EQ(Vector2Int(tiles[1].position), Vector2Int(1500, 0));
}

}  // namespace
}  // namespace Kelbo

#include <gmock/gmock.h>

#include <map>
#include <tuple>

#include "Engine/Core/Json.h"
#include "Engine/Math/Random.h"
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

TEST(VoxelGrid, FindsItsCellsAfterManyChanges) {
  VoxelGrid grid;
  std::map<std::tuple<int, int, int>, int> expected;
  Engine::Random random(3);
  for (int i = 0; i < 20000; ++i) {
    const Vector3Int cell(random.Range(-6, 6), random.Range(-6, 6), random.Range(-6, 6));
    const int type = random.Range(0, 3);
    grid.Set(cell, type);
    expected[{cell.x, cell.y, cell.z}] = type;
  }
  size_t filled = 0;
  for (const auto& [cell, type] : expected) {
    EXPECT_EQ(grid.Get({std::get<0>(cell), std::get<1>(cell), std::get<2>(cell)}), type);
    filled += type != 0;
  }
  EXPECT_EQ(grid.GetCells().size(), filled);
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

TEST(TileGrid, StoresAgainWhatItCannotShow) {
  const Engine::Value stored = Engine::Json::Parse(R"({"tiles": [{"position": {"x": 1500, "y": 0}, "type": 7},
      {"position": "nowhere", "type": 5}, 5, {"position": {"x": 1, "y": 0}, "type": 2}]})");
  TileGridData data;
  Engine::FromValue(data, stored);
  TileGrid grid;
  grid.ReadFrom(data.tiles);
  EXPECT_THAT(grid.GetCells(), ElementsAre(Vector2Int(1, 0)));
  grid.WriteTo(data.tiles);
  ASSERT_EQ(data.tiles.size(), 4u);
  EXPECT_EQ(Vector2Int(data.tiles[1].position), Vector2Int(1500, 0));
  const Engine::Value written = Engine::ToValue(data);
  EXPECT_EQ(written.Find("tiles")->AsList()[2], stored.Find("tiles")->AsList()[1]);
  EXPECT_EQ(written.Find("tiles")->AsList()[3], Engine::Value(5));
}

}  // namespace
}  // namespace Kelbo

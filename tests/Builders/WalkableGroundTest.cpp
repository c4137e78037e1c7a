#include <gmock/gmock.h>

#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/RegisterLevels.h"
#include "Builders/SideScrolling/SideScrollingLevel.h"
#include "Builders/TopDown/TopDownLevel.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Builders/WalkableGround.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/PortalLinks.h"
#include "Storage/GameData.h"

namespace Kelbo {
namespace {

using Engine::Vector2Int;
using Engine::Vector3;

constexpr Vector2Int Ways[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
enum { Grass = 1, Soil, Stone, Sand, Water = 9 };

struct WalkableGroundTest : testing::Test {
  Engine::App app;
  WalkableGroundTest() {
    RegisterLevelTypes(app.assets);
    VoxelLevelEditor::RegisterPieceSets(app.assets);
    app.assets.Get<CurrentGame>()->SetGameData(std::make_shared<GameData>(), {});
  }
};

// An island with a walled garden in the middle, a hill, and another island out of reach.
TEST_F(WalkableGroundTest, PortalsStandOnLandThatOneGetsTo) {
  VoxelLevel level;
  for (int x = -12; x < 12; ++x)
    for (int z = -12; z < 12; ++z) {
      const bool isLand = std::max(std::abs(x), std::abs(z)) < 8 || x > 10;
      level.voxels.Set({x, -1, z}, isLand ? Grass : Water);
      if (std::max(std::abs(x), std::abs(z)) == 7) level.voxels.Set({x, 0, z}, Stone);
      if (std::max(std::abs(x), std::abs(z)) == 7) level.voxels.Set({x, 1, z}, Stone);
    }
  const WalkableGround ground(level);
  std::vector<Vector3> portals;
  for (const Vector2Int& way : Ways) {
    const Vector3 place = ground.CalculatePortalPosition(way, {0.5f, 0, 0.5f}, portals);
    EXPECT_EQ(place.y, 0);
    const float along = place.x * float(way.x) + place.z * float(way.y);
    EXPECT_GT(along, 3);
    EXPECT_LT(along, 6) << "not at the wall";
    portals.push_back(place);
  }
  WalkableGround guarded = ground;
  guarded.Avoid(portals[0]);
  EXPECT_GT((guarded.CalculatePortalPosition(Ways[0], {0.5f, 0, 0.5f}, {}) - portals[0]).Length(), 3);
  const std::vector<Vector3> taken{portals[0]};
  EXPECT_GT((ground.CalculatePortalPosition(Ways[0], {}, taken) - portals[0]).Length(), 1.4f);
  EXPECT_EQ(ground.FindNear({-20, 5, 0.5f}).y, 2) << "on the wall";
  EXPECT_EQ(WalkableGround(VoxelLevel()).CalculatePortalPosition({1, 0}, {1, 2, 3}, {}), Vector3(1, 2, 3));
}

TEST_F(WalkableGroundTest, EachKindOfLevelHasItsOwn) {
  TopDownLevel tiles;
  for (int x = -5; x <= 5; ++x)
    for (int y = -3; y <= 3; ++y) tiles.tiles.Set({x, y}, x == 3 ? 2 : std::abs(y) == 3 ? 4 : 1);
  EXPECT_EQ(WalkableGround(tiles).CalculatePortalPosition({1, 0}, {}, {}), Vector3(0, 0, 0))
      << "before the pond";

  EdificeLevel town;
  town.size = {7, 7};
  for (int z = 1; z < 6; ++z) town.blocks.Set({5, 0, z}, 1);
  const Vector3 street = WalkableGround(town).CalculatePortalPosition({0, 1}, {}, {});
  EXPECT_EQ(street.y, 0);
  EXPECT_GT(street.z, 16);
  EXPECT_LT(street.z, 27);

  SideScrollingLevel road;
  road.type = app.assets.Get<LevelType>("SideScrolling");
  for (int x = 0; x < 20; ++x)
    if (x % 6) road.tiles.Set({x, x / 6}, Grass);
  for (int x = 19; x < 24; ++x) road.tiles.Set({x, 6}, Grass);  // too high for a jump
  const WalkableGround steps(road);
  EXPECT_EQ(steps.CalculatePortalPosition({1, 0}, {}, {}), Vector3(15, 3, 0))
      << "who jumps over it lands before the next gap";
  EXPECT_EQ(steps.CalculatePortalPosition({-1, 0}, {}, {}), Vector3(3, 1, 0));
  EXPECT_EQ(steps.CalculatePortalPosition({0, 1}, {}, {}), Vector3(15, 3, 0)) << "a line has two ends";
}

// On a line everybody has to pass them.
TEST_F(WalkableGroundTest, PortalsOnALineLeaveRoomToJump) {
  SideScrollingLevel road;
  road.type = app.assets.Get<LevelType>("SideScrolling");
  // A large field, then stones of four steps with gaps between them.
  for (int x = 0; x < 80; ++x)
    if (x < 18 || x % 6 > 1) road.tiles.Set({x, -1}, Grass);
  const Vector3 start(6, 0, 0);
  const std::vector<Vector3> taken{start};
  const WalkableGround line(road);
  EXPECT_EQ(line.CalculatePortalPosition({1, 0}, start, taken).x, 76) << "nobody jumps off the last stone";
  const float left = line.CalculatePortalPosition({-1, 0}, start, taken).x;
  EXPECT_GE(left, 2);
  EXPECT_LT(left, 5) << "on the left";

  // Whoever comes out of one lands in no spikes.
  for (int x = 60; x < 76; ++x) {
    WalkableGround spiky(road);
    const Vector3 spikes(float(x), 0, 0);
    spiky.Avoid(spikes);
    const Vector3 portal = spiky.CalculatePortalPosition({1, 0}, start, taken);
    EXPECT_GE(Vector3::Distance(portal - Vector3(PortalLinks::stepBeside, 0, 0), spikes), 1) << x;
  }

  // Where everything is taken, the start stays free.
  std::vector<Vector3> crowd;
  for (int x = 0; x < 80; ++x) crowd.emplace_back(x, 0, 0);
  for (const Vector2Int& way : Ways)
    EXPECT_GE(std::abs(line.CalculatePortalPosition(way, start, crowd).x - start.x), 1);
}

// Whoever runs off from there stays in his world.
TEST_F(WalkableGroundTest, PortalsOnALineLeaveTheFirstStepsFree) {
  SideScrollingLevel road;
  road.type = app.assets.Get<LevelType>("SideScrolling");
  for (int x = 0; x < 30; ++x) road.tiles.Set({x, -1}, Grass);
  const WalkableGround line(road);
  for (int x = 0; x < 30; ++x)
    for (const Vector2Int& way : Ways) {
      const Vector3 start(float(x), 0, 0);
      const std::vector<Vector3> taken{start};
      const float place = line.CalculatePortalPosition(way, start, taken).x - start.x;
      const float ahead = place * float(way.x + way.y);
      EXPECT_TRUE(ahead >= 2 || ahead <= -3) << x << ": " << place;
      EXPECT_EQ(ahead >= 2, way.x + way.y > 0 ? x < 28 : x >= 2) << x << ": " << place;
    }

  // A tower: its first ledges are near the start, the wide ones high above.
  SideScrollingLevel tower;
  tower.type = road.type;
  for (int y = 0; y < 60; y += 2)
    for (int x = 0; x < (y == 40 ? 12 : 4); ++x) tower.tiles.Set({y % 4 ? x + 6 : x, y}, Grass);
  for (const Vector2Int& way : Ways)
    EXPECT_LT(WalkableGround(tower).CalculatePortalPosition(way, {1, 1, 0}, {}).y, 12);
}

}  // namespace
}  // namespace Kelbo

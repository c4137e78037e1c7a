#include <gmock/gmock.h>

#include "Builders/Edifice/BuildingSet.h"
#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Builders/Edifice/PieceSet.h"
#include "Builders/RegisterLevels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Math/Random.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Squirrel3.h"
#include "Runtime/LayerData.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::EdificeLevelEditor {
namespace {

using Engine::Vector3;

enum { Empty, Cottage, Castle, Hall };

struct EdificeTest : testing::Test {
  Engine::App app;
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  Engine::NavigationWorld& navigation = app.AddSystem<Engine::NavigationWorld>();
  std::shared_ptr<EdificeLevel> level = std::make_shared<EdificeLevel>();
  World world;
  std::string complaints;
  std::shared_ptr<void> listener = Engine::Log::Listen([this](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) complaints += line.text + "\n";
  });
  EdificeLevelBuilder* builder = nullptr;

  EdificeTest() {
    RegisterLevelTypes(app.assets);
    RegisterBuildingSet(app.assets);
    builder = &app.scenes.Active().Create("Builder").AddComponent<EdificeLevelBuilder>();
    auto library = app.assets.Get<RuntimeLibrary>();
    level->guid = "level";
    level->size = {7, 6};
    library->AddCustomRuntime(level);
    WorldData data;
    data.levelGuid = level->guid;
    world.ReadFrom(data, *library);
  }
  void Show() {
    builder->Initialize(world);
    builder->Rebuild();
  }
  bool DoNeighborsFit() const {
    const LevelStructure& all = *builder->Structure();
    for (Vector3Int slot : Vector3IntUtils::Range(all.Size()))
      for (int direction = 0; direction < directionCount; ++direction) {
        const Vector3Int other = slot + directionOffsets[size_t(direction)];
        if (!Vector3IntUtils::IsInRange(all.Size(), other)) continue;
        const auto& fitting = all.GetModule(slot)->neighbors[ToModuleSide(GetSlotRotation(slot), direction)];
        if (!std::ranges::count(fitting, all.GetModule(other)->id)) return false;
      }
    return true;
  }
  uint64_t Digest() const {
    uint64_t digest = 0;
    for (Vector3Int slot : Vector3IntUtils::Range(builder->Structure()->Size()))
      digest = Squirrel3::ComputeHash(digest, uint64_t(builder->Structure()->GetModule(slot)->id));
    return digest;
  }
  int CountHoles() const {
    int holes = 0;
    for (Vector3Int slot : Vector3IntUtils::Range(builder->Structure()->Size()))
      holes += !builder->Structure()->GetModule(slot);
    return holes;
  }
};

// ---- Sets and chances

TEST(IntSetTest, KeepsModulesInOrder) {
  IntSet set{64, 3, 17, IntSet::capacity - 1};
  EXPECT_EQ(set.ToString(), "(3, 17, 64, 255)");
  EXPECT_EQ(set.Count(), 4);
  EXPECT_FALSE(set.Contains(4));
  EXPECT_TRUE(set.Intersect({3, 64, 5}));
  EXPECT_FALSE(set.Intersect({3, 64, 5})) << "nothing more is lost";
  EXPECT_EQ(set, (IntSet{3, 64}));
  EXPECT_EQ(IntSet().ToString(), "()");
  EXPECT_THROW(set.Add(IntSet::capacity), Engine::IndexError);
  EXPECT_THROW(set.Add(-1), Engine::IndexError);
}

TEST(TournamentTest, TheFirstOfTheSmallestWins) {
  const float none = std::numeric_limits<float>::quiet_NaN();
  Tournament values({3, none, 1, 1, 2});
  EXPECT_EQ(values.Winner(), 2);
  values.Set(2, none);
  EXPECT_EQ(values.Winner(), 3);
  values.Set(0, 1);
  EXPECT_EQ(values.Winner(), 0);
  for (int i = 0; i < 5; ++i) values.Set(i, none);
  EXPECT_EQ(values.Winner(), -1);
  EXPECT_EQ(Tournament({}).Winner(), -1);
}

TEST(ModuleTest, SlotsTurnAroundTheirBlock) {
  struct Case {
    Vector3Int slot;
    Vector3 position;
    float yaw;
  };
  const Case cases[] = {{{0, 0, 0}, {0, 0, 0}, 0},
                        {{5, 2, 7}, {8, 0, 8}, 270},
                        {{3, 4, 2}, {4, 4, 4}, 90},
                        {{2, 0, 2}, {4, 0, 4}, 180}};
  for (const Case& each : cases) {
    const auto placement = Module::GetPlacement(each.slot, 4);
    EXPECT_EQ(placement.position, each.position);
    EXPECT_EQ(placement.yaw, each.yaw);
  }
  // A side that faces a direction is brought there by the turn.
  for (int rotation = 0; rotation < 4; ++rotation)
    for (int direction = 0; direction < directionCount; ++direction) {
      const Vector3 side(directionOffsets[ToModuleSide(rotation, direction)]);
      const Vector3 turned = Engine::Quaternion::Euler({0, float(rotation) * 90, 0}) * side;
      EXPECT_EQ(Vector3Int::Round(turned), directionOffsets[size_t(direction)]);
    }
}

// ---- Modules

// What shows in the slots of a block's side, by what stands there.
TEST_F(EdificeTest, WallsAndRoofsFollowFromTheBlocksAround) {
  struct Case {
    const char* what;
    std::vector<std::pair<Vector3Int, int>> blocks;  // the first one's parts are looked at
    Vector3Int slot;                                 // from the lowest one of block (3, 1, 3) on
    bool isSeen;
  };
  const Vector3Int here(3, 1, 3), left(2, 1, 3), back(3, 1, 2), below(3, 0, 3);
  const Vector3Int wall(1, 1, 0), corner(0, 1, 0), foot(1, 0, 0), middle(1, 0, 1);
  const Case cases[] = {
      {"a wall where nothing is behind", {{here, Cottage}}, wall, true},
      {"none between two rooms", {{here, Cottage}, {back, Castle}}, wall, false},
      {"one beside an open hall", {{here, Cottage}, {back, Hall}}, wall, true},
      {"a post at the corner", {{here, Cottage}}, corner, true},
      {"none inside a house", {{here, Cottage}, {back, Cottage}, {left, Cottage}}, corner, false},
      {"pillars in each hall", {{here, Hall}, {back, Hall}, {left, Hall}}, corner, true},
      {"eaves over a house", {{below, Cottage}}, foot, true},
      {"a roof over it", {{below, Castle}}, middle, true},
      {"no roof below a storey", {{here, Castle}, {below, Castle}}, middle, false},
      {"nothing in the air", {}, wall, false},
      {"nor at its foot", {}, foot, false},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    for (Vector3Int cell : level->blocks.GetCells()) level->blocks.Set(cell, 0);
    for (const auto& [cell, type] : each.blocks) level->blocks.Set(cell, type);
    Show();
    const Module* module = builder->Structure()->GetModule(here * slotsPerBlock + each.slot);
    ASSERT_NE(module, nullptr);
    EXPECT_EQ(module->shape != nullptr, each.isSeen) << module->name;
  }
}

// ---- Growing

TEST_F(EdificeTest, NoEditLeavesAHole) {
  Show();
  EXPECT_EQ(CountHoles(), 0) << "a lawn";
  for (int seed = 0; seed < 12; ++seed) {
    Engine::Random random{uint64_t(seed)};
    level->seed = seed * 7919;
    for (int edit = 0; edit < 12; ++edit) {
      // Also where nothing may be, and kinds that nobody knows.
      const Vector3Int cell(random.Range(-1, 8), random.Range(-1, 9), random.Range(-1, 7));
      level->blocks.Set({random.Range(0, 7), random.Range(0, 8), random.Range(0, 6)}, random.Range(0, 6));
      builder->SetCell(cell, random.Range(0, 4));
    }
    builder->Rebuild();
    ASSERT_EQ(CountHoles(), 0) << "seed " << seed;
    ASSERT_TRUE(DoNeighborsFit()) << "seed " << seed;
  }
  EXPECT_EQ(complaints, "");
}

TEST_F(EdificeTest, TheSameSeedGrowsTheSameBuilding) {
  for (Vector3Int cell : Vector3IntUtils::Range({1, 0, 1}, {5, 2, 4}))
    level->blocks.Set(cell, (cell.x + cell.y * 2 + cell.z) % 4);
  level->seed = 42;
  Show();
  const uint64_t first = Digest();
  EXPECT_EQ(first, 18044013161563857304u) << "as on every other machine";
  level->seed = 43;
  builder->Rebuild();
  EXPECT_NE(Digest(), first);
  level->seed = 42;
  builder = &app.scenes.Active().Create("Another").AddComponent<EdificeLevelBuilder>();
  Show();
  EXPECT_EQ(Digest(), first);
}

TEST_F(EdificeTest, NothingGrowsWithoutGround) {
  for (const Engine::Vector2Int size : {Engine::Vector2Int(0, 5), {5, 0}, {0, 0}}) {
    level->size = size;
    Show();
    EXPECT_EQ(builder->Object().AllInChildren<Engine::MeshRenderer>().size(), 0u);
  }
  level->size = {1, 1};
  Show();
  EXPECT_EQ(complaints, "");
}

TEST_F(EdificeTest, ImpossibleRulesAreReportedAndLeaveTheRestAlone) {
  const auto set = app.assets.Get<ModuleCollection>();
  LevelStructure structure({3, 3, 3}, set->modules);
  Wave wave(structure);
  wave.Constrain({1, 1, 1}, {set->pieceSets[Cottage]->volumeId});
  EXPECT_FALSE(wave.Constrain({1, 1, 1}, {set->pieceSets[Castle]->volumeId}));
  EXPECT_FALSE(wave.Process());
  EXPECT_THAT(complaints, testing::HasSubstr("Failed to process slot (2, 1, 1) down to () (from (1, 1, 1))"));
}

// ---- In the world

TEST_F(EdificeTest, BlocksArePlacedAndTakenAway) {
  Show();
  int rebuilds = 0;
  builder->onRebuild.Add([&] { ++rebuilds; });
  const Vector3 inside(9.5f, 0.2f, 9);  // block (2, 0, 2)
  EXPECT_TRUE(builder->SetPiece(inside, Cottage));
  EXPECT_EQ(builder->GetPiece(inside), Cottage);
  EXPECT_FALSE(builder->SetPiece(inside, Cottage));
  EXPECT_EQ(rebuilds, 1) << "once, and at once";
  app.RunFrame();
  const uint32_t terrain = LayerData::GetMask(LayerData::RaycastMask::Terrain);
  const auto heightAt = [&](float x, float z) {
    const auto hit = physics.Raycast({{x, 30, z}, Vector3::Down}, 100, {.layers = terrain});
    return hit ? hit->point.y : -1;
  };
  EXPECT_FLOAT_EQ(heightAt(10, 10), 4);
  EXPECT_FLOAT_EQ(heightAt(14, 10), 0) << "the lawn";
  EXPECT_TRUE(builder->SetPiece(inside, Hall));
  app.RunFrame();
  EXPECT_NEAR(heightAt(10, 10), 4, 0.1f);
  EXPECT_FALSE(physics.Raycast({{10, 1, 5}, Vector3::Forward}, 10, {.layers = terrain})) << "a way through";
  EXPECT_TRUE(builder->SetPiece(inside, Empty));
  app.RunFrame();
  EXPECT_FLOAT_EQ(heightAt(10, 10), 0);
  EXPECT_EQ(rebuilds, 3);

  for (Vector3Int cell :
       {Vector3Int(0, 0, 2), Vector3Int(6, 0, 2), Vector3Int(2, 7, 2), Vector3Int(2, -1, 2)})
    EXPECT_FALSE(builder->SetCell(cell, Cottage));
  EXPECT_EQ(rebuilds, 3) << "the borders stay free";
  for (int x = 1; x < 6; ++x) builder->SetCell({x, 0, 4}, Cottage);
  EXPECT_EQ(rebuilds, 4) << "a rule that builds a street must not stop the frame";
  app.RunFrame();
  EXPECT_EQ(rebuilds, 5);
  EXPECT_FLOAT_EQ(heightAt(22, 18), 4);
  builder->Clear();
  app.RunFrame();
  EXPECT_EQ(heightAt(14, 10), -1);
}

TEST_F(EdificeTest, TouchesMeanTheBlockBeforeOrTheBlockItself) {
  Engine::RenderWorld::Get().screenSize = {1000, 1000};
  auto& camera = app.scenes.Active().Create("Camera").AddComponent<Engine::Camera>();
  camera.GetTransform().SetPosition({10, 40, 10});
  camera.GetTransform().SetEuler({90, 0, 0});
  Show();
  const auto raycaster = app.assets.Get<WorldRaycaster>();
  const auto tap = [&](int piece) {
    app.RunFrame();
    builder->SelectPiece(piece);
    const Vector3 place = builder->RaycastLevel({500, 500}, *raycaster).value();
    const int previous = builder->GetPiece(place);
    EXPECT_TRUE(builder->SetPiece(place, piece));
    return previous;
  };
  // Roofs and battlements are not in the way.
  for (int storey = 0; storey < 3; ++storey) {
    EXPECT_EQ(tap(storey == 1 ? Castle : Cottage), Empty);
    EXPECT_NE(level->blocks.Get({2, storey, 2}), Empty);
  }
  EXPECT_EQ(tap(Empty), Cottage);
  EXPECT_EQ(tap(Empty), Castle);
  EXPECT_EQ(tap(Empty), Cottage);
  EXPECT_THAT(level->blocks.GetCells(), testing::IsEmpty());
  EXPECT_THROW(builder->GetFillPreview({500, 500}, {600, 500}, *raycaster), NotImplementedError);
}

std::vector<Vector3> FindWay(const Engine::NavigationMesh& mesh, Vector3 from, Vector3 to) {
  const auto start = mesh.Nearest(from), end = mesh.Nearest(to);
  if (!start || !end) return {};
  const auto route = mesh.FindRoute(*start, *end);
  return route.isComplete ? mesh.FindCorners(from, to, route.polygons) : std::vector<Vector3>();
}

TEST_F(EdificeTest, WaysLeadAroundHousesAndThroughHalls) {
  for (int x = 1; x <= 5; ++x) level->blocks.Set({x, 0, 2}, x == 3 ? Hall : Cottage);
  Show();
  app.RunFrame();
  EXPECT_EQ(builder->Bounds(), (BoundsInt{{}, {28, 4, 24}}));
  auto& surface = app.scenes.Active().Create("Ways").AddComponent<Engine::NavigationSurface>();
  surface.size = Vector3(builder->Bounds().size);
  surface.center = surface.size / 2;
  surface.layers = LayerData::MaskOf(LayerData::Terrain);
  surface.Rebuild();
  ASSERT_NE(surface.Mesh(), nullptr);
  std::vector<Vector3> way = FindWay(*surface.Mesh(), {14, 0, 5}, {14, 0, 19});
  ASSERT_FALSE(way.empty());
  for (const Vector3& corner : way) EXPECT_NEAR(corner.x, 14, 2) << "through the hall";
  way = FindWay(*surface.Mesh(), {6, 0, 5}, {6, 0, 19});
  ASSERT_GT(way.size(), 2u) << "not through the house";
}

}  // namespace
}  // namespace Kelbo::EdificeLevelEditor

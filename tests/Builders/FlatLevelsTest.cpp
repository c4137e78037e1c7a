#include <gmock/gmock.h>

#include "Builders/RegisterLevels.h"
#include "Builders/SideScrolling/SideScrollingLevel.h"
#include "Builders/SideScrolling/SideScrollingLevelBuilder.h"
#include "Builders/TopDown/DefaultThemes.h"
#include "Builders/TopDown/TileGrids.h"
#include "Builders/TopDown/TopDownLevel.h"
#include "Builders/TopDown/TopDownLevelBuilder.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/InputListener.h"
#include "Runtime/LayerData.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/WorldRaycaster.h"
#include "Storage/GameData.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;
using SideScrollingLevelEditor::SideScrollingLevelBuilder;
using testing::IsEmpty;
using TopDownLevelEditor::TopDownLevelBuilder;

// ---- Grids and pieces

TEST(TileGridsTest, DualCodesHaveABitForEachCell) {
  using namespace TopDownLevelEditor;
  ArrayGrid grid;
  grid.Initialize({3, 2});
  GridExtensions::SetRange(grid, {0, 0}, {5, 5}, 2);
  EXPECT_EQ(grid.Get({2, 1}), 2);
  EXPECT_EQ(grid.Get({3, 0}), 0) << "outside";
  EXPECT_EQ(GridExtensions::Set(grid, {1, 1}, 5), 2);

  TileGrid one;
  EXPECT_EQ(GridUtils::GetBoundary(one), RectInt());
  one.Set({0, 0}, 4);
  const auto codes = GridUtils::CalculateDual(one, 4);
  ASSERT_EQ(codes.Size(), 4u);
  EXPECT_EQ(codes.At({0, 0}), 1);
  EXPECT_EQ(codes.At({-1, 0}), 2);
  EXPECT_EQ(codes.At({0, -1}), 4);
  EXPECT_EQ(codes.At({-1, -1}), 8);
  EXPECT_EQ(GridUtils::CalculateDual(one, {0, 0}, 0), 14) << "the empty ones";
  one.Set({-2, 5}, 1);
  one.Set({3, 1}, 1);
  EXPECT_EQ(GridUtils::GetBoundary(one), (RectInt{{-2, 0}, {6, 6}}));
}

TEST(TileGridsTest, VariantsAreChosenByTheirShare) {
  using namespace TopDownLevelEditor;
  const auto a = std::make_shared<Engine::Mesh>(), b = std::make_shared<Engine::Mesh>();
  const Piece piece = Piece::Create({{a, nullptr}, {b, nullptr}});
  EXPECT_EQ(piece.GetRandomVariant(0).mesh, a);
  EXPECT_EQ(piece.GetRandomVariant(0.5f).mesh, a);
  EXPECT_EQ(piece.GetRandomVariant(0.6f).mesh, b);
  EXPECT_EQ(piece.GetRandomVariant(1.1f).mesh, nullptr) << "nothing is left";
  EXPECT_EQ(Piece().GetRandomVariant(0).mesh, nullptr);
}

// ---- Builders

struct FlatLevelsTest : testing::Test {
  Engine::App app;
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  Engine::NavigationWorld& ways = app.AddSystem<Engine::NavigationWorld>();
  std::shared_ptr<RuntimeLibrary> library = app.assets.Get<RuntimeLibrary>();
  std::shared_ptr<WorldRaycaster> raycaster = app.assets.Get<WorldRaycaster>();
  std::vector<WorldData> worlds;

  FlatLevelsTest() {
    RegisterLevelTypes(app.assets);
    TopDownLevelEditor::RegisterThemes(app.assets);
    VoxelLevelEditor::RegisterPieceSets(app.assets);
    app.assets.Get<CurrentGame>()->SetGameData(std::make_shared<GameData>(), {});
  }
  template <class Component>
  Component& Create() {
    return app.scenes.Active().Create("Made").AddComponent<Component>();
  }
  // A world of its own around it.
  template <class Level>
  std::shared_ptr<Level> AddLevel(const char* type) {
    auto level = std::make_shared<Level>();
    level->guid = type;
    level->type = app.assets.Get<LevelType>(type);
    library->AddCustomRuntime(level);
    WorldData& data = worlds.emplace_back();
    data.guid = std::string("world ") + type;
    data.levelGuid = type;
    return level;
  }
  std::shared_ptr<World> MakeWorld(const WorldData& data) {
    auto world = std::make_shared<World>();
    world->ReadFrom(data, *library);
    return world;
  }
  void Show(LevelBuilderBase& builder) {
    builder.Initialize(*MakeWorld(worlds.back()));
    builder.Rebuild();
    app.RunFrame();
  }
  std::optional<float> HeightAt(float x, float z, int layer = LayerData::Terrain) {
    const auto hit = physics.Raycast({{x, 20, z}, Vector3::Down}, 100, {.layers = LayerData::MaskOf(layer)});
    return hit ? std::optional(hit->point.y) : std::nullopt;
  }
  static std::vector<std::shared_ptr<Engine::Mesh>> MeshesOf(LevelBuilderBase& builder) {
    std::vector<std::shared_ptr<Engine::Mesh>> meshes;
    for (auto* renderer : builder.Object().AllInChildren<Engine::MeshRenderer>())
      if (!renderer->Object().IsDying()) meshes.push_back(renderer->mesh);
    return meshes;
  }
  static size_t CountBoxes(LevelBuilderBase& builder) {
    size_t count = 0;
    for (auto* box : builder.Object().AllInChildren<Engine::BoxCollider>()) count += !box->IsDying();
    return count;
  }
  // 100 pixels are a unit.
  void LookFrom(Vector3 place, Vector3 angles) {
    Engine::RenderWorld::Get().screenSize = {1000, 1000};
    auto& camera = Create<Engine::Camera>();
    camera.orthographic = true;
    camera.GetTransform().SetPosition(place);
    camera.GetTransform().SetEuler(angles);
  }
};

TEST_F(FlatLevelsTest, GroundHasTheHeightOfItsType) {
  auto& builder = Create<TopDownLevelBuilder>();
  const auto level = AddLevel<TopDownLevel>("TopDown");
  level->theme = "castle";
  for (int type = 1; type <= 4; ++type)
    TopDownLevelEditor::GridExtensions::SetRange(level->tiles, {type * 3, 0}, {type * 3 + 2, 2}, type);
  level->tiles.Set({0, 0}, 99);  // kept, but not shown
  Show(builder);
  EXPECT_EQ(builder.GetPieceSets()[3]->Title(), "Wall");
  EXPECT_NEAR(HeightAt(4, 1).value(), 0, 0.01f);
  EXPECT_NEAR(HeightAt(7, 1).value(), -0.55f, 0.01f) << "one wades through lava, and out again";
  EXPECT_GT(HeightAt(5.6f, 1).value(), -0.2f);
  EXPECT_NEAR(HeightAt(10, 1).value(), 1, 0.01f);
  EXPECT_NEAR(HeightAt(13, 1).value(), 2, 0.01f);
  EXPECT_EQ(HeightAt(0, 0), std::nullopt);
  EXPECT_EQ(HeightAt(2.4f, 1), std::nullopt) << "before the first tile";
  EXPECT_TRUE(HeightAt(2.6f, 1));
  EXPECT_EQ(builder.GetPiece({3.49f, 0, -0.5f}), 1);
  EXPECT_EQ(builder.CalculateCell({-0.51f, 0, 0.5f}), Vector2Int(-1, 1));
  const BoundsInt bounds = builder.Bounds();
  EXPECT_LE(bounds.Min().x, -14);
  EXPECT_GE(bounds.Max().x, 15);
  builder.Clear();
  app.RunFrame();
  EXPECT_THAT(MeshesOf(builder), IsEmpty());
  EXPECT_EQ(HeightAt(4, 1), std::nullopt);
}

TEST_F(FlatLevelsTest, EditsOfTheGroundShowAfterTheFrameAndOnlyNearby) {
  auto& builder = Create<TopDownLevelBuilder>();
  const auto level = AddLevel<TopDownLevel>("TopDown");
  level->wallsEnabled = true;
  level->tiles.Set({0, 0}, 1);
  Show(builder);
  EXPECT_EQ(CountBoxes(builder), 8u) << "walls around one tile";
  TopDownLevelEditor::GridExtensions::SetRange(level->tiles, {0, 0}, {60, 3}, 1);
  Show(builder);
  const auto before = MeshesOf(builder);
  int rebuilds = 0;
  builder.onRebuild.Add([&] { ++rebuilds; });

  EXPECT_FALSE(builder.SetPiece({5, 0, 2}, 1));
  EXPECT_FALSE(builder.SetPiece({5, 0, 2}, -3));
  app.RunFrame();
  EXPECT_EQ(rebuilds, 0) << "nothing has changed";
  EXPECT_TRUE(builder.SetPiece({5, 0, 2}, 3));
  EXPECT_TRUE(builder.SetPiece({7, 0, 2}, 0));
  EXPECT_EQ(builder.GetPiece({5, 0, 2}), 3);
  app.RunFrame();
  EXPECT_EQ(rebuilds, 1) << "once for both";
  EXPECT_NEAR(HeightAt(5, 2).value(), 1, 0.01f);
  EXPECT_EQ(HeightAt(7, 2), std::nullopt);
  EXPECT_TRUE(HeightAt(7, 2, LayerData::Walls));
  size_t kept = 0;
  for (const auto& mesh : MeshesOf(builder)) kept += std::ranges::count(before, mesh) > 0;
  EXPECT_GE(kept, before.size() - 2);
  // A new tile beyond the edge has walls around it, too.
  builder.SetPiece({61, 0, 2}, 1);
  app.RunFrame();
  EXPECT_FALSE(HeightAt(61, 2, LayerData::Walls));
  EXPECT_TRUE(HeightAt(62, 2, LayerData::Walls));
  // What lies far out neither fills the space between nor breaks anything.
  builder.SetPiece({900, 0, -900}, 1);
  builder.SetPiece({1e30f, 0, 0}, 1);
  Show(builder);
  EXPECT_LT(CountBoxes(builder), 200u);
}

TEST_F(FlatLevelsTest, TouchesMeanTilesOfTheGround) {
  auto& builder = Create<TopDownLevelBuilder>();
  const auto level = AddLevel<TopDownLevel>("TopDown");
  TopDownLevelEditor::GridExtensions::SetRange(level->tiles, {-5, -5}, {5, 5}, 1);
  level->tiles.Set({2, 2}, 3);
  LookFrom({0, 20, 0}, {90, 0, 0});
  Show(builder);
  const auto over = [](int x, int y) { return Vector2(500 + float(x) * 100, 500 + float(y) * 100); };
  EXPECT_NEAR(builder.RaycastGrid(over(2, 2), *raycaster)->y, 1, 0.01f);
  builder.SelectPiece(2);
  EXPECT_EQ(builder.OnFillEnd(over(1, 1), over(3, 2), *raycaster), 6);
  EXPECT_EQ(level->tiles.GetCells(2).size(), 6u);
  EXPECT_EQ(builder.OnFillEnd(over(1, 1), over(4, 1), *raycaster), 1) << "three were there";
  EXPECT_EQ(builder.GetFillPreview(over(2, 3), over(4, 3), *raycaster),
            Engine::Bounds::FromMinMax({1.5f, 0, 2.5f}, {4.5f, 1, 3.5f}));
  EXPECT_THROW(builder.Replace(over(0, 0), *raycaster), NotImplementedError);

  // Under a low camera, too, where blocks would be painted on an upright plane.
  raycaster->UpdateVoidPlaneSettings(PlaneDirection::Forward, 0);
  Engine::Camera& camera = *Engine::Camera::Main();
  camera.GetTransform().SetEuler({12, 0, 0});
  for (const Vector3 tile : {Vector3(-2, 0, 4), Vector3(-2, 0, 9)}) {
    camera.GetTransform().SetPosition(tile - camera.GetTransform().Forward() * 40);
    const auto place = builder.RaycastLevel({500, 500}, *raycaster);
    ASSERT_TRUE(place);
    EXPECT_EQ(builder.CalculateCell(*place), Vector2Int(int(tile.x), int(tile.z)));
  }
}

TEST_F(FlatLevelsTest, UprightTilesAreShownAndCarry) {
  auto& builder = Create<SideScrollingLevelBuilder>();
  EXPECT_EQ(builder.GetPiece({0, 0, 0}), 0) << "no level is open yet";
  const auto level = AddLevel<SideScrollingLevel>("SideScrolling");
  TopDownLevelEditor::GridExtensions::SetRange(level->tiles, {0, 0}, {40, 0}, 1);
  level->tiles.Set({3, 1}, 99);  // kept, but neither shown nor in the way
  Show(builder);
  EXPECT_EQ(builder.Bounds(), (BoundsInt{{-1, 0, -2}, {42, 2, 4}}));
  EXPECT_NEAR(HeightAt(-0.4f, 0.4f).value(), 1, 0.01f);
  EXPECT_EQ(HeightAt(-0.6f, 0), std::nullopt);
  EXPECT_EQ(builder.GetPiece({-0.5f, 0.99f, 0}), 1);
  EXPECT_EQ(builder.GetPiece({-0.5f, -0.01f, 0}), 0);

  const size_t before = MeshesOf(builder).size();
  int rebuilds = 0;
  builder.onRebuild.Add([&] { ++rebuilds; });
  EXPECT_FALSE(builder.SetCell({5, 0, 0}, 1));
  app.RunFrame();
  EXPECT_EQ(rebuilds, 0);
  EXPECT_TRUE(builder.SetCell({5, 1, 0}, 2));
  EXPECT_TRUE(builder.SetCell({6, 0, 0}, 0));
  app.RunFrame();
  EXPECT_EQ(rebuilds, 1);
  EXPECT_NEAR(HeightAt(5, 0).value(), 2, 0.01f);
  EXPECT_EQ(HeightAt(6, 0), std::nullopt);
  EXPECT_EQ(MeshesOf(builder).size(), before + 1);
  builder.Clear();
  app.RunFrame();
  EXPECT_EQ(HeightAt(5, 0), std::nullopt);
}

TEST_F(FlatLevelsTest, ThingsStandOnUprightTiles) {
  auto& builder = Create<SideScrollingLevelBuilder>();
  const auto level = AddLevel<SideScrollingLevel>("SideScrolling");
  level->tiles.Set({0, 0}, 1);
  level->tiles.Set({1, 0}, 1);
  level->tiles.Set({1, 1}, 1);
  LookFrom({0, 0, -10}, {});
  Show(builder);
  EXPECT_EQ(builder.TryPlace({0.2f, 0.4f, 0.3f}), Vector3(0.2f, 1, 0));
  EXPECT_EQ(builder.TryPlace({1, 0.4f, 0}), std::nullopt) << "there is another one on it";
  EXPECT_EQ(builder.TryPlace({3.2f, 0.4f, 1}), Vector3(3.2f, 0.4f, 1));
  const auto at = [](float x, float y) { return Vector2(500 + x * 100, 500 + y * 100); };
  EXPECT_EQ(builder.RaycastGrid(at(0.3f, 0.5f), *raycaster), Vector3(0, 1, 0));
  EXPECT_EQ(builder.RaycastGrid(at(3.3f, 2.5f), *raycaster), Vector3(3, 2, 0));
  builder.SelectPiece(5);
  EXPECT_EQ(builder.OnFillEnd(at(0, 0.5f), at(2, 1.5f), *raycaster), 6);
  EXPECT_EQ(builder.GetFillPreview(at(0, 0.5f), at(2, 1.5f), *raycaster),
            Engine::Bounds::FromMinMax({-0.5f, 0, 0}, {2.5f, 2, 0}));
}

// ---- With the rest of a game

TEST_F(FlatLevelsTest, AnyKindOfWorldFollowsAnyOther) {
  AddLevel<VoxelLevel>("Voxel")->voxels.Set({0, -1, 0}, 1);
  AddLevel<TopDownLevel>("TopDown")->tiles.Set({10, 0}, 1);
  AddLevel<SideScrollingLevel>("SideScrolling")->tiles.Set({20, -1}, 1);
  const float places[] = {0.5f, 10, 20};
  auto& rooms = Create<RoomManager>();
  rooms.levelBuilders = {&Create<VoxelLevelEditor::VoxelLevelBuilder>(), &Create<TopDownLevelBuilder>(),
                         &Create<SideScrollingLevelBuilder>()};
  rooms.CreateWorlds(worlds);
  rooms.ReadFrom(worlds, *library, "");
  const auto expectOnly = [&](size_t shown) {
    app.RunFrame();
    for (size_t i = 0; i < 3; ++i)
      EXPECT_EQ(HeightAt(places[i], i == 0 ? 0.5f : 0).has_value(), i == shown) << i << " after " << shown;
  };
  for (size_t next : {0, 1, 2, 0, 2, 1, 0}) {
    // Through a portal.
    rooms.ChangeWorld(rooms.GetWorlds()[next]);
    expectOnly(next);
  }
  for (size_t next : {1, 2, 0, 2, 1, 0}) {
    // To a checkpoint or the start: the worlds are new ones.
    rooms.CreateWorlds(worlds);
    rooms.ReadFrom(worlds, *library, worlds[next].guid);
    rooms.ClearWorld();
    rooms.RenderWorld(rooms.GetWorlds()[next]);
    expectOnly(next);
  }
}

TEST_F(FlatLevelsTest, OnlyALevelOfCountlessCornersComesOverSeveralFrames) {
  const auto check = [&](LevelBuilderBase& builder, auto set, Vector3 far) {
    builder.Initialize(*MakeWorld(worlds.back()));
    const auto isThere = [&] { return HeightAt(far.x, far.z).has_value(); };
    for (int i = 0; i < 150 * 150; ++i) set(i % 150, i / 150, 1);
    builder.Rebuild();
    EXPECT_TRUE(isThere()) << "flat";
    for (int i = 0; i < 150 * 150; ++i) set(i % 150, i / 150, (i % 150 + i / 150 + 1) % 2);
    builder.Rebuild();
    EXPECT_LT(CountBoxes(builder), 10'000u);
    EXPECT_TRUE(HeightAt(0.2f, 0.2f));
    if (far.z > 1) {
      EXPECT_FALSE(isThere());
    }
    app.RunFrames(4);
    EXPECT_TRUE(isThere());
    const size_t boxes = CountBoxes(builder);
    builder.Clear();
    app.RunFrame();
    return boxes;
  };
  const auto ground = AddLevel<TopDownLevel>("TopDown");
  ground->wallsEnabled = false;
  check(Create<TopDownLevelBuilder>(),
        [&](int x, int y, int type) {
          ground->tiles.Set({x, y}, type);
        },
        {149.2f, 0, 149.2f});
  const auto blocks = AddLevel<VoxelLevel>("Voxel");
  blocks->wallsEnabled = false;
  EXPECT_EQ(check(Create<VoxelLevelEditor::VoxelLevelBuilder>(),
                  [&](int x, int y, int type) {
                    blocks->voxels.Set({x, 0, y}, type);
                  },
                  {149.2f, 0, 149.2f}),
            11'250u);
  const auto side = AddLevel<SideScrollingLevel>("SideScrolling");
  EXPECT_EQ(check(Create<SideScrollingLevelBuilder>(),
                  [&](int x, int y, int type) {
                    side->tiles.Set({x, -y}, type);
                  },
                  {148.2f, 0, 0}),
            11'250u);
}

TEST_F(FlatLevelsTest, OfAHugeChequeredLevelOnlyTheMiddleIsBuiltAndHasNoWays) {
  auto& builder = Create<SideScrollingLevelBuilder>();
  const auto level = AddLevel<SideScrollingLevel>("SideScrolling");
  for (int i = 0; i < 400 * 400; i += 2) level->tiles.Set({i % 400 + i / 400 % 2, -i / 400}, 1);
  Show(builder);
  app.RunFrames(15);
  EXPECT_NEAR(double(CountBoxes(builder)), 37'500, 500);
  EXPECT_EQ(level->tiles.GetCells().size(), 80'000u);
  auto& surface = Create<Engine::NavigationSurface>();
  surface.hasFloor = true;
  surface.Rebuild();
  EXPECT_FALSE(surface.Mesh());
}

TEST_F(FlatLevelsTest, WaysLeadOverTilesAsTheyAreNow) {
  auto& rooms = Create<RoomManager>();
  auto& topDown = Create<TopDownLevelBuilder>();
  rooms.levelBuilders = {&topDown, &Create<SideScrollingLevelBuilder>()};
  auto& rebuilder = Create<NavigationRebuilder>();
  rebuilder.surface = &rebuilder.Object().AddComponent<Engine::NavigationSurface>();
  rebuilder.surface->layers = LayerData::MaskOf(LayerData::Terrain);
  rebuilder.roomManager = &rooms;
  for (const auto& builder : rooms.levelBuilders)
    builder->onRebuild.Add([&] { rebuilder.RequestNavigationRebuild(); });

  const auto ground = AddLevel<TopDownLevel>("TopDown");
  TopDownLevelEditor::GridExtensions::SetRange(ground->tiles, {0, 0}, {12, 4}, 1);
  TopDownLevelEditor::GridExtensions::SetRange(ground->tiles, {6, 0}, {6, 4}, 4);
  const auto upright = AddLevel<SideScrollingLevel>("SideScrolling");
  TopDownLevelEditor::GridExtensions::SetRange(upright->tiles, {0, -1}, {12, -1}, 1);
  rooms.CreateWorlds(worlds);
  rooms.ReadFrom(worlds, *library, "");
  rooms.RebuildLevel();
  app.RunFrame();

  auto& walker = Create<Engine::NavigationAgent>();
  walker.GetTransform().SetPosition({1, 0, 2});
  const Vector3 goal(11, 0, 2);
  EXPECT_NE(walker.FindPath(goal), Engine::PathStatus::Complete) << "a cliff is in the way";
  topDown.SetPiece({6, 0, 2}, 1);
  topDown.SetPiece({6, 0, 3}, 1);
  app.RunFrame();
  EXPECT_EQ(walker.FindPath(goal), Engine::PathStatus::Complete);

  rooms.ChangeWorld(rooms.GetWorlds()[1]);
  app.RunFrame();
  walker.GetTransform().SetPosition({1, 0, 0});
  EXPECT_EQ(walker.FindPath({11, 0, 0}), Engine::PathStatus::Complete);
  rooms.CurrentBuilder()->SetPiece({6, -0.5f, 0}, 0);
  rooms.CurrentBuilder()->SetPiece({7, -0.5f, 0}, 0);
  app.RunFrame();
  EXPECT_NE(walker.FindPath({11, 0, 0}), Engine::PathStatus::Complete) << "a gap";
}

}  // namespace
}  // namespace Kelbo

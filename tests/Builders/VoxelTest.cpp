/*
 * Checks voxel levels from the stored grid up to painting with a finger. The grid feeds
 * LevelMesher, which makes meshes by chunk and type, and VoxelColliderBuilder, which merges cells
 * into boxes; VoxelLevelBuilder joins both to a level, gathers edits until the next frame and
 * turns screen points into cells. The fixtures build on each other in the same way: VoxelTest
 * provides the app and the piece sets, VoxelLevelBuilderTest an open world, VoxelPaintTest a
 * camera over a floor. A cell's type is its index in the palette, and 0 means empty.
 */
#include <gmock/gmock.h>

#include "Builders/CustomPieceLibrary.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/GridUtils.h"
#include "Builders/Voxel/PieceSet.h"
#include "Builders/Voxel/VoxelColliderBuilder.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/LayerData.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"
#include "Storage/GameData.h"

namespace Kelbo::VoxelLevelEditor {
namespace {

using Engine::BoxCollider;
using Engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

// Indices into collection->pieceSets, so the order has to match that list. It starts at 1 because
// 0 is the empty block.
enum { Grass = 1, Soil, Stone, Sand, Path, Wood, Log, Leaves, Water, Brick };

// Common ground of the tests here. The app is declared first because the physics world is created
// from it, and the random numbers start from a fixed seed, so a failure can be repeated.
struct VoxelTest : testing::Test {
  Engine::App app;
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  Engine::Random random{7};
  std::shared_ptr<PieceSetCollection> collection;

  VoxelTest() {
    // The collection can be fetched only once it is registered.
    RegisterPieceSets(app.assets);
    collection = app.assets.Get<PieceSetCollection>();
  }

  // About half of the cells of a box.
  void Scatter(IGrid3& grid, int type) {
    // Both ends belong to the range, which gives 6 x 5 x 5 = 150 cells, about 75 of them filled. A
    // second call with another type overwrites some of the first.
    for (const Vector3Int& cell : Vector3IntUtils::Range({14, -4, -2}, {19, 0, 2}))
      if (random.Range(0, 2)) grid.Set(cell, type);
  }
};

// ---- Grids

TEST_F(VoxelTest, TheGridKnowsTheLowestCellOfEachColumn) {
  VoxelGrid level;
  // Written to the level before the editor grid exists, which therefore has to read the lowest
  // cells from what is stored.
  GridUtils::SetRange(level, {0, 2, 0}, {0, 4, 0}, Grass);
  VoxelEditorGrid grid(&level);
  EXPECT_EQ(grid.GetMinimum({0, 0}), 2);
  grid.Set({0, 2, 0}, 0);
  EXPECT_EQ(grid.GetMinimum({0, 0}), 3);
  grid.Set({0, -5, 0}, Stone);
  EXPECT_EQ(grid.GetMinimum({0, 0}), -5);
  // The stone at y = -5 is in the same column but touches neither cell, so it is not in the group.
  EXPECT_THAT(grid.GetConnectedGroup({0, 3, 0}), ElementsAre(Vector3Int(0, 3, 0), Vector3Int(0, 4, 0)));
  GridUtils::SetRange(grid, {0, -5, 0}, {0, 4, 0}, 0);
  // An empty column reports the large value, yet it remains in the list of columns.
  EXPECT_EQ(grid.GetMinimum({0, 0}), GridUtils::largeValue);
  EXPECT_EQ(grid.GetColumns().size(), 1u);
  EXPECT_EQ(GridUtils::GetBoundary(grid), BoundsInt());

  // Without a level behind it, the grid drops what is set and reads as empty.
  VoxelEditorGrid none;
  none.Set({1, 1, 1}, Grass);
  EXPECT_EQ(none.Get({1, 1, 1}), 0);
}

TEST_F(VoxelTest, LowestCellsAgreeWithASearchAfterRandomChanges) {
  VoxelGrid level;
  // A stranger's game may store cells without anything in them.
  level.ReadFrom({{Vector3Int(0, 0, 0), 0}, {Vector3Int(0, 2, 0), Stone}, {Vector3Int(1, -3, 1), 0}});
  VoxelEditorGrid grid(&level);
  for (int step = 0; step < 3000; ++step) {
    // The upper ends are excluded, so 3000 steps fall on 3 x 9 x 3 = 81 cells. Cells are filled,
    // replaced and cleared many times over, a third of the steps writing 0.
    const Vector3Int cell(random.Range(0, 3), random.Range(-4, 5), random.Range(0, 3));
    grid.Set(cell, random.Range(0, 3));
    int lowest = GridUtils::largeValue;
    // Runs downwards, so the last hit is the lowest. It reads the level itself, which also shows
    // that edits reach it through the grid.
    for (int y = 5; y >= -5; --y)
      if (level.Get({cell.x, y, cell.z})) lowest = y;
    ASSERT_EQ(grid.GetMinimum({cell.x, cell.z}), lowest) << step;
  }
}

// ---- Meshes

// Six times the volume inside the triangles, as seen from a point. Only for a
// closed surface it does not matter which one.
float VolumeOf(const Engine::OrderedMap<Vector3Int, LevelMesher::TypeMeshes>& chunks, Vector3 origin) {
  double volume = 0;
  for (const auto& [id, meshes] : chunks)
    for (const auto& [type, mesh] : meshes) {
      const auto& indices = mesh->subMeshes.at(0).indices;
      for (size_t i = 0; i < indices.size(); i += 3) {
        const Vector3 a = mesh->positions[indices[i]] - origin, b = mesh->positions[indices[i + 1]] - origin,
                      c = mesh->positions[indices[i + 2]] - origin;
        // Each triangle and the origin span a tetrahedron, counted as positive if the triangle
        // faces away from the origin and as negative if it faces towards it. For the corners (1,
        // 0, 0), (0, 1, 0) and (0, 0, 1) the product is 1 and the volume 1/6.
        volume += double(Vector3::Dot(a, Vector3::Cross(b, c))) / 6;
      }
    }
  return float(volume);
}

TEST_F(VoxelTest, PiecesCloseAroundEveryShape) {
  struct Case {
    const char* name;
    std::shared_ptr<PieceSet> set;
    // Rounded corners cut away more, so Leaves may lose a fifth of the volume where the others may
    // lose 3 percent.
    float least;  // of a cell's volume
  };
  const Case cases[] = {{"crisp", collection->pieceSets[Wood], 0.97f},
                        {"round", collection->pieceSets[Leaves], 0.8f},
                        {"painted", collection->customPieceSet, 0.97f},
                        {"joined with another type", collection->pieceSets[Stone], 0.97f}};
  for (const Case& shape : cases) {
    SCOPED_TRACE(shape.name);
    for (int round = 0; round < 20; ++round) {
      VoxelGrid grid;
      Scatter(grid, 1);
      // Only this case mixes two types. Volumes are summed over both, so a gap where the types
      // meet would show as well.
      if (shape.set == collection->pieceSets[Stone]) Scatter(grid, 2);
      const Palette palette{collection->pieceSets[0], shape.set, collection->pieceSets[Brick]};
      const auto chunks = LevelMesher(palette).Build(grid);
      const float volume = VolumeOf(chunks, {}), cells = float(grid.GetCells().size());
      // A hole makes the volume depend on the origin. One missing unit face across x would shift
      // it by 30 / 3 = 10 cells, while about 75 cells allow a difference of only 1.5.
      EXPECT_NEAR(volume, VolumeOf(chunks, {30, -40, 50}), 0.02f * cells);
      EXPECT_LT(volume, cells * 1.01f);
      EXPECT_GT(volume, cells * shape.least);
    }
  }
}

// Each quad shows its stretch of the picture: neither squeezed nor partly turned.
TEST_F(VoxelTest, PaintedPicturesRunOnOverTheEdges) {
  VoxelGrid grid;
  grid.Set({0, 0, 0}, 1);
  const auto chunks = LevelMesher({collection->pieceSets[0], collection->customPieceSet}).Build(grid);
  // Tells whether the picture advances along the given axis by half of the way covered, since one
  // picture spans two cells: a quad 0.5 wide has to show 0.25 of it. The other three corners of
  // the quad are compared with its first.
  const auto runsAlong = [](const Engine::Mesh& mesh, size_t first, int axis) {
    for (size_t i = first + 1; i < first + 4; ++i) {
      const float shown = std::abs(mesh.texCoords[0][i].x - mesh.texCoords[0][first].x);
      const float way = std::abs(mesh.positions[i][axis] - mesh.positions[first][axis]);
      if (std::abs(shown - way / 2) > 0.01f) return false;
    }
    return true;
  };
  size_t quads = 0;
  for (const auto& [id, meshes] : chunks)
    for (const auto& [type, mesh] : meshes)
      for (size_t first = 0; first + 3 < mesh->positions.size(); first += 4, ++quads)
        EXPECT_TRUE(runsAlong(*mesh, first, 0) || runsAlong(*mesh, first, 2)) << first;
  // Without this, an empty mesh would pass.
  EXPECT_GT(quads, 6u);
}

// Sums over chunks and types, as a measure of how much the mesher merges and leaves out.
size_t CountVertices(const Engine::OrderedMap<Vector3Int, LevelMesher::TypeMeshes>& chunks) {
  size_t count = 0;
  for (const auto& [id, meshes] : chunks)
    for (const auto& [type, mesh] : meshes) count += mesh->positions.size();
  return count;
}

TEST_F(VoxelTest, MeshesLeaveOutWhatIsCoveredAndRunOnInRows) {
  const LevelMesher mesher(collection->pieceSets);
  VoxelGrid floor;
  GridUtils::SetRange(floor, {0, -1, 0}, {63, -1, 63}, Grass);
  const size_t flat = CountVertices(mesher.Build(floor));
  // At four vertices for each cell, the tops alone would take 4 x 4096 = 16384.
  EXPECT_LT(flat, 8000u) << "64 x 64 cells in rows, not one by one";
  // Another layer below changes the sides only.
  GridUtils::SetRange(floor, {0, -2, 0}, {63, -2, 63}, Stone);
  EXPECT_LT(CountVertices(mesher.Build(floor)), flat + 2500);
  // Water covers nothing.
  VoxelGrid pool;
  GridUtils::SetRange(pool, {0, 0, 0}, {3, 0, 3}, Stone);
  // Meshes the pool as it is at the time of the call and counts the vertices of one type that
  // point straight up. The numbers are only compared with each other, so it does not matter that
  // they are not whole faces.
  const auto topOf = [&](int type) {
    const auto chunks = mesher.Build(pool);
    size_t faces = 0;
    // Refers into chunks, which is why the result of Build is kept in a variable.
    const auto& mesh = *chunks.At({0, 0, 0}).At(type);
    for (const Vector3& normal : mesh.normals) faces += normal == Vector3::Up;
    return faces;
  };
  const size_t open = topOf(Stone);
  GridUtils::SetRange(pool, {0, 1, 0}, {3, 1, 3}, Water);
  EXPECT_EQ(topOf(Stone), open);
  GridUtils::SetRange(pool, {0, 1, 0}, {3, 1, 3}, Sand);
  EXPECT_LT(topOf(Stone), open);
}

TEST_F(VoxelTest, WhatLiesBehindAHoleIsThere) {
  const auto painted = std::make_shared<Engine::Texture>(32, 32);
  painted->name = "mine";
  const auto library = app.assets.Get<CustomPieceLibrary>();
  // Loads the painted block anew at each call, so that the pieces follow the pixels changed since
  // the last one. It then counts the stone's vertices that face the painted block beside it.
  const auto stoneBesideIt = [&] {
    library->LoadLocalBlocks(std::vector{painted});
    VoxelGrid grid;
    grid.Set({0, 0, 0}, 1);
    grid.Set({1, 0, 0}, 2);
    const Palette palette{collection->pieceSets[0], collection->pieceSets[Stone],
                          library->GetPieceSets().At("mine")};
    size_t faces = 0;
    for (const auto& [id, meshes] : LevelMesher(palette).Build(grid))
      if (const auto* mesh = meshes.Find(1)) faces += std::ranges::count((*mesh)->normals, Vector3::Right);
    return faces;
  };
  constexpr Engine::Color32 clear{0, 0, 0, 0};
  painted->SetPixel(31, 31, clear);  // is no part of a side
  // The baseline: this hole lies outside the pictures of the sides, so the stone's side counts as
  // covered.
  const size_t covered = stoneBesideIt();
  // This pixel does belong to a side. The stone behind it can now be seen and needs its face.
  painted->SetPixel(8, 24, clear);
  EXPECT_GT(stoneBesideIt(), covered);
}

// ---- Colliders

std::vector<BoxCollider*> BoxesOf(Engine::SceneObject& object) {
  // Boxes that were removed may still be listed while they are dying. Leaving them out lets a test
  // look right after Rebuild, without running a frame.
  auto boxes = object.GetComponents<BoxCollider>();
  std::erase_if(boxes, [](BoxCollider* box) { return box->IsDying(); });
  return boxes;
}

TEST_F(VoxelTest, BoxesCoverEachCellOnce) {
  auto& builder = app.scenes.Active().Create("Colliders").AddComponent<VoxelColliderBuilder>();
  // Indexed by type: only type 1 is solid. Type 2 becomes a trigger, and so does type 99, for
  // which there is no entry.
  builder.SetSolidityData({false, true, false});
  VoxelGrid grid;
  grid.Set({2, 1, 2}, 1);  // stored before the ground below it
  GridUtils::SetRange(grid, {0, 0, 0}, {4, 0, 4}, 1);
  Scatter(grid, 1);
  Scatter(grid, 2);
  grid.Set({15, 9, 0}, 99);  // unknown
  builder.Rebuild(grid);
  app.RunFrame();
  std::map<Vector3Int, bool> covered;
  for (BoxCollider* box : BoxesOf(builder.Object())) {
    // Turns a box back into cells. A box of size 2 around (1, 1, 1) starts at 0 and covers the
    // cells 0 and 1 on each axis.
    const Vector3Int min = Vector3Int::Round(box->Center() - box->Size() / 2);
    for (const Vector3Int& cell :
         Vector3IntUtils::Range(min, min + Vector3Int::Round(box->Size()) - Vector3Int::One))
      EXPECT_TRUE(covered.emplace(cell, !box->IsTrigger()).second) << "twice";
  }
  const auto cells = grid.GetCells();
  // As no cell was covered twice, equal counts and a hit for each stored cell mean that the boxes
  // cover exactly the grid.
  ASSERT_EQ(covered.size(), cells.size());
  for (const Vector3Int& cell : cells) EXPECT_EQ(covered.at(cell), grid.Get(cell) == 1);
}

TEST_F(VoxelTest, OnlyBoxesThatChangeAreMadeAnew) {
  auto& builder = app.scenes.Active().Create("Colliders").AddComponent<VoxelColliderBuilder>();
  builder.SetSolidityData({false, true});
  VoxelGrid grid;
  GridUtils::SetRange(grid, {0, 0, 0}, {1, 1, 1}, 1);
  builder.Rebuild(grid);
  const auto first = BoxesOf(builder.Object());
  // Eight cells of the same type merge into a single box.
  ASSERT_EQ(first.size(), 1u);
  EXPECT_EQ(first[0]->Center(), Vector3::One);
  EXPECT_EQ(first[0]->Size(), Vector3::One * 2);
  grid.Set({5, 0, 0}, 1);
  builder.Rebuild(grid);
  // Compares pointers: the far cell gets a box of its own, and the first must be the same
  // component as before.
  EXPECT_THAT(BoxesOf(builder.Object()), ElementsAre(first[0], testing::_));
  builder.Rebuild(VoxelGrid());
  EXPECT_THAT(BoxesOf(builder.Object()), IsEmpty());
}

// ---- Palette

TEST_F(VoxelTest, MissingBlocksKeepTheirPlace) {
  // Declared before the listener, whose callback writes to it, so it is destroyed after it.
  std::vector<std::string> warnings;
  const auto listener =
      Engine::Log::Listen([&](const Engine::LogLine& line) { warnings.push_back(line.text); });
  BlockPalette palette;
  palette.Update();
  EXPECT_THAT(palette.PieceSets(), IsEmpty()) << "no game is open";

  auto game = std::make_shared<GameData>();
  app.assets.Get<CurrentGame>()->SetGameData(game, {});
  palette.Update();
  EXPECT_EQ(palette.PieceSets(), collection->defaultPieceSets);
  // A game without blocks receives the default list, written into the game itself.
  EXPECT_EQ(game->blocks.size(), collection->defaultPieceSets.size());

  auto texture = std::make_shared<Engine::Texture>(32, 32);
  texture->name = "mine";
  app.assets.Get<CustomPieceLibrary>()->LoadLocalBlocks(std::vector{texture});
  // Names are copied from the old list before the assignment replaces it. Since cells store an
  // index, "gone" must keep place 1: if it were dropped, cells of type 2 and 3 would turn into
  // other blocks.
  game->blocks = {game->blocks[0], "gone", "mine", game->blocks[Stone]};
  palette.Update();
  ASSERT_EQ(palette.PieceSets().size(), 4u);
  EXPECT_FALSE(palette.PieceSets()[1]->isSolid);
  EXPECT_TRUE(palette.PieceSets()[2]->IsCustom());
  EXPECT_EQ(palette.PieceSets()[2]->materials[0]->mainTexture, texture);
  EXPECT_EQ(palette.PieceSets()[3], collection->pieceSets[Stone]);
  // Exactly one warning over three updates, and none for the painted block.
  EXPECT_THAT(warnings, ElementsAre("Missing piece set for guid: gone"));
}

// ---- The builder

struct VoxelLevelBuilderTest : VoxelTest {
  std::shared_ptr<VoxelLevel> level = std::make_shared<VoxelLevel>();
  World world;
  VoxelLevelBuilder& builder = app.scenes.Active().Create("Builder").AddComponent<VoxelLevelBuilder>();
  std::shared_ptr<WorldRaycaster> raycaster = app.assets.Get<WorldRaycaster>();
  int rebuilds = 0;

  VoxelLevelBuilderTest() {
    app.assets.Get<CurrentGame>()->SetGameData(std::make_shared<GameData>(), {});
    auto library = app.assets.Get<RuntimeLibrary>();
    // The world finds its level in the library by this GUID, so it is set before the level is
    // added and before the world is read.
    level->guid = "level";
    library->AddCustomRuntime(level);
    WorldData data;
    data.levelGuid = level->guid;
    world.ReadFrom(data, *library);
    builder.onRebuild.Add([this] { ++rebuilds; });
  }
  void Show() {
    builder.Initialize(world);
    builder.Rebuild();
  }
  std::vector<Engine::MeshRenderer*> Shown() {
    // Sorted by object name, so tests can rely on the order of types.
    auto shown = builder.Object().AllInChildren<Engine::MeshRenderer>();
    std::ranges::sort(shown, {}, [](auto* renderer) { return renderer->Object().name; });
    return shown;
  }
  std::vector<BoxCollider*> Walls() { return BoxesOf(*builder.Object().FindChild("Walls")); }
  bool IsHit(Vector3 from, Vector3 direction, uint32_t layers) {
    return physics.Raycast({from, direction}, 100, {.layers = layers}).has_value();
  }
};

TEST_F(VoxelLevelBuilderTest, ALevelCanBeSeenTouchedAndLeft) {
  GridUtils::SetRange(level->voxels, {0, -1, 0}, {2, -1, 2}, Grass);
  level->voxels.Set({1, 0, 1}, Water);
  builder.SetCell({0, 5, 0}, Stone);
  EXPECT_EQ(level->voxels.Get({0, 5, 0}), 0) << "no level is open yet";
  Show();
  app.RunFrame();
  EXPECT_EQ(rebuilds, 1);
  const auto shown = Shown();
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_EQ(shown[0]->Object().name, "Type1");
  EXPECT_EQ(shown[0]->Object().Layer(), LayerData::Terrain);
  EXPECT_EQ(shown[0]->materials, collection->pieceSets[Grass]->materials);
  // Given as corner and size: the cells reach from y = -1 to 0, which makes a height of 2.
  EXPECT_EQ(builder.Bounds(), (BoundsInt{{0, -1, 0}, {3, 2, 3}}));
  // Floors to cell (1, 0, 1), however close the point is to the next one.
  EXPECT_EQ(builder.GetPiece({1.9f, 0.9f, 1.1f}), Water);
  EXPECT_TRUE(IsHit({0.5f, 5, 0.5f}, Vector3::Down, LayerData::MaskOf(LayerData::Terrain)));

  builder.Clear();
  app.RunFrame();
  EXPECT_THAT(Shown(), IsEmpty());
  EXPECT_FALSE(IsHit({0.5f, 5, 0.5f}, Vector3::Down, ~0u));
}

TEST_F(VoxelLevelBuilderTest, EditsRebuildOnlyWhatIsNear) {
  GridUtils::SetRange(level->voxels, {0, -1, 0}, {39, -1, 3}, Grass);
  Show();
  app.RunFrame();
  std::map<Engine::MeshRenderer*, std::shared_ptr<Engine::Mesh>> before;
  // Remembers the mesh pointers; a chunk that is left alone must still have the same one later.
  for (auto* renderer : Shown()) before[renderer] = renderer->mesh;
  ASSERT_EQ(before.size(), 3u) << "chunks";

  EXPECT_FALSE(builder.SetCell({5, -1, 1}, Grass));
  app.RunFrame();
  EXPECT_EQ(rebuilds, 1) << "nothing has changed";

  EXPECT_TRUE(builder.SetCell({5, 0, 1}, Stone));
  // The same cell as above, now by a point inside it. Sand replaces the stone before a frame has
  // run, so one rebuild serves both edits.
  EXPECT_TRUE(builder.SetPiece({5.5f, 0.5f, 1.5f}, Sand));
  EXPECT_EQ(rebuilds, 1);
  app.RunFrame();
  EXPECT_EQ(rebuilds, 2) << "once for both";
  int changed = 0;
  for (auto* renderer : Shown())
    changed += !before.contains(renderer) || before.at(renderer) != renderer->mesh;
  EXPECT_EQ(changed, 2) << "the grass around it and the new block";
  EXPECT_TRUE(IsHit({0, 0.5f, 1.5f}, Vector3::Right, LayerData::MaskOf(LayerData::Terrain)));

  builder.SetCell({5, 0, 1}, 0);
  app.RunFrame();
  EXPECT_EQ(Shown().size(), before.size());
  EXPECT_FALSE(IsHit({0, 0.5f, 1.5f}, Vector3::Right, ~0u));
  // Neither a rule nor a stored level can break it with cells at the end of the world.
  EXPECT_FALSE(builder.SetPiece({1e30f, -1e30f, 0}, Stone));
  // Written past the builder, straight into the level, as a stored level could bring them. Show
  // has to cope with coordinates at both ends of int.
  level->voxels.Set(Vector3Int::One * std::numeric_limits<int>::min(), Stone);
  level->voxels.Set(Vector3Int::One * std::numeric_limits<int>::max(), Stone);
  Show();
  app.RunFrame();
  // Counted so far: the first Show, the two edits together, the removal and the second Show. The
  // refused piece adds none.
  EXPECT_EQ(rebuilds, 4);
  EXPECT_EQ(Shown().size(), before.size());
  // A type that the game does not know is kept, but neither shown nor in the way.
  builder.SetCell({5, 0, 1}, 1000);
  app.RunFrame();
  EXPECT_EQ(rebuilds, 5);
  EXPECT_EQ(Shown().size(), before.size());
}

TEST_F(VoxelLevelBuilderTest, RulesAddOnlySoManyBlocks) {
  level->wallsEnabled = true;
  Show();
  // Gives each number a cell of its own in rows of 60: 59 lies at x = 59 in row 0, and 60 at x = 0
  // in row 1.
  const auto place = [](int i) { return Vector3(float(i % 60) + 0.5f, 0.5f, float(i / 60) + 0.5f); };
  int count = 0;
  // The first 20000 requests succeed and the other 30000 are refused, so place(20000) is still
  // empty below.
  for (int i = 0; i < 50000; ++i) count += builder.RequestPiece(place(i), Stone);
  EXPECT_EQ(count, 20000);
  EXPECT_EQ(level->voxels.GetCells().size(), 20000u);
  // Replacing a block adds nothing to the count, so it works even at the limit. Removing one makes
  // room for exactly one more.
  EXPECT_TRUE(builder.RequestPiece(place(0), Sand)) << "no further one";
  EXPECT_TRUE(builder.RequestPiece(place(0), 0));
  EXPECT_TRUE(builder.RequestPiece(place(20000), Stone)) << "in place of one that went";
  EXPECT_TRUE(builder.SetPiece(place(49999), Stone)) << "its maker has no bound";
  // The level keeps nothing there, so nothing stands there.
  EXPECT_FALSE(builder.SetPiece({5000, 0, 0}, Stone));
  EXPECT_EQ(builder.GetPiece({5000, 0, 0}), 0);
}

TEST_F(VoxelLevelBuilderTest, WallsStandWhereSomeoneCouldFall) {
  level->wallsEnabled = true;
  builder.maxWallHeight = 5;
  GridUtils::SetRange(level->voxels, {0, 0, 0}, {2, 0, 2}, Grass);
  Show();
  const auto walls = Walls();
  ASSERT_EQ(walls.size(), 12u) << "none at the corners, none on the floor";
  for (BoxCollider* wall : walls) {
    EXPECT_EQ(wall->Size(), Vector3(1, 5, 1));
    // The wall stands on the floor's top at y = 1 and ends at 1 + 5 = 6, with its middle at 3.5.
    EXPECT_FLOAT_EQ(wall->Center().y, 3.5f);
  }
  // A tap must pass through the invisible walls, so the normal mask leaves out their layer.
  EXPECT_FALSE(LayerData::GetMask(LayerData::RaycastMask::Normal) & LayerData::MaskOf(LayerData::Walls));

  // Below a floating block the wall ends at the block.
  builder.SetCell({3, 4, 1}, Stone);
  app.RunFrame();
  const auto now = Walls();
  const auto below =
      std::ranges::find(now, Vector3(3.5f, 2.5f, 1.5f), [](auto* wall) { return wall->Center(); });
  ASSERT_NE(below, now.end());
  // From the floor's top at y = 1 up to the underside of the block at y = 4.
  EXPECT_EQ((*below)->Size().y, 3);
  // A step of one cell needs none.
  builder.SetCell({3, 4, 1}, 0);
  builder.SetCell({3, 1, 1}, Stone);
  app.RunFrame();
  EXPECT_EQ(Walls().size(), 12u) << "its own is gone, the one behind it is new";
}

struct VoxelPaintTest : VoxelLevelBuilderTest {
  // Looks straight down on the middle of a 10 x 10 floor; 100 pixels are a cell.
  VoxelPaintTest() {
    // Together with the camera below this fixes the scale that Over relies on.
    Engine::RenderWorld::Get().screenSize = {1000, 1000};
    auto& camera = app.scenes.Active().Create("Camera").AddComponent<Engine::Camera>();
    camera.orthographic = true;
    camera.GetTransform().SetPosition({5, 20, 5});
    camera.GetTransform().SetEuler({90, 0, 0});
    GridUtils::SetRange(level->voxels, {0, -1, 0}, {9, -1, 9}, Grass);
    level->voxels.Set({2, 0, 2}, Stone);
    Show();
    app.RunFrame();
  }
  // The pixel above the middle of a cell: (2, 2) becomes (250, 250), which is x = 2.5 and z = 2.5
  // in the world.
  static Engine::Vector2 Over(int x, int z) { return {float(x) * 100 + 50, float(z) * 100 + 50}; }
};

TEST_F(VoxelPaintTest, PiecesGoBeforeOrIntoWhatIsTouched) {
  builder.SelectPiece(Sand);
  // The stone at (2, 0, 2) is touched from above, so sand goes on top of it, while over the bare
  // floor it goes to y = 0.
  EXPECT_EQ(Vector3Int::Floor(builder.RaycastLevel(Over(2, 2), *raycaster).value()), Vector3Int(2, 1, 2));
  EXPECT_EQ(Vector3Int::Floor(builder.RaycastLevel(Over(4, 2), *raycaster).value()), Vector3Int(4, 0, 2));
  builder.SetRaycastInto(true);
  EXPECT_EQ(Vector3Int::Floor(builder.RaycastLevel(Over(2, 2), *raycaster).value()), Vector3Int(2, 0, 2));
  builder.SetRaycastInto(false);
  // Erasing means the touched block itself, even without the switch.
  builder.SelectPiece(0);
  EXPECT_EQ(Vector3Int::Floor(builder.RaycastLevel(Over(2, 2), *raycaster).value()), Vector3Int(2, 0, 2));
}

// However low the camera: the plane for painting stands upright then, but does not show.
TEST_F(VoxelPaintTest, TapsMeanTheGroundUnderTheFinger) {
  Engine::Camera& camera = *Engine::Camera::Main();
  builder.SelectPiece(Sand);
  raycaster->UpdateVoidPlaneSettings(PlaneDirection::Forward, -3);
  for (const float pitch : {60.0f, 20.0f, 8.0f}) {
    camera.GetTransform().SetEuler({pitch, 0, 0});
    // Steps back 30 from the point along the view, so the middle of the screen shows that point at
    // each pitch.
    camera.GetTransform().SetPosition(Vector3(7.5f, 0, 7.5f) - camera.GetTransform().Forward() * 30);
    const auto place = builder.RaycastLevel({500, 500}, *raycaster);
    ASSERT_TRUE(place);
    EXPECT_EQ(Vector3Int::Floor(*place), Vector3Int(7, 0, 7)) << pitch;
  }
  builder.SetPaintModeActive(true);
  // The camera still looks down at 8 degrees. Where its ray crosses z = 3 it is about 0.6 above
  // the ground, so the plane is met first.
  EXPECT_NEAR(builder.RaycastLevel({500, 500}, *raycaster)->z, 3, 0.1f) << "now it does";
}

TEST_F(VoxelPaintTest, StrokesStayOnTheirLayer) {
  builder.SelectPiece(Sand);
  // Begins on top of the stone and so fixes layer 1 for the stroke. Elsewhere the floor would give
  // y = 0.
  builder.StartPaintingWorld(Over(2, 2), *raycaster);
  EXPECT_EQ(Vector3Int::Floor(builder.RaycastLevel(Over(7, 7), *raycaster).value()), Vector3Int(7, 1, 7));
  // From (2, 2) to (4, 3) with both ends makes 3 x 2 = 6 cells. Only cells that change are
  // counted.
  EXPECT_EQ(builder.OnFillEnd(Over(2, 2), Over(4, 3), *raycaster), 6);
  EXPECT_EQ(builder.OnFillEnd(Over(2, 2), Over(4, 3), *raycaster), 0) << "it is already there";
  EXPECT_EQ(level->voxels.GetCells(Sand).size(), 6u);
  EXPECT_EQ(level->voxels.Get({4, 1, 3}), Sand);
  // The corners are given the other way round and still yield an ordered box, whose upper end lies
  // one past the last cell.
  EXPECT_EQ(builder.GetFillPreview(Over(4, 3), Over(2, 2), *raycaster),
            Engine::Bounds::FromMinMax({2, 1, 2}, {5, 2, 4}));
  builder.StopPainting();
  // Instances stand on the layer behind what was touched.
  builder.StartPaintingObjects(Over(7, 7), *raycaster);
  // The middle of the cell in x and z, but its bottom in y, where an instance stands.
  EXPECT_EQ(builder.RaycastGrid(Over(6, 7), *raycaster), Vector3(6.5f, 0, 7.5f));
  EXPECT_EQ(builder.RaycastGrid(Over(2, 2), *raycaster), std::nullopt) << "a block is there";
  builder.StopPainting();
}

// From aslant, the middle of the layer lies behind what the finger touches.
TEST_F(VoxelPaintTest, StrokesBeginWhereATapWouldBuild) {
  Engine::Camera& camera = *Engine::Camera::Main();
  // A row of stone across the floor at y = 1 and z = 5, with its top at y = 2 and its front at z =
  // 5.
  for (int x = 0; x < 10; ++x) builder.SetPiece({float(x) + 0.5f, 1.5f, 5.5f}, Stone);
  app.RunFrame(0.02f);
  struct Case {
    Vector3 touched;
    int piece;
    Vector3Int first, last;  // five blocks farther to the right
  };
  for (const float pitch : {70.0f, 45.0f, 30.0f}) {
    camera.GetTransform().SetEuler({pitch, 0, 0});
    camera.GetTransform().SetPosition(Vector3(5, 1, 5) - camera.GetTransform().Forward() * 30);
    for (const Case& each :
         {Case{{2.5f, 2, 5.2f}, Sand, {2, 2, 5}, {7, 2, 5}},  // its top
          Case{{2.5f, 2, 5.8f}, Sand, {2, 2, 5}, {7, 2, 5}}, Case{{2.5f, 2, 5.8f}, 0, {2, 1, 5}, {7, 1, 5}},
          Case{{2.5f, 1.5f, 5}, Sand, {2, 1, 4}, {7, 1, 4}},  // its front
          Case{{2.5f, 1.5f, 5}, 0, {2, 1, 5}, {7, 1, 5}}}) {
      builder.SelectPiece(each.piece);
      const auto cellAt = [&](Vector3 place) {
        // Goes from a world point to the screen and back through the builder, as a finger on that
        // point would.
        return Vector3Int::Floor(builder.RaycastLevel(camera.WorldToScreen(place).XY(), *raycaster).value());
      };
      EXPECT_EQ(cellAt(each.touched), each.first) << pitch;
      // At 30 degrees the ray through (2.5, 2, 5.8) is at z = 6.67 when it has come down to y =
      // 1.5, the middle of layer 1. Taking the cell there would give z = 6 where 5 is expected, so
      // the cell must not move once the stroke has begun.
      builder.StartPaintingWorld(camera.WorldToScreen(each.touched).XY(), *raycaster);
      EXPECT_EQ(cellAt(each.touched), each.first) << pitch;
      EXPECT_EQ(cellAt(each.touched + Vector3(5, 0, 0)), each.last) << pitch;
      // Lets go of the layer, which would otherwise carry over into the next case.
      builder.StopPainting();
    }
  }
}

TEST_F(VoxelPaintTest, ReplacingFollowsOneType) {
  builder.Replace(Over(5, 5), *raycaster);
  builder.SelectPiece(0);
  builder.Replace(Over(5, 5), *raycaster);
  EXPECT_EQ(level->voxels.GetCells(Grass).size(), 100u) << "nothing was selected, then the empty block";
  builder.SelectPiece(Sand);
  builder.Replace(Over(5, 5), *raycaster);
  // The whole floor changes, including the cell under the stone, but the stone is of another type
  // and stays.
  EXPECT_EQ(level->voxels.GetCells(Sand).size(), 100u);
  EXPECT_EQ(level->voxels.Get({2, 0, 2}), Stone);
}

}  // namespace
}  // namespace Kelbo::VoxelLevelEditor

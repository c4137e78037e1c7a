#include <gtest/gtest.h>

#include "Builders/FlatLevelBuilder.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Database/CurrentGame.h"
#include "Editor/OpenGame.h"
#include "Editor/WorldGrid.h"
#include "Editor/WorldGridUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Runtime/DeclareLevelType.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/LayerData.h"
#include "Runtime/PlayMode.h"
#include "Runtime/RoomManager.h"
#include "Runtime/TranslationManipulator.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"
#include "Runtime/WorldTemplate.h"
#include "tests/Editor/EditorGame.h"

// A fifth kind of level: a single large cell, painted as a whole. What a kind needs is all here.
namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector2Int;
using Engine::Vector3;

constexpr int reach = 10;  // from the middle to the edge

struct PlainData : LevelData {
  static void Describe(Engine::Fields<PlainData>& f) {
    f.Base<LevelData>().Field("tiles", &PlainData::tiles);
  }
  Engine::Value ToDocument() const override { return Engine::ToValue(*this); }
  Cells GetCells() override { return &tiles.tiles; }
  TileGridData tiles;
};

class PlainLevel final : public LevelBase {
 public:
  TileGrid tiles;

  std::unique_ptr<LevelData> Serialize() const override {
    auto data = std::make_unique<PlainData>();
    SerializeInto(*data);
    tiles.WriteTo(data->tiles.tiles);
    return data;
  }
  void RestoreFromCache(const LevelData& data, RuntimeLibrary&) override {
    tiles.ReadFrom(RecordOf<PlainData>(data).tiles.tiles);
  }
  LevelGround FindGround() const override {
    LevelGround ground;
    for (int x = -reach; x <= reach; ++x)
      for (int z = -reach; z <= reach; ++z) ground.cells.emplace_back(x, 0, z);
    return ground;
  }
};

class PlainBuilder final : public FlatLevelBuilder {
 public:
  PlainBuilder() { levelType = Assets().Get<LevelType>("Plain"); }
  void OnCreated() override {
    Engine::SceneObject& ground = Object().AddChild("Ground");
    ground.SetLayer(LayerData::Terrain);
    ground.transform.SetLocalScale({2 * reach, 1, 2 * reach});
    ground.transform.SetLocalPosition({0, -0.5f, 0});
    ground.AddComponent<Engine::BoxCollider>();
    _renderer = &ground.AddComponent<Engine::MeshRenderer>();
    Clear();
  }

  void Initialize(World& world) override {
    _level = std::dynamic_pointer_cast<PlainLevel>(world.Level());
    Bind(_level->tiles, Assets().Get<VoxelLevelEditor::PieceSetCollection>()->defaultPieceSets);
  }
  void Rebuild() override {
    const auto& sets = Assets().Get<VoxelLevelEditor::PieceSetCollection>()->defaultPieceSets;
    _renderer->materials = sets.at(size_t(GetPiece({})))->materials;
    _renderer->mesh = Engine::Mesh::Box();
    _renderer->Object().SetActive(true);
    NotifyRebuild();
  }
  void Clear() override { _renderer->Object().SetActive(false); }
  BoundsInt Bounds() const override { return {{-reach, -1, -reach}, {2 * reach, 3, 2 * reach}}; }
  Vector2Int CalculateCell(Vector3) const override { return {}; }

  std::optional<Vector3> Raycast(Vector2 point, const WorldRaycaster& raycaster) const override {
    return raycaster.RaycastFilterLevel(point);
  }
  std::optional<Vector3> RaycastGrid(Vector2 point, const WorldRaycaster& raycaster) const override {
    return RaycastLevel(point, raycaster);
  }
  std::optional<Vector3> RaycastLevel(Vector2 point, const WorldRaycaster& raycaster) const override {
    const auto hit = raycaster.RaycastLevel(point);
    return hit ? std::optional(hit->position) : std::nullopt;
  }
  std::unique_ptr<ITranslationManipulator> CreateTranslationManipulator(
      const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> others,
      bool modifyAll) override {
    return std::make_unique<TranslationManipulator>(raycaster, instance, std::move(others), modifyAll);
  }

 protected:
  void OnTileChanged(Vector2Int) override { Rebuild(); }
  Engine::Bounds GetFillBounds(Vector3Int, Vector3Int) const override { return {}; }

 private:
  std::shared_ptr<PlainLevel> _level;
  Engine::Ref<Engine::MeshRenderer> _renderer;
};

void DeclarePlain(Engine::AssetStore& assets) {
  const auto type =
      DeclareLevelType<PlainLevel, PlainData, PlainBuilder>(assets, "Plain", "One cell", "plain", {});
  // What makers choose is a template of it.
  PlainData data;
  data.typeGuid = type->guid;
  data.tiles.tiles = {{Vector2Int(), 1}};
  const auto level = assets.Declare<LevelTemplate>("One cell");
  level->type = type;
  level->level = data.ToDocument();
  const auto world = assets.Declare<WorldTemplate>("One cell");
  world->title = "One cell";
  world->worldPrototype = assets.Get<Entity>("World");
  world->cameraPrototype = assets.Get<Entity>("Camera");
  world->levels = {level};
  assets.Get<WorldTemplateCollection>()->templates.push_back(world);
}

struct NewKindOfLevelTest : testing::Test {
  EditorGame game;
  const std::string guid = StateOf<CurrentGame>()->Guid();

  void Await(const Engine::Task<>& task) {
    ASSERT_TRUE(game.RunUntil([&] { return task.IsDone(); }));
    task.Result();
  }
  void Reopen() {
    Await(StateOf<OpenGame>()->Save());
    StateOf<CurrentGame>()->Open({guid, "drafts"});
    Await(game.app.scenes.Load(Scenes::Edit));
    ASSERT_TRUE(game.RunUntil([] { return StateOf<OpenGame>()->IsOpen(); }));
    game.Run(0.2f);
  }
  template <class Item>
  Vector2 OnMap(Vector2Int cell) const {
    for (const auto* item : game.app.scenes.FindAll<Item>())
      if (item->Position() == cell) return Engine::RectTransform::Of(item->Object())->ScreenCenter();
    throw Engine::MissingObjectError("The map has no such cell.");
  }
  std::string Piece() const { return game.BlockAt(0, 0, 0); }
  static void ExpectHeroStands() {
    const GameController& play = *StateOf<GameControllerReference>()->Reference();
    ASSERT_TRUE(play.stage->player);
    EXPECT_NEAR(play.stage->player->GetTransform().Position().y, 0, 0.1f);
  }
};

TEST_F(NewKindOfLevelTest, IsPaintedSavedOpenedAndPlayed) {
  DeclarePlain(game.app.assets);
  Reopen();
  game.TapButton("map");
  game.Tap(OnMap<WorldGridNeighborItem>({1, 0}));
  game.Run(0.5f);
  game.TapButton("One cell");
  WorldGrid& grid = *game.app.scenes.FindFirst<WorldGrid>();
  ASSERT_TRUE(grid.RemoveWorld({0, 0}));  // the hero comes over
  game.Run(0.2f);
  ASSERT_EQ(game.Rooms().GetWorlds().size(), 1u);
  ASSERT_EQ(game.All("Hero").size(), 1u);
  EXPECT_EQ(Piece(), "Grass");

  game.TapButton("Stone");
  game.Tap(Vector3(4, 0, -3));
  EXPECT_EQ(Piece(), "Stone");
  game.TakePicture("new-kind-of-level");
  Reopen();
  EXPECT_EQ(Piece(), "Stone");

  const GameController& play = *StateOf<GameControllerReference>()->Reference();
  game.TapButton("Try it");
  ASSERT_TRUE(game.RunUntil([&] { return play.IsRunning(); }));
  game.Run(1);
  ExpectHeroStands();
  game.TapButton("edit");
  Await(StateOf<OpenGame>()->Publish());
  Await(PlaymodeController::PlayGame({guid, "public"}, {}));
  ASSERT_TRUE(game.RunUntil([] { return StateOf<GameControllerReference>()->Reference()->IsRunning(); }));
  game.Run(1);
  ExpectHeroStands();
  EXPECT_EQ(StateOf<RoomManagerReference>()->Reference()->CurrentBuilder()->GetPiece({}), 3);
  EXPECT_EQ(game.Complaints(), "");
}

}  // namespace
}  // namespace Kelbo

#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/RegisterLevels.h"
#include "Builders/SideScrolling/SideScrollingLevel.h"
#include "Builders/TopDown/TopDownLevel.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Engine/Math/Vector3Int.h"
#include "Runtime/RegisterRuntime.h"
#include "Runtime/World.h"
#include "Runtime/WorldSettings.h"
#include "Runtime/WorldTemplate.h"
#include "Tables/MaterialData.h"
#include "tests/Runtime/TestKinds.h"

namespace Kelbo {
namespace {

using Engine::Vector2Int;
using Engine::Vector3;
using Engine::Vector3Int;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

// Shows what a level tells the world entity.
class InstancePropertySettings : public InstanceProperty {};
class PropertySettings final : public PropertyFor<InstancePropertySettings>,
                               public IWorldWalls,
                               public IWorldTheme,
                               public IWorldHorizon,
                               public IWorldAudio {
 public:
  PropertySettings() : PropertyFor("a0000000-0000-4000-8000-000000000009", "") {}
  void SetWallsEnabled(PropertyState&, bool enabled) const override {
    journal.push_back(enabled ? "walls" : "no walls");
  }
  void SetTheme(PropertyState&, std::string_view identifier) const override {
    journal.push_back("theme " + std::string(identifier));
  }
  void SetHorizon(PropertyState&, const HorizonSettings& settings) const override {
    journal.push_back("horizon " + settings.horizon->displayName);
  }
  void SetAmbientSound(PropertyState&, std::string_view clipName, float) const override {
    journal.push_back("sound " + std::string(clipName));
  }
  std::shared_ptr<MaterialData> GetDefaultHorizon() const override { return horizon; }
  std::shared_ptr<MaterialData> horizon;
};

class LevelsTest : public ModelTest {
 protected:
  LevelsTest() {
    RegisterRuntime(app.assets);
    RegisterLevelTypes(app.assets);
    settings->horizon = DeclareMaterial("Sea");
    DeclareMaterial("Desert");
    library.Initialize();
  }
  std::shared_ptr<MaterialData> DeclareMaterial(const char* name) {
    return app.assets.Declare<MaterialData>(name, [&](auto& material) {
      material.displayName = name;
      material.guid = std::string("material ") + name;
    });
  }
  template <class Level>
  std::shared_ptr<Level> Make(const char* kind) {
    auto type = app.assets.Get<LevelType>(kind);
    auto level = std::dynamic_pointer_cast<Level>(type->factory());
    level->guid = "level";
    level->type = type;
    return level;
  }

  std::shared_ptr<PropertySettings> settings = app.assets.Declare<PropertySettings>("Settings");
};

TEST_F(LevelsTest, EachKindComesBackFromItsDocument) {
  auto edifice = Make<EdificeLevel>("Edifice");
  edifice->seed = 7;
  edifice->size = {5, 4};
  edifice->blocks.Set({1, 2, 3}, 4);
  auto top = Make<TopDownLevel>("TopDown");
  top->theme = "forest";
  top->wallsEnabled = true;
  top->tiles.Set({1, 2}, 3);
  auto voxels = Make<VoxelLevel>("Voxel");
  voxels->horizon = {library.GetRuntime<MaterialData>("material Desert"), -2};
  voxels->voxels.Set({4, 5, 6}, 7);
  auto side = Make<SideScrollingLevel>("SideScrolling");
  side->tiles.Set({-1, 2}, 3);

  const auto kinds = app.assets.Get<LevelTypeCollection>();
  for (const std::shared_ptr<LevelBase>& level :
       std::vector<std::shared_ptr<LevelBase>>{edifice, top, voxels, side}) {
    // Where a level names no horizon, it gets the default one.
    if (auto* any = dynamic_cast<ILevelWithHorizon*>(level.get()); any && !any->horizon.horizon)
      any->horizon.horizon = settings->horizon;
    const Engine::Value document = level->Serialize()->ToDocument();
    const auto record = ConvertLevel(document, *kinds);
    ASSERT_TRUE(record);
    auto copy = level->type->factory();
    copy->guid = level->guid;
    copy->type = level->type;
    copy->RestoreFromCache(*record, library);
    EXPECT_EQ(copy->Serialize()->ToDocument(), document);
  }
  EXPECT_THROW(side->RestoreFromCache(*voxels->Serialize(), library), Engine::CastError);
  // A horizon that this version lacks looks like the default one, and is not lost.
  const auto storedHorizon = [&] { return static_cast<VoxelLevelData&>(*voxels->Serialize()).horizon.guid; };
  VoxelLevelData foreign;
  foreign.horizon.guid = "gone";
  voxels->RestoreFromCache(foreign, library);
  EXPECT_EQ(voxels->horizon.horizon, settings->horizon);
  EXPECT_EQ(storedHorizon(), "gone");
  voxels->horizon.horizon = library.GetRuntime<MaterialData>("material Desert");
  EXPECT_EQ(storedHorizon(), "material Desert");
}

// A stranger's level must not make anything huge.
TEST_F(LevelsTest, CellsFarOutAreLeftEmpty) {
  VoxelLevelData data;
  data.voxels.voxels = {{Vector3Int(2000000000, 0, -2000000000), 1}, {Vector3Int(1, 1, 1), 1}};
  data.horizon.height = std::numeric_limits<float>::infinity();
  VoxelLevel level;
  level.RestoreFromCache(data, library);
  EXPECT_THAT(level.voxels.GetCells(), ElementsAre(Vector3Int(1, 1, 1)));
  EXPECT_EQ(level.horizon.height, 0);
}

TEST_F(LevelsTest, FlatLevelsBecomeBlocks) {
  SideScrollingLevel side;
  side.tiles.Set({2, 3}, 9);
  VoxelLevelData data;
  data.voxels.voxels.resize(3);
  side.WriteTo(data);
  ASSERT_EQ(data.voxels.voxels.size(), 1u);
  EXPECT_EQ(Vector3Int(data.voxels.voxels[0].position), Vector3Int(2, 3, 0));
  EXPECT_EQ(data.voxels.voxels[0].type, 9);
  EXPECT_EQ(data.typeGuid, VoxelConversionStatics::VoxelLevelTypeGuid);
  VoxelLevel converted;
  converted.RestoreFromCache(data, library);
  EXPECT_EQ(converted.horizon.horizon->material, nullptr);

  for (const auto& [type, heights] : std::map<int, std::vector<int>>{
           {1, {-1}}, {2, {-2}}, {3, {-1, 0}}, {4, {-1, 0, 1}}, {5, {-1}}, {-7, {-1}}}) {
    TopDownLevel top;
    top.tiles.Set({4, 6}, type);
    top.WriteTo(data);
    std::vector<int> found;
    for (const VoxelData& voxel : data.voxels.voxels) {
      found.push_back(voxel.position.y);
      EXPECT_EQ(voxel.position.z, 6);
      EXPECT_EQ(voxel.type, 1);
    }
    EXPECT_EQ(found, heights) << type;
  }
}

TEST_F(LevelsTest, ABuildingIsCutAndGrowsAFloor) {
  EdificeLevel level;
  for (int x = -2; x < 2; ++x)
    for (int z = -2; z < 2; ++z) level.blocks.Set({x, -1, z}, 2);
  level.Resize({2, 2});
  EXPECT_THAT(level.blocks.GetCells(), UnorderedElementsAre(Vector3Int(-1, -1, -1), Vector3Int(-1, -1, 0),
                                                            Vector3Int(0, -1, -1), Vector3Int(0, -1, 0)));
  level.Resize({4, 2});
  EXPECT_EQ(level.blocks.GetCells().size(), 8u);
  EXPECT_EQ(level.blocks.Get({0, -1, 0}), 2);
  EXPECT_EQ(level.blocks.Get({1, -1, 0}), 1);
}

TEST_F(LevelsTest, ATemplateMakesWorldsOfTheirOwn) {
  auto source = Make<TopDownLevel>("TopDown");
  source->wallsEnabled = true;
  source->theme = "forest";
  source->tiles.Set({0, 0}, 1);
  auto level = std::make_shared<LevelTemplate>();
  level->Initialize(*source);
  level->ambientSound = "Birds";
  WorldTemplate worlds;
  worlds.worldPrototype = worlds.cameraPrototype = prototype;
  EXPECT_EQ(worlds.CreateWorld({}, library), nullptr);
  prototype->AddProperty(settings);
  worlds.levels = {level};

  TakeJournal();
  const auto first = worlds.CreateWorld({2, -1}, library);
  EXPECT_THAT(TakeJournal(), ElementsAre("walls", "theme forest", "horizon Sea", "sound Birds"));
  const auto second = worlds.CreateWorld({}, library);
  EXPECT_EQ(first->Position(), Vector2Int(2, -1));
  EXPECT_EQ(first->AmbientSound(), "Birds");
  EXPECT_NE(first->Guid(), second->Guid());
  EXPECT_NE(first->Level()->guid, second->Level()->guid);
  EXPECT_EQ(library.GetRuntime<TopDownLevel>(first->Level()->guid)->tiles.Get({0, 0}), 1);
  EXPECT_EQ(library.entities.Size(), 4u);
  EXPECT_NE(first->WorldEntity(), second->WorldEntity());
}

}  // namespace
}  // namespace Kelbo

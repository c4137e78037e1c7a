#include "Behaviours/WorldProperties.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Content/WorldLooks.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Runtime/CameraManager.h"
#include "Tables/ColorLibrary.h"
#include "Tables/MaterialData.h"
#include "tests/Behaviours/OutcomeGame.h"

namespace Kelbo {
namespace {

// The meadow's own entity, whose settings change while the game runs.
class WorldSettingsTest : public OutcomeGame {
 protected:
  WorldSettingsTest() {
    RegisterWorldLooks(app.assets);
    RegisterWorldProperties(app.assets);
    settings = AddEntity<>("Meadow");
  }
  template <class Kind>
  void Place(const Settings& values = {}) {
    Give<Kind>(*settings, values);
    Start();
    placed = &GetStage().CreateInstance(settings, Engine::Vector3());
    placed->StartInstance(Controller().GetGame());
  }
  template <class Kind>
  void Set(const char* key, const RuleValue& value) {
    const auto kind = app.assets.Get<Kind>();
    kind->GetInstanceProperty(*placed)->SetParameter(Guids::DeriveGuid(kind->guid, key), value);
  }
  World& Meadow() { return *play.rooms->CurrentWorld(); }
  VoxelLevel& Level() { return dynamic_cast<VoxelLevel&>(*Meadow().Level()); }

  std::shared_ptr<Entity> settings;
  Engine::Ref<Instance> placed;
};

TEST_F(WorldSettingsTest, OnlyOtherWallsShowTheWorldAnew) {
  int rebuilds = 0;
  builder->onRebuild.Add([&] { ++rebuilds; });
  Place<PropertyWorldWalls>({{"wallsEnabled", Of(true)}});
  EXPECT_TRUE(Level().wallsEnabled);
  EXPECT_EQ(rebuilds, 2) << "at the start and for the walls";
  GetStage().CreateInstance(settings, Engine::Vector3());
  EXPECT_EQ(rebuilds, 2);
}

TEST_F(WorldSettingsTest, AFilterIsANamedOneOrMixed) {
  const auto& filter = app.assets.Get<CameraFilterPresetSO>()->presets.front();
  const auto& grading = Engine::RenderWorld::Get().grading;
  Place<PropertyWorldFilter>({{"filter", Of(filter.guid.c_str())}});
  ASSERT_EQ(Meadow().VisualEffects().size(), 1u);
  EXPECT_EQ(Meadow().VisualEffects()[0].filter, filter.guid);
  EXPECT_EQ(Meadow().VisualEffects()[0].Version, 0);
  EXPECT_EQ(grading.lookup, filter.lutTexture);
  EXPECT_FALSE(grading.adjusts);

  Set<PropertyWorldFilter>("saturation", Of(-60));
  Set<PropertyWorldFilter>("isUsingCustomFilter", Of(true));
  EXPECT_TRUE(Meadow().VisualEffects().empty());
  EXPECT_FALSE(grading.lookup);
  EXPECT_TRUE(grading.adjusts);
  EXPECT_EQ(grading.saturation, -60);
  EXPECT_EQ(grading.filter, Engine::Color::White);
  Set<PropertyWorldFilter>("isUsingCustomFilter", Of(false));
  EXPECT_EQ(grading.lookup, filter.lutTexture);
  EXPECT_FALSE(grading.adjusts);
}

TEST_F(WorldSettingsTest, TheSunTurnsAndKeepsItsHeight) {
  const auto& sun = play.rooms->directionalLight;
  const Engine::Vector3 before = sun->GetTransform().Euler();
  Place<PropertyWorldLight>({{"direction", Of(135)}, {"renderShadows", Of(false)}});
  EXPECT_NEAR(sun->GetTransform().Euler().y, 135, 1e-3);
  EXPECT_NEAR(sun->GetTransform().Euler().x, before.x, 1e-3);
  EXPECT_FALSE(sun->castsShadows);
  const Engine::Color full = Engine::RenderWorld::Get().environment.ambientSky;
  Set<PropertyWorldLight>("ambientIntensity", Of(-0.2f));
  EXPECT_EQ(Engine::RenderWorld::Get().environment.ambientSky.r, 0);
  Set<PropertyWorldLight>("ambientIntensity", Of(1.7f));
  EXPECT_EQ(Engine::RenderWorld::Get().environment.ambientSky, full);
}

TEST_F(WorldSettingsTest, HorizonAndSkyShowAtOnce) {
  const auto water = app.assets.Get<MaterialData>("horizon/water");
  Place<PropertyWorldHorizon>({{"horizon", RuleValue(water)}, {"height", Of(-2)}});
  EXPECT_EQ(Level().horizon.horizon, water);
  EXPECT_EQ(play.rooms->horizonBuilder->GetTransform().Position().y, -2);

  Give<PropertyWorldSky>(*settings);
  placed = &GetStage().CreateInstance(settings, Engine::Vector3());
  const auto& sky = Engine::RenderWorld::Get().environment.sky;
  ASSERT_TRUE(sky);
  const Engine::Color day = sky->GetColor("_Top");
  Set<PropertyWorldSky>("colorTop", RuleValue(std::make_shared<ColorData>(Engine::Color::Red)));
  EXPECT_EQ(sky->GetColor("_Top"), day);
  Set<PropertyWorldSky>("isUsingCustomColors", Of(true));
  EXPECT_EQ(sky->GetColor("_Top"), Engine::Color::Red);
}

TEST_F(WorldSettingsTest, WhatALevelStoresReachesItsEntity) {
  for (const auto& kind : {app.assets.Get<Property>("WorldWalls"), app.assets.Get<Property>("WorldHorizon")})
    Give(*settings, kind);
  Level().wallsEnabled = true;
  Level().horizon = {app.assets.Get<MaterialData>("horizon/sand"), 7};
  Level().InjectDataInto(*settings);
  Start();
  Level().wallsEnabled = false;
  Level().horizon = {};
  GetStage().CreateInstance(settings, Engine::Vector3());
  EXPECT_TRUE(Level().wallsEnabled);
  EXPECT_EQ(Level().horizon.horizon->displayName, "Sand");
  EXPECT_EQ(Level().horizon.height, 7);
}

TEST_F(WorldSettingsTest, RulesLearnWhereTheWorldLies) {
  Meadow().MoveTo({2, -1});
  Place<PropertyWorldMetadata>();
  const auto kind = app.assets.Get<PropertyWorldMetadata>();
  EXPECT_EQ(kind->GetInstanceProperty(*placed)
                ->GetParameter(Guids::DeriveGuid(kind->guid, "location"))
                .GetValue<Engine::Vector3>(),
            Engine::Vector3(2, -1, 0));
}

}  // namespace
}  // namespace Kelbo

/*
 * Checks what changes health, what happens when it runs out, and what else removes an instance:
 * falling, age, a healer being used up or a burst. Properties are given to entities before Start,
 * then time is run or bodies are brought together, and the health or the presence of an instance
 * is read. Checkpoints are stored and loaded in between to see which timers go on and which begin
 * anew.
 */
#include "Behaviours/MovableProperties.h"
#include "Runtime/LayerData.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "tests/Behaviours/OutcomeGame.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class HealthTest : public OutcomeGame {};

TEST_F(HealthTest, HitsCountOncePerMomentAndHealingAlways) {
  Give<PropertyHealth>(*hero, {{"healthPoints", Of(10)}});
  Start();
  auto& health = HealthOf("hero");
  // Each step waits, sets the health and compares. 7.9 is cut to 7. The 3 comes 0.1 seconds after
  // that hit and is ignored, while the 9 heals at once. The 5 comes 0.25 seconds after the hit and
  // counts, the 4 too soon after it does not. 50 is capped at 10, and -5 ends at 0, directly after
  // healing, so healing does not shield from a hit.
  const struct {
    float wait, points, expected;
  } steps[] = {{0, 7.9f, 7},  {0.1f, 3, 7},    {0, 9, 9}, {0.15f, 5, 5},
               {0.05f, 4, 5}, {0.25f, 50, 10}, {0, -5, 0}};
  for (const auto& step : steps) {
    RunSeconds(step.wait);
    health.SetHealth(step.points);
    EXPECT_EQ(health.Health(), step.expected) << step.points;
    EXPECT_EQ(Controller().GetGame().PlayerHealth(), step.expected);
    EXPECT_FLOAT_EQ(Controller().GetGame().PlayerHealthNormalized(), step.expected / 10);
  }
}

TEST_F(HealthTest, APlayerWithoutHealthHasNone) {
  Start();
  EXPECT_EQ(Controller().GetGame().PlayerHealth(), 0);
  // Without a health property there is no maximum to divide by, and the share is 0 as well.
  EXPECT_EQ(Controller().GetGame().PlayerHealthNormalized(), 0);
}

TEST_F(HealthTest, AnInstanceWithMoreOfItsOwnIsHealedToThat) {
  Give<PropertyHealth>(*coin, {{"healthPoints", Of(3)}});
  WorldData meadow;
  // The world is written out, given an override for one instance and read back before Start, so
  // that coin 1 begins with 8 while its entity says 3.
  play.rooms->CurrentWorld()->WriteTo(meadow);
  const auto kind = app.assets.Get<PropertyHealth>();
  ParameterOverrideData& own = meadow.instances.at(2).overrides.emplace_back();
  own.propertyGuid = kind->guid;
  // The parameter is found by a guid derived from the property's guid and the parameter's name.
  own.parameter = ParameterData{{}, Guids::DeriveGuid(kind->guid, "healthPoints"), 8.0};
  play.rooms->CurrentWorld()->ReadFrom(meadow, library);
  Start();
  ASSERT_EQ(HealthOf("coin 1").Health(), 8);
  // Below its maximum when stored, so after the load the limit of 8 has to come from the override
  // and not from the current health.
  HealthOf("coin 1").SetHealth(5);
  Controller().checkpoint->Store(Controller().GetGame());
  Controller().checkpoint->Load(Controller().GetGame());
  HealthOf("coin 1").SetHealth(20);
  EXPECT_EQ(HealthOf("coin 1").Health(), 8);
  HealthOf("coin 2").SetHealth(20);
  EXPECT_EQ(HealthOf("coin 2").Health(), 3);
}

TEST_F(HealthTest, WithoutHealthThePlayerLosesAndOthersAreGone) {
  Give<PropertyHealth>(*hero);
  Give<PropertyHealth>(*coin);
  Start();
  HealthOf("coin 1").SetHealth(0);
  Frame();
  EXPECT_FALSE(IsThere("coin 1"));
  EXPECT_EQ(Controller().GetResult(), Result::InProgress);
  HealthOf("hero").SetHealth(0);
  RunSeconds(0.1f);
  // The player is not removed like the coin: its end is the end of the game.
  EXPECT_TRUE(IsThere("hero"));
  EXPECT_EQ(Controller().GetResult(), Result::Lose);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(HealthTest, HealthChangesByItself) {
  Give<PropertyHealth>(*hero, {{"healthPoints", Of(10)}});
  Give<PropertyHealthTimer>(*hero, {{"amount", Of(-1)}, {"interval", Of(1)}});
  Give<PropertyHealth>(*coin, {{"healthPoints", Of(10)}});
  Give<PropertyDrown>(*coin, {{"damage", Of(2)}});
  Start();
  // Low enough to drown, while coin 2 stays where it is and keeps its health.
  Find("coin 1").SetPosition({9, -1.5f, 0});
  RunSeconds(0.9f);
  EXPECT_EQ(HealthOf("hero").Health(), 10);
  RunSeconds(1.6f);
  // After 2.5 seconds the hero has lost 1 twice. The coin has lost 2 twice, which leaves 6.
  EXPECT_EQ(HealthOf("hero").Health(), 8);
  EXPECT_EQ(HealthOf("coin 1").Health(), 6);
  EXPECT_EQ(HealthOf("coin 2").Health(), 10);
  Find("coin 1").SetPosition({9, 0, 0});
  RunSeconds(3);
  EXPECT_EQ(HealthOf("coin 1").Health(), 6);
}

// Whoever was hit at once after each load could never go on.
TEST_F(HealthTest, AfterACheckpointTimeGoesOnFromWhereItWas) {
  Give<PropertyHealth>(*hero, {{"healthPoints", Of(10)}});
  Give<PropertyHealthTimer>(*hero, {{"amount", Of(-1)}, {"interval", Of(2)}});
  Start();
  RunSeconds(3.1f);
  // Stored at 3.1 seconds: one loss at 2, the next due at 4. After each load 0.7 seconds reach 3.8
  // and leave 9, and 0.4 more reach 4.2 and leave 8.
  Controller().checkpoint->Store(Controller().GetGame());
  for (int load = 0; load < 2; ++load) {
    Controller().SetEndOfFrameAction(EndOfFrameAction::LoadCheckpoint);
    RunSeconds(0.7f);
    EXPECT_EQ(HealthOf("hero").Health(), 9);
    RunSeconds(0.4f);
    EXPECT_EQ(HealthOf("hero").Health(), 8);
  }
}

TEST_F(HealthTest, WhatFallsOutOfTheWorldOrGetsTooOldIsGone) {
  Give<PropertyFall>(*hero, {{"height", Of(-5)}});
  Give<PropertyFall>(*coin, {{"height", Of(-5)}});
  Give<PropertyLifetime>(*gate, {{"time", Of(1)}});
  Start();
  Find("coin 1").SetPosition({0, -6, 0});
  Find("coin 2").SetPosition({0, -4, 0});
  RunSeconds(0.95f);
  EXPECT_FALSE(IsThere("coin 1"));
  EXPECT_TRUE(IsThere("coin 2"));
  Controller().checkpoint->Store(Controller().GetGame());
  // The gate is 0.95 seconds old here. Its age is not kept, so it lasts a full second from the
  // load and is gone 1.1 seconds after it.
  Controller().checkpoint->Load(Controller().GetGame());
  RunSeconds(0.95f);
  EXPECT_TRUE(IsThere("gate in")) << "its time begins anew";
  // With a checkpoint left, the hero's fall below would start again from it instead of losing.
  Controller().checkpoint->Clear();
  RunSeconds(0.15f);
  EXPECT_FALSE(IsThere("gate in"));
  Find("hero").SetPosition({0, -6, 0});
  Frame();
  EXPECT_EQ(Controller().GetResult(), Result::Lose);
}

TEST_F(HealthTest, TouchingHurtsThoseWhoAreMeant) {
  Give<PropertyHealth>(*hero, {{"healthPoints", Of(5)}});
  Give<PropertyDamager>(*gate, {{"damage", Of(2)}, {"canDamage", ListOf({hero.get(), coin.get()})}});
  Start();
  RunSeconds(0.1f);
  // The coin may be damaged but has no health, so the hit on it ends up in the log.
  Find("coin 1").SetPosition(Find("gate in").GetTransform().Position());
  Touch("hero", "gate in");
  EXPECT_EQ(HealthOf("hero").Health(), 3);
  // It stays in touch, which hurts no more.
  RunSeconds(1);
  EXPECT_EQ(HealthOf("hero").Health(), 3);
  EXPECT_THAT(TakeLog(), ElementsAre("Property missing on instance of type coin 1"));
}

TEST_F(HealthTest, AHealerHealsOnceAndABombBurstsOnWhatIsSolid) {
  Give<PropertyHealth>(*hero, {{"healthPoints", Of(5)}});
  Give<PropertyHealer>(*coin, {{"amount", Of(2)}});
  Give<PropertyExplode>(*gate);
  Start();
  // Low enough that the 2 points are added in full: 1 becomes 3, below the limit of 5.
  HealthOf("hero").SetHealth(1);
  Touch("hero", "coin 1");
  EXPECT_EQ(HealthOf("hero").Health(), 3);
  EXPECT_FALSE(IsThere("coin 1"));
  EXPECT_TRUE(IsThere("coin 2"));
  EXPECT_TRUE(IsThere("gate in"));
  Touch("gate in", "coin 2");
  EXPECT_FALSE(IsThere("gate in"));
}

TEST_F(HealthTest, AShotBurstsOnAWall) {
  // Has to come before the lookups by name, which include the movable kinds.
  RegisterMovableProperties(app.assets);
  const auto shot = AddEntity<>("Shot");
  for (const char* kind : {"Collisions", "Effects", "Audio", "Movable", "MoveForward", "Explode"})
    Give(*shot, app.assets.Get<Property>(kind));
  Start();
  auto& wall = app.scenes.Active().Create("Wall").AddComponent<Engine::BoxCollider>();
  wall.Object().SetLayer(LayerData::Terrain);
  // One deep and centred at z = 5, so its near side is at 4.5.
  wall.SetSize({9, 9, 1});
  wall.GetTransform().SetPosition({50, 0, 5});
  behaviours.onStart["Shot"] = [](Instance& made, Game&) {
    made.Object().AddChild("Ball").AddComponent<Engine::SphereCollider>();
    // The collider is added after the instance was built, so a reload is needed for its contacts
    // to be noticed.
    made.ReloadInstance();
  };
  // Started far from the other bodies, so that the wall is what it meets. The Ref turns empty once
  // the shot is destroyed.
  const Engine::Ref<Instance> made = &Controller().GetGame().Spawn(shot, {50, 0, 0});
  RunSeconds(1);
  EXPECT_TRUE(made);
  RunSeconds(1);
  EXPECT_FALSE(made);
}

}  // namespace
}  // namespace Kelbo

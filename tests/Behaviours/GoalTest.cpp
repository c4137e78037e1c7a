/*
 * Plays short games to see how they are won, lost, resumed from a checkpoint, and how things
 * appear, vanish, swap or speak during them. A test gives properties to entities before Start,
 * then brings about touches, removals or elapsed time and reads the result. Contacts count when
 * they begin, so the hero is moved away before it touches the same thing again. Targets are
 * counted over all worlds, which is why several tests also empty the cave.
 */
#include "Engine/Scene/Template.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Storage/GameValues.h"
#include "tests/Behaviours/OutcomeGame.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class GoalTest : public OutcomeGame {
 protected:
  Result GetResult() { return Controller().GetResult(); }
  // The frame after the removal gives the goal a chance to notice it.
  void Remove(std::string_view guid) {
    GetStage().Destroy(Find(guid));
    Frame();
  }
};

TEST_F(GoalTest, CollectEverythingInAllWorldsThenGetToTheGate) {
  Give<PropertyGoal>(*game, {{"collectTargets", ListOf({coin.get()})}, {"reachTarget", Of(gate)}});
  Start();
  std::vector<std::string> messages;
  Controller().onMessage.Add([&](const std::string& text) { messages.push_back(text); });
  Remove("coin 1");
  Touch("hero", "gate in");
  // Coin 2 here and coin 3 in the cave are left, which makes two.
  EXPECT_THAT(messages, ElementsAre("Still to collect: 2")) << "one lies in the cave";
  Remove("coin 2");
  Find("hero").SetPosition({9, 0, 0});
  RunSeconds(0.1f);
  // The world is stored before it is left, so that its removed coins stay removed while the cave
  // is played.
  Controller().SaveCurrentWorld();
  Controller().SetWorld("cave", {9, 0, 0});
  Remove("coin 3");
  // All coins are gone, but with a gate to reach that alone does not win.
  EXPECT_EQ(GetResult(), Result::InProgress);
  Touch("hero", "gate out");
  EXPECT_EQ(GetResult(), Result::Win);
}

TEST_F(GoalTest, WithoutAGateItIsWonWhenAllAreGone) {
  Give<PropertyGoal>(*game, {{"defeatTargets", ListOf({gate.get()})}});
  Start();
  Remove("gate in");
  EXPECT_EQ(GetResult(), Result::InProgress);
  // One gate lies in each world, so the game goes on until the one in the cave is gone, too.
  Controller().SaveCurrentWorld();
  Controller().SetWorld("cave", {});
  Remove("gate out");
  Frame();
  EXPECT_EQ(GetResult(), Result::Win);
}

TEST_F(GoalTest, AGameWithNothingToDoGoesOn) {
  Give<PropertyGoal>(*game);
  Start();
  Frame();
  EXPECT_EQ(GetResult(), Result::InProgress);
  EXPECT_THAT(TakeLog(), ElementsAre("InstancePropertyGoal has no goal set, so the game cannot be won/lost"));
}

TEST_F(GoalTest, TheClockEndsTheRun) {
  Give<PropertyGameTimer>(*game, {{"interval", Of(2)}, {"isCountDownTimer", Of(true)}});
  Start();
  RunSeconds(0.5f);
  // 1.5 seconds are left and the timer shows whole seconds, rounded down to 1. The run is still on
  // after 1.9 seconds and lost after 2.05.
  EXPECT_EQ(Controller().GetGame().GetTimer(), 1);
  RunSeconds(1.4f);
  EXPECT_EQ(GetResult(), Result::InProgress);
  RunSeconds(0.15f);
  EXPECT_EQ(GetResult(), Result::Lose);
}

TEST_F(GoalTest, WhoLosesLearnsWhy) {
  Give<PropertyGameTimer>(*game, {{"interval", Of(9)}, {"isCountDownTimer", Of(true)}});
  Give<PropertyHealth>(*hero);
  Give<PropertyFall>(*hero, {{"height", Of(-10)}});
  // A reference to the shared text, so it shows the current reason each time it is read.
  const std::string& why = app.assets.Get<GameEndText>()->whyLost;
  Start();
  // Each case begins with a restart, which clears the last reason and winds the clock back, so the
  // cases do not use up each other's nine seconds. The reason is returned as a copy, since auto
  // drops the reference.
  const auto lose = [&](const auto& how) {
    Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
    RunSeconds(0.1f);
    EXPECT_EQ(why, "") << "that was the run before";
    how();
    RunSeconds(0.1f);
    EXPECT_EQ(GetResult(), Result::Lose);
    return why;
  };
  EXPECT_EQ(lose([&] { HealthOf("hero").SetHealth(0); }), "No health is left.");
  EXPECT_THAT(lose([&] {
                Find("hero").SetPosition({0, -20, 0});
              }),
              testing::EndsWith("fell out of the world."));
  EXPECT_EQ(lose([&] { RunSeconds(9); }), "The time is up.");
  EXPECT_EQ(lose([&] { Controller().EndGame(Result::Lose); }), "") << "a rule says it itself";
}

TEST_F(GoalTest, AClockWithoutALimitCountsUp) {
  // An interval of 0 means no limit, and the countdown flag then has no effect: after 1.1 seconds
  // the timer shows 1.
  Give<PropertyGameTimer>(*game, {{"interval", Of(0)}, {"isCountDownTimer", Of(true)}});
  Start();
  RunSeconds(1.1f);
  EXPECT_EQ(GetResult(), Result::InProgress);
  EXPECT_EQ(Controller().GetGame().GetTimer(), 1);
}

TEST_F(GoalTest, TheLastWordsBelongToTheirGame) {
  Give<PropertyGameEndText>(*game, {{"text", Of("Well done")}});
  const auto text = app.assets.Get<GameEndText>();
  Start();
  EXPECT_EQ(text->text, "Well done");
  // The text lives in a shared asset, so stopping has to empty it or the next game would show it.
  Controller().Stop();
  EXPECT_EQ(text->text, "");
}

TEST_F(GoalTest, WhoLosesStartsAgainFromTheCheckpoint) {
  Give<PropertyHealth>(*hero);
  Give<PropertyCheckpoint>(*gate, {{"trigger", Of(hero)}});
  Give<PropertyHealer>(*coin);
  Start();
  RunSeconds(0.1f);
  // Uses up coin 1 before the checkpoint is stored, so that it has to be missing after the load as
  // well.
  Touch("hero", "coin 1");
  Touch("hero", "gate in");
  ASSERT_TRUE(Controller().checkpoint->HasCheckpoint());
  // Remembered to show that loading turns the clock back. Without that, the second that follows
  // would still be counted.
  const float time = Controller().GetGame().elapsedTime;
  Find("hero").SetPosition({9, 0, 0});
  RunSeconds(1);
  HealthOf("hero").SetHealth(0);
  Frame();
  // With a checkpoint stored, losing all health loads it instead of ending the game.
  EXPECT_EQ(GetResult(), Result::InProgress);
  EXPECT_EQ(HealthOf("hero").Health(), 3);
  EXPECT_LE(Controller().GetGame().elapsedTime, time);
  EXPECT_FALSE(IsThere("coin 1"));
  // It was used, though the hero stands in it again.
  Controller().checkpoint->Clear();
  RunSeconds(0.1f);
  EXPECT_FALSE(Controller().checkpoint->HasCheckpoint());
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(GoalTest, CheckpointsReachedTogetherAreAllStoredAsUsed) {
  for (const auto& entity : {coin, gate}) Give<PropertyCheckpoint>(*entity, {{"trigger", Of(hero)}});
  Start();
  RunSeconds(0.1f);
  // Coin 1 is laid on the gate, so the hero reaches two checkpoints in the same frame. Were the
  // state stored before both are marked as used, the load would bring one back unused.
  Find("coin 1").SetPosition(Find("gate in").GetTransform().Position());
  Touch("hero", "gate in");
  ASSERT_TRUE(Controller().checkpoint->HasCheckpoint());
  Controller().SetEndOfFrameAction(EndOfFrameAction::LoadCheckpoint);
  Frame();
  // Emptied so that a checkpoint stored again by either of them would show.
  Controller().checkpoint->Clear();
  RunSeconds(0.1f);
  EXPECT_FALSE(Controller().checkpoint->HasCheckpoint());
}

TEST_F(GoalTest, WhoIsDyingStoresNoCheckpoint) {
  Give<PropertyHealth>(*hero, {{"healthPoints", Of(3)}});
  Give<PropertyCheckpoint>(*gate, {{"trigger", Of(hero)}});
  Start();
  RunSeconds(1);
  // The hero's health is gone in the very frame in which it reaches the gate. A state stored then
  // would bring back a hero without health at each load.
  behaviours.onUpdate["Hero"] = [](Instance& hero, Game&) {
    if (hero.GetProperty<InstanceCollisions>()->HasCollided())
      hero.GetProperty<InstancePropertyHealth>()->SetHealth(0);
  };
  Touch("hero", "gate in");
  EXPECT_FALSE(Controller().checkpoint->HasCheckpoint());
}

// ---- What comes, goes, shows and hides

class SpawnTest : public OutcomeGame {
 protected:
  // Counts in the current world alone.
  int Count(const std::shared_ptr<Entity>& entity) { return GetStage().GetInstanceCount(*entity); }
};

TEST_F(SpawnTest, WhatIsSpawnedNeverSpawnsNotEvenAfterACheckpoint) {
  Give<PropertySpawn>(*gate, {{"entity", Of(gate)}, {"interval", Of(1)}});
  Start();
  RunSeconds(0.95f);
  EXPECT_EQ(Count(gate), 1);
  RunSeconds(2.15f);
  // Three spawns in 3.1 seconds and the first gate make four. If the spawned gates spawned as
  // well, there would be more.
  EXPECT_EQ(Count(gate), 4);
  Controller().checkpoint->Store(Controller().GetGame());
  Controller().SetEndOfFrameAction(EndOfFrameAction::LoadCheckpoint);
  RunSeconds(1.1f);
  // The clock goes on from 3.1 to about 4.2, so the first gate spawns once more, at 4. Five shows
  // that the others are still known as spawned after the load.
  EXPECT_EQ(Count(gate), 5);
}

TEST_F(SpawnTest, ASwitchSwapsAllOfAKind) {
  Give<PropertySwapEntitiesOnCollision>(
      *gate, {{"collideWithEntity", Of(hero)}, {"targetEntity", Of(coin)}, {"replaceWithEntity", Of(gate)}});
  Start();
  RunSeconds(0.1f);
  // A copy, because the coin is gone when the place is compared.
  const auto place = Find("coin 2").GetTransform().Position();
  // Size and rotation are changed to show that the replacement takes over the place but not these.
  Find("coin 2").SetSize(3);
  Find("coin 2").SetRotation({0, 90, 0});
  Touch("hero", "gate in");
  EXPECT_EQ(Count(coin), 0);
  // The gate that was there and one for each of the two coins.
  EXPECT_EQ(Count(gate), 3);
  EXPECT_TRUE(GetStage().HasInstanceAtPosition(*gate, place));
  const Instance& made = *GetStage().GetInstances(*gate).back();
  EXPECT_EQ(made.GetTransform().LocalScale(), Engine::Vector3::One);
  EXPECT_EQ(made.GetTransform().Euler().y, 0);
}

TEST_F(SpawnTest, ASwapSwitchWithoutSettingsSaysSoAndGoes) {
  Give<PropertySwapEntitiesOnCollision>(*gate);
  Start();
  EXPECT_EQ(TakeLog().size(), 2u);
  EXPECT_EQ(Find("gate in").GetProperty<InstancePropertySwapEntitiesOnCollision>(), nullptr);
}

TEST_F(SpawnTest, ThingsAppearWhenTheirTimeHasCome) {
  Give<PropertySetActiveAfter>(*gate, {{"defeatTargets", ListOf({coin.get()})}});
  Start();
  Frame();
  EXPECT_FALSE(Find("gate in").Object().IsActive());
  GetStage().Destroy(Find("coin 1"));
  GetStage().Destroy(Find("coin 2"));
  RunSeconds(0.1f);
  EXPECT_FALSE(Find("gate in").Object().IsActive()) << "the other world has one, too";
  // Empties the stored cave directly, without going there.
  Controller().roomManager->GetWorld("cave")->ReplaceInstances({});
  RunSeconds(0.1f);
  EXPECT_TRUE(Find("gate in").Object().IsActive());
}

TEST_F(SpawnTest, AClosedDoorOpensWithoutAWord) {
  // With shouldSetActive false the gate begins visible and is hidden once both conditions hold: no
  // coins left and the hero at the gate.
  Give<PropertySetActiveAfter>(
      *gate,
      {{"shouldSetActive", Of(false)}, {"collectTargets", ListOf({coin.get()})}, {"reachTarget", Of(gate)}});
  Start();
  RunSeconds(0.1f);
  // A goal would tell the player what is still to collect. Here any message fails the test.
  Controller().onMessage.Add([](const std::string& text) { ADD_FAILURE() << text; });
  Controller().roomManager->GetWorld("cave")->ReplaceInstances({});
  Touch("hero", "gate in");
  // Touched too early: coin 1 and coin 2 are still there.
  EXPECT_TRUE(Find("gate in").Object().IsActive());
  for (const char* each : {"coin 1", "coin 2"}) GetStage().Destroy(Find(each));
  Find("hero").SetPosition({9, 0, 0});
  RunSeconds(0.1f);
  Touch("hero", "gate in");
  EXPECT_FALSE(Find("gate in").Object().IsActive());
}

// Otherwise whoever hides while it is touched would be touched for ever.
TEST_F(SpawnTest, WhatIsHiddenForgetsWhatTouchedIt) {
  Start();
  RunSeconds(0.1f);
  behaviours.onUpdate["Coin"] = [](Instance& instance, Game&) {
    if (instance.GetProperty<InstanceCollisions>()->CollidesWithPlayer()) instance.Object().SetActive(false);
  };
  Touch("hero", "coin 1");
  ASSERT_FALSE(Find("coin 1").Object().IsActive());
  // Asked after the coin has hidden itself, when it must no longer report the hero.
  EXPECT_FALSE(Touched("coin 1").CollidesWithPlayer());
}

// Collects the spoken texts instead of showing them. The list is static because the template
// builds the bubbles, so a test has no object to ask, and it has to be cleared before use.
class Bubble final : public Engine::Component, public IDialogue {
 public:
  void FlashDialogue(const std::string& text, float) override { said.push_back(text); }
  static inline std::vector<std::string> said;
};

TEST_F(SpawnTest, SpeakersDoNotRepeatThemselvesAtOnce) {
  Bubble::said.clear();
  app.assets.Declare<Engine::Template>("Dialogue", [](Engine::Template& bubble) {
    bubble.builder = [](Engine::SceneObject& object) { object.AddComponent<Bubble>(); };
  });
  Give<PropertyDialogue>(*gate, {{"text", Of("Hello")}});
  Start();
  RunSeconds(0.1f);
  const auto greet = [&] {
    Find("hero").SetPosition({9, 0, 0});
    RunSeconds(0.1f);
    Touch("hero", "gate in");
  };
  greet();
  // The second greeting comes a moment after the first and stays silent. Three seconds later the
  // gate speaks again.
  greet();
  EXPECT_THAT(Bubble::said, ElementsAre("Hello"));
  RunSeconds(3);
  greet();
  EXPECT_EQ(Bubble::said.size(), 2u);
}

}  // namespace
}  // namespace Kelbo

/*
 * Plays whole games frame by frame and checks their course: the start, updates, spawning,
 * destruction, changes of world, pauses, checkpoints, restarts and limits. PlayGame supplies a
 * small game with the worlds "meadow" and "cave", and behaviours into which a test hooks its own
 * functions. A test usually prepares entities or worlds, calls Start, then alternates calls to the
 * controller with frames and compares names, counters and the log. What is set as an end-of-frame
 * action shows its effect only after the next frame, so such a call is followed by RunFrame before
 * anything is checked.
 */
#include <gmock/gmock.h>

#include "Database/CurrentGame.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Scene/Template.h"
#include "RuleSystem/RuleEventBus.h"
#include "Runtime/BatchedLineRenderer.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/Inventory.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/TagRegistry.h"
#include "Storage/GameValues.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::UnorderedElementsAre;

class PlayTest : public testing::Test, public PlayGame {};

TEST_F(PlayTest, AGameStartsWithItsPlayerAndItself) {
  int plays = 0;
  Controller().onPlay.Add([&] { ++plays; });
  Start();
  EXPECT_EQ(plays, 1);
  EXPECT_EQ(builder->shown, "meadow");
  EXPECT_THAT(Names(), ElementsAre("hero", "gate in", "coin 1", "coin 2", "Game_1"));
  EXPECT_EQ(GetStage().player, &Find("hero"));
  // Start alone runs no update; the first frame does.
  EXPECT_EQ(Find("coin 1").state, ExecutionState::Started);
  app.RunFrame();
  EXPECT_EQ(Find("coin 1").state, ExecutionState::Update);
}

TEST_F(PlayTest, WhoEntersAWorldWithoutThePlayerStandsAtItsPortal) {
  // The cave has no hero of its own, so the start has to bring one. It appears at x 20, where
  // portals into the cave lead.
  play.rooms->SetWorld(play.rooms->GetWorld("cave"));
  Start();
  ASSERT_TRUE(GetStage().player);
  EXPECT_EQ(GetStage().player->GetTransform().Position().x, 20);
}

TEST_F(PlayTest, SpawnedInstancesRunInTheSameFrameAfterThoseOfTheirPass) {
  std::vector<std::string> order;
  behaviours.onUpdate["Coin"] = [&](Instance& instance, Game& run) {
    order.push_back(instance.Name());
    // The first four updates spawn one coin each. The two placed coins make Coin_1 and Coin_2,
    // which run next in the same frame and make Coin_3 and Coin_4. By then there are five entries,
    // and nobody spawns any more.
    if (order.size() < 5) run.Spawn(coin, {});
  };
  Start();
  app.RunFrame();
  EXPECT_THAT(order, ElementsAre("coin 1", "coin 2", "Coin_1", "Coin_2", "Coin_3", "Coin_4"));
  // Five entries beforehand keep everyone from spawning, so the six coins add just one entry each.
  order.assign(5, "");
  app.RunFrame();
  EXPECT_EQ(order.size(), 5u + 6);
}

TEST_F(PlayTest, AnEndlessChainOfSpawnsEndsTheFrameAndGoesOnInTheNext) {
  bool spawns = true;
  int updates = 0;
  // The hero makes the first coin and each coin the next, so each pass has a single new instance
  // to update.
  behaviours.onUpdate["Hero"] = behaviours.onUpdate["Coin"] = [&](Instance&, Game& run) {
    ++updates;
    if (spawns) run.Spawn(coin, {});
  };
  // Without the placed coins the count is exact: the hero and 1000 coins update in the first
  // frame, and the coin made by the last of them has to wait.
  play.rooms->CurrentWorld()->RemoveInstances(*coin);
  Start();
  app.RunFrame();
  EXPECT_EQ(updates, 1001);
  EXPECT_THAT(TakeLog(), ElementsAre("Update batches exceeded 1000."));
  spawns = false;
  updates = 0;
  app.RunFrame();
  // The hero and 1001 coins, the one that had to wait among them.
  EXPECT_EQ(updates, 1002);
}

TEST_F(PlayTest, WhatFailsStopsNobodyElseAndIsLoggedOnce) {
  std::vector<std::string> order;
  behaviours.onStart["Gate"] = [](Instance&, Game&) { throw Engine::Error("no start"); };
  behaviours.onUpdate["Hero"] = [&](Instance&, Game& run) {
    // What was done before the error stays done: the coin is there although the hero then fails.
    if (order.empty()) run.Spawn(coin, {});
    throw Engine::Error("broken");
  };
  behaviours.onStep["Game"] = [](Instance&, Game&) { throw Engine::Error("slipped"); };
  behaviours.onUpdate["Coin"] = [&](Instance& instance, Game&) { order.push_back(instance.Name()); };
  Start();
  app.RunFrame();
  EXPECT_THAT(order, ElementsAre("coin 1", "coin 2", "Coin_1"));
  app.RunFrames(5);
  // Three coins in six frames. The hero failed in each of these frames as well, and yet its error
  // is in the log once.
  EXPECT_EQ(order.size(), 18u);
  EXPECT_THAT(TakeLog(), UnorderedElementsAre("gate in: no start", "hero: broken", "Game_1: slipped"));
}

TEST_F(PlayTest, DestroyedInstancesCountUntilTheEndOfTheFrame) {
  auto gone = std::make_shared<int>();  // the scene's end raises it, too
  GetStage().onInstanceDestroyed.Add([gone](Instance&) { ++*gone; });
  behaviours.onUpdate["Hero"] = [&](Instance&, Game& run) {
    Stage& stage = *run.GetStage();
    Instance* first = stage.GetInstanceByGuid("coin 1");
    if (!first) return;
    // A child goes with its parent, so destroying the first takes two instances. The repeated call
    // adds nothing to the number of events.
    stage.GetInstanceByGuid("coin 2")->SetParent(first);
    stage.Destroy(*first);
    stage.Destroy(*first);
    stage.GetInstanceByGuid("gate in")->SetParent(first);  // too late to go with it
    // The stage still counts both during the frame, while a world saved now leaves them out.
    EXPECT_EQ(stage.GetInstanceCount(*coin), 2);
    EXPECT_EQ(first->state, ExecutionState::Destroyed);
    // What is gone is not saved.
    run.SaveCurrentWorld();
    EXPECT_EQ(run.CurrentWorld()->GetInstanceCount(*coin), 0);
  };
  Start();
  app.RunFrame();
  EXPECT_EQ(*gone, 2);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 0);
  // The game counts over all its worlds: the meadow has none left, and the cave has one.
  EXPECT_EQ(Controller().GetGame().GetInstanceCount(*coin), 1);
  EXPECT_THAT(Names(), ElementsAre("hero", "gate in", "Game_1"));
}

TEST_F(PlayTest, AGameIsDecidedOnce) {
  std::vector<std::string> events;
  Controller().onGameWon.Add([&] { events.push_back("won"); });
  Controller().onGameLost.Add([&] { events.push_back("lost"); });
  Start();
  app.RunFrame();
  Controller().SetPaused(true);
  // A paused game can't be decided, so this passes without an event.
  Controller().WinGame();
  EXPECT_THAT(events, IsEmpty());
  Controller().SetPaused(false);
  Controller().WinGame();
  Controller().LoseGameOrLoadCheckpoint();
  EXPECT_THAT(events, ElementsAre("won"));
  EXPECT_THAT(TakeLog(), ElementsAre("Game result: Lose already called"));
  const float time = Controller().GetGame().elapsedTime;
  int updates = 0;
  behaviours.onUpdate["Hero"] = [&](Instance&, Game&) { ++updates; };
  app.RunFrames(3);
  // Instances go on updating after the decision, while the time of the game stands still.
  EXPECT_EQ(updates, 3);
  EXPECT_EQ(Controller().GetGame().elapsedTime, time);
}

TEST_F(PlayTest, ARestartGoesBackToTheStart) {
  auto values = app.assets.Get<GameValues>();
  values->SetValue("lives", 3);
  values->KeepForNextLevel(app.assets.Get<CurrentGame>()->Guid());
  int starts = 0;
  behaviours.onStart["Coin"] = [&](Instance&, Game&) { ++starts; };
  Start();
  app.RunFrames(5);
  // This reference stays valid over the restart, which resets the same game instead of making
  // another.
  Game& run = Controller().GetGame();
  run.AddScore(10);
  values->SetValue("lives", 0);
  GetStage().Destroy(Find("coin 1"));
  Find("hero").SetPosition({9, 9, 9});
  Find("coin 2").GetProperty<InstanceScript>()->number.SetValue(7);
  Controller().WinGame();
  app.RunFrame();
  // The restart outweighs the change to the cave that is asked for before the same frame.
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  Controller().SetNextWorld("cave", {});
  app.RunFrame();

  EXPECT_EQ(&Controller().GetGame(), &run);
  EXPECT_EQ(Controller().GetResult(), Result::InProgress);
  EXPECT_EQ(run.score, 0);
  EXPECT_EQ(run.elapsedTime, 0);
  // The value brought into the level comes back, not the 0 that was set during the run.
  EXPECT_EQ(values->GetValue("lives"), 3);
  // Two coins, each started once before and once after the restart.
  EXPECT_EQ(starts, 4);
  EXPECT_EQ(builder->shown, "meadow");
  EXPECT_EQ(Find("hero").GetTransform().Position().x, 1);
  EXPECT_EQ(Find("coin 2").GetProperty<InstanceScript>()->number.Value(), 0);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 2);
}

TEST_F(PlayTest, LosingGoesBackToTheCheckpoint) {
  int lost = 0;
  Controller().onGameLost.Add([&] { ++lost; });
  Start();
  // Portals don't let anybody through right after the start; 70 frames are a bit more than a
  // second.
  app.RunFrames(70);
  Controller().EnterPortal("gate in", *gate);
  Find("hero").SetPosition({25, 0, 0});
  Find("coin 3").GetProperty<InstanceScript>()->number.SetValue(5);
  Controller().GetGame().SetScore(3);
  // Saved with the next frame, so the checkpoint holds the cave and the values set just above.
  Controller().SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  app.RunFrame();
  const float time = Controller().GetGame().elapsedTime;

  // Loading has to undo all that follows here: the score, the change of world and the destroyed
  // coin.
  Controller().GetGame().SetScore(1);
  Controller().SetWorld("meadow", {});
  GetStage().Destroy(Find("coin 1"));
  app.RunFrames(5);
  std::vector<bool> loaded;
  behaviours.onUpdate["Hero"] = [&](Instance&, Game&) {
    loaded.push_back(Controller().HasLoadedCheckpoint());
  };
  // The load comes after the hero's update in the first of the three frames, so the hero sees the
  // flag in the second one only. This also leaves two frames of time on top of the saved time.
  Controller().LoseGameOrLoadCheckpoint();
  app.RunFrames(3);
  EXPECT_THAT(loaded, ElementsAre(false, true, false));
  EXPECT_EQ(lost, 0);
  EXPECT_EQ(builder->shown, "cave");
  EXPECT_EQ(Controller().GetGame().score, 3);
  EXPECT_NEAR(Controller().GetGame().elapsedTime, time + 2 / 60.f, 1e-4);
  EXPECT_EQ(Find("hero").GetTransform().Position().x, 25);
  EXPECT_EQ(Find("coin 3").GetProperty<InstanceScript>()->number.Value(), 5);
  EXPECT_EQ(play.rooms->GetWorld("meadow")->GetInstanceCount(*coin), 2);

  // With no checkpoint to go back to, the same call is a real defeat.
  Controller().checkpoint->Clear();
  Controller().LoseGameOrLoadCheckpoint();
  EXPECT_EQ(lost, 1);
}

TEST_F(PlayTest, PortalsLeadToTheOtherWorldAndBack) {
  Start();
  app.RunFrames(5);
  Controller().EnterPortal("gate in", *gate);
  EXPECT_EQ(builder->shown, "meadow");  // too soon
  app.RunFrames(70);

  // From within the update, standing on something that stays behind.
  GetStage().Destroy(Find("coin 1"));
  app.RunFrame();
  Find("coin 2").SetPosition({50, 0, 0});
  // The parent stays in the meadow, so the hero has to arrive in the cave without it and stand at
  // the portal there.
  Find("hero").SetParent(&Find("coin 2"));
  // Every gate asks in each frame, so the one in the cave sends the hero back without further
  // calls from the test.
  behaviours.onUpdate["Gate"] = [&](Instance& instance, Game& run) {
    run.EnterPortal(instance.Guid(), instance.GetEntity());
  };
  app.RunFrame();
  EXPECT_EQ(builder->shown, "cave");
  EXPECT_THAT(Names(), ElementsAre("gate out", "coin 3", "hero", "Game_1"));
  EXPECT_EQ(Find("hero").GetTransform().Position().x, 20);

  app.RunFrames(70);
  EXPECT_EQ(builder->shown, "meadow");
  EXPECT_EQ(Find("hero").GetTransform().Position().x, 2);
  // The meadow is as it was left: the moved coin is still at 50, and the destroyed one has not
  // come back.
  EXPECT_EQ(Find("coin 2").GetTransform().Position().x, 50);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 1);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(PlayTest, PausedGamesStandStillAndCanMakeOneStep) {
  int updates = 0, steps = 0;
  behaviours.onUpdate["Hero"] = [&](Instance&, Game&) { ++updates; };
  behaviours.onStep["Hero"] = [&](Instance&, Game&) { ++steps; };
  Start();
  Controller().SetPaused(true);
  app.RunFrames(10);
  EXPECT_EQ(updates, 0);
  EXPECT_EQ(steps, 0);
  EXPECT_TRUE(Controller().IsGameInProgress());

  // Asked for during a pause, this lets the game go on for one update and then pauses it again. Of
  // the ten frames of 0.1 seconds only one counts.
  Controller().SetPauseAfterUpdate();
  Controller().SetPaused(false);
  app.RunFrames(10, 0.1f);
  EXPECT_EQ(updates, 1);
  EXPECT_NEAR(Controller().GetGame().elapsedTime, 0.1f, 1e-5);

  // Whoever goes on while the game still waits for its level is not stopped afterwards.
  Controller().SetPaused(false);
  Controller().SetPauseAfterUpdate();
  // The game was already told to go on, so this second call takes back the request above instead
  // of making a single step.
  Controller().SetPaused(false);
  app.RunFrames(2);
  EXPECT_TRUE(Controller().IsRunning());

  Controller().SetPaused(true);
  Controller().ToggleGame(false);
  EXPECT_FALSE(Controller().IsGameInProgress());
  EXPECT_THAT(GetStage().Instances(), IsEmpty());
  // The clock belongs to the application, so a game that ends during a pause has to give it back
  // its normal speed.
  EXPECT_EQ(app.clock.timeScale, 1);
}

TEST_F(PlayTest, WhileTheLevelComesNoTimePassesWhateverElseHappens) {
  std::string seen;
  behaviours.onUpdate["Hero"] = [&](Instance&, Game& run) {
    seen += run.Controller()->eventBus->HasEvent("bell") ? "1" : "0";
  };
  Start();
  Controller().GetGame().SetTimeScale(2);
  EXPECT_EQ(app.clock.timeScale, 2);
  // A slow builder starts on the level but doesn't finish it, and the clock has to stand until it
  // does.
  builder->isSlow = true;
  builder->Rebuild();
  Controller().eventBus->AddEvent("bell");
  // Each of these could set the clock going, yet none may while the level is pending. The scale of
  // 3 is kept, though, and holds once the level is there.
  const std::vector<std::function<void()>> meanwhile = {
      [] {},
      [&] { Controller().SetPaused(true); },
      [&] { Controller().SetPaused(false); },
      [&] { Controller().SetPaused(false); },
      [&] { Controller().GetGame().SetTimeScale(3); },
  };
  for (size_t i = 0; i < meanwhile.size(); ++i) {
    meanwhile[i]();
    app.RunFrames(2);
    EXPECT_EQ(app.clock.timeScale, 0) << i;
  }
  builder->isSlow = false;
  app.RunFrames(4);
  EXPECT_EQ(app.clock.timeScale, 3);
  // The hero updated just twice in these 14 frames, first without the event and then with it. So
  // what is added during the wait isn't lost.
  EXPECT_EQ(seen, "01");
}

// Loads until the test says so.
class InstanceSlow final : public InstanceProperty, public IPropertyRequiresReload {
 public:
  Engine::Task<> ReloadTask() const override { return loaded.GetTask(); }
  // Shared by all instances: one call to Set or Fail settles the loading of both coins. It stays
  // settled until a test puts in a fresh one.
  inline static Engine::CompletionSource<> loaded;
};
class PropertySlow final : public PropertyFor<InstanceSlow> {
 public:
  PropertySlow() : PropertyFor("a1000000-0000-4000-8000-000000000002", "") {}
};

TEST_F(PlayTest, AStartThatIsStoppedNeverRuns) {
  coin->AddProperty(app.assets.Declare<PropertySlow>("Slow"));
  InstanceSlow::loaded = {};
  Controller().Play();
  app.RunFrames(3);
  EXPECT_FALSE(Controller().IsRunning());
  Controller().Play();  // it starts already
  // The second Play must not place the instances again.
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 2);
  Controller().Stop();
  EXPECT_THAT(GetStage().Instances(), IsEmpty());
  // Completes the loading that the stopped start was waiting for. That start must not go on now
  // and run the game.
  InstanceSlow::loaded.Set();
  app.RunFrames(3);
  EXPECT_FALSE(Controller().IsRunning());
  Start();
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 2);

  // What cannot load is missing; the game is not.
  Controller().Stop();
  InstanceSlow::loaded = {};
  Controller().Play();
  // Ends the wait of both coins, hence one message for each of them below.
  InstanceSlow::loaded.Fail(Engine::Error("no such model"));
  app.RunFrame();
  EXPECT_TRUE(Controller().IsRunning());
  EXPECT_THAT(TakeLog(), ElementsAre("coin 1: no such model", "coin 2: no such model"));
}

TEST_F(PlayTest, WithoutARunNothingCanBeAskedOfOne) {
  const auto ask = [&] {
    for (const auto action :
         {EndOfFrameAction::Restart, EndOfFrameAction::LoadCheckpoint, EndOfFrameAction::SaveCheckpoint}) {
      Controller().SetEndOfFrameAction(action);
      Controller().SetNextWorld("cave", {});
      Controller().SetPaused(true);
      Controller().SetPaused(false);
      app.RunFrame();
    }
    EXPECT_EQ(Controller().GetState(), RunState::Idle);
    EXPECT_THAT(GetStage().Instances(), IsEmpty());
    EXPECT_THAT(TakeLog(), IsEmpty());
  };
  // Asked before the first run and again after a stopped one, as both have to leave the controller
  // equally idle.
  ask();
  Start();
  app.RunFrame();
  Controller().Stop();
  ask();

  int failures = 0;
  Controller().onStartFailed.Add([&] { ++failures; });
  // Goes over a copy, since removing a world changes the list itself.
  for (const auto& world : std::vector(play.rooms->GetWorlds())) play.rooms->RemoveWorld(world);
  Controller().Play();
  // The failure is reported before Play returns; no frame is needed.
  EXPECT_EQ(failures, 1);
  EXPECT_EQ(Controller().GetState(), RunState::Idle);
}

TEST_F(PlayTest, ARestartForgetsTheCheckpointOfTheRunBefore) {
  Start();
  Controller().SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  app.RunFrame();
  Controller().WinGame();
  EXPECT_EQ(Controller().GetState(), RunState::Ended);
  // A finished game can still be paused, and a restart works from there.
  Controller().SetPaused(true);
  EXPECT_EQ(Controller().GetState(), RunState::Paused);
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrame();
  EXPECT_EQ(Controller().GetState(), RunState::Running);
  // Had the checkpoint survived the restart, this would load it and not set a result.
  Controller().LoseGameOrLoadCheckpoint();
  EXPECT_EQ(Controller().GetResult(), Result::Lose);
}

// One counts down; one cannot be set up, and one needs that.
class InstanceCountdown final : public InstanceProperty, public IGameTimer {
 public:
  float Interval() const override { return 60; }
  bool IsCountDownTimer() const override { return true; }
};
class PropertyCountdown final : public PropertyFor<InstanceCountdown> {
 public:
  PropertyCountdown() : PropertyFor("a1000000-0000-4000-8000-000000000003", "") {}
};
class InstanceBroken final : public InstanceProperty {
 public:
  void ApplyPropertyState(const PropertyState&) override { throw Engine::Error("unknown look"); }
};
class PropertyBroken final : public PropertyFor<InstanceBroken> {
 public:
  PropertyBroken() : PropertyFor("a1000000-0000-4000-8000-000000000004", "") {}
};
class InstanceNeedy final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceNeedy>& f) {
    // Ties this property to the broken one of the same instance, so a failure there reaches this
    // one too.
    f.Require<PropertyBroken>(&InstanceNeedy::_needed);
  }
  void OnInstanceReloaded() override {
    InstanceProperty::OnInstanceReloaded();
    // Uses the other property at once, so that has to be in place before this is called.
    _needed->GetInstance();
  }

 private:
  Engine::Ref<InstanceBroken> _needed;
};
class PropertyNeedy final : public PropertyFor<InstanceNeedy> {
 public:
  PropertyNeedy() : PropertyFor("a1000000-0000-4000-8000-000000000005", "") {}
};

TEST_F(PlayTest, TheCountdownGoesOnInTheNextWorld) {
  game->AddProperty(app.assets.Declare<PropertyCountdown>("Countdown"));
  Start();
  app.RunFrames(70);
  // 70 frames are 1.17 seconds, which leaves 58.83 of the 60, given as 58. A countdown that began
  // anew in the cave would be back at 60.
  EXPECT_EQ(Controller().GetGame().GetTimer(), 58);
  Controller().SetWorld("cave", {});
  EXPECT_EQ(Controller().GetGame().GetTimer(), 58);
}

TEST_F(PlayTest, ABehaviourThatCannotBeSetUpIsLeftOut) {
  play.rooms->GetWorld("meadow")->RemoveInstances(*hero);
  // Added before the property that it needs. The log still has the broken one first, so the order
  // of adding doesn't decide.
  coin->AddProperty(app.assets.Declare<PropertyNeedy>("Needy"));
  coin->AddProperty(app.assets.Declare<PropertyBroken>("Broken"));
  int updates = 0;
  behaviours.onUpdate["Coin"] = [&](Instance&, Game&) { ++updates; };
  Start();
  app.RunFrames(2);
  // Two coins in two frames: they run although two of their properties failed.
  EXPECT_EQ(updates, 4);
  EXPECT_EQ(Find("coin 1").Properties().size(), 2u) << "its script and its tags";
  const auto log = TakeLog();
  // Each of the two coins reports both properties, in that order.
  ASSERT_EQ(log.size(), 4u);
  EXPECT_THAT(log[0], HasSubstr("coin 1"));
  EXPECT_THAT(log[0], HasSubstr("unknown look"));
  EXPECT_THAT(log[1], HasSubstr("InstanceNeedy"));
}

std::vector<InstanceDescriptor> Scenery(int count) {
  std::vector<InstanceDescriptor> scenery;
  for (int i = 0; i < count; ++i) {
    // The guid says tree, but these belong to the coin entity, and the counts of coins below
    // include them.
    InstanceInfo info{"tree " + std::to_string(i), "Coin", "tree"};
    info.scale = Engine::Vector3::One;
    info.position.x = float(i);
    scenery.emplace_back(info);
  }
  return scenery;
}

TEST_F(PlayTest, OfWhatARunMakesTheOldestGoAndAreNotForgotten) {
  AddRule(*coin, "if this was_destroyed \n report 'gone' \n end");
  // More rules make a coin heavier, so fewer of them reach the limit.
  for (int i = 0; i < 30; ++i) AddRule(*coin, "set a 1");
  play.rooms->CurrentWorld()->ReplaceInstances(Scenery(20));
  Start();
  Game& run = Controller().GetGame();
  // How many coins a run may make before their load fills the limit.
  const int most = int(PlayLimits::madeLoad / GetStage().LoadOf(*coin));
  const Engine::Ref<Instance> rare = &run.Spawn(gate, {}), oldest = &run.Spawn(coin, {});
  // Hangs on the coin that is the first to go, but must not go with it.
  rare->SetParent(oldest.Get());
  // Together with the oldest these are most + 10 coins, ten more than may stay.
  for (int i = 1; i < most + 10; ++i) run.Spawn(coin, {});
  const Engine::Ref<Instance> newest = GetStage().GetInstances(*coin).back();
  app.RunFrames(2);
  EXPECT_TRUE(rare && newest && !oldest);
  // The coins that had to make room don't count as destroyed, so the rule stays silent.
  EXPECT_EQ(runner.reported, "");
  EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("oldest")));
  const size_t there = GetStage().GetInstances(*coin).size();
  // The 20 placed coins are left alone. The tolerance of one is there because the spawned gate has
  // a load as well.
  EXPECT_NEAR(double(there), 20 + most, 1);

  // Back from another world or a checkpoint they are the same ones.
  const std::function<void()> ways[] = {[&] {
                                          Controller().SaveCurrentWorld();
                                          Controller().SetWorld("cave", {});
                                          // 20 placed, most + 10 made, and the one coin of the
                                          // cave. The count goes on including the coins that had
                                          // to go, while the list of instances doesn't.
                                          EXPECT_EQ(run.GetInstanceCount(*coin), 31 + most);
                                          Controller().SetWorld("meadow", {});
                                        },
                                        [&] {
                                          Controller().checkpoint->Store(run);
                                          Controller().checkpoint->Load(run);
                                        }};
  for (const auto& go : ways) {
    go();
    EXPECT_EQ(GetStage().GetInstances(*coin).size(), there);
    EXPECT_EQ(GetStage().GetInstanceCount(*coin), 30 + most);
  }
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrame();
  // Only the placed coins are left: the restart drops what the run made and also what it
  // remembered of it.
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 20);
}

// Each has its own copies of all values, down to what the words of its rule remember.
TEST_F(PlayTest, ThingsWithManyValuesAreFewer) {
  std::string page;
  // Each of these has to remember for itself whether it has run, so every coin carries 600 such
  // states.
  for (int i = 0; i < 600; ++i) page += "if true once \n end \n ";
  AddRule(*coin, page);
  auto things = Scenery(1000);
  // These come after the coins in the list, so they would be the ones missing if the coins used up
  // the room for all.
  for (int i = 0; i < 1000; ++i)
    things.emplace_back(InstanceInfo{"gate " + std::to_string(i), "Gate", "gate"}).info.position.x = float(i);
  play.rooms->CurrentWorld()->ReplaceInstances(things);
  Start();
  const size_t coins = GetStage().GetInstances(*coin).size();
  EXPECT_GT(coins, 50u);
  EXPECT_LT(coins, 250u);
  EXPECT_EQ(GetStage().GetInstances(*gate).size(), 1000u) << "others find their place beside them";
}

TEST_F(PlayTest, WhatIsMadeAndDestroyedInEachFrameStaysBounded) {
  Start();
  size_t made = 0;
  constexpr size_t frames = 2;
  behaviours.onUpdate["Hero"] = [&](Instance&, Game& run) {
    // A destroyed coin still counts against the limit until the frame is over; otherwise this loop
    // would not end.
    for (; !run.IsCrowded(); ++made) GetStage().Destroy(run.Spawn(coin, {}));
  };
  app.RunFrames(frames);
  // Each frame allows the full number anew, while the log below mentions it only once.
  EXPECT_EQ(made, frames * PlayLimits::madeLoad / GetStage().LoadOf(*coin));
  EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("at once")));
}

TEST_F(PlayTest, APlayerCanAlwaysStartAgain) {
  Start();
  Controller().SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  app.RunFrames(30);
  // The hero dies in the frame in which the button is pressed.
  Controller().StartAgain();
  // A checkpoint is there to be loaded, but the restart asked for before this call has to win.
  Controller().LoseGameOrLoadCheckpoint();
  app.RunFrame();
  EXPECT_EQ(Controller().GetGame().elapsedTime, 0);
  EXPECT_FALSE(Controller().checkpoint->HasCheckpoint());
}

// Whoever can't get away from it can pause, and start again.
TEST_F(PlayTest, ACheckpointIsLoadedAnyNumberOfTimes) {
  Start();
  Controller().SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  app.RunFrame();
  int deaths = 0;
  // Each defeat loads the checkpoint, and the next frame goes on from there to the next defeat, so
  // there is one per frame.
  behaviours.onUpdate["Hero"] = [&](Instance&, Game& run) { ++deaths, run.LoseGameOrLoadCheckpoint(); };
  app.RunFrames(50);
  EXPECT_EQ(deaths, 50);
  EXPECT_EQ(Controller().GetResult(), Result::InProgress);
  // The pause has to hold although every frame before it ended with a load.
  Controller().SetPaused(true);
  app.RunFrames(5);
  EXPECT_EQ(Controller().GetState(), RunState::Paused);
  Controller().SetPaused(false);
  // The hero loses in the coming frame again, and the restart still comes first.
  Controller().StartAgain();
  app.RunFrame();
  EXPECT_FALSE(Controller().checkpoint->HasCheckpoint());
}

TEST_F(PlayTest, LinesStayInAPauseAndGoWithTheGame) {
  auto& lines = *Controller().batchedLineRenderer;
  const auto count = [&] {
    return std::ranges::count_if(lines.Object().AllInChildren<Engine::LineRenderer>(),
                                 [](const auto* line) { return line->IsEnabled(); });
  };
  Start();
  size_t drawn = 600;
  behaviours.onUpdate["Hero"] = [&](Instance&, Game&) {
    for (size_t i = 0; i < drawn; ++i) lines.AddLine({{}, {1, 0, 0}, Engine::Color::White, 0.1f});
  };
  app.RunFrame();
  EXPECT_EQ(count(), 600);
  Controller().SetPaused(true);
  // Nothing is drawn anew in a pause. In a running game the lines would be gone after this frame;
  // here they have to stay.
  app.RunFrame();
  EXPECT_EQ(count(), 600);
  Controller().SetPaused(false);
  // One more than allowed in each of two frames, but only one message.
  drawn = PlayLimits::lines + 1;
  app.RunFrames(2);
  EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("too many lines")));
  Controller().Stop();
  app.RunFrames(2);
  EXPECT_EQ(count(), 0);
}

TEST_F(PlayTest, NoLevelStaysWhenAnotherKindIsShown) {
  auto& other = app.scenes.Active().Create("Other").AddComponent<BlankBuilder>();
  other.levelType = app.assets.Get<LevelType>("Edifice");
  play.AddLevelBuilder(other);
  EdificeLevelData level;
  level.guid = "tower";
  level.typeGuid = other.levelType->guid;
  level.horizon.guid = VoxelConversionStatics::NoHorizonGuid;
  library.AddCustomRuntime(play.rooms->CreateLevel(level, library));
  WorldData data;
  // Written out and read back with a new level guid, so that the rest of the cave stays as it was.
  play.rooms->GetWorld("cave")->WriteTo(data);
  data.levelGuid = "tower";
  play.rooms->GetWorld("cave")->ReadFrom(data, library);

  Start();
  Controller().SetWorld("cave", {});
  EXPECT_EQ(other.shown, "cave");
  // The builder of the world before has to be emptied even though a different builder shows the
  // new one; otherwise both levels would be there.
  EXPECT_EQ(builder->shown, "");
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrame();
  EXPECT_EQ(other.shown, "");
  EXPECT_EQ(builder->shown, "meadow");
}

TEST_F(PlayTest, AfterASilentWorldTheNextOneIsHeard) {
  RoomAudio& audio = *play.rooms->audio;
  auto wind = std::make_shared<Engine::AudioClip>();
  wind->name = "Wind";
  wind->samples.assign(48000, 0.1f);
  audio.audioLibrary->tables.push_back({AudioLibrary::AssetType::Ambience, {wind}});
  const auto song = std::make_shared<Engine::AudioClip>("Song", std::vector<float>(48000, 0.1f));
  audio.audioLibrary->tables.push_back({AudioLibrary::AssetType::Music, {song}});
  WorldData data;
  play.rooms->GetWorld("cave")->WriteTo(data);
  data.music = "Song";
  data.ambientSound = "Wind";
  play.rooms->GetWorld("cave")->ReadFrom(data, library);
  Start();
  EXPECT_FALSE(audio.soundAmbience->IsPlaying());
  // The cave comes twice, since the sounds have to start again after a silent world and not just
  // the first time.
  for (const auto& [world, isHeard] : {std::pair("cave", true), {"meadow", false}, {"cave", true}}) {
    Controller().SetWorld(world, {});
    EXPECT_EQ(audio.soundAmbience->IsPlaying(), isHeard) << world;
    EXPECT_EQ(audio.soundMusic->IsPlaying(), isHeard) << world;
  }
}

TEST_F(PlayTest, EffectsOfTheLastMomentAreSeen) {
  ScreenEffectAsset flash;
  flash.guid = "flash";
  flash.effectTemplate = std::make_shared<Engine::Template>("Flash", [](Engine::SceneObject& object) {
    object.AddComponent<ScreenEffectOverlay>().duration = 0.5f;
  });
  Start();
  play.rooms->screenEffects->ApplyEffect(flash);
  Controller().WinGame();
  const auto count = [&] { return play.overlays->AllInChildren<ScreenEffect>().size(); };
  // This is 0.4 of the 0.5 seconds. The time of the game stands still after the victory, so the
  // effect must not depend on it alone: after 0.7 seconds it has to be gone.
  app.RunFrames(4, 0.1f);
  EXPECT_EQ(count(), 1u);
  app.RunFrames(3, 0.1f);
  EXPECT_EQ(count(), 0u);
}

TEST_F(PlayTest, EntitiesRunInTheirOrder) {
  auto turn = app.assets.Get<PropertyExecutionOrder>();
  // Both entities share the one property, and In selects the value that belongs to this entity.
  auto setTurn = [&](Entity& entity, float number) { turn->order.In(entity.AddProperty(turn)).Set(number); };
  setTurn(*hero, 5);
  setTurn(*coin, -1);
  std::vector<std::string> order;
  // The name is captured by value, as the loop variable is gone by the time the updates run.
  for (const char* name : {"Hero", "Game", "Gate", "Coin"})
    behaviours.onUpdate[name] = [&, name](Instance&, Game&) { order.push_back(name); };
  Start();
  app.RunFrame();
  // Game and Gate got no number here and run between -1 and 5.
  EXPECT_THAT(order, ElementsAre("Coin", "Coin", "Game", "Gate", "Hero"));
}

TEST_F(PlayTest, InstancesAreFoundByTheirPresentTags) {
  auto registry = app.assets.Get<TagRegistry>();
  auto count = [&](const char* query) { return registry->GetAllTaggedInstances(*Tags::Parse(query)).size(); };
  auto setTags = [&](std::string_view guid, const char* tags) {
    auto& property = *Find(guid).GetProperty<InstancePropertyTags>();
    property.SetParameter(property.GetParameters().begin()->first, RuleValue(Tags::Parse(tags)));
  };
  Start();
  setTags("coin 1", "gold");
  setTags("coin 2", "gold,big");
  EXPECT_EQ(count("gold"), 2u);
  EXPECT_EQ(count("big"), 1u);
  // Replaces the earlier tags. No frame runs before the next check, so the search has to follow at
  // once.
  setTags("coin 1", "silver");
  EXPECT_EQ(count("gold"), 1u);
  GetStage().Destroy(Find("coin 2"));
  // The destroyed coin can't be found any more, even before the frame ends.
  EXPECT_EQ(count("gold"), 0u);
  Controller().SetWorld("cave", {});
  // The silver coin still exists in the meadow, but the search covers only what is on the stage
  // now.
  EXPECT_EQ(count("silver"), 0u);
}

TEST_F(PlayTest, RulesKeepTheirPlaceOverCheckpointsAndStartAnewWithTheGame) {
  AddRule(*hero, R"(
    if true once
      report 'born'
    end
    report 'a'
    wait 1
    report 'b'
  )");
  // Takes the text and empties it, so each check sees just what came since the one before.
  auto report = [&] { return std::exchange(runner.reported, ""); };
  Start();
  // Half a second, in the middle of the wait.
  app.RunFrames(30);
  EXPECT_EQ(report(), "born a ");
  Controller().SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  // The first of these frames saves, so the checkpoint is about 31 frames into the rule. At about
  // 60 the wait ends, and the rule begins again without "born".
  app.RunFrames(45);
  EXPECT_EQ(report(), "b a ");
  Controller().LoseGameOrLoadCheckpoint();
  app.RunFrame();
  // Goes on from about frame 31: 25 more make 56, still too few for the wait of 60, and the 10
  // after that pass it. If the wait began anew on loading, nothing would be reported yet.
  app.RunFrames(25);
  EXPECT_EQ(report(), "");
  app.RunFrames(10);
  EXPECT_EQ(report(), "b a ");

  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrames(2);
  // The restart makes the rule forget that it has run once, which loading a checkpoint doesn't.
  EXPECT_EQ(report(), "born a ");
  // The next checkpoint still knows that.
  Controller().SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  app.RunFrame();
  Controller().LoseGameOrLoadCheckpoint();
  // The first frame loads, and the other 62 go on from about frame 3, which is just past the wait.
  app.RunFrames(63);
  EXPECT_EQ(report(), "b a ");
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(PlayTest, ScoresRoundAndHaveALimit) {
  struct Case {
    int score;
    float amount;
    int result;
  };
  // Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4. The limit cuts 200000 down to
  // 100000, and a score may be negative.
  for (const Case& each : {Case{0, 2.5f, 2}, {0, 3.5f, 4}, {0, 200000, 100000}, {0, -5, -5}, {7, 1, 8}}) {
    Controller().GetGame().SetScore(each.score);
    Controller().GetGame().AddScore(each.amount);
    EXPECT_EQ(Controller().GetGame().score, each.result) << each.amount;
  }
}

TEST_F(PlayTest, DelayedDestructionHappensOnce) {
  Start();
  int calls = 0;
  InstanceFactory& factory = *GetStage().instanceFactory;
  factory.DestroyInstance(Find("coin 1"), 0.1f, [&] { ++calls; });
  // Comes second but would be due sooner. It adds 10, so the count would show it if it ran as well
  // or instead.
  factory.DestroyInstance(Find("coin 1"), 0, [&] { calls += 10; });
  // Three frames are 0.05 seconds, too early for the delay of 0.1; with the six that follow it is
  // 0.15.
  app.RunFrames(3);
  EXPECT_EQ(calls, 0);
  app.RunFrames(6);
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(GetStage().GetInstanceByGuid("coin 1"), nullptr);
}

}  // namespace
}  // namespace Kelbo

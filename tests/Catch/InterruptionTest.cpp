/*
 * Plays the running world and breaks into something half done: a level-up, a walk under the thumb,
 * a dialogue, a hook, a journey to another scene. The tests share one fixture that is both the
 * gtest fixture and the game itself, so state, bank, scenes and player are reached directly. A
 * test usually starts something, lets game time pass, interferes through CatchFSM, the player or
 * scripted touches, and then checks which state wins and whether the earlier matter is dropped or
 * taken up again. Timing is part of what is tested, so the passes between the steps must not be
 * shortened or merged lightly.
 */
#include <gmock/gmock.h>

#include "Catch/AI/Behaviours/Support.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Buildings/Bridge.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Player/CatchGun.h"
#include "Catch/Player/DeadPanel.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Start/SceneTravel.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Rendering/Camera.h"
#include "Foundation/OpenPanels.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// What is under way in the world when something else comes first.
struct InterruptionTest : testing::Test, WorldGame {
  // Searches the scenes anew at each call, so the result should not be kept across a scene change.
  // A world without the woods ends the test with an exception instead of a null pointer.
  CatchArea& Woods() {
    for (CatchArea* area : app.scenes.FindAll<CatchArea>())
      if (area->areaData->name == "woods") return *area;
    throw Engine::MissingKeyError("woods");
  }
  // Measured in the plane alone; the depth of the camera is left out, or it would count as
  // distance to the player.
  float DistanceOfView() {
    const Vector3 seen = Engine::Camera::Main()->GetTransform().Position();
    return Engine::Vector2::Distance(seen.XY(), Player().transform().Position().XY());
  }
};

// Death strikes twice: first one second after the woods are reached, then once they have been
// announced. After the first, the unlocking must still go through to AreaUnlock. After the second,
// the view must be back within 2 units of the player and not stay at the bridge.
TEST_F(InterruptionTest, DeathEndsALevelUp) {
  const auto die = [&] {
    // Half a second is given for the change to Dead, and the panel is left at the end so that the
    // world goes on and the next death starts from a living game.
    Player().Kill();
    Pass(0.5f);
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
    EXPECT_EQ(Find("Level up!"), nullptr);
    DeadPanel::Exit();
  };
  ReachTheWoods();
  Pass(1);
  die();
  // The bridge is still to be built.
  Pass(8);
  EXPECT_TRUE(Woods().isUnlocked());
  EXPECT_EQ(CatchFSM::currentState(), CatchState::AreaUnlock);
  die();
  Pass(2);
  EXPECT_LT(DistanceOfView(), 2);
}

// The view shows a bridge that is being built, and the player is far away.
TEST_F(InterruptionTest, NothingHurtsWhoCannotSteer) {
  // Kept as the measure for the whole test. Exactly one of the five hits below may land, so both
  // final checks expect the same health - 5.
  const float health = Player().currHP();
  CatchFSM::ChangeState(CatchState::PreLevelUp);
  Player().ApplyDamage(5);
  EXPECT_EQ(Player().currHP(), health);
  // Nor at once afterwards: others may have come near.
  CatchFSM::ChangeState(CatchState::Hub);
  Player().ApplyDamage(5);
  EXPECT_EQ(Player().currHP(), health);
  // A little more than safeTime, so that the following hit falls clearly after the protection and
  // costs its full 5.
  Pass(Player().safeTime + 0.1f);
  Player().ApplyDamage(5);
  EXPECT_EQ(Player().currHP(), health - 5);

  // A question may lie over the world itself.
  auto& question = app.scenes.Active().Create("Question");
  Cover::AddTo(question);
  // The protection from the last hit or state has run out by now, so if this hit does nothing, it
  // is the Cover that holds it off and not the remaining safe time.
  Pass(Player().safeTime + 0.1f);
  Player().ApplyDamage(5);
  question.Destroy();
  // Far shorter than the safe time waited for above: the hit after it checks that protection
  // outlasts the question, just as it outlasts a state.
  Pass(0.1f);
  Player().ApplyDamage(5);
  EXPECT_EQ(Player().currHP(), health - 5);
}

// The player dies at the very moment when a bridge is pending but not yet announced. Dead must
// hold for five seconds against the waiting announcement, and AreaUnlock must come after the panel
// is left.
TEST_F(InterruptionTest, AnAreaIsAnnouncedWhateverComesBetween) {
  ReachTheWoods();
  const auto isBuilding = [&] {
    // Both conditions are needed: the state alone would also fit a level-up without a bridge, and
    // a pending bridge alone may still be waiting for its turn.
    const auto& pending = app.assets.Get<AreaUnlocks>()->pendingBridge;
    return pending && CatchFSM::currentState() == CatchState::PreLevelUp;
  };
  // Goes frame by frame to stop at the first one that fits, and gives up after 300, so that a
  // bridge that never comes fails the assertion below instead of hanging the test.
  for (int i = 0; i < 300 && !isBuilding(); ++i) app.RunFrame();
  ASSERT_TRUE(isBuilding());
  Player().Kill();
  Pass(5);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
  DeadPanel::Exit();
  Pass(8);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::AreaUnlock);
}

// No frame is run between reaching the woods and the death, unlike in the test of the ended
// level-up, so the new level and the death compete from the start.
TEST_F(InterruptionTest, WhoDiesWithANewLevelIsDead) {
  ReachTheWoods();
  Player().Kill();
  Pass(0.5f);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
}

TEST_F(InterruptionTest, TwoLevelsAtOnceBuildTheBridgesOfBoth) {
  const auto levels = app.assets.Get<LevelManager>();
  // A single deposit of five times what the next level needs, so that several levels are due
  // before the first has been celebrated. The woods must not be lost among them.
  bank->Add({levels->xpCurrency, levels->GetXPTotalForNextLevel() * 5});
  Pass(8);
  EXPECT_TRUE(Woods().isUnlocked());
}

// A finger stays down through level-up and camera moves. The stick has to stop the player while
// the state is CameraMove and pick up the same finger again in Hub, without a new touch.
TEST_F(InterruptionTest, AThumbOnTheStickWalksOn) {
  Player().OnSpawn({-6, -1.5f, 0});
  Engine::ScriptedInput touches(app.System<Engine::Input>());
  const auto* stick = app.scenes.FindFirst<Engine::Joystick>();
  auto center = Engine::RectTransform::Of(stick->Object())->ScreenCenter();
  touches.Down(1, center).Move(1, center + Engine::Vector2(60, 0)).Wait(0.3f).Finish();
  // Returns how far the player got along x in half a second with the thumb at this offset. The
  // center is captured by reference, so its shift further down applies here too.
  const auto way = [&](const Engine::Vector2& thumb) {
    const float before = Player().transform().Position().x;
    touches.Move(1, center + thumb).Wait(0.5f).Finish();
    return Player().transform().Position().x - before;
  };
  // Nothing is built with this level.
  const auto levels = app.assets.Get<LevelManager>();
  bank->Add({levels->xpCurrency, levels->GetXPTotalForNextLevel()});
  EXPECT_GT(way({60, 1}), 1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  CatchFSM::ChangeState(CatchState::CameraMove);
  EXPECT_LT(way({60, 0}), 0.1f);
  // The thumb is at the same offset as before, so no movement of the finger announces it; the
  // stick has to find the resting touch by itself.
  CatchFSM::ChangeState(CatchState::Hub);
  EXPECT_GT(way({60, 0}), 1) << "it has not moved";
  // Nor does the stick forget where it came to the finger.
  touches.Up(1).Down(1, center + Engine::Vector2(90, 90)).Finish();
  // The stick has moved to the finger, so offsets now count from there. The thumb at -60 is then
  // at (30, 90) from the old center, to the right of it: a stick that fell back to its old place
  // would not walk left.
  center += Engine::Vector2(90, 90);
  EXPECT_LT(way({-60, 0}), -1);
  CatchFSM::ChangeState(CatchState::CameraMove);
  EXPECT_GT(way({-60, 0}), -0.1f);
  CatchFSM::ChangeState(CatchState::Hub);
  EXPECT_LT(way({-60, 0}), -1);
}

// Whichever finger touches what, in whatever order, the thumb on the stick steers.
TEST_F(InterruptionTest, TheThumbSteersWhateverElseTouchesTheScreen) {
  // Each order is a way for two fingers to come down, and ends with the thumb on the screen. The
  // same checks then follow for all of them: the thumb steers right and left, and after both
  // fingers are lifted the stick is at rest in its old place.
  const auto* stick = app.scenes.FindFirst<Engine::Joystick>();
  const Engine::Vector2 home = Engine::RectTransform::Of(stick->Object())->ScreenCenter();
  const Engine::Vector2 ground = home + Engine::Vector2(110, 200);
  using Touches = Engine::ScriptedInput;
  constexpr int thumb = 1, palm = 2;
  // Finish comes before the change so that the touches given so far belong to the old state; the
  // short wait afterwards lets the new state take hold before the next touch.
  const auto go = [](Touches& touches, CatchState state) {
    touches.Finish();
    CatchFSM::ChangeState(state);
    touches.Wait(0.1f).Finish();
  };
  const std::pair<const char*, std::function<void(Touches&)>> orders[] = {
      {"thumb first", [&](auto& touches) { touches.Down(thumb, home).Down(palm, ground); }},
      {"palm first", [&](auto& touches) { touches.Down(palm, ground).Down(thumb, home); }},
      {"a palm rolls",
       [&](auto& touches) {
         touches.Down(palm, ground).Move(palm, ground + Engine::Vector2(6, 3)).Down(thumb, home);
       }},
      {"another finger draws on the ground",
       [&](auto& touches) {
         // Here the palm wanders over the stick's own column, from 110 to 20 units beside home,
         // and must still not take over the steering.
         touches.Down(thumb, home).Move(thumb, home + Engine::Vector2(0, 40)).Down(palm, ground);
         touches.Move(palm, ground + Engine::Vector2(-90, 0)).Move(palm, ground + Engine::Vector2(-90, 50));
       }},
      {"another finger on a button",
       [&](auto& touches) { touches.Down(thumb, home).Down(palm, Find("Settings")->ScreenCenter()); }},
      {"the palm lifts first",
       [&](auto& touches) { touches.Down(thumb, home).Down(palm, ground).Wait(0.1f).Up(palm); }},
      {"the thumb lifts first, and comes back",
       [&](auto& touches) {
         touches.Down(thumb, home).Move(thumb, home + Engine::Vector2(0, 40)).Down(palm, ground);
         touches.Move(palm, ground + Engine::Vector2(12, 0)).Up(thumb).Wait(0.1f).Down(thumb, home);
       }},
      {"a panel opens meanwhile",
       [&](auto& touches) {
         touches.Down(thumb, home).Down(palm, ground);
         go(touches, CatchState::Settings);
         go(touches, CatchState::Hub);
       }},
      {"it comes while the stick is away",
       [&](auto& touches) {
         // Both fingers land during CameraMove, so there is no first touch to react to when Hub
         // returns; the thumb must be picked out by where it lies.
         go(touches, CatchState::CameraMove);
         touches.Down(palm, ground).Down(thumb, home);
         go(touches, CatchState::Hub);
       }},
      {"it was elsewhere before the stick went away",
       [&](auto& touches) {
         touches.Down(thumb, ground).Move(thumb, ground + Engine::Vector2(40, 0));
         go(touches, CatchState::CameraMove);
         // The thumb is lifted and set down again while the stick is away, so what the stick knew
         // of it from before no longer holds.
         touches.Up(thumb).Wait(0.1f).Down(thumb, home);
         go(touches, CatchState::Hub);
       }},
  };
  // Who holds still steers, too, whether he presses its side or rests on it.
  for (const float aside : {45.0f, 0.0f}) {
    Touches touches(app.System<Engine::Input>());
    touches.Down(thumb, home + Engine::Vector2(aside, 0)).Wait(0.1f).Finish();
    // The deflection is read and not assumed, since what matters is that it does not change: the
    // palm then draws 60 units to the left and may shift it by less than 0.01.
    const Engine::Vector2 held = stick->Deflection();
    touches.Down(palm, ground).Move(palm, ground - Engine::Vector2(60, 0)).Wait(0.1f).Finish();
    EXPECT_LT(Engine::Vector2::Distance(stick->Deflection(), held), 0.01f);
    touches.Up(thumb).Up(palm).Wait(0.1f).Finish();
  }
  for (const auto& [name, touch] : orders) {
    // Back to the same starting point, so that the ways walked under one order do not add up with
    // those of the next.
    Player().OnSpawn({-6, -1.5f, 0});
    Touches touches(app.System<Engine::Input>());
    touch(touches);
    const auto way = [&](float push) {
      // The first tenth of a second is not measured, which leaves the player time to turn before
      // the distance counts.
      touches.Move(thumb, home + Engine::Vector2(push, 0)).Wait(0.1f).Finish();
      const float before = Player().transform().Position().x;
      touches.Wait(0.4f).Finish();
      return Player().transform().Position().x - before;
    };
    EXPECT_GT(way(60), 1) << name;
    EXPECT_LT(way(-60), -1) << name;
    touches.Up(thumb).Move(palm, ground).Up(palm).Finish();  // a button is not meant
    // Matters above all for the order that rests a finger on Settings: lifted away from the
    // button, it must not have changed the state.
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub) << name;
    app.RunFrames(2);
    EXPECT_EQ(stick->Deflection(), Engine::Vector2()) << name;
    const auto place = Engine::RectTransform::Of(stick->Object())->ScreenCenter();
    EXPECT_LT(Engine::Vector2::Distance(place, home), 1) << name;
  }
}

// Whoever is new learns what is at stake before it is lost, and can still get away.
TEST_F(InterruptionTest, ACrowdLeavesTimeToFlee) {
  // Measures three times in the same loop: the first wound, the first chat bubble and the end. A
  // warning must come more than 3 seconds before death and the first loss of health more than 5
  // seconds before it.
  ReachTheWoods();
  Pass(12);
  CatchFSM::ChangeState(CatchState::Hub);
  // Where the ghosts dwell.
  Player().OnSpawn({-5.5f, 25.6f, 0});
  Player().AddToCargo("creature-slime", 1);
  const float health = Player().currHP();
  float seconds = 0, hurt = 0, warned = 0;
  // Ends with the first state other than Hub, or after a minute, when the check for Dead fails.
  for (; seconds < 60 && CatchFSM::currentState() == CatchState::Hub; seconds += 0.1f) {
    Pass(0.1f);
    // Zero stands for not yet. What is seen in the very first step, when seconds is still 0, is
    // therefore noted one step later as 0.1. A first wound at 2 allows a death at 7.5 but not at
    // 6.9.
    if (hurt == 0 && Player().currHP() < health) hurt = seconds;
    if (warned == 0 && Player().chatBubble->IsActive()) warned = seconds;
  }
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
  EXPECT_GT(hurt, 0);
  EXPECT_GT(warned, 0);
  EXPECT_GT(seconds - warned, 3);
  EXPECT_GT(seconds - hurt, 5);
}

TEST_F(InterruptionTest, AnArenaThatFailsLeadsBackToTheHub) {
  // The raid scene is declared again with a builder that throws, so the failure arises while the
  // scene is being loaded.
  app.scenes.Declare(Scenes::CatchRaid, [](Engine::Scene&) { throw Engine::Error("It is broken."); });
  SceneTravel::LeaveWorld(CatchState::Raid, Scenes::CatchRaidSceneIndex, nullptr);
  app.RunFrames(2);
  // Proves that the world was really left; otherwise ReachHub would succeed without anything
  // having gone wrong.
  EXPECT_NE(app.scenes.Active().Path(), Scenes::Catch);
  ReachHub();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_TRUE(app.scenes.FindFirst<PlayerController>());
}

TEST_F(InterruptionTest, ADialogueEndsWithWhoeverRunsIt) {
  Player().OnSpawn({0.4f, 26.6f, 0});
  Pass(0.3f);
  EXPECT_TRUE(DialogueController::Instance()->isRunning());
  // Loads the same scene again while the words are still on the screen. Both the running flag and
  // the visible root must be cleared, since either could be left behind alone.
  app.scenes.Load(app.scenes.Active().Path());
  Pass(0.5f);
  EXPECT_FALSE(DialogueController::Instance()->isRunning());
  EXPECT_FALSE(DialogueController::Instance()->root->IsActive());
}

TEST_F(InterruptionTest, AHookLetsGoOfWhatIsGone) {
  auto& creature = Spawn("slime", {1, 0, 0});
  Pass(0.5f);
  EXPECT_EQ(Player().gun->activeHooks().size(), 1u);
  // Destroyed from outside and not caught, so the gun gets no ordinary end of the catch and has to
  // drop the hook by itself.
  creature.Object().Destroy();
  Pass(1);
  EXPECT_TRUE(Player().gun->activeHooks().empty());
}

TEST_F(InterruptionTest, ACreatureCarriesNoMoreThanItsSpawnerHolds) {
  const auto enable = std::make_shared<EnemyBehaviourEnableSpawnerData>();
  enable->prewarm = true;
  const auto profile = std::make_shared<EnemyAIProfile>();
  // The given profile has a single behaviour, for the Default state, so nothing but the enabling
  // of the spawner is configured for this creature.
  profile->behaviours[EnemyAIState::Default] = {{{AIBehaviourPair{enable, 0.5f}}}};
  auto& carrier = Spawn("slime", {8, 0, 0}, [&](Engine::SceneObject& object) {
    object.Require<EnemyAI>().aiProfile = profile;
    auto& spawner = object.AddComponent<ObjectSpawner>();
    spawner.prefab = app.assets.Get<Engine::Template>("Catch slime");
    spawner.maxObjects = 2;
  });
  Pass(3);
  // The carrier counts as well: itself and the 2 that maxObjects allows make 3, even after three
  // seconds in which more could have come.
  EXPECT_EQ(carrier.Object().AllInChildren<EnemyController>().size(), 3u);
}

}  // namespace
}  // namespace Kelbo

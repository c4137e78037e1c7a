/*
 * Plays boss fights, raids and level-ups in the full game, frame by frame, with taps and steered
 * walking in place of a player. A test typically enters a building, taps through its summary,
 * waits for the new scene, fights, and follows the way back to the meadow. On the way it checks
 * the state, the bank and the layout of the screens. Waiting is limited by a number of frames, so
 * a game that gets stuck fails the test and does not hang it. Scenes change underway, so their
 * objects are looked up after the scene has opened.
 */
#include <gmock/gmock.h>

#include "Catch/Boss/BossSequence.h"
#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Chests/LootController.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/WaySign.h"
#include "Catch/Raids/RaidSequence.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Animation/CameraRig.h"
#include "tests/Catch/Walker.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using testing::IsEmpty;

struct EncountersTest : testing::Test, Engine::TemporaryFolder {
  EncountersTest() { game.Start(); }

  bool RunUntil(int seconds, const std::function<bool()>& isReached) {
    // A second is 60 frames, so 10 seconds are at most 600. The condition is asked before each
    // frame: if it holds already, no frame runs at all.
    for (int i = 0; i < seconds * 60 && !isReached(); ++i) game.app.RunFrame();
    return isReached();
  }
  bool Reaches(CatchState state, int seconds = 10) {
    return RunUntil(seconds, [&] { return CatchFSM::currentState() == state; });
  }
  bool Opens(const char* scene) {
    return RunUntil(10, [&] { return game.app.scenes.Active().Path() == scene; });
  }
  // As if the player stood on its pad.
  void Enter(const std::string& guid) {
    // A guid that no slot has changes nothing here. The test notices it by the state or the button
    // it expects next.
    for (auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>())
      if (slot->guid == guid) {
        slot->buildingSave()->Edit()->placementTimestamp = 0;
        slot->GoToState();
      }
    game.app.RunFrames(2);
  }
  // As most have by then.
  static void TrainForABoss() {
    // Written straight into the save, so it has to happen before the fight. Tests that need no
    // real fight do without it.
    auto& skills = SaveLoadController::Get<PlayerData>()->Edit()->skills;
    skills.Set("skill-pull", 12);
    skills.Set("skill-health", 9);
  }
  std::vector<EnemyController*> Creatures() const {
    auto creatures = game.app.scenes.FindAll<EnemyController>();
    // Leaves out those that are no longer active, so the walker does not run after one that is
    // already caught.
    std::erase_if(creatures, [](const auto* creature) { return creature->state() != ObjectState::Active; });
    return creatures;
  }
  // As near to the nearest one as the hook needs, and no nearer.
  Vector2 CircleNearest() {
    // Stays zero when there are no creatures, and then the result is zero as well, so the walker
    // stands still.
    Vector2 way;
    for (auto* creature : Creatures()) {
      const Vector2 there = creature->transform().Position().XY() - walker.Place();
      if (way == Vector2() || there.Length() < way.Length()) way = there;
    }
    const Vector2 side(-way.y, way.x);
    // Beyond 2 it goes straight there, between 1.6 and 2 it goes sideways, and nearer than that
    // sideways and back. A creature 1.5 to the right gives way (1.5, 0) and side (0, 1.5), so the
    // result is (-1.5, 1.5), up and away from it.
    return way.Length() > 2 ? way : way.Length() > 1.6f ? side : side - way;
  }
  int RaidLevel() const {
    const auto raid = game.app.assets.Get<Raid>("burrow");
    return SaveLoadController::Get<BuildingDataStore>()->GetData("place-burrow", *raid)->node;
  }
  void HearDialogue() {
    const auto speaks = [] { return DialogueController::Instance()->isRunning(); };
    // Gives up after 20 rounds, so a dialogue without an end can't hold up the test.
    for (int i = 0; i < 20 && speaks(); ++i) {
      game.app.RunFrames(30);
      // Asked again because the dialogue may have ended during those 30 frames, and then there is
      // nothing to tap.
      if (speaks()) walker.Tap("Speech");
    }
  }

  // The path comes from the base class, which is built before the members. The walker follows the
  // game because it refers to it.
  FullGame game{path};
  Walker walker{game};
};

// ---- The boss

TEST_F(EncountersTest, ABossIsCaughtForItsRewardAndDoesNotComeBack) {
  const auto boss = game.app.assets.Get<BossData>("king");
  TrainForABoss();
  Enter("place-king");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::BossSummary);
  EXPECT_THAT(ScreenCheck(game.app, "boss-summary").InAllShapes(), IsEmpty());
  walker.Tap("Fight");
  ASSERT_TRUE(Opens(Scenes::CatchBoss));
  EXPECT_EQ(CatchFSM::currentState(), CatchState::BossFight);
  // The opening stops the game's clock while frames go on, so this is counted in frames. A time
  // scale of 1 is then the sign that the fight has begun.
  game.app.RunFrames(160);
  EXPECT_EQ(game.app.clock.timeScale, 0);
  EXPECT_THAT(ScreenCheck(game.app, "boss-opening").InAllShapes(), IsEmpty());
  ASSERT_TRUE(RunUntil(10, [&] { return game.app.clock.timeScale == 1; }));
  game.app.RunFrames(60);
  EXPECT_THAT(ScreenCheck(game.app, "boss-fight").InAllShapes(), IsEmpty());
  EXPECT_EQ(CountUncontrolledSounds(game), 0);

  ASSERT_EQ(Creatures().size(), 1u);
  // The direction is worked out anew as they go, since both the boss and the player move.
  walker.Push([&] { return CircleNearest(); }, 55);
  ASSERT_TRUE(RunUntil(10, [&] { return game.app.scenes.FindFirst<LootController>() != nullptr; }));
  game.app.RunFrames(2);
  ASSERT_TRUE(game.Find("You won!"));
  // The news must not cover the player's bar.
  EXPECT_FALSE(AreaOnScreen(*game.Find("You won!")->Object().Parent())
                   .Overlaps(AreaOnScreen(game.Find("Player bar")->Object())));
  EXPECT_EQ(game.bank->Get(boss->reward), 1) << "also for whoever ends the program now";
  EXPECT_FALSE(game.Find("Clock") || game.Find("Retreat"));
  game.app.RunFrames(100);
  EXPECT_THAT(ScreenCheck(game.app, "boss-loot").InAllShapes(), IsEmpty());
  // Looked up afresh at each call, since the crown disappears when it is taken. Without it, or
  // once the state has changed, the direction is zero and the walker stops.
  const auto loot = [&] {
    const auto* crown = game.app.scenes.FindFirst<LootController>();
    return crown && CatchFSM::currentState() == CatchState::BossFight
               ? crown->GetTransform().Position().XY() - walker.Place()
               : Vector2();
  };
  walker.Push(loot, 30);
  ASSERT_TRUE(Reaches(CatchState::BossFinish));
  game.app.RunFrames(40);
  EXPECT_THAT(ScreenCheck(game.app, "boss-won").InAllShapes(), IsEmpty());
  HearDialogue();
  ASSERT_TRUE(Opens(Scenes::Catch));
  EXPECT_TRUE(Reaches(CatchState::Hub));
  // Still one: neither taking the crown nor the way back pays the reward again.
  EXPECT_EQ(game.bank->Get(boss->reward), 1);
  for (auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>()) EXPECT_NE(slot->guid, "place-king");

  // Brings all parts of the ship to tier 1 first, then lets the ship check its tier, so that it
  // asks for the crown when it is entered.
  for (const auto& part : game.app.assets.Get<CurrentCatchWorld>()->current()->ship->components)
    part->save->Edit()->tier = 1;
  game.app.assets.Get<CurrentCatchWorld>()->current()->ship->CheckTier();
  Enter("place-ship");
  EXPECT_THAT(ScreenCheck(game.app, "ship-crown").InAllShapes(), IsEmpty());
  walker.Tap("Put in");
  EXPECT_EQ(game.bank->Get(boss->reward), 0) << "the ship needs it";
}

TEST_F(EncountersTest, WhoMerelyStandsThereLosesToABoss) {
  // Trained all the same, so the defeat comes from standing still and not from a weak player.
  TrainForABoss();
  Enter("place-king");
  walker.Tap("Fight");
  ASSERT_TRUE(Opens(Scenes::CatchBoss));
  EXPECT_TRUE(Reaches(CatchState::Dead, 50)) << "and not by the clock";
  EXPECT_FALSE(game.app.scenes.FindFirst<LootController>());
}

TEST_F(EncountersTest, ACaughtBossIsWonByWhoFallsBeforeTheCrown) {
  Enter("place-king");
  walker.Tap("Fight");
  ASSERT_TRUE(Opens(Scenes::CatchBoss));
  ASSERT_TRUE(RunUntil(15, [&] { return game.app.clock.timeScale == 1; }));
  // Stands in for the catch. It waits until the opening is over, because the fight has to be
  // running.
  for (auto* boss : Creatures()) boss->Object().Destroy();
  ASSERT_TRUE(RunUntil(5, [&] { return game.app.scenes.FindFirst<LootController>() != nullptr; }));
  // Falls after the crown has appeared and before reaching it. The words and the bank below must
  // still speak of a victory.
  walker.Player().Kill();
  game.app.RunFrames(150);
  // It is not known which label says it, so all are searched, and just the beginning of the text
  // is compared.
  EXPECT_TRUE(std::ranges::any_of(game.app.scenes.FindAll<Engine::Label>(), [](const auto* label) {
    return label->Text().starts_with("You won, and you have his crown!");
  }));
  HearDialogue();
  ASSERT_TRUE(Opens(Scenes::Catch));
  EXPECT_EQ(game.bank->Get(game.app.assets.Get<BossData>("king")->reward), 1);
}

TEST_F(EncountersTest, TheViewStaysAtANewBridgeUntilThePlayerGoesOn) {
  game.ReachTheWoods();
  ASSERT_TRUE(Reaches(CatchState::AreaUnlock, 20));
  const auto& highlight = *game.app.scenes.FindFirst<CatchCamera>()->highlightCamera;
  EXPECT_TRUE(game.Find("Quests of the day"));
  // The button is not there yet when the state begins; it must have come by the time it is tapped.
  EXPECT_FALSE(game.Find("Great"));
  // Three seconds on, the view must still be at the bridge: a tap ends it, not the time.
  game.app.RunFrames(180);
  EXPECT_TRUE(highlight.IsEnabled());
  EXPECT_THAT(ScreenCheck(game.app, "level-bridge").InAllShapes(), IsEmpty());
  walker.Tap("Great");
  EXPECT_FALSE(highlight.IsEnabled());
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

TEST_F(EncountersTest, ALevelWithoutABridgeGoesStraightBack) {
  game.ReachTheWoods();
  ASSERT_TRUE(Reaches(CatchState::AreaUnlock, 20));
  walker.ReturnToHub();
  game.app.RunFrames(300);  // the last level is still told
  std::vector<CatchState> states;
  // Listens from here on, after the return to the hub, so the states of the earlier level are not
  // in the list.
  CatchFSM::onChangeState().Add(walker.Player(), [&](CatchState state) { states.push_back(state); });
  const auto levels = game.app.assets.Get<LevelManager>();
  game.bank->Add({levels->xpCurrency, levels->GetXPTotalForNextLevel()});
  game.app.RunFrames(60);
  EXPECT_TRUE(game.Find("Level 4!"));
  EXPECT_TRUE(game.app.scenes.FindFirst<LevelBarAnim>()) << "it fills up";
  EXPECT_THAT(ScreenCheck(game.app, "level-opens").InAllShapes(), IsEmpty());
  // Exactly these two in this order: a stop at AreaUnlock would make the list longer and fail.
  EXPECT_THAT(states, testing::ElementsAre(CatchState::PreLevelUp, CatchState::Hub));
}

TEST_F(EncountersTest, WhoeverRetreatsInTheOpeningFindsTheWorldInMotion) {
  Enter("place-king");
  walker.Tap("Fight");
  ASSERT_TRUE(Opens(Scenes::CatchBoss));
  // Well inside the opening, while the clock still stands.
  game.app.RunFrames(130);
  EXPECT_EQ(game.app.clock.timeScale, 0);
  walker.Tap("Retreat");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
  // Retreating has to start the clock again at once. It is checked once more in the meadow, since
  // the change of scene must not stop it either.
  EXPECT_EQ(game.app.clock.timeScale, 1);
  game.app.RunFrames(30);
  EXPECT_THAT(ScreenCheck(game.app, "boss-lost").InAllShapes(), IsEmpty());
  HearDialogue();
  ASSERT_TRUE(Opens(Scenes::Catch));
  EXPECT_TRUE(Reaches(CatchState::Hub));
  game.app.RunFrames(5);
  EXPECT_EQ(game.app.clock.timeScale, 1);
}

TEST_F(EncountersTest, TheTimeOfAFightBeginsAfterItsOpening) {
  // Set before the fight is entered, so that it starts with the short time.
  game.app.assets.Get<BossData>("king")->fightTime = 5;
  Enter("place-king");
  walker.Tap("Fight");
  ASSERT_TRUE(Opens(Scenes::CatchBoss));
  ASSERT_TRUE(RunUntil(10, [&] { return game.app.clock.timeScale == 1; }));
  // 288 frames, or 4.8 seconds after the opening, and the fight must still go on; 30 more make 5.3
  // seconds, and it must be lost. If the opening counted as well, the first check would come too
  // late.
  game.app.RunFrames(int(4.8f * 60));
  EXPECT_EQ(CatchFSM::currentState(), CatchState::BossFight);
  game.app.RunFrames(30);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
}

// ---- The raid

TEST_F(EncountersTest, ARaidIsClearedFloorByFloor) {
  game.bank->Add(game.app.assets.Get<Currency>("raidTicket"), 1);
  Enter("place-burrow");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::RaidSummary);
  EXPECT_THAT(ScreenCheck(game.app, "raid-summary").InAllShapes(), IsEmpty());
  walker.Tap("Go down");
  ASSERT_TRUE(Opens(Scenes::CatchRaid));
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Raid);
  game.app.RunFrames(150);
  EXPECT_THAT(ScreenCheck(game.app, "raid-floor").InAllShapes(), IsEmpty());
  auto* raid = game.app.scenes.FindFirst<RaidSequence>();
  ASSERT_EQ(raid->floors().size(), 3u);
  EXPECT_TRUE(game.Find("floor: 1/3"));
  EXPECT_THAT(raid->creaturesRemainingText->Text(),
              testing::StartsWith("creatures remaining on this floor: "));
  EXPECT_FALSE(game.Find("Retreat")) << "it ends by its clock at the latest";
  const auto book = game.app.assets.Get<CreatureCollectionConfig>();
  // Taken before the first catch, to compare with at the end.
  const int known = book->totalCreaturesCollected();
  bool isLedToTheLast = false;
  for (int floor = 0; floor < 3; ++floor) {
    ASSERT_TRUE(RunUntil(10, [&] { return raid->currentFloor() == floor; }));
    game.app.RunFrames(10);
    ASSERT_FALSE(Creatures().empty());
    const auto fight = [&] {
      const auto way = WaySign::Instance()->goal();
      // The sign can be seen just while a single creature is left, so it is looked for during the
      // walk and remembered. After the walk it would be too late.
      isLedToTheLast = isLedToTheLast || (way && Creatures().size() == 1);
      return CircleNearest();
    };
    walker.Push(fight, 60);
    game.app.RunFrames(60);
    if (floor == 0) {
      EXPECT_THAT(ScreenCheck(game.app, "raid-next-floor").InAllShapes(), IsEmpty());
    }
  }
  ASSERT_TRUE(Reaches(CatchState::RaidWin));
  EXPECT_TRUE(isLedToTheLast);
  EXPECT_GT(CatchQuestManager::Instance()->progress(), 0) << "quests count them";
  game.app.RunFrames(5);
  EXPECT_THAT(ScreenCheck(game.app, "raid-won").InAllShapes(), IsEmpty());
  const IdleNum coins = game.bank->Get(game.bank->softCurrency);
  EXPECT_GT(coins, 50) << "what was caught is paid at once";
  walker.Tap("And the chest");
  walker.Tap("Open");
  game.app.RunFrames(90);
  EXPECT_THAT(ScreenCheck(game.app, "raid-chest").InAllShapes(), IsEmpty());
  walker.Tap("Claim");
  ASSERT_TRUE(Opens(Scenes::Catch));
  walker.ReturnToHub();  // there was a new level, too
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_EQ(RaidLevel(), 1);
  // Each of the three floors had at least one creature, so at least three must have been added.
  EXPECT_GE(book->totalCreaturesCollected(), known + 3) << "the book knows them, too";
}

TEST_F(EncountersTest, ALostRaidGoesOnToItsNextLevel) {
  game.bank->Add(game.app.assets.Get<Currency>("raidTicket"), 1);
  Enter("place-burrow");
  walker.Tap("Go down");
  ASSERT_TRUE(Opens(Scenes::CatchRaid));
  game.app.RunFrames(90);
  // The clock runs: an arrow leads to the nearest one while none is in view.
  const auto isLedTo = [&](float distance) {
    const auto flee = [&] {
      float above = distance;
      for (auto* creature : Creatures()) {
        // Puts them back above the player at every step, 3 apart, so the distance holds while the
        // walker moves to the right. With 12 they stand at 12, 15 and so on, and the first is the
        // nearest.
        creature->transform().SetPosition(Engine::Vector3(walker.Place() + Vector2(0, above)));
        above += 3;
      }
      return Vector2(1, 0);
    };
    walker.Push(flee, 2);
    const auto goal = WaySign::Instance()->goal();
    // The goal must lie within 1 of the nearest creature's height, which rules out the next one, 3
    // further up.
    return goal && std::abs(goal->y - walker.Place().y - distance) < 1;
  };
  // With just one left the sign could be there for another reason, as it leads to the last
  // creature too.
  ASSERT_GT(Creatures().size(), 1u);
  // At 5 they are still in view and no sign is due; at 12 they are out of it.
  EXPECT_FALSE(isLedTo(5));
  EXPECT_TRUE(isLedTo(12));
  walker.Player().Kill();
  game.app.RunFrames(5);
  EXPECT_THAT(ScreenCheck(game.app, "raid-lost").InAllShapes(), IsEmpty());
  EXPECT_TRUE(game.Find("revive"));
  walker.Tap("Back to the meadow");
  ASSERT_TRUE(Opens(Scenes::Catch));
  EXPECT_TRUE(Reaches(CatchState::Hub));
  // The same level as after a victory: a defeat moves the raid on as well.
  EXPECT_EQ(RaidLevel(), 1);
}

}  // namespace
}  // namespace Kelbo

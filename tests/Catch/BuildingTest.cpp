/*
 * Follows buildings from their arithmetic to their panels. The first tests work on bare saves with
 * a clock they move themselves: who pays, what has been produced, which reward a won level brings.
 * Then the player is put into the world to stand on pads, walk past signs and listen to speakers,
 * and finally the panels are tapped and checked in all screen shapes. Time is mostly not waited
 * for: tests set the timestamps in a save back and expect the buildings to work out the rest from
 * the clock.
 */
#include <gmock/gmock.h>

#include "Catch/Buildings/BuildingPayment.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/CatchGameHandler.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/InWorldRewardedAd.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Buildings/ResourceConverter.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Database/CurrentGame.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Widgets/ParticleAttractor.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Catch/WorldGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

// ---- Numbers

struct BuildingNumbersTest : testing::Test {
  Engine::TemporaryFolder folder;
  // Needs the path of the folder, so it has to be declared after it.
  CatchGame game{folder.path};
  BuildingSave save;

  void SetUp() override { game.Load(); }
};

TEST_F(BuildingNumbersTest, TheHoldPaysFirstAndNobodyPaysTooMuch) {
  BaseBuilding house;
  house.constructionCosts = {{game.coin, 100}};
  // The price is 100 each time. With 50 in the hold and 200 in the bank, the hold gives its 50 and
  // the bank only the other 50. With 150 in the hold, 100 are taken and the bank is left alone.
  const struct {
    int held, balance, fromCargo, fromBank;
  } cases[] = {{50, 30, 50, 30}, {50, 200, 50, 50}, {150, 0, 100, 0}, {0, 0, 0, 0}};
  for (const auto& [held, balance, fromCargo, fromBank] : cases) {
    game.bank->ClearSave();
    game.bank->Add(game.coin, balance);
    IPlayer::Cargo hold;
    // An empty hold has no entry at all, which is not the same as an entry of zero.
    if (held) hold.Set("coin", held);
    const auto payment = BuildingPayment::Plan(house, save, *game.bank, hold);
    // The bank's part has an entry even when it pays nothing, while the part from the cargo may be
    // an empty list, hence the check below.
    EXPECT_EQ(payment.fromBank[0].amount, fromBank);
    EXPECT_EQ(payment.fromCargo.empty() ? 0 : payment.fromCargo[0].amount.ToInt(), fromCargo);
    EXPECT_EQ(payment.Total().empty(), fromCargo + fromBank == 0);
  }
}

TEST_F(BuildingNumbersTest, GeneratorsFillUpAndHaveTheirLevelsInTiers) {
  Generator mill;
  mill.productionFormula.startValue = 10;
  mill.capacityFormula.startValue = 50;
  mill.levelsPerTier = 10;
  mill.totalLevels = 25;
  save.lastCollectedTimestamp = TimeUtility::GetTime();
  game.Pass(183);
  // Production counts by the minute: 183 seconds at 10 a minute are 30.5, of which only the whole
  // 30 are there to collect.
  EXPECT_EQ(mill.GetGenerated(save), 30) << "whole pieces";
  game.Pass(417);
  // After 600 seconds it would be 100, but the capacity of 50 ends it.
  EXPECT_EQ(mill.GetGenerated(save), 50);
  game.SetClockBack(7200);
  // The last collection now lies in the future. That counts as nothing produced, not as a negative
  // amount.
  EXPECT_EQ(mill.GetGenerated(save), 0);
  EXPECT_EQ(mill.GetHighestLevel(0), 9);
  EXPECT_EQ(mill.GetHighestLevel(1), 19);
  // 25 levels in tiers of 10 leave five for the last one, 20 to 24, so it ends before a full tier
  // would.
  EXPECT_EQ(mill.GetHighestLevel(2), 24);
}

TEST_F(BuildingNumbersTest, ConvertersWorkThroughTheirQueue) {
  ResourceConverter workshop;
  workshop.timePerGeneration = 10;
  EXPECT_EQ(workshop.GetConverted(save), 0);
  save.conversionCount = 3;
  save.conversionBeginTime = TimeUtility::GetTime();
  game.Pass(25);
  // 25 seconds at 10 each finish two pieces and half of the third, which is the progress of 0.5
  // below.
  EXPECT_EQ(workshop.GetConverted(save), 2);
  EXPECT_NEAR(workshop.ProgressToNextConversion(save), 0.5f, 0.01f);
  game.Pass(25);
  // 50 seconds would do for five, but only three were queued. The progress then stays at 1 instead
  // of starting over.
  EXPECT_EQ(workshop.GetConverted(save), 3);
  EXPECT_EQ(workshop.ProgressToNextConversion(save), 1);
  game.SetClockBack(36000);  // the clock was ahead
  // Without this the work would have begun ten hours in the future, and the 15 seconds that follow
  // would finish nothing.
  save.AdjustToClock();
  game.Pass(15);
  EXPECT_EQ(workshop.GetConverted(save), 1);
}

// ---- Machines

struct MachineTest : BuildingNumbersTest {
  std::shared_ptr<Machine> machine;
  // The save that is handed over with each level. The tests read from it how far the machine has
  // come.
  std::shared_ptr<const BuildingSave> played = std::make_shared<BuildingSave>();

  void SetUp() override {
    BuildingNumbersTest::SetUp();
    game.app.assets.Declare<CurrentGame>("current");
    machine = game.app.assets.Declare<Machine>("machine", [](Machine& made) {
      made.guid = "machine";
      made.gameGuid = "game";
      // Three levels in the first tier and one in the second. The rewards below are laid out the
      // same way, so tier and level serve as indices to both.
      made.nodeCollections = {{"a", "b", "c"}, {"d"}};
    });
    game.app.assets.Declare<GameRewards>("rewards", [&](GameRewards& rewards) {
      rewards.primaryRewardsByTier = {{{{game.coin, 100}, {game.coin, 200}, {game.coin, 300}}},
                                      {{{game.coin, 400}}}};
      // Small amounts that differ from the primary ones, so the number of coins tells which reward
      // was paid and for which level.
      rewards.secondaryRewardsByTier = {{{{game.coin, 1}, {game.coin, 2}, {game.coin, 3}}},
                                        {{{game.coin, 4}}}};
    });
    played->Edit()->buildingGuid = "machine";
    game.app.assets.Get<CurrentBuilding>()->data = machine;
    game.app.assets.Get<CurrentGame>()->Open({"game", "public"});
    // Added last, when the machine, its rewards and the open game are in place.
    game.AddManager<CatchGameHandler>();
  }
  // Returns only what this win has brought, so the tests need not keep a running total.
  int Win() {
    const int before = game.bank->Get(game.coin).ToInt();
    CatchGameHandler::Instance()->OnGameWon();
    return game.bank->Get(game.coin).ToInt() - before;
  }
  int Play(int level) {
    CatchGameHandler::Instance()->HandOver(played, level);
    return Win();
  }
};

TEST_F(MachineTest, PaysOnceForEachLevelAndGoesOn) {
  EXPECT_EQ(Win(), 0);  // nothing was handed over
  EXPECT_EQ(Play(0), 100);
  // The same level is still handed over, and its first reward is gone: the secondary one is paid.
  EXPECT_EQ(Win(), 1);  // played again without leaving
  EXPECT_EQ(Play(1), 200);
  EXPECT_EQ(Play(1), 2);
  // The levels 0 and 1 are won, so 2 is next. Repeating level 1 has not moved it further.
  EXPECT_EQ(played->node, 2);
  EXPECT_EQ(Play(2), 300);
  // Level 2 was the last of its tier, so the machine moves to the next tier and begins at its
  // level 0.
  EXPECT_EQ(played->tier, 1);
  EXPECT_EQ(played->node, 0);
  // The machine has gone on to its next tier: that is not won by this.
  EXPECT_EQ(Win(), 3);
  EXPECT_EQ(played->node, 0);
  EXPECT_EQ(Play(0), 400);
  EXPECT_EQ(played->tier, 1);
  // There is no third tier to go to, so the tier stays and the level moves past the only one in
  // it.
  EXPECT_EQ(played->node, 1);

  game.app.assets.Get<CurrentGame>()->Open({"another game", "public"});
  // The machine belongs to the game whose guid it names. A win in another pays nothing, even with
  // a level handed over.
  EXPECT_EQ(Play(0), 0);
}

// ---- In the world

struct BuildingTest : testing::Test, WorldGame {
  // Takes the guid of a place. Screen elements are looked up with FullGame::Find, where the class
  // has to be named because this Find would be taken first.
  CatchBuildingSlot& Find(const char* place) {
    for (auto* slot : app.scenes.FindAll<CatchBuildingSlot>())
      if (slot->guid == place) return *slot;
    // A mistyped place ends the test here instead of giving it a null slot to stumble over.
    throw Engine::MissingKeyError(place);
  }
  void StandOn(const CatchBuildingSlot& slot) {
    // First away from the pad for a moment, then onto it: only someone who arrives is asked to
    // pay, not someone who was already there.
    Player().OnSpawn({0, -3, 0});
    Pass(0.2f);
    Player().OnSpawn(slot.buildingEntry->GetTransform().Position());
  }
  IdleNum Coins() { return bank->Get(bank->softCurrency); }
};

TEST_F(BuildingTest, IsPaidForStepByStepBuiltAndWorks) {
  CatchBuildingSlot& mill = Find("place-sawmill");
  const auto wood = app.assets.Get<Currency>("wood");
  // Leaves exactly 25, less than the mill costs, so that the first visit can pay only a part.
  bank->Spend(bank->softCurrency, Coins() - 25);
  StandOn(mill);
  Pass(0.2f);
  EXPECT_EQ(Coins(), 25);  // it takes a moment of standing still
  Pass(1.6f);
  EXPECT_EQ(Coins(), 0);
  // The 25 paid and the 15 left make a price of 40.
  EXPECT_EQ(mill.remainingCosts()[0].amount, 15);
  EXPECT_EQ(mill.state(), CatchBuildingSlot::State::Unconstructed);

  bank->Add(bank->softCurrency, 100);
  Player().AddToCargo(wood->guid, 5);
  StandOn(mill);
  Pass(1);
  // What is gone when the counting ends is not taken.
  bank->Spend(bank->softCurrency, 95);
  Pass(0.8f);
  EXPECT_EQ(Coins(), 0);
  // Three of the five pieces were the price in wood. The rest stays in the hold.
  EXPECT_EQ(*Player().currentCargo().Find(wood->guid), 2);
  // Only 5 coins were left when the counting ended, so 15 became 10, although 100 had been there
  // when it began.
  EXPECT_EQ(mill.remainingCosts()[0].amount, 10);

  bank->Add(bank->softCurrency, 100);
  StandOn(mill);
  Pass(2);
  EXPECT_EQ(mill.state(), CatchBuildingSlot::State::Constructing);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::GenerationSummary);
  CatchFSM::ChangeState(CatchState::Hub);
  Pass(1);
  // Closing the panel must not open it again at once while the player has not moved.
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);  // still standing there
  Pass(15);
  EXPECT_TRUE(mill.isConstructed() && mill.constructed->IsActive() && !mill.unconstructed->IsActive());
  Pass(60);
  EXPECT_EQ(mill.buildingEntry->substate(), CatchBuildingEntry::Substate::Open);
  EXPECT_GT(mill.building->GetGenerated(*mill.buildingSave()), 2);
}

TEST_F(BuildingTest, WorkShowsFromAfar) {
  const auto build = [&](const char* place) -> CatchBuildingSlot& {
    CatchBuildingSlot& slot = Find(place);
    slot.buildingSave()->Edit()->constructed = true;
    // A placement at time 0 lies so far back that the building time has long passed, and no test
    // has to wait for it.
    slot.buildingSave()->Edit()->placementTimestamp = 0;
    slot.Load();
    return slot;
  };
  const auto shows = [&](const CatchBuildingSlot& slot) {
    Pass(0.5f);
    // The board counts as shown when it has any width, so a sign folded to zero is hidden even if
    // its object is active.
    return slot.Object().FindChild("Built/Sign/Board")->transform.LocalScale().x > 0;
  };
  CatchBuildingSlot &mill = build("place-sawmill"), &workshop = build("place-workshop");
  Player().OnSpawn({-4.8f, 4, 0});
  EXPECT_FALSE(shows(mill) || shows(workshop));
  // So long ago that the mill must be full. The workshop gets two pieces begun 30 seconds ago, and
  // each now has a reason to show its sign.
  mill.buildingSave()->Edit()->lastCollectedTimestamp -= 1e6;
  workshop.buildingSave()->Edit()->conversionBeginTime = TimeUtility::GetTime() - 30;
  workshop.buildingSave()->Edit()->conversionCount = 2;
  EXPECT_TRUE(shows(mill) && shows(workshop));
  ScreenCheck(app, "catch-mill-full").InAllShapes();
  Player().OnSpawn({3.6f, 18, 0});
  Pass(1);
  ScreenCheck(app, "catch-workshop-busy").InAllShapes();
}

TEST_F(BuildingTest, ThePlayerSpeaksOnceAndOthersOnEachVisit) {
  // Once it has been said, the trigger is no longer found. This is how the tests tell it from
  // words that come again.
  const auto isToBeSaid = [&] {
    const auto chats = app.scenes.FindAll<ChatTrigger>();
    return std::any_of(chats.begin(), chats.end(), [](auto* chat) { return chat->guid == "chat-bridge"; });
  };
  const auto gardener = [&] { return DialogueController::Instance()->isRunning(); };
  Player().OnSpawn({0, 8.4f, 0});
  Pass(0.2f);
  EXPECT_TRUE(Player().chatBubble->IsActive());
  ScreenCheck(app, "catch-speech").InAllShapes();
  EXPECT_FALSE(isToBeSaid());
  Pass(6);
  EXPECT_FALSE(Player().chatBubble->IsActive());
  Player().OnSpawn({0.4f, 26.6f, 0});
  Pass(0.2f);
  EXPECT_TRUE(gardener());

  // Who walks away has gone, and hears it from the beginning on coming back.
  Player().OnSpawn({0.4f, 20, 0});
  Pass(0.2f);
  EXPECT_FALSE(gardener());
  Player().OnSpawn({0.4f, 26.6f, 0});
  Pass(0.2f);
  EXPECT_TRUE(gardener());
  DialogueController::Instance()->Cancel();
  // A new scene builds its triggers afresh, so what stays away now was remembered outside the
  // scene.
  app.scenes.Load(app.scenes.Active().Path());
  Pass(0.5f);
  EXPECT_FALSE(isToBeSaid());
  Player().OnSpawn({0.4f, 26.6f, 0});
  Pass(0.2f);
  EXPECT_TRUE(gardener());
}

TEST_F(BuildingTest, WhoComesLateToABridgeIsShownWhereItLeads) {
  ReachTheWoods();
  Pass(12);
  CatchFSM::ChangeState(CatchState::Hub);
  // The same spot where the player speaks up in the test above. With the woods reached there is no
  // bubble, and the camera moves instead.
  Player().OnSpawn({0, 8.4f, 0});
  Pass(0.3f);
  EXPECT_FALSE(Player().chatBubble->IsActive()) << "it is no longer for others";
  EXPECT_EQ(CatchFSM::currentState(), CatchState::CameraMove);
}

TEST_F(BuildingTest, WhoFindsHimselfOnAPadHasToStepOffFirst) {
  // Looks the pad up when called, after the scene was loaded again, as the slots from before are
  // replaced by then.
  const auto pad = [&] { return Find("place-sawmill").buildingEntry->GetTransform().Position(); };
  app.scenes.Load(app.scenes.Active().Path());
  app.RunFrames(2);
  Player().OnSpawn(pad());
  const IdleNum coins = Coins();
  Pass(0.5f);
  // A step too short to leave the pad. It must not count as arriving, or whoever loads a game
  // there would pay unasked.
  Engine::ScriptedInput(app.System<Engine::Input>()).Press(Engine::Key::D, 0.05f).Finish();
  Pass(2);
  EXPECT_EQ(Coins(), coins);
  StandOn(Find("place-sawmill"));
  Pass(2);
  EXPECT_LT(Coins(), coins);
}

// Where the arrow leads, one gets on: also on the pad of a panel that was closed.
TEST_F(BuildingTest, AStepOnItsPadOpensAClosedPanelAgain) {
  CatchBuildingSlot& mill = Find("place-sawmill");
  mill.buildingSave()->Edit()->constructed = true;
  mill.buildingSave()->Edit()->placementTimestamp = 0;
  mill.Load();
  StandOn(mill);
  Pass(1);
  ASSERT_EQ(CatchFSM::currentState(), CatchState::GenerationSummary);
  CatchFSM::ChangeState(CatchState::Hub);
  // Standing still for a second does not bring the panel back. The longer step that follows does.
  Pass(1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  Engine::ScriptedInput(app.System<Engine::Input>()).Press(Engine::Key::D, 0.2f).Finish();
  Pass(1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::GenerationSummary);
}

TEST_F(BuildingTest, NobodyTalksOnToWhoWasKnockedOut) {
  Player().OnSpawn({0.4f, 26.6f, 0});
  Pass(1);
  ASSERT_TRUE(DialogueController::Instance()->isRunning());
  Player().Kill();
  // Checked without running a frame: the words have to stop within Kill itself.
  EXPECT_FALSE(DialogueController::Instance()->isRunning());
}

// The finger that sends the words away touches nothing else.
TEST_F(BuildingTest, WhoIsSpokenToMayWalkOn) {
  Player().OnSpawn({0.4f, 26.6f, 0});
  Pass(1);
  ASSERT_TRUE(DialogueController::Instance()->isRunning());
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  Engine::ScriptedInput(app.System<Engine::Input>()).Press(Engine::Key::D, 0.3f).Finish();
  // Moved from 0.4 to beyond 0.9 while being spoken to, so the words do not hold the player.
  EXPECT_GT(Player().transform().Position().x, 0.9f);
  ScreenCheck(app, "catch-listening").InAllShapes();
  // On a phone, a button may come back where the words were.
  Engine::RenderWorld::Get().screenSize = {390, 844};
  CatchFSM::ChangeState(CatchState::CameraMove);
  app.RunFrames(2);
  const Engine::Vector2 words = FullGame::Find("Speech")->ScreenCenter();
  Engine::ScriptedInput finger(app.System<Engine::Input>());
  // Taps until the words are over, at most ten times, so that a dialogue that will not end fails
  // the test below instead of hanging it.
  for (int i = 0; i < 10 && DialogueController::Instance()->isRunning(); ++i)
    finger.Tap(words).Wait(0.1f).Finish();
  CatchFSM::ChangeState(CatchState::Hub);
  app.RunFrame();
  const Engine::Vector2 below = FullGame::Find("Settings")->ScreenCenter();
  // Comes right after the last words, as from a finger still tapping them away. It is swallowed,
  // while the same tap a second later opens the settings.
  finger.Tap(below).Finish();
  app.RunFrames(2);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  Pass(1);
  finger.Tap(below).Finish();
  app.RunFrames(2);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Settings);
}

TEST_F(BuildingTest, WhoWalksOnToTheNextSpeakerHearsThatOneOut) {
  Player().OnSpawn({0.4f, 26.6f, 0});
  Pass(1);
  DialogueController& box = *DialogueController::Instance();
  ASSERT_TRUE(box.isRunning());
  const auto next = std::make_shared<DialogueData>();
  next->entries.assign(6, app.assets.Get<DialogueData>("picnic-after")->entries[0]);
  // Starts while the first speaker is still running, so the new words must take the box over and
  // not be ended along with the old ones.
  const Engine::Routine talk = Player().StartRoutine(box.RunDialogue(next));
  for (const DialogueEntry& entry : next->entries) {
    Pass(3);
    ASSERT_TRUE(box.root->IsActive());
    EXPECT_EQ(box.dialogueText->Text(), entry.dialogueText);
    // Each entry waits for an input: the three seconds before it have not moved the dialogue on.
    box.Input();
  }
  app.RunFrames(2);
  EXPECT_TRUE(talk.IsDone() && !box.isRunning());
}

// What grows or stands before a pad would hide what it says.
TEST_F(BuildingTest, EachPadLiesOpen) {
  const auto findHidden = [&] {
    std::vector<std::string> hidden;
    int plants = 0;
    for (const auto* pad : app.scenes.FindAll<CatchBuildingEntry>()) {
      const Engine::Vector3 place = pad->GetTransform().Position();
      // The room a pad needs for its words, 1.9 wide and 1.2 high, with the pad in the middle.
      const Engine::Rect board(place.x - 0.95f, place.y - 0.6f, 1.9f, 1.2f);
      for (const auto* picture : app.scenes.FindAll<Engine::SpriteRenderer>()) {
        // Plants and the like are named after their picture, which is clear around what it shows.
        const auto* plant = picture->Object().Parent();
        if (!plant || picture->Object().name != "catch/" + plant->name) continue;
        ++plants;
        const Engine::Vector3 foot = picture->GetTransform().Position();
        const auto size = picture->sprite->Size() * picture->GetTransform().LocalScale().y;
        // Narrows the picture to the middle 60% of its width and the lower 60% of its height. One
        // of 2 by 2 with its foot at 0, 0 counts as -0.6 to 0.6 across and 0 to 1.2 up.
        const Engine::Rect shown(foot.x - size.x * 0.3f, foot.y, size.x * 0.6f, size.y * 0.6f);
        // Only what has its foot below the pad is drawn before it. What stands further up is
        // behind and hides nothing.
        if (foot.y < place.y && shown.Overlaps(board))
          hidden.push_back(pad->slot->guid + ": " + picture->Object().name);
      }
    }
    // Guards the test itself: if the names no longer matched, nothing would be compared and the
    // empty list would prove nothing.
    EXPECT_GT(plants, 1000);
    return hidden;
  };
  EXPECT_THAT(findHidden(), IsEmpty());
  app.scenes.FindFirst<CatchWorldLoader>()->ChangeWorld(1);
  app.RunFrames(5);
  ReachHub();
  EXPECT_THAT(findHidden(), IsEmpty());
}

// ---- Screens

struct BuildingScreensTest : testing::Test {
  Engine::TemporaryFolder folder;
  ScreenGame game{folder.path};

  void SetUp() override { game.Start(); }
  // Makes the building finished in its save, lets the slot load that and then opens its panel. It
  // can be called again for a place that is already built.
  CatchBuildingSlot& Open(const char* place) {
    for (auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>()) {
      if (slot->guid != place) continue;
      slot->buildingSave()->Edit()->constructed = true;
      slot->buildingSave()->Edit()->placementTimestamp = 0;
      slot->Load();
      slot->GoToState();
      game.app.RunFrames(2);
      return *slot;
    }
    throw Engine::MissingKeyError(place);
  }
  int Amount(const char* currency) { return game.bank->Get(game.app.assets.Get<Currency>(currency)).ToInt(); }
  void Check(const char* name) { EXPECT_THAT(ScreenCheck(game.app, name).InAllShapes(), IsEmpty()); }
};

TEST_F(BuildingScreensTest, AGeneratorIsEmptiedAndImproved) {
  // Stays a reference to the live save, so the lines below both set its times and see what the
  // taps have changed.
  BuildingSave& save = *Open("place-sawmill").buildingSave()->Edit();
  game.bank->Add(game.bank->softCurrency, 1000);
  save.lastCollectedTimestamp -= 240;
  Check("catch-generator");
  game.Tap("Collect");
  // 240 seconds brought 12 pieces, which is 3 a minute.
  EXPECT_EQ(Amount("wood"), 12);
  EXPECT_TRUE(game.app.scenes.FindFirst<ParticleAttractor>()) << "it flies to its balance";
  game.Tap("Upgrade");
  EXPECT_EQ(save.node, 1);
  game.Tap("Upgrade", 2);
  EXPECT_EQ(save.node, 3);
  Check("catch-generator-tier");
  // What is collected may be the price.
  const auto& next = game.Find("Next tier")->Object().Require<CurrencyButton>();
  const IdleNum owned = game.bank->Get(game.bank->softCurrency);
  game.bank->Spend(game.bank->softCurrency, owned);
  game.app.RunFrames(2);
  // The button follows the balance by itself while the panel stays open, in both directions.
  EXPECT_EQ(next.background->color, next.unavailableColor);
  game.bank->Add(game.bank->softCurrency, owned);
  game.app.RunFrames(2);
  EXPECT_EQ(next.background->color, next.availableColor);
  game.Tap("Next tier");
  EXPECT_EQ(save.tier, 1);
  Check("catch-generator-upgrading");
  const int gems = Amount("gem");
  const auto& generator = *game.app.assets.Get<Generator>("sawmill");
  // Worked out before the tap, since the price depends on the time remaining and there is none
  // left afterwards.
  const int price = game.bank->GetTimerSkipCost(generator.GetTimeRemaining(save)).amount;
  game.bank->Add(game.bank->hardCurrency, 100);
  // Two fingers at once pay once.
  const auto& skip = game.Find("Skip")->Object().Require<CurrencyButton>();
  skip.Click();
  // No frame runs between the two clicks, so the second cannot count on the button having been
  // hidden.
  skip.Click();
  game.app.RunFrames(2);
  EXPECT_EQ(Amount("gem"), gems + 100 - price);
  EXPECT_TRUE(game.Shows("Upgrade"));
}

TEST_F(BuildingScreensTest, WhoeverEmptiesAGeneratorOftenLosesNothing) {
  BuildingSave& save = *Open("place-sawmill").buildingSave()->Edit();
  for (int i = 0; i < 4; ++i) {
    save.lastCollectedTimestamp -= 70;  // three planks and a half
    game.Tap("Collect");
  }
  // Each round brings 3.5 pieces. Dropping the half each time would give 12, so the 14 shows that
  // the rest is carried over to the next collection.
  EXPECT_EQ(Amount("wood"), 14);
}

TEST_F(BuildingScreensTest, AConverterTakesWhatThereIs) {
  BuildingSave& save = *Open("place-workshop").buildingSave()->Edit();
  Check("catch-converter-empty");
  game.Tap("Convert");
  // Without wood the tap queues nothing.
  EXPECT_EQ(save.conversionCount, 0);
  game.Go(CatchState::Hub);
  game.bank->Add(game.app.assets.Get<Currency>("wood"), 20);
  Open("place-workshop");
  game.Tap("Convert");
  EXPECT_EQ(save.conversionCount, 1);
  // One piece costs 8 of the 20. A tap queues one, although the wood would do for two.
  EXPECT_EQ(Amount("wood"), 12);
  save.conversionBeginTime -= 100;
  Check("catch-converter");
  game.Tap("Collect");
  EXPECT_EQ(Amount("shipPart"), 1);
}

TEST_F(BuildingScreensTest, AMachineDecodesItsNextTier) {
  BuildingSave& save = *Open("place-machine").buildingSave()->Edit();
  Check("catch-machine-panel");
  // Set directly in the save, as if the first tier had been won. The open panel has to notice it
  // within the next frames.
  save.tier = 1;
  game.bank->Add(game.bank->softCurrency, 100);
  game.app.RunFrames(2);
  EXPECT_TRUE(game.ShowsText("upgrade to unlock levels\n3-4"));
  Check("catch-machine-locked");
  // The next step is in sight at once, also on tablets.
  for (const Engine::Vector2Int& size : {Engine::Vector2Int(390, 844), {768, 1024}, {820, 1180}}) {
    EXPECT_THAT(ScreenCheck(game.app, "catch-machine-locked").In(size), IsEmpty());
    const Engine::RectTransform& next = *game.Find("Unlock");
    const auto& list = *next.Object().GetInParents<Engine::ScrollView>();
    // Compares the lower edges: a button that ends above the end of its list can be seen without
    // scrolling.
    EXPECT_GE(next.WorldCorners()[0].y, Engine::RectTransform::Of(list.Object())->WorldCorners()[0].y)
        << size.x;
  }
  game.Tap("Unlock");
  Check("catch-machine-decoding");
  EXPECT_TRUE(game.ShowsText("unlocking levels\n3-4..."));
  game.Tap("Skip");
  EXPECT_TRUE(game.Shows("Play"));
}

}  // namespace
}  // namespace Kelbo

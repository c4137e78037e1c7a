/*
 * Starts the whole game on a temporary folder and checks what a player finds: the hub or the
 * tutorial, the balance, the cargo, the position and the worlds. Many tests run several games one
 * after the other on the same folder, so what the later one knows can come only from the files of
 * the earlier one. Others damage those files, block them or hold the lock, and look at how the
 * start copes. The rest change the state and check which screens are active and whether they fit.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/file.h>
#include <unistd.h>

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Start/AppReload.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Start/InitialSave.h"
#include "Catch/Tutorial/Tutorial.h"
#include "Database/CurrentApp.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/RectTransform.h"
#include "tests/Catch/FullGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

struct BootTest : testing::Test {
  // Shared by all games of one test and made before them, so each new game starts from what the
  // last one saved.
  Engine::TemporaryFolder folder;
};

// Lists what FindAll returns, which the tests take to be the state objects showing at the moment:
// in the shop, that is the shop alone.
std::vector<std::string> Shown(const FullGame& game) {
  std::vector<std::string> names;
  for (const StateObject* mark : game.app.scenes.FindAll<StateObject>()) names.push_back(mark->Object().name);
  return names;
}

TEST_F(BootTest, ANewPlayerComesToTheHubAndKeepsWhatIsEarned) {
  {
    FullGame game(folder.path);
    game.Start();
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
    EXPECT_EQ(game.bank->Get(game.bank->softCurrency), 50);
    EXPECT_TRUE(FeatureController::Instance()->IsFeatureUnlocked(Feature::Shop));
    EXPECT_FALSE(FeatureController::Instance()->IsFeatureUnlocked(Feature::Badges));
    game.bank->Add(game.bank->softCurrency, 7);
  }
  FullGame game(folder.path);
  game.Start();
  // The starting 50 and the 7 earned. A second gift for new players would make it 107.
  EXPECT_EQ(game.bank->Get(game.bank->softCurrency), 57);

  // The same without ending the program, and from a world that is gone.
  game.bank->Add(game.bank->softCurrency, 1);
  // No world has this tier, so the reload has to find its way to the hub from a number that leads
  // nowhere.
  SaveLoadController::Get<PlayerMetaData>()->Edit()->currentWorldTier = 77;
  AppReloadTrigger::Instance()->QueueAppReload();
  // Queued twice on purpose: two requests before the next frame must still end in one running
  // game.
  AppReloadTrigger::Instance()->QueueAppReload();
  game.ReachHub();
  EXPECT_EQ(game.bank->Get(game.bank->softCurrency), 58);
  // A controller that outlived the reload beside the new one would make this two.
  EXPECT_EQ(game.app.scenes.FindAll<SaveLoadController>().size(), 1u);

  for (const bool isBlocked : {true, false}) {
    game.app.assets.Get<CurrentApp>()->onBlockApp(isBlocked);
    EXPECT_EQ(game.Find("Kelbo is being repaired. Come back soon!") != nullptr, isBlocked);
  }
}

TEST_F(BootTest, WhatIsCarriedOutlivesTheProgram) {
  {
    FullGame game(folder.path);
    game.Start();
    auto& player = *game.app.scenes.FindFirst<PlayerController>();
    player.OnSpawn({3, -2, 0});
    player.AddToCargo("creature-slime", 4);
    // Saved by hand, so that the test does not depend on when the game would save the position
    // itself.
    PlayerPositionSaver::SavePosition({3, -2, 0});
    game.app.RunFrames(3);
  }
  // The first position is in the world and is restored as it was. The second lies far outside, and
  // the player is found at the origin instead. The cargo of 4 has to be there both times.
  for (const auto& [saved, found] :
       {std::pair(Engine::Vector3(3, -2, 0), Engine::Vector3(3, -2, 0)), {{9000, -9000, 0}, {}}}) {
    FullGame game(folder.path);
    PlayerPositionSaver::SavePosition(saved);
    game.Start();
    const auto& player = *game.app.scenes.FindFirst<PlayerController>();
    EXPECT_EQ(player.currentCargo().At("creature-slime"), 4);
    EXPECT_LT(Engine::Vector3::Distance(player.transform().Position(), found), 0.5f);
  }
}

TEST_F(BootTest, WhoCannotSaveIsToldWhereverHeIs) {
  FullGame game(folder.path);
  game.Start();
  const std::string file = folder.path / "default_CurrencySave.json";
  Engine::Files::Delete(file);
  // A folder under the name of the save makes writing fail, and the folder inside keeps it from
  // being empty, so it cannot simply be replaced.
  Engine::Files::CreateFolder(file + "/in the way");
  // Gives the game something to save, and with it a reason to notice the failure.
  game.bank->Add(game.bank->softCurrency, 1);
  game.app.RunFrames(4);
  constexpr const char* notice = "Not saved! Is there room on this device?";
  for (const CatchState state : {CatchState::Hub, CatchState::Shop}) {
    CatchFSM::ChangeState(state);
    game.app.RunFrames(3);
    EXPECT_TRUE(game.Find(notice));
    EXPECT_THAT(ScreenCheck(game.app, state == CatchState::Hub ? "catch-not-saved" : "catch-not-saved-shop")
                    .InAllShapes(),
                testing::IsEmpty());
  }
  Engine::Files::Delete(file);
  game.app.RunFrames(4);
  // No coins were added since the way was cleared: the save is tried again without a new change,
  // and the notice leaves once that works.
  EXPECT_FALSE(game.Find(notice));
}

TEST_F(BootTest, ASecondWindowSaysThatTheGameIsOpen) {
  Engine::Files::CreateFolder(folder.path);
  const int other = open((folder.path / "catching.lock").c_str(), O_RDWR | O_CREAT, 0600);
  // The lock belongs to this opened file and not to the process, so the game, which opens the file
  // for itself, is shut out as a second program would be.
  ASSERT_EQ(flock(other, LOCK_EX), 0);
  FullGame game(folder.path);
  game.app.scenes.Load(0);
  game.app.RunFrames(20);
  EXPECT_NE(game.app.scenes.Active().Path(), Scenes::Catch);
  EXPECT_TRUE(game.Find("Close"));
  EXPECT_THAT(ScreenCheck(game.app, "catch-already-open").InAllShapes(), testing::IsEmpty());
  // Closing the only descriptor gives up the lock, so the tap on the button can succeed.
  close(other);
  Engine::ScriptedInput(game.app.System<Engine::Input>())
      .Tap(game.Find("Try again")->ScreenCenter())
      .Finish();
  game.ReachHub();
}

TEST_F(BootTest, ScreensFollowTheState) {
  FullGame game(folder.path);
  game.Start();
  Engine::ScriptedInput player(game.app.System<Engine::Input>());
  const auto tap = [&](const char* name) {
    for (auto* element : game.app.scenes.FindAll<Engine::RectTransform>())
      if (element->Object().name == name) {
        player.Tap(element->ScreenCenter()).Finish();
        // Returns at the first match, since the tap may already have changed the screens that the
        // loop goes through.
        return game.app.RunFrames(2);
      }
    // FAIL returns from this lambda only, which must therefore return void. The test itself goes
    // on with its next expectation.
    FAIL() << name;
  };
  EXPECT_THAT(Shown(game), testing::Contains("Hub"));
  tap("Shop");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Shop);
  EXPECT_THAT(Shown(game), testing::ElementsAre("Shop"));
  tap("Close");
  EXPECT_THAT(Shown(game), testing::Contains("Hub"));
}

TEST_F(BootTest, AScreenThatLeadsOnLeavesNothingBehind) {
  struct Passage : Engine::Component {
    // Changes the state while the change to the former one is still activating objects. This is
    // the nested case the test is about.
    void OnEnabled() override { CatchFSM::ChangeState(CatchState::Email); }
  };
  FullGame game(folder.path);
  game.Start();
  Engine::Scene& scene = game.app.scenes.Active();
  const auto add = [&](const char* name, CatchState state) -> Engine::SceneObject& {
    Engine::SceneObject& object = scene.Create(name);
    // Inactive before the components are added, as otherwise the passage would be enabled at once
    // and change the state too early.
    object.SetActive(false);
    object.AddComponent<StateObject>().state = state;
    return object;
  };
  Engine::SceneObject& passage = add("Passage", CatchState::Cheats);
  passage.AddComponent<Passage>();
  Engine::SceneObject& next = add("Next", CatchState::Email);
  // Created last, when both objects are in the scene.
  scene.Create("States").AddComponent<CatchStateObjectHandler>();
  CatchFSM::ChangeState(CatchState::Cheats);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Email);
  // The inner change to the email state finishes first. The outer one must not then go on and
  // leave its own object active.
  EXPECT_FALSE(passage.IsActive());
  EXPECT_TRUE(next.IsActive());
}

TEST_F(BootTest, TheScreensFitInEachShape) {
  FullGame game(folder.path);
  game.Start();
  for (const auto& [state, name] :
       {std::pair(CatchState::Hub, "catch-hub"), {CatchState::Heroes, "catch-heroes"}}) {
    CatchFSM::ChangeState(state);
    EXPECT_THAT(ScreenCheck(game.app, name).InAllShapes(), testing::IsEmpty());
  }
}

TEST_F(BootTest, WithoutItsTutorialTheGameStartsAnewAndKeepsWhatWasEarned) {
  // The first run ends in the middle of the tutorial with nothing earned, so the second begins it
  // again with 50. That one earns 5 before it ends, and the third run opens in the hub with 55.
  for (int start = 0; start < 2; ++start) {
    FullGame game(folder.path);
    game.skipsTutorial = false;
    game.Start();
    EXPECT_EQ(CatchFSM::currentState(), CatchState::InitialTutorial);
    EXPECT_EQ(game.bank->Get(game.bank->softCurrency), 50);
    if (start) game.bank->Add(game.bank->softCurrency, 5);
  }
  FullGame game(folder.path);
  game.skipsTutorial = false;
  game.Start();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_EQ(game.bank->Get(game.bank->softCurrency), 55);
  EXPECT_TRUE(game.app.scenes.FindFirst<Tutorial>()->isRunning()) << "its first steps go on";
}

// From before there was a tutorial, or one that never came to its end.
TEST_F(BootTest, WhoeverIsFurtherThanTheTutorialLosesNothing) {
  {
    FullGame game(folder.path);
    game.Start();
    // A level and coins beyond the start are the traces of progress that remain once the summary
    // is emptied below.
    game.app.assets.Get<LevelManager>()->LevelUp();
    game.bank->Add(game.bank->softCurrency, 5);
    const auto summary = SaveLoadController::Get<PlayerMetaData>();
    summary->Edit()->completedTutorials.clear();
    summary->Edit()->hasSave = summary->Edit()->finishedOnboarding = false;
  }
  FullGame game(folder.path);
  game.skipsTutorial = false;
  game.Start();
  EXPECT_EQ(game.bank->Get(game.bank->softCurrency), 55);
  // The flag was cleared in the file, so the game has set it again from the other saves.
  EXPECT_TRUE(SaveLoadController::Get<PlayerMetaData>()->hasSave);
  EXPECT_TRUE(game.app.scenes.FindFirst<Tutorial>()->isRunning()) << "its first steps go on";
}

TEST_F(BootTest, ALostSummaryIsNoNewPlayer) {
  {
    FullGame game(folder.path);
    game.Start();
    game.bank->Add(game.bank->softCurrency, 5);
  }
  // Only the summary goes. The currencies have a file of their own, and the 55 must come from
  // there instead of a fresh 50.
  Engine::Files::Delete(folder.path / "default_PlayerMetaData.json");
  FullGame game(folder.path);
  game.Start();
  EXPECT_EQ(game.bank->Get(game.bank->softCurrency), 55);
}

TEST_F(BootTest, CompletedWorldsCountInTheirOrder) {
  FullGame game(folder.path);
  std::vector worlds{CatchWorldData::WithIndex(0), CatchWorldData::WithIndex(1)};
  // A third world is added behind the two that exist, linked in both directions before the start,
  // so that the order has a middle and an end.
  worlds.push_back(game.app.assets.Declare<CatchWorldData>("third", [&](CatchWorldData& world) {
    world.index = 2;
    world.previous = worlds[1];
    world.ship = game.app.assets.Declare<ShipConfig>("third");
    world.ship->guid = "third";
  }));
  worlds[1]->next = worlds[2];
  game.Start();
  auto& loader = *game.app.scenes.FindFirst<CatchWorldLoader>();
  const auto meta = SaveLoadController::Get<PlayerMetaData>();
  const auto levels = game.app.assets.Get<LevelManager>();

  worlds[1]->ship->save->Edit()->complete = true;
  worlds[2]->ship->save->Edit()->complete = true;
  loader.VerifyPlayerWorldData();
  // The second and third are complete but the first is not, so counting stops at once and the
  // later ones bring nothing.
  EXPECT_EQ(meta->highestWorldTier, 0u);
  worlds[0]->ship->save->Edit()->complete = true;
  loader.VerifyPlayerWorldData();
  // With the first complete the count runs through all three and ends at the last index, as no
  // world follows it.
  EXPECT_EQ(meta->highestWorldTier, 2u);
  // Each world passed adds its levels and one more. With 4 and 6 levels that would be 5 + 7 = 12.
  // The third world adds nothing, as it is the one reached.
  EXPECT_EQ(levels->currentLevel(), worlds[0]->playerLevels + 1 + worlds[1]->playerLevels + 1);

  loader.ChangeWorld(1);
  game.app.RunFrames(3);
  EXPECT_EQ(game.app.assets.Get<CurrentCatchWorld>()->current(), worlds[1]);
  EXPECT_EQ(meta->currentWorldTier, 1u);
}

}  // namespace
}  // namespace Kelbo

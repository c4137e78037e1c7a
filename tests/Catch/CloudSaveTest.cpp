/*
 * Plays whole stories of signing in, saving and signing out against a cloud that is kept in a
 * local folder. A Game is one run of the program: making another with the same folders is a
 * restart, and other folders stand for another device or player. Coins tell which save is in use,
 * since a new game has 50 and each story adds its own amount. Saving and the cloud need frames to
 * get on, so nearly each step is followed by RunFrames before anything is checked.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/SaveLoad/HostedPlayerSave.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/PlayerSession.h"
#include "Catch/Start/SaveConflictPopup.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/ScrollView.h"
#include "Services/Accounts.h"
#include "Services/DocumentStore.h"
#include "Services/ServiceHost.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

struct CloudSaveTest : testing::Test {
  Engine::TemporaryFolder folder, cloud;

  // On one of the player's devices.
  struct Game : ScreenGame {
    // The services are made ready with a connection, which is cut just before Start. A game that
    // starts offline therefore fails at reading the cloud, not at setting up its services.
    Game(const std::string& folder, const std::string& cloud, bool startsOffline = false)
        : ScreenGame(folder), host(Services::ServiceHost::AddTo(app, {cloud, "phone"})) {
      app.AddSystem(std::shared_ptr<PlayerCloudSave>(std::make_shared<HostedPlayerSave>(host.documents)));
      Finish(host.CheckAndFix());
      host.SetOffline(startsOffline);
      Start();
    }
    template <class T>
    T Finish(const Engine::Task<T>& task) {
      for (int i = 0; i < 2000 && !task.IsDone(); ++i) app.RunFrame();
      return task.Result();
    }
    void SignIn() {
      Go(CatchState::Settings);
      Tap("Sign in");
      app.RunFrames(60);
    }
    // Expects signing out to go through and lead back to the hub. Tests that look at a refusal tap
    // the buttons themselves.
    void SignOut() {
      Go(CatchState::Settings);
      Tap("Sign out");
      Tap("Confirm");
      app.RunFrames(30);
      ReachHub();
    }
    Services::ServiceHost& host;
  };
};

TEST_F(CloudSaveTest, ASignedInPlayerKeepsACopyThatNobodyElseReads) {
  Game game(folder.path, cloud.path);
  EXPECT_EQ(PlayerSession::PlayerId(), "");
  game.SignIn();
  const std::string id = PlayerSession::PlayerId();
  ASSERT_NE(id, "");
  EXPECT_TRUE(game.ShowsText("u: " + id));
  EXPECT_TRUE(game.ShowsText("\"Save now\" and signing out renew the copy in the cloud."));
  EXPECT_THAT(ScreenCheck(game.app, "catch-settings-signed-in").InAllShapes(), IsEmpty());

  const auto store = game.app.FindSystem<PlayerCloudSave>();
  // A key that the cloud does not have is left out of the answer rather than reported as an error.
  const auto entries = game.Finish(store->Load({"default_PlayerMetaData", "unknown"}));
  ASSERT_EQ(entries.Size(), 1u);
  EXPECT_EQ(entries.Find("default_PlayerMetaData")->Find("lastSaveTime")->AsDouble(),
            SaveLoadController::Get<PlayerMetaData>()->lastSaveTime);
  game.Finish(store->Delete({"default_PlayerMetaData"}));
  EXPECT_THAT(game.Finish(store->ListKeys()), testing::Not(testing::Contains("default_PlayerMetaData")));

  // A second host on the same cloud folder but under another device name, signed in as somebody
  // else. It knows the exact path of the document and must still be refused, both for reading and
  // for writing.
  Services::ServiceHost other(game.app.scheduler, {cloud.path, "stranger"});
  game.Finish(other.accounts.SignInAnonymously());
  EXPECT_THROW(game.Finish(other.documents.Get({"saves", id})), Engine::Error);
  EXPECT_THROW(game.Finish(other.documents.Set({"saves", id}, Engine::Value::Map())), Engine::Error);
}

TEST_F(CloudSaveTest, WhatWentWrongIsReportedOnce) {
  {
    const Game game(folder.path, cloud.path);
    // The same error three times in a row must leave a single entry. The game is closed at the end
    // of this block before the reports are read.
    for (int i = 0; i < 3; ++i) Engine::Log::Exception(Engine::Error("A wheel came off."));
  }
  const std::string reports = Engine::Files::ReadText(cloud.path / "crashes.log");
  const size_t first = reports.find("A wheel came off.");
  ASSERT_NE(first, std::string::npos);
  EXPECT_EQ(reports.find("A wheel came off.", first + 1), std::string::npos);
}

TEST_F(CloudSaveTest, ThePlayerChoosesBetweenTwoSaves) {
  for (const bool keepsCloud : {true, false}) {
    Engine::TemporaryFolder own, hosted;
    Game game(own.path, hosted.path);
    game.SignIn();
    // The cloud ends up with 50 + 100 = 150 coins, while the fresh game after signing out goes on
    // to 55.
    game.bank->Add(game.bank->softCurrency, 100);  // who saves it?
    game.app.RunFrames(5);
    game.SignOut();
    EXPECT_EQ(game.Coins(), 50);
    EXPECT_EQ(PlayerSession::PlayerId(), "");

    // Sets the two saves apart in time, so that the question can show different times for them.
    TimeUtility::AddTimeOffset(90);
    game.bank->Add(game.bank->softCurrency, 5);
    game.app.RunFrames(5);
    game.SignIn();
    ASSERT_TRUE(game.ShowsText("Which game do you keep?"));
    const auto* question = game.app.scenes.FindFirst<SaveConflictPopup>();
    EXPECT_NE(question->local->timestamp->Text(), question->cloud->timestamp->Text());
    if (keepsCloud) {
      EXPECT_THAT(ScreenCheck(game.app, "catch-two-saves").InAllShapes(), IsEmpty());
    }
    game.Tap(keepsCloud ? "Keep Cloud" : "Keep Here", 2);
    if (keepsCloud) game.ReachHub();
    game.app.RunFrames(30);
    EXPECT_EQ(game.Coins(), keepsCloud ? 150 : 55);
    // Saving goes on.
    game.bank->Add(game.bank->softCurrency, 1);
    game.app.RunFrames(10);
    // One more coin must reach the file on the device: 151 after taking the cloud's save, 56 after
    // keeping this one.
    EXPECT_NE(Engine::Files::ReadText(own.path / "default_CurrencySave.json").find(keepsCloud ? "151" : "56"),
              std::string::npos);
  }
}

TEST_F(CloudSaveTest, OnlyASettledSignInOutlivesTheProgram) {
  {
    Game game(folder.path, cloud.path);
    game.SignIn();
  }
  {
    Game game(folder.path, cloud.path);
    EXPECT_NE(PlayerSession::PlayerId(), "");
    game.SignOut();
    // The question is left open when this block closes the game, so the next run must begin signed
    // out.
    game.SignIn();
    ASSERT_TRUE(game.ShowsText("Which game do you keep?"));
  }
  // The player has not said which one, so both stay.
  Game game(folder.path, cloud.path);
  EXPECT_EQ(PlayerSession::PlayerId(), "");
  game.SignIn();
  // Belongs to the game on this device. Once the cloud's game is taken, it must be gone, or the
  // player would start at a place from another game.
  PlayerPositionSaver::SavePosition({5, 5, 0});
  game.host.SetOffline(true);
  // Without a connection this choice cannot be carried out. The local file has to survive and the
  // button has to come back, so that the same choice works later.
  game.Tap("Keep Cloud");
  game.app.RunFrames(30);
  EXPECT_TRUE(game.ShowsText("The cloud cannot be reached. Try again later."));
  EXPECT_TRUE(game.Shows("Sign in") && !game.Shows("Waiting"));
  EXPECT_TRUE(Engine::Files::Exists(folder.path / "default_CurrencySave.json"));
  game.host.SetOffline(false);
  game.SignIn();
  game.Tap("Keep Cloud");
  game.app.RunFrames(10);
  game.ReachHub();
  EXPECT_NE(PlayerSession::PlayerId(), "");
  EXPECT_EQ(PlayerPositionSaver::GetSavedPosition(), Engine::Vector3()) << "a place in the other game";
}

TEST_F(CloudSaveTest, ADamagedFileIsTakenFromTheCopy) {
  {
    Game game(folder.path, cloud.path);
    game.bank->Add(game.bank->softCurrency, 100);
    game.app.RunFrames(5);
    game.SignIn();
    // Reached after the copy was made at signing in, so this level and the 5 coins exist on the
    // device alone.
    game.app.assets.Get<LevelManager>()->LevelUp();
    game.bank->Add(game.bank->softCurrency, 5);
    game.app.RunFrames(5);
  }
  // An empty file, one cut off in the middle and one that is valid JSON but of the wrong kind.
  for (const char* damage : {"", "{\"_saveData\": [7", "[]"}) {
    Engine::Files::WriteText(folder.path / "default_CurrencySave.json", damage);
    Game game(folder.path, cloud.path);
    // Just the damaged file is replaced: coins fall back from 155 to the copy's 150, while the
    // level comes from its own intact file.
    EXPECT_EQ(game.Coins(), 150) << damage;
    EXPECT_EQ(game.app.assets.Get<LevelManager>()->currentLevel(), 2) << "newer than the copy";
  }
}

TEST_F(CloudSaveTest, OfflineNothingIsLost) {
  Game game(folder.path, cloud.path);
  // The account is made while there is a connection, so the attempt below meets a known account
  // whose copy cannot be read.
  game.Finish(game.host.accounts.SignInAnonymously());
  game.host.SetOffline(true);
  game.SignIn();
  const auto* answer = game.Find("The cloud cannot be reached. Try again later.");
  ASSERT_TRUE(answer);
  EXPECT_FALSE(answer->Object().GetInParents<Engine::ScrollView>()) << "nobody looks for it at a list's end";
  EXPECT_FALSE(game.Shows("Waiting"));
  EXPECT_TRUE(game.Shows("Sign in")) << "the cloud's copy must not be written over unseen";
  game.bank->Add(game.bank->softCurrency, 7);
  game.app.RunFrames(10);
  EXPECT_NE(Engine::Files::ReadText(folder.path / "default_CurrencySave.json").find("57"), std::string::npos);

  // Neither by whoever signs out.
  game.host.SetOffline(false);
  game.SignIn();
  game.host.SetOffline(true);
  // Tapped by hand because SignOut would go on to the hub, and the answer has to be read here.
  game.Tap("Sign out");
  game.Tap("Confirm");
  game.app.RunFrames(30);
  EXPECT_TRUE(
      game.ShowsText("You stay signed in: the cloud cannot be reached to keep your game. Try again later."));
  EXPECT_THAT(ScreenCheck(game.app, "catch-stays-signed-in").InAllShapes(), IsEmpty());
  EXPECT_NE(PlayerSession::PlayerId(), "");
  EXPECT_EQ(game.Coins(), 57);
  game.bank->Add(game.bank->softCurrency, 1);
  game.app.RunFrames(10);
  // After the refusal the game is still signed in and still saves: 50 + 7 + 1 = 58.
  EXPECT_NE(Engine::Files::ReadText(folder.path / "default_CurrencySave.json").find("58"), std::string::npos);
}

// Whichever button is pressed, and however often the game was begun meanwhile.
TEST_F(CloudSaveTest, ACopyThatWasNotReadAtTheStartIsNotWrittenOver) {
  for (const bool signsOut : {false, true}) {
    Engine::TemporaryFolder own, hosted;
    {
      Game game(own.path, hosted.path);
      game.bank->Add(game.bank->softCurrency, 1000);
      game.app.RunFrames(5);
      game.SignIn();
    }
    // With its own file unreadable and no connection at the next start, the game can neither load
    // nor fetch its 1050 coins and begins anew with 50.
    Engine::Files::WriteText(own.path / "default_CurrencySave.json", "[");
    {
      Game game(own.path, hosted.path, true);
      game.bank->Add(game.bank->softCurrency, 7);
      game.app.RunFrames(5);
    }
    // By now the file on the device is readable again, with the few coins of the new game. That
    // the copy was not read has to be remembered across runs, or this start would take the
    // device's save for the newer one and write over 1050 coins.
    Game game(own.path, hosted.path);
    game.Go(CatchState::Settings);
    game.Tap(signsOut ? "Sign out" : "Save now");
    if (signsOut) game.Tap("Confirm");
    game.app.RunFrames(30);
    ASSERT_TRUE(game.ShowsText("Which game do you keep?"));
    game.Tap("Keep Cloud");
    game.app.RunFrames(10);
    game.ReachHub();
    // Signing out goes on after the choice and leaves a new game behind; signing in again must
    // bring back the cloud's coins.
    if (signsOut) {
      EXPECT_EQ(PlayerSession::PlayerId(), "");
      EXPECT_EQ(game.Coins(), 50) << "a new game";
      game.SignIn();
      game.Tap("Keep Cloud");
      game.app.RunFrames(10);
      game.ReachHub();
    }
    EXPECT_EQ(game.Coins(), 1050);
    game.Go(CatchState::Settings);
    // The choice has settled whose copy it is, so saving now goes through without a question.
    game.Tap("Save now");
    game.app.RunFrames(30);
    EXPECT_TRUE(game.ShowsText("Your progress is in the cloud.")) << "nobody is asked twice";
  }
}

// The program may be killed before the game has noted that the copy is its own.
TEST_F(CloudSaveTest, ACopyThatWasOnlyJustMadeIsNoQuestion) {
  const Engine::TemporaryFolder killed;
  const auto save = [](Game& game) {
    game.bank->Add(game.bank->softCurrency, 7);
    game.Go(CatchState::Settings);
    // Switched off before the save, so that nothing written by itself records on the device that
    // the copy was made.
    SaveLoadController::Instance()->SetAutoSaveEnabled(false);
    game.Tap("Save now");
    game.app.RunFrames(30);
    EXPECT_TRUE(game.ShowsText("Your progress is in the cloud."));
  };
  {
    Game game(folder.path, cloud.path);
    game.SignIn();
    save(game);
    // Copied while the game is still running, which leaves the files as a killed program would.
    // Closing it first could write more.
    std::filesystem::copy(folder.path, killed.path, std::filesystem::copy_options::recursive);
  }
  Game game(killed.path, cloud.path);
  // The run on the copied folder has to recognise the cloud's save as its own and store over it
  // without asking.
  save(game);
}

// The copy is merely older: that is no question.
TEST_F(CloudSaveTest, WhoBeganWithoutAConnectionSignsOutWithAllThatWasReached) {
  {
    Game game(folder.path, cloud.path);
    game.SignIn();
  }
  // Still signed in from the run before, but without a connection at the start.
  Game game(folder.path, cloud.path, true);
  game.bank->Add(game.bank->softCurrency, 7);
  game.app.RunFrames(5);
  game.host.SetOffline(false);
  // Signing out has to bring the 7 coins into the cloud first; signing in again then finds 57.
  game.SignOut();
  EXPECT_FALSE(game.ShowsText("Which game do you keep?"));
  EXPECT_EQ(PlayerSession::PlayerId(), "");
  game.SignIn();
  game.Tap("Keep Cloud");
  game.app.RunFrames(10);
  game.ReachHub();
  EXPECT_EQ(game.Coins(), 57);
}

// Another device has written there; whoever keeps this game goes on signing out.
TEST_F(CloudSaveTest, WhoKeepsThisGameGoesOnSigningOut) {
  Game game(folder.path, cloud.path);
  game.SignIn();
  const auto store = game.app.FindSystem<PlayerCloudSave>();
  auto entries = game.Finish(store->Load({"default_PlayerMetaData"}));
  Engine::Value& summary = *entries.Find("default_PlayerMetaData");
  // Puts the summary in the cloud 100 ahead of what this device wrote, as if another one had saved
  // later.
  summary["lastSaveTime"] = summary.Find("lastSaveTime")->AsDouble() + 100;
  game.Finish(store->Save(entries));
  game.bank->Add(game.bank->softCurrency, 7);
  game.app.RunFrames(5);
  game.SignOut();
  ASSERT_TRUE(game.ShowsText("Which game do you keep?"));
  // The question came up in the middle of signing out. Answering it must finish that as well, so
  // that nobody is signed in afterwards and a new game with 50 coins begins.
  game.Tap("Keep Here");
  game.app.RunFrames(30);
  game.ReachHub();
  EXPECT_EQ(PlayerSession::PlayerId(), "");
  EXPECT_EQ(game.Coins(), 50);
}

}  // namespace
}  // namespace Kelbo

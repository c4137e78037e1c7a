/*
 * Follows a player's progress through restarts, accounts, several devices, lost connections and
 * killed programs. A Visit is one run of the app on a data folder and a cloud folder; when it goes
 * out of scope the run is over, and the next Visit knows just what was kept on the device or in
 * the cloud. Tests for one device let the cloud lie inside the data folder, while those for
 * several give each device its own folder and share the cloud. Saves and logins go on in the
 * background, so Frames has to run before their results are read.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>

#include "Database/Auth.h"
#include "Database/CohortValue.h"
#include "Database/CurrentUser.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Scene/SceneManager.h"
#include "Services/ServiceHost.h"
#include "Tables/TierLibrary.h"
#include "tests/Database/KilledProgram.h"

namespace Kelbo {
namespace {

// One run of a program on a player's device.
class Visit {
 public:
  explicit Visit(const std::string& folder, bool isOffline = false)
      : Visit(folder, folder + "/cloud", "creator", isOffline) {}
  Visit(const std::string& folder, const std::string& cloud, const std::string& device,
        bool isOffline = false)
      : app({.dataFolder = folder}) {
    app.scheduler.waitsForResults = true;
    StartCloud(app, cloud, device);
    app.System<Services::ServiceHost>().SetOffline(isOffline);
    // The tiers the tests use. A new record of a game starts at "none".
    auto& tiers = app.assets.Declare<TierLibrary>("Tiers")->tiers;
    tiers.resize(2);
    tiers[0].guid = "none";
    tiers[1].guid = "found";
    app.scenes.Declare("First", [](Engine::Scene&) {});
    app.scenes.Load("First").Detach();
    Frames();
    // Where a game starts.
    played->Load().Detach();
    Frames();
  }
  void Frames() { app.RunFrames(60); }
  // Marks the tier and one quest and begins a save. It runs no frames, so a test decides itself
  // how far the save gets before the next step.
  void Reach(const std::string& tier, const std::string& quest = "quest") {
    played->GetOrCreatePlayedGame("game")->tier = tier;
    played->GetOrCreatePlayedGame("game")->GetOrCreateQuestProgress(quest).completed = true;
    played->Save("game");
  }
  bool HasDone(const std::string& quest) {
    return played->GetOrCreatePlayedGame("game")->GetOrCreateQuestProgress(quest).completed;
  }
  std::string Tier() { return played->GetOrCreatePlayedGame("game")->tier; }
  // Expects an account task to be done within 60 frames and to have succeeded. Tests rely on this
  // before they look at the records of the new account.
  void Change(const Auth::ResultTask& account) {
    Frames();
    EXPECT_TRUE(account.IsDone() && account.Result().success);
  }

  // Declared first because the two members below are fetched from its assets; for the same reason
  // it is destroyed last.
  Engine::App app;
  std::shared_ptr<PlayedGames> played = app.assets.Get<PlayedGames>();
  std::shared_ptr<Auth> auth = app.assets.Get<Auth>();
};

class PlayedGamesTest : public testing::Test {
 protected:
  const Engine::TemporaryFolder temporary;
  const std::string folder = temporary.path;
};

TEST_F(PlayedGamesTest, AGameCanBeBegunAnew) {
  {
    Visit run(folder);
    run.Reach("found");
    run.Frames();
    const auto fresh = run.played->ResetPlayedGame("game");
    EXPECT_EQ(fresh, run.played->GetOrCreatePlayedGame("game"));
    EXPECT_EQ(fresh->tier, "none");
    EXPECT_TRUE(fresh->progress.empty());
    // The first save has already stored "found". The fresh record must replace it and not be
    // combined with it, or the next visit would see the old tier again.
    run.played->SaveAnew("game");
    run.Frames();
  }
  EXPECT_EQ(Visit(folder).Tier(), "none");
}

TEST_F(PlayedGamesTest, WhatAPlayerReachesOnTwoDevicesAddsUp) {
  Visit phone(folder);
  phone.Change(phone.auth->SignupAsync("anna", "anna@kelbo.test", "secret-1"));
  {
    Visit computer(folder + "/computer", folder + "/cloud", "computer");
    // Done before the login on this device, and expected in the account afterwards.
    computer.Reach("none", "as a guest");
    computer.Change(computer.auth->LoginAsync("anna@kelbo.test", "secret-1"));
    computer.Reach("found", "on the computer");
    computer.Frames();
  }
  // Saves "none" after the computer has saved "found". The lower tier must not overwrite the
  // higher one.
  phone.Reach("none", "on the phone");
  phone.Frames();
  // Without what waits on a device.
  Visit third(folder + "/third", folder + "/cloud", "third");
  // This device starts with an empty folder, so whatever it shows for the account has come from
  // the cloud.
  third.Change(third.auth->LoginAsync("anna@kelbo.test", "secret-1"));
  third.played->Load().Detach();
  third.Frames();
  EXPECT_EQ(third.Tier(), "found");
  for (const char* quest : {"as a guest", "on the computer", "on the phone"})
    EXPECT_TRUE(third.HasDone(quest)) << quest;
}

TEST_F(PlayedGamesTest, RecordsFollowTheAccount) {
  {
    Visit run(folder);
    run.Change(run.auth->SignupAsync("anna", "anna@kelbo.test", "secret-1"));
    EXPECT_EQ(run.Tier(), "none");
    run.auth->Signout();
    run.Frames();
    // Reached after signing out, so it belongs to a guest. Logging in again must not add it to
    // Anna's account.
    run.Reach("found");
    run.Frames();
    run.Change(run.auth->LoginAsync("anna@kelbo.test", "secret-1"));
    EXPECT_EQ(run.Tier(), "none") << "that was somebody else";
    run.Reach("found");
    // No frame runs between the save and the sign-out, yet the progress has to be kept for the
    // account.
    run.auth->Signout();
    run.Frames();
    EXPECT_EQ(run.Tier(), "none");
    run.Change(run.auth->LoginAsync("anna@kelbo.test", "secret-1"));
  }
  Visit next(folder);
  // A new run without a login still shows the account's record, so the device remembers who was
  // signed in.
  EXPECT_EQ(next.Tier(), "found");
  EXPECT_TRUE(next.played->GetOrCreatePlayedGame("game")->GetOrCreateQuestProgress("quest").completed);
}

TEST_F(PlayedGamesTest, WhatIsReachedOfflineReachesTheCloudLater) {
  { Visit first(folder); }
  {
    Visit offline(folder, true);
    offline.Reach("found");
    offline.Frames();
  }
  { Visit online(folder); }
  // Without what waited on the device.
  std::filesystem::remove_all(folder + "/preferences");
  // The online visit did nothing but start, so its own frames must have sent the waiting record.
  // With the preferences gone, "found" can come from the cloud alone.
  EXPECT_EQ(Visit(folder).Tier(), "found");
}

TEST_F(PlayedGamesTest, CoinsAndPlacesStayOnTheDevice) {
  Visit run(folder);
  run.played->initialCurrencyValue = run.app.assets.Declare<IntCohortValue>("First coins");
  run.played->initialCurrencyValue->defaultValue = 50;
  // The first request fixes the starting value for this device. That is why raising the default to
  // 70 afterwards changes nothing.
  EXPECT_EQ(run.played->GetCurrency(), 50);
  run.played->initialCurrencyValue->defaultValue = 70;
  EXPECT_EQ(run.played->GetCurrency(), 50) << "this device has its value already";
  run.played->AdvanceNode();
  EXPECT_EQ(run.played->CurrentNodeIndex(), 1);
}

// KELBO_KILLS=100 is for whoever changes how progress is kept.
TEST_F(PlayedGamesTest, AKilledProgramLosesNothingThatWasShown) {
  const char* wish = std::getenv("KELBO_KILLS");
  const int kills = wish ? std::atoi(wish) : 3;
  for (int i = 1; i <= kills; ++i) {
    int news[2];
    ASSERT_EQ(pipe(news), 0);
    // No Visit is open in the parent at this point, so the child starts its app afresh on the same
    // folder.
    const pid_t child = fork();
    if (child == 0) {
      Visit run(folder);
      run.played->SetCurrency(i * 10);
      run.played->SetOpenReward("game " + std::to_string(i));
      run.played->AdvanceNode();
      run.played->GetOrCreatePlayedGame("game " + std::to_string(i))->tier = "found";
      run.played->Save("game " + std::to_string(i));
      run.app.RunFrame();
      // The byte tells the parent that the first frame after the changes is over. On failure _exit
      // leaves the child without running the parent's test code or exit handlers.
      if (write(news[1], "", 1) != 1) _exit(1);
      // Keeps running frames until it is killed. The Visit is never destroyed here, so nothing can
      // depend on a tidy end of the program.
      while (true) {
        run.app.RunFrame();
        usleep(16'000);
      }
    }
    KillOnceShown(child, news, i);

    const Visit next(folder);
    EXPECT_EQ(next.played->GetCurrency(), i * 10);
    EXPECT_EQ(next.played->OpenReward(), "game " + std::to_string(i));
    // Each round advances by one from what the round before left behind, so a single lost step
    // would show in all later rounds.
    EXPECT_EQ(next.played->CurrentNodeIndex(), i);
    for (int game = 1; game <= i; ++game)
      EXPECT_EQ(next.played->GetOrCreatePlayedGame("game " + std::to_string(game))->tier, "found") << game;
  }
}

// A plain file stands where the folder was: nothing can be written.
TEST_F(PlayedGamesTest, ADiskWithoutRoomIsNoticedUntilThereIsSome) {
  Visit run(folder);
  run.played->SetCurrency(10);
  // Lets the first value be written while the folder is still in order.
  run.app.RunFrame();
  const std::string place = folder + "/preferences", aside = folder + "/aside";
  std::filesystem::rename(place, aside);
  Engine::Files::WriteText(place, "");
  run.played->SetCurrency(30);
  const auto wait = [&] {
    usleep(1'100'000);  // as long as a slow disk is left alone
    run.app.RunFrame();
  };
  wait();
  // The change could not be written and has to stay marked as unsaved, not be given up.
  EXPECT_TRUE(run.app.preferences.IsUnsaved());
  std::filesystem::remove(place);
  std::filesystem::rename(aside, place);
  // Nothing is changed again: the value still waiting must be written by itself once the folder is
  // back.
  wait();
  EXPECT_FALSE(run.app.preferences.IsUnsaved());
}

}  // namespace
}  // namespace Kelbo

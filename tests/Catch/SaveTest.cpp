/*
 * Plays short games on a temporary folder and checks what a later start finds there after normal
 * play, damaged files, blocked writes, cloud copies and killed processes. A change made through
 * the bank or an Edit call reaches the disk in the frames that follow or when the game ends, so
 * tests run a few frames before they look at a file. Where a cloud takes part, it is added to the
 * game before Load, and it outlives the single games, so that one game uploads what the next one
 * finds.
 */
#include <gmock/gmock.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <random>

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/CurrencySave.h"
#include "Catch/SaveLoad/PlayerCloudSave.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Preferences.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {
namespace {

using Engine::Files;
using Engine::Json;
using Engine::Task;
using Engine::Value;

// The cloud's copies, in memory.
class FakeCloud : public PlayerCloudSave {
 public:
  Value::Map entries;
  // Turns each call but IsSignedIn into an error: the player is signed in, yet offline.
  bool fails = false;

  bool IsSignedIn() const override { return true; }
  Task<std::vector<std::string>> ListKeys() override {
    std::vector<std::string> keys;
    for (const auto& [key, value] : entries) keys.push_back(key);
    return Answer(keys);
  }
  Task<Value::Map> Load(std::vector<std::string> keys) override {
    Value::Map found;
    for (const std::string& key : keys)
      if (const Value* value = entries.Find(key)) found.Set(key, *value);
    return Answer(found);
  }
  Task<> Save(Value::Map saved) override {
    // Thrown before the first entry is set, so a failed save changes nothing. Save is no
    // coroutine, so the error leaves the call itself.
    if (fails) throw Engine::Error("offline");
    for (const auto& [key, value] : saved) entries.Set(key, value);
    return Engine::FinishedTask();
  }
  Task<> Delete(std::vector<std::string> keys) override {
    if (fails) throw Engine::Error("offline");
    for (const std::string& key : keys) entries.Erase(key);
    return Engine::FinishedTask();
  }

 private:
  // Takes the answer by value because a coroutine keeps its parameters in its own frame; a
  // reference could outlive the caller's local list.
  template <class T>
  Task<T> Answer(T answer) {
    if (fails) throw Engine::Error("offline");
    co_return answer;
  }
};

struct SaveTest : testing::Test {
  // GoogleTest builds a new fixture for each test, so no test sees another one's files.
  Engine::TemporaryFolder folder;

  std::string PathOf(const std::string& kind) { return folder.path / ("default_" + kind + ".json"); }
  Value Stored(const std::string& kind) { return Json::Parse(Files::ReadText(PathOf(kind))); }
  // The balance after a new start.
  IdleNum CoinsAtStart() {
    CatchGame game(folder.path);
    game.Load();
    return game.bank->Get(game.coin);
  }
};

TEST_F(SaveTest, WritesWhatChangedAndSumsItUp) {
  CatchGame game(folder.path);
  auto& saves = game.Load();
  EXPECT_TRUE(saves.initialized());
  game.app.RunFrames(2);
  EXPECT_FALSE(Files::Exists(PathOf("PlayerMetaData")));

  game.bank->Add(game.coin, 1500);
  game.app.RunFrames(3);
  EXPECT_TRUE(Files::Exists(PathOf("GeneralPlayerData"))) << "the first time all is written";
  // With the file gone, the next save shows whether it touches this kind. Only the gems change, so
  // it must not come back.
  Files::Delete(PathOf("GeneralPlayerData"));
  game.bank->Add(game.gem, 7);
  game.app.RunFrames(3);
  EXPECT_FALSE(Files::Exists(PathOf("GeneralPlayerData")));
  EXPECT_FALSE(Files::Exists(folder.path / "default.journal"));
  PlayerMetaData meta;
  Engine::FromValue(meta, Stored("PlayerMetaData"));
  EXPECT_EQ(meta.sc, 1500);
  EXPECT_EQ(meta.hc, 7);
  EXPECT_EQ(meta.lastSaveTime, TimeUtility::GetTime());
  EXPECT_EQ(CoinsAtStart(), 1500);
}

TEST_F(SaveTest, TheLastFrameBeforeTheEndCounts) {
  {
    CatchGame game(folder.path);
    game.Load();
    // No frame runs after this, so the coins can reach the disk only while the game is destroyed
    // at the end of the block.
    game.bank->Add(game.coin, 3);
  }
  EXPECT_EQ(CoinsAtStart(), 3);
}

TEST_F(SaveTest, KeepsWhatItCannotReadAndGoesOn) {
  {
    CatchGame game(folder.path);
    game.Load();
    game.bank->Add(game.coin, 5);
    SaveLoadController::Get<PlayerMetaData>()->Edit()->hasSave = true;
    TimeUtility::AddTimeOffset(1);
    game.app.RunFrames(3);
  }
  // Unknown members don't matter, missing ones have their defaults.
  Files::WriteText(PathOf("GeneralPlayerData"), R"({"timeOffset": 2, "later": [1]})");
  // Three ways to be unreadable: text cut off in the middle, valid JSON that is a list instead of
  // an object, and a number beyond a double's limit of about 1.8e308. The 5 coins are kept in
  // another file and must survive.
  for (const char* damage : {"{\"hasSave\": tr", "[]", "{\"hc\": {\"_value\": 1e999}}"}) {
    Files::WriteText(PathOf("PlayerMetaData"), damage);
    CatchGame game(folder.path);
    auto& saves = game.Load();
    EXPECT_TRUE(saves.lostSummary()) << damage;
    EXPECT_EQ(game.bank->Get(game.coin), 5);
    EXPECT_EQ(SaveLoadController::Get<GeneralPlayerData>()->timeOffset, 2);
    EXPECT_EQ(SaveLoadController::Get<GeneralPlayerData>()->currentLevel, 1);
    EXPECT_EQ(Files::ReadText(PathOf("PlayerMetaData") + ".unreadable"), damage);
  }
}

TEST_F(SaveTest, NoNumberThatIsNotFiniteIsSaved) {
  CatchGame game(folder.path);
  game.Load();
  const auto general = SaveLoadController::Get<GeneralPlayerData>();
  // JSON has no way to write infinity. The bad number is stored as 0, and the level beside it as
  // it is.
  general->Edit()->timeOffset = std::numeric_limits<float>::infinity();
  general->Edit()->currentLevel = 4;
  game.app.RunFrames(3);
  EXPECT_EQ(Stored("GeneralPlayerData").Find("timeOffset")->AsDouble(), 0);
  EXPECT_EQ(Stored("GeneralPlayerData").Find("currentLevel")->AsInt(), 4);
}

TEST_F(SaveTest, AWriteThatFailsIsTriedAgain) {
  CatchGame game(folder.path);
  game.Load();
  // Something is in the way.
  Files::CreateFolder(PathOf("CurrencySave") + "/x");
  game.bank->Add(game.coin, 5);
  game.app.RunFrames(4);
  EXPECT_TRUE(SaveLoadController::Instance()->isFailing());
  // Nothing is changed once the way is clear, so the 5 coins get to the disk only if the
  // controller tries again by itself.
  Files::Delete(PathOf("CurrencySave"));
  game.app.RunFrames(4);
  EXPECT_FALSE(SaveLoadController::Instance()->isFailing());
  EXPECT_EQ(CoinsAtStart(), 5);
}

TEST_F(SaveTest, AHeldRecordGoesOnAfterALoad) {
  CatchGame game(folder.path);
  auto& saves = game.Load();
  // Whoever keeps a pointer to a record must see the new values after a load or a reset, so both
  // have to fill the existing record instead of making another one.
  const auto held = SaveLoadController::Get<CurrencySave>()->Get(*game.coin);
  game.bank->Add(game.coin, 5);
  game.bank->Add(game.gem, 2);
  game.app.RunFrames(3);
  for (const bool isNewGame : {false, true}) {
    game.Finish(isNewGame ? saves.ResetDefaultSave() : saves.LoadDefaultSave());
    EXPECT_EQ(held->amount, isNewGame ? 0 : 5);
    EXPECT_EQ(game.bank->Get(game.gem), isNewGame ? 0 : 2);
    EXPECT_EQ(SaveLoadController::Get<CurrencySave>()->Get(*game.coin), held);
  }
  held->Edit()->amount = 7;
  game.app.RunFrames(3);
  EXPECT_EQ(CoinsAtStart(), 7);
}

TEST_F(SaveTest, WhatIsDamagedComesFromTheCloud) {
  const auto cloud = std::make_shared<FakeCloud>();
  const auto start = [&](auto play) {
    CatchGame game(folder.path);
    game.app.AddSystem(std::shared_ptr<PlayerCloudSave>(cloud));
    play(game, game.Load());
    game.app.RunFrames(3);
  };
  start([](CatchGame& game, SaveLoadController& saves) {
    game.bank->Add(game.coin, 100);
    game.Finish(saves.SaveToCloud());
    // Comes after the upload, so the local timeOffset of 1 is newer than the cloud's. It shows
    // later that only the damaged piece was replaced.
    TimeUtility::AddTimeOffset(1);
  });
  for (const std::string damage : {"", "{\"_saveData\": [7", "too large", "deleted"}) {
    Files::WriteText(PathOf("CurrencySave"), damage);
    if (damage == "deleted") Files::Delete(PathOf("CurrencySave"));
    if (damage == "too large") {
      const std::string journal = folder.path / "default.journal";
      Files::WriteText(journal, damage);
      // Both files grow to 8 GiB without data being written, which costs hardly any room on a file
      // system with sparse files. The cast precedes the shift because 8 << 30 overflows a 32-bit
      // int.
      for (const std::string& file : {PathOf("CurrencySave"), journal})
        std::filesystem::resize_file(file, uintmax_t(8) << 30);
    }
    start([&](CatchGame& game, SaveLoadController&) {
      EXPECT_EQ(game.bank->Get(game.coin), 100) << damage;
      EXPECT_EQ(SaveLoadController::Get<GeneralPlayerData>()->timeOffset, 1) << "newer than the copy";
    });
  }
}

// The cloud holds level 9 from another folder's game, while the local save began alone and is made
// later. Finding 5 coins together with level 9 would mean that two games were mixed.
TEST_F(SaveTest, ASaveThatBeganWithoutTheCloudTakesNoPiecesOfAnOlderOne) {
  const auto cloud = std::make_shared<FakeCloud>();
  {
    const Engine::TemporaryFolder elsewhere;
    CatchGame game(elsewhere.path);
    game.app.AddSystem(std::shared_ptr<PlayerCloudSave>(cloud));
    auto& saves = game.Load();
    SaveLoadController::Get<GeneralPlayerData>()->Edit()->currentLevel = 9;
    game.app.RunFrames(3);
    game.Finish(saves.SaveToCloud());
  }
  {
    CatchGame game(folder.path);
    game.Load();
    game.Pass(1000);
    game.bank->Add(game.coin, 5);
    game.app.RunFrames(3);
  }
  CatchGame game(folder.path);
  game.app.AddSystem(std::shared_ptr<PlayerCloudSave>(cloud));
  game.Load();
  EXPECT_EQ(game.bank->Get(game.coin), 5);
  EXPECT_EQ(SaveLoadController::Get<GeneralPlayerData>()->currentLevel, GeneralPlayerData().currentLevel);
}

TEST_F(SaveTest, AListWithoutAValueCostsNothingElse) {
  Files::WriteText(PathOf("GeneralPlayerData"), R"({"currentLevel": 4, "unlockedAreas": null})");
  CatchGame game(folder.path);
  game.Load();
  EXPECT_EQ(SaveLoadController::Get<GeneralPlayerData>()->currentLevel, 4);
}

// Coins through the sessions: 100 go to the cloud and one more makes 101 locally; then 101 go to
// the cloud and five more make 106 locally. From there on, 106 means the local save was kept and
// 101 that the cloud's was taken.
TEST_F(SaveTest, TakesANewerCloudCopyWholeOrNotAtAll) {
  const auto cloud = std::make_shared<FakeCloud>();
  const auto start = [&](auto check) {
    CatchGame game(folder.path);
    game.app.AddSystem(std::shared_ptr<PlayerCloudSave>(cloud));
    auto& saves = game.Load();
    check(game, saves);
  };
  start([&](CatchGame& game, SaveLoadController& saves) {
    game.bank->Add(game.coin, 100);
    game.app.RunFrames(3);
    game.Finish(saves.SaveToCloud());
    EXPECT_EQ(cloud->entries.Size(), SaveKinds::Get().All().size());
    game.bank->Add(game.coin, 1);
    game.app.RunFrames(3);
  });
  // As old as the local one: that one stands.
  start([](CatchGame& game, SaveLoadController&) { EXPECT_EQ(game.bank->Get(game.coin), 101); });

  // The device's clock was set back; what is played now is still the newer save.
  start([&](CatchGame& game, SaveLoadController& saves) {
    game.Finish(saves.SaveToCloud());
    game.SetClockBack(1e6);
    game.bank->Add(game.coin, 5);
    game.app.RunFrames(3);
  });
  start([](CatchGame& game, SaveLoadController&) { EXPECT_EQ(game.bank->Get(game.coin), 106); });

  Value& summary = *cloud->entries.Find("default_PlayerMetaData");
  summary["lastSaveTime"] = summary.Find("lastSaveTime")->AsDouble() + 1;
  // A copy, not a reference, as the next line overwrites the entry. With this one piece damaged,
  // the whole newer copy has to be refused.
  const Value whole = *cloud->entries.Find("default_CurrencySave");
  cloud->entries.Set("default_CurrencySave", "damaged");
  start([](CatchGame& game, SaveLoadController& saves) {
    EXPECT_EQ(game.bank->Get(game.coin), 106);
    EXPECT_TRUE(saves.missedCloud());
  });
  cloud->entries.Set("default_CurrencySave", whole);
  start([](CatchGame& game, SaveLoadController&) { EXPECT_EQ(game.bank->Get(game.coin), 101); });
  EXPECT_EQ(CoinsAtStart(), 101);
}

TEST_F(SaveTest, AResetStartsAfreshOrChangesNothing) {
  const auto cloud = std::make_shared<FakeCloud>();
  cloud->entries.Set("other", 1);
  cloud->entries.Set("old_default_thing", 1);
  CatchGame game(folder.path);
  game.app.AddSystem(std::shared_ptr<PlayerCloudSave>(cloud));
  auto& saves = game.Load();
  const auto earn = [&](int coins) {
    game.app.preferences.SetInt("setting", 3);
    game.bank->Add(game.coin, coins);
    game.app.RunFrames(3);
  };
  earn(9);
  // Nothing can be written.
  Files::CreateFolder(folder.path / "default.journal/x");
  EXPECT_THROW(game.Finish(saves.ResetDefaultSave()), Engine::FileError);
  // The failed reset must not have changed anything: the setting and the 9 coins are still there
  // once the way is free.
  Files::Delete(folder.path / "default.journal");
  game.app.RunFrames(3);
  EXPECT_TRUE(game.app.preferences.Has("setting"));
  EXPECT_EQ(CoinsAtStart(), 9);

  for (const bool isOffline : {true, false}) {
    cloud->fails = isOffline;
    game.Finish(saves.ResetDefaultSave());
    EXPECT_EQ(game.bank->Get(game.coin), 0);
    EXPECT_EQ(cloud->entries.Size(), isOffline ? 2u : 1u);
    EXPECT_FALSE(game.app.preferences.Has("setting"));
    earn(1);
    EXPECT_EQ(CoinsAtStart(), 1);
  }
}

// ---- Kills

// Changes two kinds in each frame, and tells how many frames are over.
[[noreturn]] void PlayUntilKilled(const std::string& folder, volatile int& frames) {
  CatchGame game(folder);
  game.Load();
  const auto buildings = SaveLoadController::Get<BuildingDataStore>();
  // Both kinds get the same number: with 7 coins loaded, the first frame ends with 8 coins and
  // tier 8. Different numbers after a kill would mean that only one file was saved.
  for (int state = game.bank->Get(game.coin).ToInt() + 1;; ++state) {
    game.bank->Add(game.coin, 1);
    buildings->Edit()->currentTier = state;
    game.app.RunFrame();
    // Written after the frame is over, so a kill can come when a state is saved but not yet
    // counted.
    frames = state;
  }
}

TEST_F(SaveTest, AKillAtAnyMomentLosesAtMostTheLastState) {
  // After a fork, a child's writes to ordinary memory stay its own. This shared page lets the
  // parent see the count, and volatile makes it read the count anew while it waits.
  void* shared = mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  volatile int& frames = *new (shared) int(0);
  std::mt19937 random(5);
  for (int kill = 0; kill < 100; ++kill) {
    // Three of four children are waited for until they have counted two frames beyond this, for
    // 5000 sleeps of 1 ms at most. The others get only the random wait of less than 20 ms.
    const int before = frames;
    const pid_t child = fork();
    if (child == 0) PlayUntilKilled(folder.path, frames);
    // Some don't even get through their start; the others store a state, however slow the disk is.
    for (int i = 0; i < 5000 && frames < before + 2 && kill % 4; ++i) usleep(1000);
    usleep(random() % 20000);
    ::kill(child, SIGKILL);
    // The child must be gone before the parent opens the same files.
    waitpid(child, nullptr, 0);

    CatchGame game(folder.path);
    game.Load();
    const int found = game.bank->Get(game.coin).ToInt();
    ASSERT_EQ(SaveLoadController::Get<BuildingDataStore>()->currentTier, found) << "Two files disagree.";
    // With 12 frames counted, 11, 12 or 13 may be found: the last state was not saved yet, was
    // saved, or the next one was saved before it was counted.
    ASSERT_GE(found, frames - 1);
    ASSERT_LE(found, frames + 1);  // the frame in which it was killed
    frames = found;
  }
  // If no child had ever saved, 0 would match 0 in each round; this makes sure that they got on.
  EXPECT_GT(frames, 30);
  munmap(shared, sizeof(int));
}

}  // namespace
}  // namespace Kelbo

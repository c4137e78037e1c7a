#include <gmock/gmock.h>
#include <signal.h>
#include <sys/wait.h>

#include <cstdlib>

#include "App/Map/MapUI.h"
#include "App/Map/NodeProvider.h"
#include "Database/Auth.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Database/QuestDB.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/GameLibrary.h"
#include "tests/App/HomeApp.h"
#include "tests/Database/KilledProgram.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

constexpr const char* unsaved = "Not saved! Is there room on this device?";

// A player at the first stop of the map.
class MapPlayer {
 public:
  explicit MapPlayer(const std::string& folder) : home(folder) {}

  std::shared_ptr<PlayedGames> Played() { return home.app.assets.Get<PlayedGames>(); }
  std::string Tier() { return Played()->GetOrCreatePlayedGame(Game())->tier; }
  std::string Game() { return home.app.assets.Get<NodeProvider>()->GetNode(0)->GameGuid(); }

  void Open(const char* stop = "1") {
    if (home.Find("No, thanks")) home.Tap("No, thanks");
    home.Tap("Map", 1);
    for (NodeUI* node : home.app.scenes.FindAll<NodeUI>())
      if (node->Data()->Label() == stop) {
        home.player->Tap(Engine::RectTransform::Of(node->button->Object())->ScreenCenter()).Finish();
        break;
      }
    home.Run(1);
    home.Tap("Let's go!");
  }
  void Win(float wait = 5.5f) {
    auto& controller = *home.app.scenes.FindFirst<GameController>();
    controller.GetGame().AddScore(100);
    home.Run(0.1f);
    controller.WinGame();
    home.Run(wait);
  }
  void TakeCoins() {
    home.Tap("Back to the map", 1.5f);
    home.Tap("Take them", 1.5f);
  }
  bool HasWon(int stop) {
    return home.app.assets.Get<NodeProvider>()->GetNode(stop)->GetState() == INode::State::Completed;
  }

  HomeApp home;
};

class PlayedGamesTest : public HomeTest {};

TEST_F(PlayedGamesTest, EachAccountKeepsWhatItReached) {
  {
    HomeApp phone((folder / "phone").string(), (folder / "cloud").string(), "phone");
    phone.app.assets.Get<Auth>()->SignupAsync("bob", "bob@kelbo.test", "secret-1").Detach();
    phone.Run(1);
  }
  MapPlayer person(folder.string());
  const auto auth = person.home.app.assets.Get<Auth>();
  const auto wait = [&](const Auth::ResultTask& task) {
    person.home.Run(1);
    EXPECT_TRUE(task.IsDone() && task.Result().success);
  };
  wait(auth->SignupAsync("anna", "anna@kelbo.test", "secret-1"));
  person.home.Tap("Map", 1);  // where records are read
  auth->Signout();
  person.home.Run(1);
  EXPECT_EQ(person.Tier(), "tier-none");
  person.Open();
  person.home.Cloud().SetOffline(true);
  person.Win();
  person.home.Cloud().SetOffline(false);
  EXPECT_EQ(person.Tier(), "tier-silver") << "earned after the change";

  const auto tier = [&] {
    person.Tier();
    person.home.Run(0.5f);  // the cloud answers
    return person.Tier();
  };
  wait(auth->LoginAsync("anna@kelbo.test", "secret-1"));
  EXPECT_EQ(tier(), "tier-none") << "somebody else has earned that after she had left";
  auth->Signout();
  person.home.Run(1);
  EXPECT_EQ(tier(), "tier-silver") << "who is back now";
  wait(auth->LoginAsync("bob@kelbo.test", "secret-1"));
  EXPECT_EQ(tier(), "tier-silver") << "earned before signing in";
  person.home.Tap("Back to the map", 1.5f);
  person.home.Tap("Take them", 1.5f);
  person.Open();
  person.Win();
  auth->Signout();
  person.home.Run(1);
  EXPECT_EQ(person.Tier(), "tier-none") << "somebody new";
  wait(auth->LoginAsync("bob@kelbo.test", "secret-1"));
  EXPECT_EQ(tier(), "tier-silver");
}

TEST_F(PlayedGamesTest, ARewardWaitsUntilItIsTaken) {
  {
    MapPlayer person(folder.string());
    person.Open();
    person.Win();
  }
  {
    MapPlayer person(folder.string());
    EXPECT_EQ(person.Played()->GetCurrency(), 0);
    EXPECT_EQ(person.Played()->CurrentNodeIndex(), 1);
    person.home.Tap("Take them", 1.5f);
    EXPECT_EQ(person.Played()->GetCurrency(), 10);
  }
  MapPlayer person(folder.string());
  EXPECT_FALSE(person.home.Find("Take them")) << "once";
  EXPECT_EQ(person.Played()->GetCurrency(), 10);
}

// Another program in the same folder. It is split off before the test has an app of its own.
class OtherWindow {
 public:
  explicit OtherWindow(const std::function<void()>& play) {
    EXPECT_EQ(pipe(_start), 0);
    _program = fork();
    if (_program == 0) PlayWhenAsked(play);
  }
  void PlayAndClose() {
    int status = -1;
    EXPECT_EQ(write(_start[1], "", 1), 1);
    waitpid(_program, &status, 0);
    EXPECT_EQ(status, 0);
    for (const int end : _start) close(end);
  }

 private:
  [[noreturn]] void PlayWhenAsked(const std::function<void()>& play) noexcept {
    const bool hadFailed = testing::Test::HasFailure();
    close(_start[1]);
    if (char go; read(_start[0], &go, 1) == 1) play();
    _exit(!hadFailed && testing::Test::HasFailure());
  }

  int _start[2];
  pid_t _program;
};

TEST_F(PlayedGamesTest, WhatIsEarnedInTwoWindowsAddsUp) {
  using Step = std::function<void(MapPlayer&)>;
  const Step nothing = [](MapPlayer&) {};
  const Step winSecond = [](MapPlayer& person) {
    person.Open("2");
    person.Win();
  };
  const Step take = [](MapPlayer& person) { person.TakeCoins(); };
  // Meanwhile the other window wins the first stop.
  const struct {
    const char* name;
    Step before;
    bool otherTakesCoins;
    Step after;
    int stops;
  } cases[] = {
      {"only scores in that game", nothing, true,
       [](MapPlayer& person) {
         person.Open();
         person.home.app.scenes.FindFirst<GameController>()->GetGame().AddScore(1);
         person.home.Run(0.1f);
         person.home.player->Press(Engine::Key::Escape).Finish();
         person.home.Run(0.5f);
         person.home.Tap("Leave", 1);
       },
       1},
      {"wins later", nothing, true,
       [&](MapPlayer& person) {
         winSecond(person);
         take(person);
       },
       2},
      {"wins while the other reward is open", nothing, false, winSecond, 2},
      {"has not written yet",
       [](MapPlayer& person) {
         NodeProvider& map = *person.home.app.assets.Get<NodeProvider>();
         map.SelectNode(1);
         map.CompleteNode();
         GameMap::TakeReward(map);
       },
       true, nothing, 2},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const std::string device = (folder / test.name).string();
    OtherWindow other([&] {
      MapPlayer person(device);
      person.Open();
      person.Win();
      if (test.otherTakesCoins) person.TakeCoins();
    });
    {
      MapPlayer person(device);
      person.home.Tap("Map", 1);  // where records are read
      test.before(person);
      other.PlayAndClose();
      test.after(person);
    }
    MapPlayer person(device);
    NodeProvider& map = *person.home.app.assets.Get<NodeProvider>();
    for (int open = 0; open < 3; ++open) GameMap::TakeReward(map);
    EXPECT_EQ(person.Played()->GetCurrency(), 10 * test.stops);
    EXPECT_TRUE(person.HasWon(0));
    EXPECT_EQ(person.HasWon(1), test.stops == 2);
    person.Played()->Load().Detach();
    person.home.Run(0.5f);
    EXPECT_EQ(person.Tier(), "tier-silver");
  }
}

// A plain file stands where the folder was: nothing can be written.
TEST_F(PlayedGamesTest, ADiskWithoutRoomIsToldInTheGame) {
  const std::filesystem::path place = folder / "preferences", aside = folder / "aside";
  {
    MapPlayer person(folder.string());
    person.Open();
    EXPECT_FALSE(person.home.Shows(unsaved));
    std::filesystem::rename(place, aside);
    Engine::Files::WriteText(place.string(), "");
    person.Win();
    // Once the disk has answered.
    for (int i = 0; i < 100 && !person.home.Shows(unsaved); ++i) {
      usleep(20'000);
      person.home.Run(0.05f);
    }
    EXPECT_TRUE(person.home.Shows(unsaved));
    EXPECT_THAT(ScreenCheck(person.home.app, "play-unsaved").InAllShapes(), IsEmpty());
    std::filesystem::remove(place);
    std::filesystem::rename(aside, place);
    usleep(1'100'000);  // as long as a slow disk is left alone
    person.home.Run(0.1f);
    EXPECT_FALSE(person.home.Shows(unsaved));
  }
  MapPlayer person(folder.string());
  person.home.Tap("Take them", 1.5f);
  person.home.Tap("Map", 1);  // where records are read
  EXPECT_EQ(person.Tier(), "tier-silver");
}

TEST_F(PlayedGamesTest, WhoLeavesInThePauseKeepsWhatWasGathered) {
  std::string quest;
  {
    MapPlayer person(folder.string());
    person.Open();
    const auto& quests = person.home.app.assets.Get<CurrentGame>()->Quests();
    ASSERT_FALSE(quests.empty());
    for (const auto& each : quests) {
      each->isCumulative = true;
      each->target = 1000;
    }
    const auto selected = person.home.app.assets.Get<CurrentGame>()->GetSelectedQuest();
    quest = (selected ? selected : quests[0])->guid;
    person.home.app.scenes.FindFirst<GameController>()->GetGame().AddScore(7);
    person.home.Run(0.1f);
    person.home.player->Press(Engine::Key::Escape).Finish();
    person.home.Run(0.5f);
    person.home.Tap("Leave", 1);
  }
  MapPlayer person(folder.string());
  person.home.Tap("Map", 1);
  EXPECT_EQ(person.Played()->GetOrCreatePlayedGame(person.Game())->GetOrCreateQuestProgress(quest).progress,
            7);
}

// Slimes or rules may go on behind "Oh no!".
TEST_F(PlayedGamesTest, NobodyWinsAStarAfterALoss) {
  MapPlayer person(folder.string());
  person.Open();
  auto& controller = *person.home.app.scenes.FindFirst<GameController>();
  controller.EndGame(Result::Lose);
  person.home.Run(0.5f);
  controller.GetGame().AddScore(100);
  person.home.Run(0.2f);
  const auto& played = *person.Played()->GetOrCreatePlayedGame(person.Game());
  EXPECT_TRUE(std::ranges::none_of(played.progress, [](const auto& quest) { return quest->completed; }));
}

TEST_F(PlayedGamesTest, AQuestIsToldOnceAndCountsAlsoForWhoLeavesInThePause) {
  const auto score = [](MapPlayer& person, int points) {
    person.Open();
    person.home.app.scenes.FindFirst<GameController>()->GetGame().AddScore(points);
    person.home.Run(0.2f);
    const auto labels = person.home.app.scenes.FindAll<Engine::Label>();
    const bool isTold = std::ranges::any_of(labels, [](const Engine::Label* label) {
      return label->IsLive() && label->Text().starts_with("Done: ");
    });
    person.home.player->Press(Engine::Key::Escape).Finish();
    person.home.Run(0.5f);
    person.home.Tap("Leave", 1);
    return isTold;
  };
  {
    MapPlayer person(folder.string());
    EXPECT_TRUE(score(person, 100));
    EXPECT_FALSE(score(person, 1));
  }
  MapPlayer person(folder.string());
  person.home.Tap("Map", 1);
  EXPECT_EQ(person.Tier(), "tier-silver");
}

// Only a changed program publishes such quests, and older services took them.
TEST_F(PlayedGamesTest, AStrangersQuestsAreFewAndSmall) {
  MapPlayer person(folder.string());
  const std::string library = (folder / "games").string();
  const auto games = person.home.app.assets.Get<GameLibrary>();
  std::filesystem::copy(games->folder, library, std::filesystem::copy_options::recursive);
  games->folder = library;
  for (int i = 0; i < 300; ++i) {
    Quest quest(i == 0 ? std::string(1'000'000, 'a') : "quest" + std::to_string(i));
    quest.name = std::string(i == 1 ? 1'000'000 : 5, 'a');
    quest.target = 1;
    Engine::Files::WriteText(library + "/Quests/" + person.Game() + "/" + std::to_string(i) + ".txt",
                             Engine::Json::Write(Engine::ToValue<QuestData>(quest)));
  }
  person.home.app.assets.Get<CurrentGame>()->Open({person.Game(), "public"});
  person.home.app.scenes.Load(Scenes::PlayLevel).Detach();
  person.home.Run(1);
  person.Win(0.1f);
  const auto& quests = person.home.app.assets.Get<CurrentGame>()->Quests();
  EXPECT_EQ(quests.size(), 100u);
  for (const auto& quest : quests) EXPECT_LT(quest->guid.size() + quest->name.size(), 1000u);
  EXPECT_THAT(person.Played()->GetOrCreatePlayedGame(person.Game())->progress, testing::SizeIs(100));
}

TEST_F(PlayedGamesTest, ARefusedRecordKeepsNoOtherFromTheCloud) {
  MapPlayer person(folder.string());
  person.Open();
  person.Played()->GetOrCreatePlayedGame("strange")->GetOrCreateQuestProgress(std::string(17 << 20, 'a'));
  person.Played()->Save("strange");
  person.Win(0.5f);
  const auto stored = QuestDB::LoadPlayedGames(person.home.app.assets.Get<CurrentUser>()->user.guid);
  person.home.Run(0.2f);
  ASSERT_EQ(stored.Result().size(), 1u);
  EXPECT_EQ(stored.Result()[0].tier, "tier-silver");
}

// A failure ends it, too: it must not go on as a second test program.
[[noreturn]] void WinUntilKilled(const std::string& device, bool isPaid, int news) noexcept {
  alarm(300);  // should the test itself be gone
  MapPlayer person(device);
  person.Open();
  person.Win(isPaid ? 5.5f : 0.1f);
  if (isPaid) person.TakeCoins();
  if (write(news, "", 1) != 1) _exit(1);
  while (true) {
    person.home.app.RunFrame();
    usleep(16'000);
  }
}

// KELBO_KILLS=100 is for whoever changes how progress is kept.
TEST_F(PlayedGamesTest, AKilledProgramKeepsWhatWasShown) {
  const char* wish = std::getenv("KELBO_KILLS");
  const int kills = wish ? std::atoi(wish) : 3;
  for (int i = 1; i <= kills; ++i) {
    SCOPED_TRACE(i);
    const std::string device = (folder / std::to_string(i)).string();
    const bool isPaid = i % 2 == 0;
    int news[2];
    ASSERT_EQ(pipe(news), 0);
    const pid_t child = fork();
    if (child == 0) WinUntilKilled(device, isPaid, news[1]);
    KillOnceShown(child, news, i);

    MapPlayer person(device);
    EXPECT_EQ(person.Played()->CurrentNodeIndex(), 1);
    EXPECT_EQ(person.Played()->GetCurrency(), isPaid ? 10 : 0);
    EXPECT_EQ(person.home.Find("Take them") == nullptr, isPaid);
    person.Played()->Load().Detach();
    person.home.Run(0.5f);
    EXPECT_EQ(person.Tier(), "tier-silver");
  }
}

}  // namespace
}  // namespace Kelbo

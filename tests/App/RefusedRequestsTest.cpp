#include "Database/CurrentGame.h"
#include "Editor/OpenGame.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Runtime/GameController.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Shape.h"
#include "Widgets/HomeState.h"
#include "Widgets/LoadingUI.h"
#include "tests/App/HomeApp.h"

namespace Kelbo {
namespace {

// A way to a screen that loads something.
struct Way {
  const char* name;
  std::function<void(HomeApp&)> open;
  std::function<bool(HomeApp&)> hasArrived;
  const char* sorry;         // what the player reads if it did not load
  const char* leave = "Me";  // there is always a way out
};

bool Shows(HomeApp& home, const char* text) { return home.Shows(text); }

void GoHome(HomeApp& home) {
  home.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
  home.Run(1);
}

const Way ways[] = {
    {"feed", GoHome, [](HomeApp& home) { return Shows(home, "Star Garden"); },
     "The games can't get here. Are you online?"},
    {"templates", [](HomeApp& home) { home.Tap("Make", 1); },
     [](HomeApp& home) { return Shows(home, "Start with this"); },
     "The templates can't get here. Are you online?"},
    {"map", [](HomeApp& home) { home.Tap("Map", 1); }, [](HomeApp& home) { return Shows(home, "30"); }, ""},
    {"drafts", [](HomeApp& home) { home.Tap("Mine", 1); },
     [](HomeApp& home) { return Shows(home, "The games that you make stand here until you share them."); },
     "Your games can't get here. Are you online?"},
    {"the player", [](HomeApp& home) { home.Tap("Me", 1); },
     [](HomeApp& home) { return Shows(home, "Get a name"); }, ""},
    {"profile",
     [](HomeApp& home) {
       home.app.assets.Get<UserProfileData>()->SetUserID("somebody");
       home.app.scenes.FindFirst<Home>()->onShowProfile();
       home.Run(1);
     },
     [](HomeApp& home) { return Shows(home, "Player") && Shows(home, "No games yet."); },
     "Your games can't get here. Are you online?", ""},
    {"comments", [](HomeApp& home) { home.Tap("Talk", 1); },
     [](HomeApp& home) { return Shows(home, "Nobody has said anything yet. Be the first!"); },
     "The comments can't get here. Are you online?", ""},
    {"play",
     [](HomeApp& home) {
       home.player->Tap({195, 500}).Finish();
       home.Run(1.5f);
     },
     [](HomeApp& home) {
       const auto* game = home.app.scenes.FindFirst<GameController>();
       return game && game->IsRunning();
     },
     "The game can't get here. Are you online?", "Leave"},
};

class RefusedRequestsTest : public HomeTest, public testing::WithParamInterface<Way> {};

// Each request of a screen fails once. What comes after those that it needs are pictures;
// a few of them are enough.
TEST_P(RefusedRequestsTest, EveryLoadCanFail) {
  const Way& way = GetParam();
  bool wasRefused = true;
  int harmless = 0;
  for (int number = 1; wasRefused && harmless < 2; ++number) {
    SCOPED_TRACE(number);
    HomeApp home(folder.string());
    home.Run(0.5f);
    home.Cloud().RefuseRequest(number);
    way.open(home);
    wasRefused = home.Cloud().RequestCount() >= number;
    for (const auto* overlay : home.app.scenes.FindAll<LoadingUI>())
      EXPECT_FALSE(overlay->Object().IsActive()) << "it waits for ever: " << overlay->hintText->Text();
    if (way.hasArrived(home)) {
      ++harmless;
      continue;
    }
    harmless = 0;
    ASSERT_TRUE(wasRefused);
    EXPECT_TRUE(home.Shows(way.sorry));
    EXPECT_TRUE(!*way.leave || home.Find(way.leave)) << "there is no way out";
    home.Tap("Try again", 1.5f);
    EXPECT_TRUE(way.hasArrived(home));
  }
}

// What makers do, in one visit.
class RefusedMakerTest : public HomeTest {
 protected:
  HomeApp home{folder.string()};

  struct Deed {
    const char* name;
    std::function<void()> prepare, act;
    std::function<bool()> hasWorked;
    const char* sorry;
    std::function<void()> retry;
  };
  // Each of its requests fails once.
  void RefuseEach(const Deed& deed) {
    SCOPED_TRACE(deed.name);
    bool wasRefused = true;
    int failures = 0;
    for (int number = 1; wasRefused && number <= 20; ++number) {
      SCOPED_TRACE(number);
      deed.prepare();
      home.Cloud().RefuseRequest(number);
      deed.act();
      wasRefused = home.Cloud().RequestCount() >= number;
      if (deed.hasWorked()) continue;
      ++failures;
      ASSERT_TRUE(wasRefused);
      EXPECT_TRUE(home.Shows(deed.sorry));
      deed.retry();
      ASSERT_TRUE(deed.hasWorked());
    }
    EXPECT_GT(failures, 0);
  }
};

TEST_F(RefusedMakerTest, EditorsKitsAndWorkshopsSayWhatFailed) {
  const auto remix = [&] { home.Tap("Remix", 1); };
  RefuseEach({"remix", [&] { GoHome(home); }, remix, [&] { return home.IsAt(Scenes::Edit); },
              "That did not work. Are you online?", remix});

  const auto current = home.app.assets.Get<CurrentGame>();
  const auto openGame = home.app.assets.Get<OpenGame>();
  RefuseEach({"editor",
              [&] {
                current->Open({current->Guid(), "drafts"});
              },
              [&] {
                home.app.scenes.Load(Scenes::Edit).Detach();
                home.Run(0.5f);
              },
              [&] { return openGame->IsOpen(); }, "Your game did not open", [&] { home.Tap("Try again"); }});

  home.Tap("Things");
  home.Tap("More");
  const auto close = [&] { home.Tap("Ready-made", 0.1f); };
  const auto open = [&] { home.Tap("My kits", 0.2f); };
  RefuseEach(
      {"kits", close, open,
       [&] { return home.Shows("Tap a thing in your game, then the gift beside it, to take it along."); },
       "The kits did not come. Is there a connection?",
       [&] {
         close();
         open();
       }});

  const auto save = [&] { home.Tap("Done"); };
  RefuseEach({"workshop",
              [&] {
                OpenWorkshop("");
                home.Run(0.5f);
                const auto shapes = home.app.assets.Get<RuntimeLibrary>()->GetRuntimes<ShapeType>();
                home.app.scenes.FindFirst<WorkshopStage>()->CreateShape(shapes.front()->guid, {});
              },
              save, [&] { return !home.app.scenes.Find(Scenes::Workshop); },
              "That could not be saved. Try again in a moment.", save});
}

INSTANTIATE_TEST_SUITE_P(Screens, RefusedRequestsTest, testing::ValuesIn(ways), [](const auto& test) {
  std::string name = test.param.name;
  std::replace(name.begin(), name.end(), ' ', '_');
  return name;
});

}  // namespace
}  // namespace Kelbo

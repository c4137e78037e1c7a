#include "Runtime/GameController.h"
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
  const char* sorry;  // what the player reads if it did not load
  const char* retry = "Try again";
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
     [](HomeApp& home) { return Shows(home, "The games that you make will stand here."); },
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
     "Your games can't get here. Are you online?", "Try again", ""},
    {"comments", [](HomeApp& home) { home.Tap("Talk", 1); },
     [](HomeApp& home) { return Shows(home, "Nobody has said anything yet. Be the first!"); },
     "The comments can't get here. Are you online?", "Try again", ""},
    {"play",
     [](HomeApp& home) {
       home.player->Tap({195, 500}).Finish();
       home.Run(1.5f);
     },
     [](HomeApp& home) {
       const auto* game = home.app.scenes.FindFirst<GameController>();
       return game && game->IsRunning();
     },
     "The game can't get here. Are you online?", "Try again", "Leave"},
    {"remix", [](HomeApp& home) { home.Tap("Remix", 1); },
     [](HomeApp& home) { return home.IsAt(Scenes::Edit); }, "That did not work. Are you online?", "Remix"},
};

class RefusedRequestsTest : public HomeTest, public testing::WithParamInterface<Way> {};

// Each request of a screen fails once. What comes after the first ones are pictures.
TEST_P(RefusedRequestsTest, EveryLoadCanFail) {
  const Way& way = GetParam();
  bool wasRefused = true;
  for (int number = 1; wasRefused && number <= 12; ++number) {
    SCOPED_TRACE(number);
    HomeApp home(folder.string());
    home.Run(0.5f);
    home.Cloud().RefuseRequest(number);
    way.open(home);
    wasRefused = home.Cloud().RequestCount() >= number;
    for (const auto* overlay : home.app.scenes.FindAll<LoadingUI>())
      EXPECT_FALSE(overlay->Object().IsActive()) << "it waits for ever: " << overlay->hintText->Text();
    if (way.hasArrived(home)) continue;
    ASSERT_TRUE(wasRefused);
    EXPECT_TRUE(home.Shows(way.sorry));
    EXPECT_TRUE(!*way.leave || home.Find(way.leave)) << "there is no way out";
    home.Tap(way.retry, 1.5f);
    EXPECT_TRUE(way.hasArrived(home));
  }
}

INSTANTIATE_TEST_SUITE_P(Screens, RefusedRequestsTest, testing::ValuesIn(ways), [](const auto& test) {
  std::string name = test.param.name;
  std::replace(name.begin(), name.end(), ' ', '_');
  return name;
});

}  // namespace
}  // namespace Kelbo

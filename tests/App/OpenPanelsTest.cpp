#include "App/GamePlayUI.h"
#include "App/Home/FeedUI.h"
#include "App/Home/GameActionsPanel.h"
#include "App/Home/HomeWidgets.h"
#include "App/Home/VerticalPageScroll.h"
#include "App/Map/MapUI.h"
#include "App/Map/NodeProvider.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Foundation/OpenPanels.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Services/DocumentStore.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"
#include "tests/App/HomeApp.h"

namespace Kelbo {
namespace {

class OpenPanelsTest : public HomeTest {
 protected:
  HomeApp home{folder.string()};
  OpenPanels& panels = OpenPanels::Get();

  void Press(Engine::Key key) {
    home.player->Press(key).Finish();
    home.Run(0.6f);
  }
  template <class T>
  T& Find() {
    return *home.app.scenes.FindFirst<T>(true);
  }
};

TEST_F(OpenPanelsTest, EscapeClosesEachPanelOfTheHomeSceneAndKeysRestBelowIt) {
  const struct {
    const char* name;
    std::function<void()> open;
    int presses = 1;
  } cases[] = {
      {"comments", [&] { home.Tap("Talk"); }},
      {"profile",
       [&] {
         home.app.assets.Get<UserProfileData>()->SetUserID("somebody");
         Find<Home>().onShowProfile();
       }},
      {"sharing",
       [&] {
         home.player->Down(1, {195, 500}).Wait(1.2f).Up(1).Finish();
       }},
      {"notifications", [&] { Find<NotificationPermissionRequest>().TryRequestPermission(); }},
      {"lost account", [&] { Find<ComeBackInvitation>().panel->SetActive(true); }},
      {"reward", [&] { Find<GetRewardUI>().Show(10); }},
      {"intro", [&] { Find<IntroScreen>().Show(); }, 3},
  };
  auto& pages = Find<VerticalPageScroll>();
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    test.open();
    home.Run(0.5f);
    EXPECT_FALSE(panels.IsEmpty());
    Press(Engine::Key::Down);
    EXPECT_EQ(pages.MiddlePageIndex(), 0);
    for (int i = 0; i < test.presses; ++i) {
      EXPECT_FALSE(panels.IsEmpty());
      Press(Engine::Key::Escape);
    }
    home.Run(1);
    EXPECT_TRUE(panels.IsEmpty());
    EXPECT_TRUE(home.IsAt(Scenes::Title));
    EXPECT_TRUE(home.Find("Talk")) << "nothing is left in the way";
  }
  Press(Engine::Key::Down);
  EXPECT_EQ(pages.MiddlePageIndex(), 1);
}

TEST_F(OpenPanelsTest, ABlockedAppSaysSoWhereverThePlayerIs) {
  Services::ServiceHost server(home.app.scheduler, {folder.string() + "/cloud", "server", true});
  constexpr const char* notice = "Kelbo is being repaired. Come back soon!";
  const auto block = [&](bool isBlocked) {
    server.documents.Update({"app", "app"}, Engine::Value::Map({{"isBlocked", isBlocked}})).Detach();
    // The news comes when the service looks for it.
    for (int i = 0; i < 100 && home.Shows(notice) != isBlocked; ++i) {
      usleep(20'000);
      home.Run(0.05f);
    }
  };
  home.app.assets.Get<CurrentGame>()->Open({"6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01", "public"});
  for (const char* scene : {Scenes::Title, Scenes::PlayLevel, Scenes::Edit, Scenes::Workshop}) {
    SCOPED_TRACE(scene);
    home.app.scenes.Load(scene).Detach();
    home.Run(1);
    block(true);
    EXPECT_TRUE(home.Shows(notice));
    EXPECT_FALSE(panels.IsEmpty()) << "what lies below rests";
    Press(Engine::Key::Escape);
    EXPECT_TRUE(home.Shows(notice));
    block(false);
    EXPECT_FALSE(home.Shows(notice));
  }

  // Nothing starts below it. A stop on the map waits for its player, with and without a notice.
  const auto map = home.app.assets.Get<NodeProvider>();
  map->SelectNode(0);
  for (const char* scene : {Scenes::PlayLevel, Scenes::Play})
    for (const bool isBlockedBefore : {true, false}) {
      SCOPED_TRACE(std::string(scene) + (isBlockedBefore ? ", before" : ", after"));
      if (isBlockedBefore) block(true);
      home.app.assets.Get<CurrentGame>()->Open(map->GameOf(*map->GetSelectedNode()));
      home.app.scenes.Load(scene).Detach();
      home.Run(1);
      block(true);
      EXPECT_EQ(Find<GameController>().GetState(), RunState::Paused);
      block(false);
      const bool isStop = scene == Scenes::Play;
      EXPECT_EQ(home.Find("Let's go!") != nullptr, isStop);
      EXPECT_EQ(Find<GameController>().GetState(), isStop ? RunState::Paused : RunState::Running);
    }
}

TEST_F(OpenPanelsTest, WhatIsOpenOverAPageGoesWithIt) {
  home.player->Down(1, {195, 500}).Wait(1.2f).Up(1).Finish();
  home.Run(0.5f);
  ASSERT_TRUE(home.Find("Show it to them"));
  home.Tap("Make");
  EXPECT_TRUE(panels.IsEmpty());
  home.Tap("Play");
  EXPECT_FALSE(home.Find("Show it to them"));
  EXPECT_TRUE(home.Find("Share"));
}

TEST_F(OpenPanelsTest, AGameGoesOnOnceNothingLiesOverIt) {
  home.player->Tap({195, 500}).Finish();
  home.Run(1);
  ASSERT_TRUE(home.IsAt(Scenes::PlayLevel));
  auto& game = Find<GameController>();
  const Pause& pause = *Find<GamePlayUI>().endGamePanel;
  const auto layers = [&](const char* button, bool isTapBeside) {
    SCOPED_TRACE(button);
    Press(Engine::Key::Escape);
    ASSERT_EQ(pause.GetContext(), Pause::Context::Pause);
    const float time = game.GetGame().elapsedTime;
    home.Tap(button, 1);
    if (isTapBeside) {
      home.player->Tap({20, 800}).Finish();
      home.Run(0.6f);
    } else {
      Press(Engine::Key::Escape);
    }
    EXPECT_TRUE(home.Find("Continue")) << "the pause is below";
    EXPECT_EQ(game.GetState(), RunState::Paused);
    EXPECT_EQ(game.GetGame().elapsedTime, time);
    Press(Engine::Key::Escape);
    EXPECT_EQ(game.GetState(), RunState::Running);
    EXPECT_GT(game.GetGame().elapsedTime, time);
  };
  for (const bool isTapBeside : {false, true}) {
    layers("Talk about it", isTapBeside);
    layers("My card", isTapBeside);
  }
}

}  // namespace
}  // namespace Kelbo

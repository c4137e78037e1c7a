#include <gmock/gmock.h>

#include "Scenes/HomeScene.h"
#include "Widgets/HomeState.h"
#include "tests/App/HomeApp.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

using HomeScreensTest = HomeTest;

// Other panels of the scene bring buttons to the pages.
TEST_F(HomeScreensTest, CommentsAndProfilesAreReachedWhereTheyExist) {
  HomeApp home(folder.string());
  EXPECT_FALSE(home.Find("Talk"));
  home.app.scenes.Declare(Scenes::Title, [](Engine::Scene& scene) {
    Scenes::BuildHome(scene);
    scene.Find<Home>(true)->onShowComments.Add([](const auto&) {});
    scene.Find<Home>(true)->onShowProfile.Add([] {});
  });
  home.app.scenes.Load(Scenes::Title).Detach();
  home.Run(1);
  EXPECT_THAT(ScreenCheck(home.app, "home-feed-full").InAllShapes(), IsEmpty());
  Engine::RenderWorld::Get().screenSize = {390, 844};
  home.Run(0.5f);
  int comments = 0;
  auto& shown = *home.app.scenes.FindFirst<Home>();
  shown.onShowComments.Add([&](const auto&) { ++comments; });
  home.Tap("Talk");
  EXPECT_EQ(comments, 1);
  home.Tap("Kelbo");
  EXPECT_EQ(home.app.assets.Get<UserProfileData>()->UserId(), "kelbo");
}

TEST_F(HomeScreensTest, FitEveryShape) {
  HomeApp home(folder.string());
  EXPECT_THAT(ScreenCheck(home.app, "home-feed").InAllShapes(), IsEmpty());
  home.Tap("Make");
  EXPECT_THAT(ScreenCheck(home.app, "home-make").InAllShapes(), IsEmpty());
  home.Tap("Mine");
  EXPECT_THAT(ScreenCheck(home.app, "home-mine-empty").InAllShapes(), IsEmpty());
}

}  // namespace
}  // namespace Kelbo

#include <gmock/gmock.h>

#include "tests/App/HomeApp.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

using HomeScreensTest = HomeTest;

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

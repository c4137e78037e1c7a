/*
 * Plays the catch game on a device clock that the tests move by hand, and checks which weather
 * comes when, what the forecast says and what rain and snowstorms bring. The time is `now` plus
 * the seconds the app has run, so to move it a test changes `now` and runs a few frames before it
 * reads the weather. The longer tests then go through the game's states and compare the weather's
 * save, the bank and the screens on the way.
 */
#include <gmock/gmock.h>

#include "Catch/Characters/EnemyData.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Weather/WeatherController.h"
#include "Catch/Weather/WeatherData.h"
#include "Catch/Weather/WeatherSave.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

// Sunshine on the first day, rain on the second. The weather begins at 10:00.
struct WeatherTest : testing::Test, Engine::TemporaryFolder, ScreenGame {
  WeatherTest() : ScreenGame(path) {
    // The clock is in place before Start, so the game's first look at the time finds ten o'clock
    // on the first day.
    StartClock();
    Start();
    app.assets.Get<AreaData>("woods")->Unlock();
    app.RunFrames(2);
  }
  void StartClock() {
    // Reads `now` at the moment of the call, so a later change of it moves the clock without
    // registering a new one.
    TimeUtility::SetDeviceClock([this] { return now + Engine::TimeSpan::Seconds(app.clock.UnscaledTime()); });
  }
  std::string Weather() {
    app.RunFrames(2);
    return app.assets.Get<CurrentWeather>()->current->name;
  }
  std::string At(const char* time) {
    // The clock adds the running time back: after 30 seconds, 22:10:00 is kept as 22:09:30 and
    // read as 22:10:00 again.
    now = Engine::DateTime::FromIso(time) - Engine::TimeSpan::Seconds(app.clock.UnscaledTime());
    return Weather();
  }
  WeatherController& Controller() { return *WeatherController::Instance(); }

  Engine::DateTime now = Engine::DateTime::FromIso("2024-05-01T10:00:00Z");
  std::shared_ptr<WeatherData> rain = app.assets.Get<WeatherData>("rain");
};

TEST_F(WeatherTest, EachDayHasItsWeatherForSomeHours) {
  EXPECT_EQ(Weather(), "sunny");
  EXPECT_EQ(Controller().GetTimeRemaining(), 0);
  EXPECT_EQ(At("2024-05-01T21:50:00Z"), "sunny");
  // The second day begins half a day after the first hour.
  EXPECT_EQ(At("2024-05-01T22:10:00Z"), "rain");
  // Four hours count from 22:10, when the rain is first seen; counted from 22:00 they would be 600
  // seconds shorter. The two seconds make room for the frames run meanwhile.
  EXPECT_NEAR(Controller().GetTimeRemaining(), 4 * 3600, 2);
  // The clock was wrong for a while.
  SaveLoadController::Get<WeatherSave>()->SetLastActivationTimestamp(
      *app.assets.Get<CurrentCatchWorld>()->current(), TimeUtility::GetTime() + 1e8);
  EXPECT_EQ(At("2024-05-02T09:00:00Z"), "rain") << "a new day of the calendar begins it anew";
  // Begun anew at 09:00, the four hours end at 13:00.
  EXPECT_EQ(At("2024-05-02T12:59:00Z"), "rain");
  EXPECT_EQ(At("2024-05-02T13:01:00Z"), "sunny");
  EXPECT_EQ(At("2024-05-02T23:00:00Z"), "sunny");
  StartClock();
  EXPECT_EQ(At("2024-04-28T12:00:00Z"), "sunny") << "the clock was set back";
}

TEST_F(WeatherTest, TheForecastNamesTheDays) {
  const auto forecast = [&] {
    std::vector<std::string> days;
    for (const auto& [day, weather] : Controller().GetForecast(3)) days.push_back(day + " " + weather->name);
    return days;
  };
  // The first of May 2024 is a Wednesday, so the days after tomorrow are Friday and Saturday.
  EXPECT_THAT(forecast(), ElementsAre("Tomorrow rain", "Friday sunny", "Saturday sunny"));
  // Nothing unlocks this area, so the rain cannot come and the forecast has sunshine in its place.
  rain->requiredArea = app.assets.Declare<AreaData>("far away");
  EXPECT_THAT(forecast(), ElementsAre("Tomorrow sunny", "Friday sunny", "Saturday sunny"));
}

TEST_F(WeatherTest, RainBringsItsCreaturesAndAPass) {
  Go(CatchState::WeatherSummary);
  EXPECT_TRUE(ShowsText("Tomorrow"));
  EXPECT_THAT(ScreenCheck(app, "weather-sunny").InAllShapes(), testing::IsEmpty());
  Go(CatchState::Hub);
  EXPECT_THAT(Controller().GetCreaturesForWeather(), ElementsAre());
  ASSERT_EQ(At("2024-05-01T22:10:00Z"), "rain");
  app.RunFrames(90);
  EXPECT_EQ(Controller().GetCreaturesForWeather().at(0)->name, "drip");
  EXPECT_THAT(ScreenCheck(app, "weather-hub").InAllShapes(), testing::IsEmpty());
  Tap("Weather now");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::WeatherSummary);
  EXPECT_THAT(ScreenCheck(app, "weather-rain").InAllShapes(), testing::IsEmpty());
  Go(CatchState::Hub);

  const auto save = SaveLoadController::Get<WeatherSave>();
  bank->Add(rain->xpCurrency, 80);
  app.RunFrames(3);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::WeatherXP);
  EXPECT_EQ(save->GetCurrentLevel(*rain), 1) << "one level at a time";
  EXPECT_THAT(ScreenCheck(app, "weather-pass").InAllShapes(), testing::IsEmpty());
  // Counted while the pass is open, so the difference after the tap is the reward alone.
  const IdleNum coins = Coins();
  Tap("Take it");
  EXPECT_EQ(Coins(), coins + 100);
  Go(CatchState::Hub);
  app.RunFrames(3);
  EXPECT_EQ(save->GetCurrentLevel(*rain), 2);
  // Of the 80 points 5 are left at level 2, whose own free reward is not claimed yet.
  EXPECT_EQ(bank->Get(rain->xpCurrency), 5);
  EXPECT_THAT(save->GetLevelData(*rain)->claimedFreeRewards, ElementsAre(1));

  bank->Add(rain->xpCurrency, 500);
  for (int i = 0; i < 3; ++i) Go(CatchState::Hub);
  // The 500 points carry the level to one short of `maxLevel()`, and the final chest is opened
  // from there.
  EXPECT_EQ(save->GetCurrentLevel(*rain), rain->maxLevel() - 1);
  Go(CatchState::WeatherXP);
  Tap("Open the chest");
  Tap("Open");
  app.RunFrames(90);
  Tap("Claim");
  EXPECT_TRUE(save->GetLevelData(*rain)->claimedFinalReward);
}

TEST_F(WeatherTest, TheSecondWorldHasSnowstorms) {
  app.scenes.FindFirst<CatchWorldLoader>()->ChangeWorld(1);
  app.RunFrames(5);
  ReachHub();
  EXPECT_EQ(Weather(), "sunny");
  EXPECT_EQ(At("2024-05-01T22:10:00Z"), "snowstorm");
  EXPECT_EQ(Controller().GetCreaturesForWeather().at(0)->name, "flake");
  bank->Add(app.assets.Get<WeatherData>("snowstorm")->xpCurrency, 12350);  // a long number for a small bar
  app.RunFrames(90);
  EXPECT_THAT(ScreenCheck(app, "weather-snowstorm").InAllShapes(), testing::IsEmpty());
}

}  // namespace
}  // namespace Kelbo

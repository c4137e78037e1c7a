/*
 * Checks what is sent to the analytics log and how devices are divided among the cohorts of
 * experiments. A fake log, registered as a system of the app, writes events and user properties
 * down as text, so that a test can compare them whole. The second half declares two experiments; a
 * device's cohort is kept in the preferences under the guid of the experiment, and both the cohort
 * values and the reported property follow from it. Preferences must therefore be set before the
 * experiments are made.
 */
#include <gmock/gmock.h>

#include "Database/Analytics.h"
#include "Database/AppActivationTracker.h"
#include "Database/CohortValue.h"
#include "Database/CurrentGame.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Services/AnalyticsLog.h"
#include "Storage/GameData.h"
#include "Storage/GameValues.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Remembers what it is sent; times that have the right form read "now".
class Sent : public Services::AnalyticsLog {
 public:
  std::vector<std::string> events, properties;
  bool isCollecting = false;

  void SetCollecting(bool collecting) override { isCollecting = collecting; }
  // The parameters come by value, so putting "now" in the place of a time changes the record
  // alone. A time in another form stays as it is and makes the comparison fail.
  void LogEvent(std::string name, Engine::Value::Map parameters) override {
    for (auto& [key, value] : parameters)
      if (key.starts_with("time_") &&
          Engine::DateTime::ParseLocal(value.AsText(), "yyyy-MM-ddTHH:mm:ss").IsSet())
        value = "now";
    // Parameters are written in the order they were given, not sorted: `node_index` stands before
    // `game_guid` in the test below.
    events.push_back(name + " " + Engine::Json::Write(parameters));
  }
  void SetUserProperty(std::string name, std::string value) override {
    properties.push_back(name + "=" + value);
  }
};

class AnalyticsTest : public testing::Test {
 protected:
  AnalyticsTest() { app.AddSystem(std::shared_ptr<Services::AnalyticsLog>(sent)); }

  Analytics& Create() { return app.scenes.Active().Create("Analytics").AddComponent<Analytics>(); }

  std::shared_ptr<Sent> sent = std::make_shared<Sent>();
  Engine::App app;
};

TEST_F(AnalyticsTest, EveryEventHasItsNameAndParametersInOrder) {
  auto game = app.assets.Get<CurrentGame>();
  auto data = std::make_shared<GameData>();
  data->title = "Boats";
  // The open game supplies `game_guid` and `game_name` where an event is not told them:
  // EventNodeCompleted sends g1 and Boats, while EventNodeSkipped is given g2 and Cars.
  game->Open({"g1", "public"});
  game->SetGameData(data, {});
  app.assets.Get<GameEndText>()->text = "3 fish";
  const Analytics& a = Create();
  // Equal but for the result, which is sent as 1 for won and 0 for lost.
  const GameRun won{7, 2.5f, true}, lost{7, 2.5f, false};

  // Pairs a call with the exact text it must send. The lambdas hold references to `a` and the runs
  // and are called further down, while these still live.
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[&] { a.EventGameStarted(); }, R"(game_start {"game_guid":"g1","time_local":"now","time_utc":"now"})"},
      {[&] { a.EventGameRestarted(2.5f); }, R"(game_restart {"game_guid":"g1","unscaled_elapsed_time":2.5})"},
      {[&] { a.EventGameEnded(won); },
       R"(game_ended {"game_guid":"g1","time_local":"now","time_utc":"now","score":7,)"
       R"("game_specific_value":"3 fish","unscaled_elapsed_time":2.5,"result":1})"},
      {[&] { a.EventGameExit(lost, "Pause"); },
       R"(game_exit {"game_guid":"g1","score":7,"game_specific_value":"3 fish",)"
       R"("unscaled_elapsed_time":2.5,"result":0,"origin":"Pause"})"},
      {[&] { a.EventNodeCompleted(4, "Pier"); },
       R"(node_completed {"node_index":4,"game_guid":"g1","game_name":"Boats","node_name":"Pier"})"},
      {[&] { a.EventNodeStarted(4, "Pier"); },
       R"(node_started {"node_index":4,"game_guid":"g1","game_name":"Boats","node_name":"Pier"})"},
      {[&] { a.EventNodeFailed(4, "Pier"); },
       R"(node_failed {"node_index":4,"game_guid":"g1","game_name":"Boats","node_name":"Pier"})"},
      {[&] { a.EventNodeRestarted(4, "Pier"); },
       R"(node_restarted {"node_index":4,"game_guid":"g1","game_name":"Boats","node_name":"Pier"})"},
      {[&] { a.EventNodeSkipped("g2", "Cars", 5, "Road"); },
       R"(node_skipped {"node_index":5,"game_guid":"g2","game_name":"Cars","node_name":"Road"})"},
      {[&] { a.EventGameUnlocked("g2", "Cars"); }, R"(game_unlocked {"game_guid":"g2","game_name":"Cars"})"},
      {[&] { a.EventTierUnlocked("gold", 2); },
       R"(tier_unlocked {"game_guid":"g1","tier_guid":"gold","tier_index":2})"},
      {[&] { a.EventGameOfDayDisplayed(); },
       R"(game_of_day_displayed {"game_guid":"g1","time_local":"now","time_utc":"now"})"},
      {[&] { a.EventMainSceneDisplayed(); }, "main_scene_displayed {}"},
      {[&] { a.EventGameClicked("main"); },
       R"(game_clicked {"game_guid":"g1","time_local":"now","time_utc":"now","origin":"main"})"},
      {[&] { a.EventLaunchedFromNotification("chest"); },
       R"(launched_from_notification {"intent_key":"chest","time_local":"now","time_utc":"now"})"},
      {[&] { a.EventQuestCompleted("q", "Catch", 3); },
       R"(quest_completed {"quest_guid":"q","quest_name":"Catch","quest_index":3,)"
       R"("time_local":"now","time_utc":"now"})"},
      {[&] { a.EventDailyQuestCompleted("q", "Catch", 3); },
       R"(daily_quest_completed {"quest_guid":"q","quest_name":"Catch","quest_index":3,)"
       R"("time_local":"now","time_utc":"now"})"},
      {[&] { a.EventDailyChestClaimed(); }, R"(daily_chest_claimed {"time_local":"now","time_utc":"now"})"},
      {[&] { a.EventDailyMegaChestClaimed(); },
       R"(daily_megachest_claimed {"time_local":"now","time_utc":"now"})"},
      {[&] { a.EventCargoProcessed("1.5K"); },
       R"(cargo_processed {"cargo_coin_amount":"1.5K","time_local":"now","time_utc":"now"})"},
      {[&] { a.EventCargoAdClicked("1.5K"); },
       R"(cargo_ad_clicked {"cargo_coin_amount":"1.5K","time_local":"now","time_utc":"now"})"},
      {[&] { a.EventOnboardingStarted(); }, R"(onboarding_started {"time_local":"now","time_utc":"now"})"},
      {[&] { a.EventOnboardingEnded(); }, R"(onboarding_ended {"time_local":"now","time_utc":"now"})"},
      {[&] { a.EventMiniGameCompleted("g2", "Cars", 1, 6); },
       R"(minigame_completed {"time_local":"now","time_utc":"now","game_guid":"g2","game_name":"Cars",)"
       R"("tier_index":1,"node_index":6})"},
      {[&] { a.EventAdWatched("Shop"); },
       R"(ad_watched {"time_local":"now","time_utc":"now","ad_source":"Shop"})"},
      {[&] { a.EventGacha("ga", "Small", 2); },
       R"(roll_gacha {"time_local":"now","time_utc":"now","gacha_guid":"ga","gacha_roll_type":"Small",)"
       R"("gacha_level":2})"},
      {[&] { a.EventRaidLevelComplete("r", "Cave", 9, true); },
       R"(raid_level_complete {"time_local":"now","time_utc":"now","raid_guid":"r","raid_title":"Cave",)"
       R"("raid_level":9,"raid_result":"win"})"},
      {[&] { a.EventRaidLevelComplete("r", "Cave", 9, false); },
       R"(raid_level_complete {"time_local":"now","time_utc":"now","raid_guid":"r","raid_title":"Cave",)"
       R"("raid_level":9,"raid_result":"lose"})"},
      {[&] { a.EventShopItemPurchased("s"); },
       R"(shop_item_purchase {"time_local":"now","time_utc":"now","guid":"s"})"},
      {[&] { a.EventConsumableEffectUsed("e"); },
       R"(consumable_effect_used {"time_local":"now","time_utc":"now","guid":"e"})"},
      {[&] { a.EventAreaUnlocked("Beach", 1); },
       R"(area_unlocked {"time_local":"now","time_utc":"now","area_name":"Beach","area_index":1})"},
  };
  for (const auto& [fire, expected] : cases) {
    // Cleared first, so a call that sent two events, or none, would fail too.
    sent->events.clear();
    fire();
    EXPECT_THAT(sent->events, ElementsAre(expected));
  }
}

TEST_F(AnalyticsTest, EventsArePrintedWhenAskedFor) {
  Analytics& analytics = Create();
  EXPECT_TRUE(sent->isCollecting);
  std::vector<std::string> log;
  auto listening = Engine::Log::Listen([&](const Engine::LogLine& line) { log.push_back(line.text); });
  analytics.EventGameRestarted(0.1f);
  // The event was sent all the same; the count of 2 at the end includes it.
  EXPECT_THAT(log, IsEmpty());
  analytics.shouldLogEvents = true;
  analytics.EventGameRestarted(0.1f);
  // No game is open, so the guid is empty but still listed. 0.1f must print as 0.1, without the
  // extra digits it has when widened to a double.
  EXPECT_THAT(log, ElementsAre("\n---ANALYTICS---\nEvent: game_restart\nParams: \n"
                               "    game_guid : \n    unscaled_elapsed_time : 0.1\n\n"));
  EXPECT_EQ(sent->events.size(), 2u);
}

TEST_F(AnalyticsTest, TheAppsActivationIsReportedOnce) {
  struct Platform : SocialPlatform {
    bool isInitialized = false, works = true;
    int activations = 0;
    bool IsInitialized() const override { return isInitialized; }
    // Calls back at once, also when it failed to get ready; the caller must ask IsInitialized to
    // tell the two apart.
    void Initialize(std::function<void()> done) override {
      isInitialized = works;
      done();
    }
    void ReportActivation() override { ++activations; }
  };
  auto open = [&] { app.scenes.Active().Create("Tracker").AddComponent<AppActivationTracker>(); };
  open();  // without any
  auto platform = std::make_shared<Platform>();
  app.AddSystem(std::shared_ptr<SocialPlatform>(platform));
  // `done` is called here too, but with nothing initialized no activation may be reported.
  platform->works = false;
  open();
  EXPECT_EQ(platform->activations, 0);
  platform->works = true;
  open();
  EXPECT_EQ(platform->activations, 1);
  // The platform is ready already, and a new tracker reports again: once for each tracker, not
  // once for the program.
  open();
  EXPECT_EQ(platform->activations, 2);
}

// ---- Experiments

// Two experiments whose weights a test can set.
struct Experiments {
  explicit Experiments(Engine::App& app, int first = 1, int second = 1) {
    auto& assets = app.assets;
    a = assets.Declare<Cohort>("A", [](Cohort& c) { c.guid = "ga", c.displayName = "Low"; });
    b = assets.Declare<Cohort>("B", [](Cohort& c) { c.guid = "gb", c.displayName = "High"; });
    // The guid `gp` is also the key in the preferences, where the guid of the cohort is the value.
    price = assets.Declare<ABTest>("Price", [&](ABTest& test) {
      test.guid = "gp", test.displayName = "Price", test.cohorts = {{a, first}, {b, second}};
    });
    empty =
        assets.Declare<ABTest>("Empty", [](ABTest& test) { test.guid = "ge", test.displayName = "Empty"; });
    manager = assets.Declare<ABTestManager>("Tests", [&](auto& m) { m.activeABTests = {empty, price}; });
    // After this the device has its cohort, drawn by weight or taken from the preferences; a text
    // that a test wants found there has to be set beforehand.
    assets.Link();
  }
  std::shared_ptr<Cohort> a, b;
  std::shared_ptr<ABTest> price, empty;
  std::shared_ptr<ABTestManager> manager;
};

TEST(ExperimentsTest, ADeviceKeepsItsCohortWhenTheWeightsChange) {
  for (bool first : {true, false}) {
    Engine::App app;
    app.preferences.SetText("gp", first ? "ga" : "gb");
    // The stored cohort has weight 0 and the other 1, so a fresh draw would give the wrong one;
    // the right one has to come from the preferences.
    Experiments experiments(app, first ? 0 : 1, first ? 1 : 0);
    EXPECT_EQ(experiments.manager->GetUserCohort(experiments.price), first ? experiments.a : experiments.b);
  }
  Engine::App app;
  app.preferences.SetText("gp", "a cohort that was removed");
  // The stored guid fits no cohort, so one is drawn and written over it: with weights 0 and 1 that
  // is `b`.
  Experiments experiments(app, 0, 1);
  EXPECT_EQ(app.preferences.GetText("gp"), "gb");
  // Without cohorts there is nothing to draw, and nothing is stored.
  EXPECT_FALSE(app.preferences.Has("ge"));
  // Forgotten, it is drawn again, for the running program and the next one alike.
  experiments.price->cohorts = {{experiments.a, 1}};
  app.preferences.DeleteAll();
  // Must put aside the cohort chosen earlier and draw again; with `b` gone from the list, `a` is
  // what can come out.
  experiments.manager->OnLoaded();
  EXPECT_EQ(experiments.manager->GetUserCohort(experiments.price), experiments.a);
  EXPECT_EQ(app.preferences.GetText("gp"), "ga");
}

TEST(ExperimentsTest, CohortsAreDrawnByWeight) {
  Engine::App app({.randomSeed = 5});
  Experiments experiments(app, 1, 3);
  int first = 0;
  for (int i = 0; i < 4000; ++i) first += experiments.price->GetRandomCohort() == experiments.a;
  // Weights 1 and 3 give `a` a quarter of 4000 draws, 1000. The usual spread is about 27, the root
  // of 4000 * 0.25 * 0.75, so 150 leaves ample room, and the fixed seed keeps the draws the same
  // from run to run.
  EXPECT_NEAR(first, 1000, 150);
}

TEST(ExperimentsTest, ValuesAndReportsFollowTheCohort) {
  auto sent = std::make_shared<Sent>();
  Engine::App app;
  app.AddSystem(std::shared_ptr<Services::AnalyticsLog>(sent));
  app.preferences.SetText("gp", "gb");
  Experiments experiments(app);

  // The default stands in for three gaps: no experiment set, an experiment without cohorts, and a
  // cohort without a value of its own. With `price` set and `b` listed, the 2 comes out.
  IntCohortValue cost;
  cost.defaultValue = 5;
  cost.values = {{experiments.a, 1}, {experiments.b, 2}};
  EXPECT_EQ(cost.Value(), 5);
  cost.test = experiments.price;
  EXPECT_EQ(cost.Value(), 2);
  cost.test = experiments.empty;
  EXPECT_EQ(cost.Value(), 5);
  cost.test = experiments.price;
  cost.values.pop_back();
  EXPECT_EQ(cost.Value(), 5);

  // Names are joined with nothing between them, in the order of `activeABTests`. The empty
  // experiment adds its own name but has no cohort to add below.
  EXPECT_EQ(experiments.manager->GetActiveABTestNames(), "EmptyPrice");
  EXPECT_EQ(experiments.manager->GetActiveCohortNames(), "High");
  // Adding the component is enough to send the cohort as a user property, made of the two display
  // names; the empty experiment sends none.
  app.scenes.Active().Create("Analytics").AddComponent<Analytics>();
  EXPECT_THAT(sent->properties, ElementsAre("Price=High"));
}

}  // namespace
}  // namespace Kelbo

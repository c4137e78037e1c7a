/*
 * Checks the room kept on the screen for a banner ad, from two sides. The first test runs the game
 * with its screens, unlocks the area the feature needs and compares rectangles on screen, so that
 * controls, panels and speech are shown to stay clear of the banner. The second sets up just a few
 * managers around an ad service that starts late and fails each load, and looks at what that
 * service was asked for. Both also read the log, which the fixture gathers from its construction
 * on.
 */
#include <gmock/gmock.h>

#include "Catch/Ads/AdOffers.h"
#include "Catch/Ads/AdsBanner.h"
#include "Catch/Ads/AdsManager.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Region/AreaData.h"
#include "Catch/SaveLoad/SaveNotice.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Build.h"
#include "Services/AdService.h"
#include "Services/ServiceError.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::LogLevel;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

struct BannerTest : testing::Test {
  Engine::TemporaryFolder folder;
  std::vector<std::pair<LogLevel, std::string>> log;
  // Declared after the log and so destroyed before it: the listener writes into that vector
  // through this.
  std::shared_ptr<void> listening =
      Engine::Log::Listen([this](const Engine::LogLine& line) { log.emplace_back(line.level, line.text); });
};

constexpr const char* bannerText = "Others show an ad here. We have none.";

TEST_F(BannerTest, ItComesWithItsFeatureAndTheControlsMakeRoom) {
  ScreenGame game(folder.path);
  game.Start();
  EXPECT_THAT(log, testing::Contains(
                       Pair(LogLevel::Info, "Rewarded interstitial ad loaded with response : Catch ad")));
  EXPECT_THAT(log,
              testing::Contains(Pair(LogLevel::Info, "Interstitial ad loaded with response : Catch ad")));
  EXPECT_FALSE(game.ShowsText(bannerText));
  // Without the feature no room is reserved, so the controls still begin within 10 units of the
  // edge where the banner will lie.
  EXPECT_LT(AreaOnScreen(game.Find("Your level")->Object()).y, 10);

  game.app.assets.Get<FeatureData>("BannerAds")->requiredArea->Unlock();
  game.app.RunFrames(5);
  // Exactly one load, although five frames have passed since the unlocking.
  EXPECT_THAT(log, testing::Contains(Pair(LogLevel::Info, "Banner Loaded")).Times(1));
  // With all else that may stand down there.
  auto& unsaved = *game.app.scenes.FindFirst<SaveNotice>();
  // The component is switched off so that it does not set the notice by itself while the shapes
  // are gone through.
  unsaved.SetEnabled(false);
  unsaved.notice->SetActive(true);
  const auto look = [&] {
    game.app.scenes.FindFirst<AdsButton>()->Show({{game.bank->softCurrency, 3}});
    game.app.RunFrames(2);
    const Engine::Rect banner = AreaOnScreen(*game.Find(bannerText)->Object().Parent());
    const Engine::Rect reserved = AreaOnScreen(game.app.scenes.FindFirst<AdsBanner>()->Object());
    // The distances between both pairs of corners add up to less than one unit, so the banner
    // fills its reserved area and does not merely touch it.
    EXPECT_LT((banner.Min() - reserved.Min()).Length() + (banner.Max() - reserved.Max()).Length(), 1);
    EXPECT_NEAR(banner.y, 0, 0.5f);
    for (const auto* button : game.app.scenes.FindAll<Engine::Button>())
      EXPECT_FALSE(AreaOnScreen(button->Object()).Overlaps(banner)) << button->Object().name;
    EXPECT_FALSE(AreaOnScreen(game.app.scenes.FindFirst<Engine::Joystick>()->Object()).Overlaps(banner));
  };
  EXPECT_THAT(ScreenCheck(game.app, "catch-banner").InAllShapes(look), IsEmpty());
  unsaved.notice->SetActive(false);

  // So do panels, and whoever speaks.
  const auto check = [&](const std::string& name, const char* element) {
    const auto isClear = [&] {
      game.app.RunFrames(2);
      const Engine::Rect banner = AreaOnScreen(*game.Find(bannerText)->Object().Parent());
      EXPECT_FALSE(AreaOnScreen(game.Find(element)->Object()).Overlaps(banner)) << element;
    };
    EXPECT_THAT(ScreenCheck(game.app, "catch-banner-" + name).InAllShapes(isClear), IsEmpty());
    // Back to the hub, so that the next place is opened from there and not on top of this panel.
    game.Go(CatchState::Hub);
  };
  game.Go(CatchState::PlayerSkills);
  check("panel", "Get stronger");
  for (const auto& [place, element] : {std::pair("place-burrow", "Go down"), {"place-picnic", "Speech"}}) {
    for (auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>())
      if (slot->guid == place) slot->GoToState();
    game.app.RunFrames(120);
    check(place, element);
  }

  // 200 frames of 0.33 seconds make about 66 seconds, after which the text has left by itself.
  game.app.RunFrames(200, 0.33f);
  EXPECT_FALSE(game.ShowsText(bannerText)) << "signs in the world stand there";
  game.app.scenes.Load(Scenes::CatchSceneIndex);
  game.app.RunFrames(5);
  EXPECT_FALSE(game.ShowsText(bannerText)) << "nobody has to read it after each fight";
}

// Starts late, and has nothing to show.
struct EmptyAdService : Services::AdService {
  struct Banner : Services::BannerAd {
    // Counts into the service's own number by reference, so the service has to outlive its
    // banners.
    explicit Banner(int& counter) : destroyed(counter) {}
    // The failure is reported from within Load, so whoever wants to hear of it must have
    // subscribed before calling.
    void Load() override { failedToLoad("No banner."); }
    void Destroy() override { ++destroyed; }
    int& destroyed;
  };
  int destroyed = 0;
  bool isReady = false;
  std::vector<std::pair<int, int>> banners;

  Engine::Task<> Start() override {
    while (!isReady) co_await Engine::Wait::Frame();
  }
  Engine::Task<std::shared_ptr<Services::FullScreenAd>> Load(Services::AdFormat, std::string) override {
    // The co_return below is not reached, but it makes this a coroutine: the error goes to whoever
    // awaits the task instead of being thrown at the call.
    throw Services::ServiceError(Services::ServiceError::Kind::NotFound, "No ad.");
    co_return nullptr;
  }
  std::shared_ptr<Services::BannerAd> CreateBanner(std::string, int width, int height) override {
    banners.emplace_back(width, height);
    return std::make_shared<Banner>(destroyed);
  }
};

TEST_F(BannerTest, ItWaitsForTheServiceAndKeepsItsRoomWhereThatHasNothing) {
  const auto service = std::make_shared<EmptyAdService>();
  CatchGame game;
  game.app.AddSystem(std::shared_ptr<Services::AdService>(service));
  game.Load();
  const auto feature = std::make_shared<FeatureData>();
  feature->requiredArea = std::make_shared<AreaData>();
  game.app.assets.Get<FeatureMap>()->AddItem(Feature::BannerAds, feature);
  game.AddManager<FeatureController>();
  game.AddManager<CoroutineInstance>();
  game.AddManager<AdsManager>();
  const Engine::Ui screen = Engine::Ui::Screen(game.app.scenes.Active(), "Screen");
  const Engine::Ui place = screen.AddPanel().At({0, 0}).Size(100.5f, 41.5f);
  place.Get<AdsBanner>();
  // This second banner is destroyed while the service is still starting. The single entry expected
  // in the list of banners shows that nothing is requested for it later.
  auto& gone = screen.AddPanel().Get<AdsBanner>();
  EXPECT_TRUE(place.Get<Engine::LayoutElement>().IsIgnored());
  feature->requiredArea->Unlock();
  game.app.RunFrames(2);
  gone.Destroy();
  game.app.RunFrames(2);
  EXPECT_THAT(service->banners, IsEmpty());

  log.clear();
  service->isReady = true;
  game.app.RunFrames(5);
  // Both sides end in a half, and each is rounded to the even neighbour: 100.5 becomes 100 and
  // 41.5 becomes 42.
  EXPECT_THAT(service->banners, ElementsAre(Pair(100, 42)));
  EXPECT_THAT(
      log,
      ElementsAre(Pair(LogLevel::Error, "rewarded interstitial ad failed to load an ad with error : No ad."),
                  Pair(LogLevel::Error, "Interstitial ad failed to load an ad with error : No ad."),
                  Pair(LogLevel::Error, "No banner.")));
  // The load has failed, yet the layout now counts the place: its room depends on the feature and
  // the service, not on an ad having come.
  EXPECT_FALSE(place.Get<Engine::LayoutElement>().IsIgnored());
  place.Get<AdsBanner>().Destroy();
  game.app.RunFrames(2);
  // The banner object is given back once, even though it had nothing to show.
  EXPECT_EQ(service->destroyed, 1);
}

}  // namespace
}  // namespace Kelbo

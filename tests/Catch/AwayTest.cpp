#include <gmock/gmock.h>

#include "Catch/Ads/AdCard.h"
#include "Catch/Ads/AdOffers.h"
#include "Catch/Ads/AdsManager.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/Audio/CatchMixers.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Reminders/PNManager.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Audio/AudioMixer.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Input/Background.h"
#include "Engine/Rendering/Camera.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// What comes from outside the game: ads, reminders, the store, the device.
struct AwayTest : testing::Test {
  Engine::TemporaryFolder folder;
  ScreenGame game{folder.path};

  void SetUp() override { game.Start(); }
  void Open(const char* area) {
    game.app.assets.Get<AreaData>(area)->Unlock();
    game.app.RunFrames(5);
  }
  std::vector<bool> answers;
  void Request(AdType type) {
    AdsManager::Instance()->RequestAd(type, AdSource::Shop, [this](bool isEarned) {
      EXPECT_TRUE(!isEarned || CatchFSM::currentState() == CatchState::Hub);
      answers.push_back(isEarned);
    });
  }
  void Close(int seconds) {
    game.app.RunFrames(seconds * 60);
    game.Tap("Close ad");
  }
};

TEST_F(AwayTest, AnAdPaysOnlyWhoWatchesIt) {
  Request(AdType::Rewarded);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Ads);
  EXPECT_EQ(game.app.clock.timeScale, 0);
  Request(AdType::Interstitial);  // one at a time
  EXPECT_THAT(answers, ElementsAre(false));
  Close(1);
  EXPECT_EQ(game.app.clock.timeScale, 1);
  Request(AdType::Rewarded);
  Close(AdCard::duration + 1);
  Request(AdType::Interstitial);
  Close(1);
  EXPECT_THAT(answers, ElementsAre(false, false, true, true));

  // Nobody has one: the answer comes at once, and the next request tries again.
  auto& service = dynamic_cast<CardAds&>(game.app.System<Services::AdService>());
  service.stock = 0;
  Request(AdType::Rewarded);
  Close(AdCard::duration + 1);
  Request(AdType::Rewarded);
  EXPECT_THAT(answers, ElementsAre(false, false, true, true, true, false));
  service.stock = 2;
  Request(AdType::Rewarded);
  game.app.RunFrames(2);
  Request(AdType::Rewarded);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Ads);
}

TEST_F(AwayTest, AdsOfferMoreCoinsAndComeNowAndThen) {
  auto& button = *game.app.scenes.FindFirst<AdsButton>();
  button.Show({{game.bank->softCurrency, 3}});
  game.app.RunFrames(2);
  EXPECT_TRUE(game.ShowsText("+25"));
  EXPECT_THAT(ScreenCheck(game.app, "catch-cargo-offer").InAllShapes(), IsEmpty());
  game.Tap("Get more", 2);
  Close(AdCard::duration + 1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Chest);
  game.Tap("Open");
  game.app.RunFrames(90);
  game.Tap("Claim");
  EXPECT_EQ(game.Coins(), 75);

  Open("woods");
  auto& recurring = *game.app.scenes.FindFirst<RecurringInterstitialAd>();
  while (recurring.timeRemaining() > 3.4f) game.app.RunFrames(10, 0.1f);
  EXPECT_TRUE(game.ShowsText("Ad in 4s"));
  EXPECT_THAT(ScreenCheck(game.app, "catch-ad-soon").InAllShapes(), IsEmpty());
  game.app.RunFrames(240);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Ads);
  Close(1);
  EXPECT_EQ(game.bank->Get(game.bank->hardCurrency), 21);
}

TEST_F(AwayTest, RemindersAreOutOnlyWhileThePlayerIsAway) {
  const std::string file = folder.path / "reminders.json";
  const auto titles = [&] {
    std::vector<std::string> all;
    const Engine::Value stored = Engine::Json::Parse(Engine::Files::ReadText(file));
    if (const auto* reminders = stored.Find("reminders"))
      for (const auto& [id, reminder] : reminders->AsMap()) all.push_back(reminder.Find("text")->AsText());
    return all;
  };
  const auto leave = [](bool isAway) { Engine::Background::Get().changed(isAway); };
  game.app.preferences.SetText("CachedNotifications", "[torn");
  leave(true);
  EXPECT_THAT(titles(),
              ElementsAre("The islands are full of creatures again.", "The meadow is full of them."));
  leave(false);
  EXPECT_THAT(titles(), IsEmpty());

  for (auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>())
    if (slot->building->name == "sawmill")
      slot->buildingSave()->Edit()->upgradeTimestamp = TimeUtility::GetTime();
  for (int i = 0; i < 3; ++i) PlayerBuffHandler::Instance()->UseBuff();
  leave(true);
  leave(true);
  EXPECT_THAT(titles(), ElementsAre("The islands are full of creatures again.", "The meadow is full of them.",
                                    "You can do so again now.", "The Sawmill has been upgraded."));
  leave(false);
  EXPECT_FALSE(game.app.preferences.Has("CachedNotifications"));
  game.app.Quit();
  game.app.RunFrame();
  EXPECT_EQ(titles().size(), 4u);
}

TEST_F(AwayTest, EachNewAreaAsksOnceWhetherTheyLikeIt) {
  const auto save = SaveLoadController::Get<PlayerMetaData>();
  save->Edit()->reviewPromptsPresesnted.clear();
  Open("heights");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::InAppReview);
  game.Tap("Cancel");
  game.app.RunFrames(5);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_THAT(save->reviewPromptsPresesnted, ElementsAre("area-heights"));
  EXPECT_FALSE(save->hasReviewed);
  save->Edit()->reviewPromptsPresesnted.clear();
  game.app.RunFrames(2);
  game.Tap("Confirm");
  EXPECT_TRUE(save->hasReviewed);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

TEST_F(AwayTest, TheWorldStandsStillForAsLongAsAnybodyWants) {
  PlayerController::Instance()->Kill();
  AdsManager::Instance()->RequestAd(AdType::Rewarded, AdSource::Shop, [](bool) {});
  game.app.RunFrames(2);
  EXPECT_EQ(game.app.clock.timeScale, 0) << "the news of the death are hidden";
  game.Tap("Close ad");
  EXPECT_EQ(game.app.clock.timeScale, 0);
  game.Tap("Back to the ship");
  EXPECT_EQ(game.app.clock.timeScale, 1);
}

TEST_F(AwayTest, TheSettingsTurnSoundsOffForGood) {
  const auto volumes = [] {
    return std::vector{CatchMixers::Music()->decibels, CatchMixers::Sounds()->decibels,
                       CatchMixers::MiniGame("Volume_Music")->decibels,
                       CatchMixers::MiniGame("Volume_FX")->decibels};
  };
  game.Tap("Settings");
  game.Tap("Music");
  EXPECT_THAT(volumes(), ElementsAre(-80, 0, -80, 0));
  game.Tap("Sounds");
  game.Tap("Music");
  EXPECT_THAT(volumes(), ElementsAre(0, -80, 0, -80));
  const auto startingAgain = SaveLoadController::Instance()->ResetDefaultSave();
  while (!startingAgain.IsDone()) game.app.RunFrame();
  EXPECT_EQ(game.app.preferences.GetInt("sfx_setting", 1), 0);
  EXPECT_THAT(volumes(), ElementsAre(0, -80, 0, -80));
  // Also those of machines' games, which nobody could give a group beforehand.
  const auto isHeard = [&] {
    auto& audio = Engine::Audio::Current();
    auto& later = game.app.scenes.Active().Create("Later").AddComponent<Engine::AudioSource>();
    game.app.RunFrames(60 * 5);
    later.PlayOneShot(game.app.assets.Get<Engine::AudioClip>("Coin"));
    audio.PlayAt(game.app.assets.Get<Engine::AudioClip>("Hit"),
                 Engine::Camera::Main()->GetTransform().Position());
    return std::ranges::any_of(audio.Render(0.2f), [](float sample) { return sample != 0; });
  };
  game.Tap("Music");
  EXPECT_FALSE(isHeard());
  game.Tap("Sounds");
  EXPECT_TRUE(isHeard());
}

// There are nine in a second.
TEST_F(AwayTest, TheHooksBitesLeaveTheMusicToBeHeard) {
  const auto loudness = [&](bool bites) {
    double power = 0;
    for (int i = 0; i < 27; ++i) {
      if (bites) AudioManager::Instance()->PlayOneShot(SFX::OnHookSuck);
      for (const float sample : Engine::Audio::Current().Render(0.1f)) power += sample * sample;
      game.app.RunFrames(7);
    }
    return std::sqrt(power);
  };
  const double music = loudness(false);
  CatchMixers::Music()->decibels = -80;
  EXPECT_LT(loudness(true), music);
}

TEST_F(AwayTest, AQuestShowsWhereToGo) {
  game.Tap("In progress");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::QuestPreview);
  game.app.RunFrames(60 * 4);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

}  // namespace
}  // namespace Kelbo

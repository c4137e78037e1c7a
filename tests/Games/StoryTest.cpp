/*
 * Plays one session of the app through a single HomeApp: sign up, win a level, comment on it,
 * leave, share it and remix it. Each step starts from the screen the step before left, so the
 * asserts stop the story where going on would make no sense.
 */
#include <gmock/gmock.h>

#include "App/Comments/CommentsUI.h"
#include "App/Comments/Mentions.h"
#include "Database/CurrentGame.h"
#include "Database/GameDataDbCommon.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Storage/GameData.h"
#include "tests/App/HomeApp.h"
#include "tests/App/Person.h"
#include "tests/Games/Bot.h"

namespace Kelbo {
namespace {

// A player's first hour, by touches alone.
TEST(StoryTest, FromTheFirstStartToARemixOfAGameThatWasWon) {
  const Engine::TemporaryFolder folder;
  HomeApp home(folder.path);
  SignUp(home, "mia");
  home.Tap("Play", 1);
  home.player->Tap({195, 500}).Finish();
  home.Run(1.5f);
  ASSERT_TRUE(home.IsAt(Scenes::PlayLevel));

  Bot bot(home.app);
  bot.PlayToWin(
      240,
      [&] {
        // The goal is chosen anew at each call: stars come first, and the way out counts only once
        // no star is found.
        const Instance* goal = bot.Nearest("Star");
        if (!goal) goal = bot.Nearest("Way out");
        bot.WalkTo(Bot::PlaceOf(*goal), {"Slime"});
      },
      5);
  ASSERT_TRUE(bot.HasWon());
  home.Run(6);  // its card has become golden

  home.Tap("Talk about it", 1);
  home.Tap("Say something nice");
  home.player->Type("I have found them all!").Finish();
  home.Run(0.2f);
  // The button is reached through its component and tapped at its centre, so the test holds
  // wherever the layout puts it.
  const auto& send = home.app.scenes.FindFirst<CommentsInput>()->sendButton->Object();
  home.player->Tap(Engine::RectTransform::Of(send)->ScreenCenter()).Finish();
  home.Run(0.5f);
  EXPECT_TRUE(home.Shows("I have found them all!"));
  home.player->Tap({195, 800}).Finish();  // the game behind the panel
  home.Run(0.5f);
  home.Tap("Leave", 1.5f);
  ASSERT_TRUE(home.IsAt(Scenes::Title));
  home.Tap("No, thanks");

  home.Tap("Share");
  EXPECT_THAT(Engine::InterfaceSystem::Get().clipboard.Get(), testing::HasSubstr("Play Star Garden"));
  home.Tap("Remix", 1.5f);
  EXPECT_TRUE(home.IsAt(Scenes::Edit));
  EXPECT_EQ(home.app.assets.Get<CurrentGame>()->Collection(), "drafts");
}

}  // namespace
}  // namespace Kelbo

#include <gmock/gmock.h>

#include "App/Cards/ApplyGameColor.h"
#include "App/Cards/Plome.h"
#include "App/Cards/PlomeProgress.h"
#include "Database/CurrentGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Interface/Build.h"
#include "Storage/GameData.h"
#include "Tables/TierLibrary.h"
#include "tests/App/HomeApp.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

// A game with four quests, of which the player has done three.
class CardsTest : public HomeTest {
 protected:
  CardsTest() {
    auto game = std::make_shared<GameData>();
    game->guid = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";
    game->color = "#3D8BF0";
    std::vector<std::shared_ptr<Quest>> quests;
    for (const char* guid : {"a", "b", "c", "d"}) quests.push_back(std::make_shared<Quest>(guid));
    const auto current = home.app.assets.Get<CurrentGame>();
    current->Open({game->guid, "public"});
    current->SetGameData(game, quests);
    const auto played = home.app.assets.Get<PlayedGames>()->GetOrCreatePlayedGame(game->guid);
    played->tier = "tier-silver";
    for (const char* guid : {"a", "b", "c"}) played->GetOrCreateQuestProgress(guid).completed = true;
    home.app.scenes.Declare("Cards", [](Engine::Scene& scene) {
      Engine::Ui::Screen(scene, "Cards")
          .AddPanel("Ground")
          .Background(Engine::InterfaceTheme::Get().background);
    });
    home.app.scenes.Load("Cards").Detach();
    home.app.RunFrame();
  }
  Engine::Ui Screen() { return Engine::Ui(*home.app.scenes.Active().Roots().front()); }

  HomeApp home{folder.string()};
};

TEST_F(CardsTest, TiersOpenWithQuests) {
  const TierLibrary& tiers = *home.app.assets.Get<TierLibrary>();
  struct Case {
    int completed, total;
    const char* reached;
  };
  for (const Case& c : {Case{0, 4, "tier-none"},
                        {1, 4, "tier-found"},
                        {3, 4, "tier-silver"},
                        {4, 4, "tier-gold"},
                        {4, 9, "tier-silver"},
                        {5, 9, "tier-gold"}}) {
    int index = -1;
    EXPECT_EQ(tiers.GetHighestUnlockableTier(c.completed, c.total, index).guid, c.reached);
    EXPECT_EQ(tiers.tiers[size_t(index)].guid, c.reached);
  }
  EXPECT_EQ(tiers.GetQuestsToUnlock("tier-none", 4), tiers.GetQuestsToUnlock("tier-found", 4));
  EXPECT_TRUE(tiers.IsTierCollected("tier-silver", "tier-gold"));
  EXPECT_FALSE(tiers.IsTierCollected("tier-gold", "tier-silver"));
  EXPECT_FALSE(tiers.IsTierCollected("tier-none", "tier-none"));
  EXPECT_EQ(tiers.GetNextLockedTier("tier-silver", 3, 4).guid, "tier-gold");
  EXPECT_EQ(tiers.GetNextLockedTier("tier-silver", 2, 4).guid, "tier-silver");
  EXPECT_EQ(tiers.GetNextLockedTier("tier-gold", 5, 5).guid, "tier-gold");
}

TEST_F(CardsTest, ColoursComeFromTheGames) {
  using Engine::Color;
  EXPECT_TRUE(Approximately(ApplyGameColor::GetComplementaryColor(Color::Red), Color::Cyan));
  const Color dark = Color::FromHsv({0.3f, 1, 0.1f});
  EXPECT_EQ(ApplyGameColor::GetColorShade(ApplyGameColor::Shade::Darker, dark).ToHsv().v, 0);
  EXPECT_TRUE(ApplyGameColor::Parse("teal"));
  EXPECT_FALSE(ApplyGameColor::Parse(""));
  EXPECT_FALSE(ApplyGameColor::Parse("#12"));
}

TEST_F(CardsTest, ALockedTierShowsOnlyForAWhile) {
  PlomeProgressView& view = PlomeProgressView::AddTo(Screen().AddColumn().Padding(20));
  view.Initialize();
  EXPECT_THAT(ScreenCheck(home.app, "cards-tiers").In({390, 844}), IsEmpty());
  EXPECT_FALSE(view.lockedCaption->Object().IsActive());
  const auto& icons = view.plomeProgressBar->Icons();
  EXPECT_EQ(icons.size(), 3u);
  icons.at("tier-gold")->button->Click();
  EXPECT_EQ(view.lockedCaption->Text(), "1 more quests to get this one");
  EXPECT_TRUE(view.lockedCaption->Object().IsActive());
  home.Run(3.2f);
  EXPECT_FALSE(view.lockedCaption->Object().IsActive());
}

TEST_F(CardsTest, CelebratesATierAndShowsTheNext) {
  GameCollectedScreen& screen = GameCollectedScreen::AddTo(Screen());
  screen.ShowUnlockedTier("tier-silver");
  EXPECT_THAT(ScreenCheck(home.app, "cards-collected").InAllShapes(), IsEmpty());
  screen.ShowNextTier("tier-gold");
  EXPECT_EQ(screen.nextTier.caption->Text(), "1 more for Gold");
  EXPECT_THAT(ScreenCheck(home.app, "cards-next").In({390, 844}), IsEmpty());
  screen.Hide();
  EXPECT_FALSE(screen.Object().IsActive());
}

}  // namespace
}  // namespace Kelbo

/*
 * Tests the windows that lie over the hub: their order, their answers, the balances beside them
 * and what they tell. Request names a view and the asset that describes it, and PopupHandler puts
 * the window on top of those already open. The tests then hang a counter on onConfirm or fill in
 * data, tap as a player would, and compare the counter or the text on the screen. When the last
 * window is closed, the handler's content is inactive and the hub can be touched again.
 */
#include <gmock/gmock.h>

#include "Catch/Chests/Quality.h"
#include "Catch/Heroes/EnhanceAllSummaryPopup.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/CurrencyBar.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/Popups.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Shop/PurchaseConfirmPopup.h"
#include "Catch/Shop/ShopItem.h"
#include "Engine/Interface/OpacityGroup.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

struct PopupsTest : testing::Test {
  // Declared before the game, which is built from its path, and so destroyed after it.
  Engine::TemporaryFolder folder;
  ScreenGame game{folder.path};
  PopupHandler* handler = nullptr;

  void SetUp() override {
    game.Start();
    // Taken after the start, when the game has its handler.
    handler = PopupHandler::Instance();
  }
  template <class View, class Data>
  View& Request(const char* name) {
    // The view has to fit the kind of data asked for; a wrong pair throws, as the test of the
    // balances shows.
    View& view = handler->RequestPopup<View>(game.app.assets.Get<Data>(name));
    game.app.RunFrames(2);
    return view;
  }
};

TEST_F(PopupsTest, TheNewestLiesOnTopAndEachAnswersOnce) {
  int first = 0, second = 0;
  Request<CancellablePopup, CancellablePopupData>("unstuck").onConfirm.Add([&] { ++first; });
  auto& upper = Request<CancellablePopup, CancellablePopupData>("logout");
  upper.onConfirm.Add([&] {
    ++second;
    // The failing listener must not keep its window open, or the next tap would meet it again
    // instead of the lower one.
    throw Engine::Error("What a popup does may fail.");
  });
  for (const auto* group : handler->content->AllInChildren<Engine::OpacityGroup>())
    EXPECT_GT(group->alpha, 0) << "the lower one still shows";
  ScreenCheck(game.app, "catch-two-popups").InAllShapes();
  game.Tap("Confirm");
  EXPECT_EQ(second, 1);
  EXPECT_EQ(first, 0);
  EXPECT_TRUE(game.ShowsText("Back to the ship?"));
  // The same button now belongs to the window below, which had not been answered by the first tap.
  game.Tap("Confirm", 3);
  EXPECT_EQ(first, 1);
  EXPECT_FALSE(handler->content->IsActive());
  // Nothing is left in the way of the hub.
  game.Tap("Shop");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Shop);
}

TEST_F(PopupsTest, BalancesStandBesideThemUntilTheNext) {
  const auto shown = [&] { return handler->currencyRoot->AllInChildren<CurrencyBar>().size(); };
  Request<CancellablePopup, CancellablePopupData>("unstuck");
  handler->SetCurrencies({game.bank->softCurrency, game.bank->adCurrency, game.bank->hardCurrency});
  // Three currencies are handed over, and two bars are to appear.
  EXPECT_EQ(shown(), 2u);
  Request<CancellablePopup, CancellablePopupData>("logout");
  // Bars belong to the window they were set for, so a new request clears them.
  EXPECT_EQ(shown(), 0u);
  EXPECT_THROW((handler->RequestPopup<YesNoPopup>(game.app.assets.Get<CancellablePopupData>("logout"))),
               Engine::MissingObjectError);
}

TEST_F(PopupsTest, ABalanceTellsAboutItsCurrency) {
  game.TapNth("Balance", 1);
  EXPECT_TRUE(game.ShowsText("Finish quests and open chests."));
  EXPECT_THAT(ScreenCheck(game.app, "catch-currency").InAllShapes(), IsEmpty());
  game.Tap("Confirm");
  EXPECT_FALSE(handler->content->IsActive());
  game.Tap("Your level");
  EXPECT_TRUE(game.ShowsText("Each catch gives stars, and so do many quests."));
  EXPECT_THAT(ScreenCheck(game.app, "catch-level").InAllShapes(), IsEmpty());
  game.Tap("Confirm");
  Request<WildcardInfoPopup, WildcardInfoPopupData>("wildcard");
  EXPECT_THAT(ScreenCheck(game.app, "catch-wildcards").InAllShapes(), IsEmpty());
}

TEST_F(PopupsTest, APurchaseIsConfirmedByItsPrice) {
  const auto item = game.app.assets.Declare<ShopItem>("item", [&](ShopItem& made) {
    Engine::FromValue(made, Engine::Value::Map{{"title", "A bag of coins"}});
    made.cost = {game.bank->hardCurrency, 15};
  });
  int bought = 0;
  // Run for each attempt, so the window opens anew with its own listener.
  const auto ask = [&] {
    auto& popup = Request<PurchaseConfirmPopup, PurchaseConfirmPopupData>("default");
    popup.SetItem(*item);
    popup.onConfirm.Add([&] { ++bought; });
  };
  ask();
  EXPECT_THAT(ScreenCheck(game.app, "catch-purchase").InAllShapes(), IsEmpty());
  // With ten gems fewer the price of fifteen is out of reach: the tap explains how to get gems and
  // confirms nothing.
  game.bank->Spend(game.bank->hardCurrency, 10);
  game.Tap("Price");
  EXPECT_TRUE(game.ShowsText("Finish quests and open chests."));
  EXPECT_EQ(bought, 0);
  game.bank->Add(game.bank->hardCurrency, 10);
  ask();
  game.Tap("Price", 2);
  // One purchase, although ask ran twice: the attempt that could not be paid is not made up for
  // later.
  EXPECT_EQ(bought, 1);
}

TEST_F(PopupsTest, HeroesThatGrewShowOneByOne) {
  const auto hero = game.app.assets.Declare<HeroData>("hero", [&](HeroData& made) {
    made.heroName = "Milo";
    made.icon = game.app.assets.Find<Engine::Sprite>("catch/gummy");
  });
  auto& popup = Request<EnhanceAllSummaryPopup, EnhanceAllSummaryPopupData>("default");
  // Each entry holds a hero, his level before and his level after. Levels count from 0 but are
  // shown from 1, so the second entry, which ends at 5, reads "6".
  popup.SetData({{hero, 0, 2}, {hero, 4, 5}});
  // The name takes its time to appear, so it is looked for again after sixty frames.
  EXPECT_FALSE(game.ShowsText("Milo"));
  game.app.RunFrames(60);
  EXPECT_TRUE(game.ShowsText("6"));
  EXPECT_THAT(ScreenCheck(game.app, "catch-heroes-grown").InAllShapes(), IsEmpty());
}

}  // namespace
}  // namespace Kelbo

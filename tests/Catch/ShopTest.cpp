/*
 * Plays through the shop as a customer would: a test sets the balances, asks for an item, taps the
 * texts that appear and then reads the purse. TryBuy hands the item to the Shop, and the question
 * or the offer of packs that follows is answered with Tap, so a purchase takes two steps. Balances
 * carry on from line to line within a test, starting from 20 gems and 50 coins, so a changed price
 * or order shifts every later figure.
 */
#include <gmock/gmock.h>

#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Shop/NECPackPopup.h"
#include "Catch/Shop/Shop.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Shop/ShopPanels.h"
#include "Catch/Shop/ShopSave.h"
#include "Engine/Interface/Button.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

struct ShopTest : testing::Test {
  Engine::TemporaryFolder folder;
  // Members are built in the order of their declaration, and game needs folder.path, so folder has
  // to stay above it.
  ScreenGame game{folder.path};

  void SetUp() override {
    // The clock reads now at each call instead of keeping a copy, which lets a test move the day
    // on by assigning to it. It is set before Start, so the game already begins at the fixed time.
    TimeUtility::SetDeviceClock([this] { return now; });
    game.Start();
    game.Tap("Shop");
  }
  std::shared_ptr<ShopItem> Item(const char* name) { return game.app.assets.Get<ShopItem>(name); }
  IdleNum Gems() { return game.bank->Get(game.bank->hardCurrency); }
  // Only asks for the item. Nothing is paid until the question is confirmed, as the 20 gems after
  // Cancel show.
  void TryBuy(const std::shared_ptr<ShopItem>& item) {
    Shop::Instance()->TryPurchaseItem(item);
    game.app.RunFrames(2);
  }
  Engine::DateTime now = Engine::DateTime::FromIso("2024-05-01T10:00:00Z");
};

TEST_F(ShopTest, SellsOnceForEachConfirmation) {
  EXPECT_THAT(ScreenCheck(game.app, "catch-shop").InAllShapes(), IsEmpty());
  TryBuy(Item("coins"));
  game.Tap("Cancel");
  EXPECT_EQ(Gems(), 20);
  TryBuy(Item("coins"));
  game.Tap("Price", 3);
  // 5 gems went and 100 coins came on top of the 50 from the start.
  EXPECT_EQ(Gems(), 15);
  EXPECT_EQ(game.Coins(), 150);

  // Two questions are open, and there is enough for one.
  TryBuy(Item("gems"));
  // 150 coins were too few for the gems. With 300, both of the next requests get as far as the
  // question.
  game.bank->Add(game.bank->softCurrency, 150);
  game.Tap("Not now");
  TryBuy(Item("gems"));
  TryBuy(Item("gems"));
  game.Tap("Price");
  // One pack is paid for, and the purse is emptied under the second question. Cancelling that one
  // leaves 15 + 10 = 25 gems.
  game.bank->Spend(game.bank->softCurrency, game.Coins());
  game.Tap("Cancel");
  EXPECT_EQ(Gems(), 25);
}

TEST_F(ShopTest, OffersPacksToThoseWhoCannotPay) {
  // This leaves 10 coins, while the wildcards cost 120.
  game.bank->Spend(game.bank->softCurrency, 40);
  TryBuy(Item("wildcards"));  // 110 coins are missing
  EXPECT_TRUE(game.ShowsText("You need more Coins. One of these would do:"));
  EXPECT_THAT(ScreenCheck(game.app, "catch-packs").InAllShapes(), IsEmpty());
  EXPECT_EQ(game.Coins(), 10);
  game.Tap("Buy");  // the only one that is large enough
  game.Tap("Price");
  // The pack took all 20 gems and brought 500 coins, which makes 10 + 500 = 510.
  EXPECT_EQ(Gems(), 0);
  EXPECT_EQ(game.Coins(), 510);
  // And now the thing itself.
  game.app.RunFrames(3);
  // The question about the wildcards comes back without another TryBuy, and 510 - 120 leaves 390.
  EXPECT_TRUE(game.ShowsText("Wildcards for heroes"));
  game.Tap("Price");
  EXPECT_EQ(game.Coins(), 390);

  // Who wants gems does not pay with gems for what they cost.
  game.bank->Spend(game.bank->softCurrency, 380);
  game.bank->Add(game.bank->hardCurrency, 20);
  TryBuy(Item("gems"));
  const auto* offer = game.app.scenes.FindFirst<NECPackPopup>();
  ASSERT_TRUE(offer);
  EXPECT_THAT(offer->Object().AllInChildren<ShopItemPanel>(), IsEmpty());
}

TEST_F(ShopTest, WhereNoPackIsLargeEnoughNoneIsPromised) {
  // 2 gems are left for a price of 15, and one more pack would only make 12.
  game.bank->Spend(game.bank->hardCurrency, 18);
  TryBuy(Item("manyWildcards"));  // 13 gems are missing, and packs hold 10
  EXPECT_TRUE(game.ShowsText("You need more Gems. Finish quests and open chests."));
  game.Tap("Not now");
}

TEST_F(ShopTest, DailyItemsAreSoldOnceADay) {
  game.Tap("Close");
  game.app.assets.Get<AreaData>("shore")->Unlock();  // wildcards are for heroes
  game.Go(CatchState::Shop);
  const auto items = game.app.scenes.FindAll<DailyShopItemPanel>();
  ASSERT_EQ(items.size(), 2u);
  game.bank->Add(game.bank->softCurrency, 1000);
  // The same panel is read again after the shop has been closed and reopened, so its sold mark has
  // to be reset in place.
  DailyShopItemPanel& first = *items[0];
  // Confirms only if a question appears, so the same steps also fit an item that is already sold,
  // where the purse must not change.
  const auto buy = [&] {
    first.purchaseButton->Click();
    game.app.RunFrames(2);
    if (game.Shows("Price")) game.Tap("Price");
  };
  buy();
  EXPECT_TRUE(first.purchasedPanel->IsActive());
  EXPECT_FALSE(items[1]->purchasedPanel->IsActive()) << "what is sold there is something else";
  const IdleNum coins = game.Coins(), gems = Gems();
  buy();
  EXPECT_TRUE(game.Coins() == coins && Gems() == gems);

  now = now + Engine::TimeSpan::Days(1);
  game.app.RunFrames(2);
  EXPECT_TRUE(game.ShowsText("Last Chance!"));
  game.Tap("Close");
  game.Tap("Shop");
  EXPECT_FALSE(first.purchasedPanel->IsActive());
}

TEST_F(ShopTest, PotionsAreKeptForLater) {
  EXPECT_FALSE(game.Shows("Potions for later")) << "nobody knows them yet";
  game.Tap("Close");
  game.app.assets.Get<AreaData>("woods")->Unlock();
  game.Go(CatchState::Shop);
  EXPECT_THAT(ScreenCheck(game.app, "catch-shop-potions").InAllShapes(), IsEmpty());
  const auto all = Item("allPotions");
  const auto rows = game.app.scenes.FindFirst<ShopItemPanelAuto>()->Object().AllInChildren<CostUI>();
  EXPECT_EQ(rows.size(), all->items().size());
  for (const auto* row : rows) EXPECT_EQ(row->text->Text(), "1") << "of each of them";
  TryBuy(all);
  game.Tap("Price");
  for (const Cost& potion : all->items()) EXPECT_EQ(game.bank->Get(potion.currency), 1);
  // Buying only fills the bank; no potion starts to work by itself.
  for (const auto& effect : game.app.assets.All<ConsumableEffect>()) EXPECT_FALSE(effect->isActive());
}

TEST_F(ShopTest, WhatBelongsToNoWorldIsSoldFromTheStart) {
  for (const char* name : {"wood", "muchWood", "parts"}) EXPECT_TRUE(Item(name)->isAvailable()) << name;
  EXPECT_EQ(Item("muchWood")->items()[0].amount, 40) << "as much as its price says";
}

TEST_F(ShopTest, EachWorldSellsCoinsByItsOwnMeasure) {
  const auto small = Item("coins"), large = Item("frostCoins");
  EXPECT_TRUE(small->isAvailable() && !large->isAvailable());
  // The current world has not changed yet. Having reached the second world is enough to withdraw
  // the coins of the first.
  SaveLoadController::Get<PlayerMetaData>()->Edit()->highestWorldTier = 1;
  EXPECT_FALSE(small->isAvailable()) << "both worlds have one purse";
  game.app.assets.Get<CurrentCatchWorld>()->SetCurrentWorld(1);
  EXPECT_TRUE(!small->isAvailable() && large->isAvailable());
}

}  // namespace
}  // namespace Kelbo

/*
 * Checks how drop tables turn rolls into rewards, and how chests and summoning build on them.
 * Tests fill the shared table through Make and read it through Roll, which reduces each reward to
 * a title and an amount. The fixture loads the saves first, because summoning keeps its level and
 * used ads there.
 */
#include <gmock/gmock.h>

#include "Catch/Chests/Chest.h"
#include "Catch/Chests/GachaConfig.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {
namespace {

struct ChestsTest : testing::Test, CatchGame {
  ChestsTest() { Load(); }
  // Equal min and max fix the quantity, so that a result can be foretold. The object may be a
  // currency, another table or null.
  static Drop Make(std::shared_ptr<Engine::Asset> object, int min, int max) {
    Drop drop;
    drop.object = std::move(object);
    drop.ranges = {{1, min, max}};
    return drop;
  }
  std::vector<std::pair<std::string, int>> Roll(int rolls, int seed, int tier = 0) const {
    std::vector<std::pair<std::string, int>> rolled;
    for (const Cost& cost : table->RollRewards(rolls, seed, tier))
      rolled.emplace_back(cost.currency ? cost.currency->title : "", cost.amount);
    return rolled;
  }
  std::shared_ptr<DropTable> table = std::make_shared<DropTable>();
};

using testing::ElementsAre;
using testing::Pair;

TEST_F(ChestsTest, WhatAlwaysDropsTakesARoll) {
  table->drops = {Make(coin, 5, 5), Make(gem, 1, 1)};
  table->drops[0].alwaysDrop = true;
  // The coin uses up the single roll and leaves none for the gem. With dropOnce and three rolls,
  // the coin takes one and the other two go to the gem, added up to one entry of 2.
  EXPECT_THAT(Roll(1, 3), ElementsAre(Pair("coin", 5)));
  table->drops[0].dropOnce = true;
  EXPECT_THAT(Roll(3, 3), ElementsAre(Pair("coin", 5), Pair("gem", 2)));
}

TEST_F(ChestsTest, QuantitiesGrowWithTheTier) {
  table->drops = {Make(coin, 3, 3)};
  table->tierIncrementMultiplier = 0.5f;
  // Each tier adds half: 3 * (1 + 2 * 0.5) = 6. At tier 1, 4.5 becomes 4 while 7.5 further down
  // becomes 8, as halves go to the even number.
  EXPECT_THAT(Roll(1, 1, 2), ElementsAre(Pair("coin", 6)));
  EXPECT_THAT(Roll(1, 1, 1), ElementsAre(Pair("coin", 4))) << "4.5 goes to the even neighbour";
  table->drops[0].ranges = {{1, 5, 5}};
  EXPECT_THAT(Roll(1, 1, 1), ElementsAre(Pair("coin", 8)));
  table->drops[0].ranges[0].ignoreTierMultiplier = true;
  EXPECT_THAT(Roll(1, 1, 2), ElementsAre(Pair("coin", 5)));
}

TEST_F(ChestsTest, TheSameSeedGivesTheSameOnEveryMachine) {
  table->drops = {Make(coin, 1, 100), Make(gem, 1, 100), Make(nullptr, 1, 1)};
  EXPECT_EQ(Roll(9, 77), Roll(9, 77));
  EXPECT_NE(Roll(9, 77), Roll(9, 78));
  // A seed of 0 stands for no fixed seed, so two rolls differ.
  EXPECT_NE(Roll(9, 0), Roll(9, 0));
  const auto inner = table;
  table = std::make_shared<DropTable>();
  table->drops = {Make(inner, 1, 1)};
  table->drops[0].alwaysDrop = true;
  // The seed has to reach the inner table too, or the nested rolls would vary.
  EXPECT_EQ(Roll(1, 77), Roll(1, 77));
}

TEST_F(ChestsTest, BadTablesEndTheRolls) {
  table->drops = {Make(coin, 1, 1), Make(gem, 1, 1)};
  for (Drop& drop : table->drops) drop.dropOnce = true;
  // Both drops are spent after two rolls, and the other 48 must end quietly.
  EXPECT_EQ(Roll(50, 3).size(), 2u);
  // A table that holds itself must yield nothing instead of recursing without end. Clearing the
  // drops below also breaks the cycle of shared pointers.
  table->drops = {Make(table, 1, 1)};
  EXPECT_TRUE(Roll(2, 3).empty());
  table->drops.clear();
  EXPECT_TRUE(Roll(2, 3).empty());
}

TEST_F(ChestsTest, AChestShowsWhatItMayHold) {
  Chest chest;
  chest.table = table;
  chest.rolls = 2;
  table->drops = {Make(coin, 5, 5), Make(nullptr, 1, 1)};
  table->drops[1].weight = 0;
  // Two rolls of 5 coins make 10; the empty drop has no weight and is not drawn.
  EXPECT_EQ(chest.GetRewards(4, 0)[0].amount, 10);
  ASSERT_EQ(chest.GetPossibleRewards().size(), 1u);
  // Possible rewards carry -1 in place of an amount, even where the range is fixed.
  EXPECT_EQ(chest.GetPossibleRewards()[0].amount, -1);
}

TEST_F(ChestsTest, SummoningImprovesWithUse) {
  GachaConfig config;
  config.guid = "heroes";
  config.levelThresholds = {10, 20};
  config.tables = {table, table, table};
  config.summonCounts = {{RollType::Small, 10}};
  config.adSummonsPerDay = 2;
  table->drops = {Make(coin, 1, 1)};
  config.Load();
  EXPECT_EQ(config.Summon<Currency>(RollType::Small)[0].quantity, 10);
  EXPECT_EQ(config.save->level, 0);
  // The ten summoned before count as well. Reaching the threshold of 10 is not enough; the
  // eleventh roll raises the level and is carried over as progress 1.
  config.AddRolls(1);
  EXPECT_EQ(config.save->level, 1);
  EXPECT_EQ(config.save->progress, 1);
  config.AddRolls(100);
  EXPECT_TRUE(config.isMaxLevel());

  config.UseAd();
  config.UseAd();
  EXPECT_EQ(config.GetAdSummonsRemaining(), 0);
  // A day later both ads are available again, and the count starts over at 1 rather than going on
  // to 3.
  Pass(86400);
  EXPECT_EQ(config.GetAdSummonsRemaining(), 2);
  config.UseAd();
  EXPECT_EQ(config.save->usedAds, 1);
  EXPECT_EQ(config.GetDropWeights().At(Quality::Common), 1);
}

}  // namespace
}  // namespace Kelbo

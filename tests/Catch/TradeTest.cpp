/*
 * Checks the economy against the real assets: each upgrade on sale must change something, and no
 * chain of purchases and conversions may return more of a currency than it took. The first tests
 * buy level after level and compare the values before and after. The last one turns offers into
 * exchange rates and follows them from currency to currency. Visit sets the progress that decides
 * what is available, so it comes before the reading of offers.
 */
#include <gmock/gmock.h>

#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/ResourceConverter.h"
#include "Catch/Currency/Currency.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

struct TradeTest : testing::Test, WorldGame {
  static constexpr int worlds = 2;

  template <class T>
  auto All() const {
    return app.assets.All<T>();
  }
  // As somebody who has come so far, in one of the worlds until there.
  void Visit(int world, int highest) {
    // Both values matter, because an item may depend on the highest world reached as well as on
    // the current one.
    SaveLoadController::Get<PlayerMetaData>()->Edit()->highestWorldTier = uint32_t(highest);
    app.assets.Get<CurrentCatchWorld>()->SetCurrentWorld(world);
    Player().SaveData();
  }
  static std::vector<float> Effects() {
    std::vector<float> values;
    // Goes through the enum by name and turns each name back into its value with the hash, so a
    // newly added effect is compared without a change here.
    for (const auto name : NamesOf<GameEffect>())
      values.push_back(GameEffectManager::Instance()->GetEffectValue(GameEffect(StringHash(name)), 0));
    return values;
  }
};

TEST_F(TradeTest, EachLevelThatIsSoldChangesWhatThePlayerCan) {
  const auto config = app.assets.Get<PlayerDataConfig>();
  // A weather skill may show only in the damage against creatures of that weather, so one of each
  // kind is spawned for stats to measure.
  const EnemyController* ofWeather[] = {&Spawn("drip", {5, 0, 0}), &Spawn("flake", {-5, 0, 0})};
  const PlayerData& data = *Player().data();
  const auto stats = [&] {
    std::vector<float> all = {data.hp,         data.damagePerSecond, data.capacity,     data.speed,
                              data.numTargets, data.range,           data.pullStrength, data.hpRegen};
    for (const auto* creature : ofWeather)
      all.push_back(data.GetWeaponDPS(creature->weatherDamageOverride(), creature));
    return all;
  };
  auto skills = config->allSkills;
  for (const auto& weather : app.assets.All<WeatherData>())
    if (weather->skill) skills.push_back(weather->skill);
  for (int world = 0; world < worlds; ++world) {
    Visit(world, world);
    for (const auto& skill : skills)
      for (int level; (level = data.GetSkillIdx(*skill)), PlayerData::HasLevelAfter(*skill, level);) {
        const auto before = stats();
        // This call is what moves the loop on, as its header only reads the level again and asks
        // whether another follows. Going from level 0 is reported as level 2, counted from 1.
        data.Edit()->IncrementSkill(*skill);
        Player().SaveData();
        EXPECT_NE(stats(), before) << skill->title << " " << level + 2 << " in world " << world;
        // Ends the test if the level keeps rising without a last one.
        ASSERT_LT(level, 100);
      }
    const auto ship = app.assets.Get<CurrentCatchWorld>()->current()->ship;
    // Tier 0 is the ship without buffs bought, so three buffs give tiers 1 to 3, reported as
    // levels 2 to 4.
    for (size_t tier = 1; tier <= ship->buffs.size(); ++tier) {
      const auto before = Effects();
      ship->save->Edit()->tier = int(tier);
      ship->ApplyEffects();
      EXPECT_NE(Effects(), before) << ship->guid << " level " << tier + 1;
    }
  }
}

// Neighbouring levels are compared in pairs: with three levels, 0 with 1 and 1 with 2. A generator
// may gain in either production or capacity, and a skin without a price may do nothing.
TEST_F(TradeTest, NothingElseIsSoldForNothing) {
  for (const auto& generator : All<Generator>())
    for (int level = 0; level + 1 < generator->totalLevels; ++level)
      EXPECT_TRUE(generator->GetProduction(level + 1) > generator->GetProduction(level) ||
                  generator->GetCapacity(level + 1) > generator->GetCapacity(level))
          << generator->title << " " << level + 2;
  for (const auto& potion : All<ConsumableEffect>())
    for (int tier = 0; tier + 1 < potion->maxLevel; ++tier)
      EXPECT_NE(potion->value.GetValue(tier), potion->value.GetValue(tier + 1)) << potion->title;
  for (const auto& hero : All<HeroData>())
    EXPECT_TRUE(hero->effectIncrement != 0 || hero->ownedEffectIncrement != 0) << hero->heroName;
  for (const auto& skin : All<CatchSkinData>())
    EXPECT_TRUE(!skin->cost.currency || skin->equippedEffectValue != 0) << skin->title;
}

// All worlds have one purse.
TEST_F(TradeTest, NoRoundOfTradesMakesMoreOfWhatItBeganWith) {
  for (int highest = 0; highest < worlds; ++highest) {
    // Holds, for each currency given, the most of each other currency that one unit of it can
    // bring.
    std::map<std::string, std::map<std::string, double>> best;
    const auto offer = [&](const Currency& from, const Currency& to, double rate) {
      double& known = best[from.guid][to.guid];
      known = std::max(known, rate);
    };
    for (int world = 0; world <= highest; ++world) {
      Visit(world, highest);
      // Free items are left out, as they have no rate and would divide by zero. An item that sells
      // several things gives one offer for each.
      for (const auto& item : All<ShopItem>())
        if (item->isAvailable() && item->cost.amount > 0)
          for (const Cost& sold : item->items())
            offer(*item->cost.currency, *sold.currency, double(sold.amount) / item->cost.amount);
    }
    // If 4 units of the source make 1 of the product, the rate is 0.25.
    for (const auto& converter : All<ResourceConverter>())
      offer(*converter->sourceCurrency, *converter->producedCurrency, 1.0 / converter->sourcePerGenerated);
    EXPECT_GT(best.size(), 2u);
    const auto offers = best;
    // Each pass lengthens the known chains by one single trade from offers. It reads a copy of
    // best because the body writes to best. A round that visits no currency twice has at most as
    // many trades as there are currencies to pay with, so this many passes cover it.
    for (size_t trades = 1; trades < offers.size() + 1; ++trades)
      for (const auto& [from, first] : std::map(best))
        for (const auto& [by, rate] : first) {
          const auto further = offers.find(by);
          if (further == offers.end()) continue;
          for (const auto& [to, next] : further->second)
            best[from][to] = std::max(best[from][to], rate * next);
        }
    // A currency without a way back gets 0 here and passes. A rate of 20 one way and 1/30 back
    // gives 0.67, which is fine, while 1/15 back gives 1.33 and fails.
    for (auto& [currency, rates] : best)
      EXPECT_LE(rates[currency], 1) << currency << " with world " << highest << " open";
  }
}

}  // namespace
}  // namespace Kelbo

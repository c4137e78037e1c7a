/*
 * Starts the game with its real data and checks rules that hold across whole lists of assets:
 * which icon stands for what, and what may be offered before its feature is open. Assets are
 * fetched by type, so new entries of these types are checked without a change here. Where progress
 * matters, the tests unlock areas step by step and look again after it. Those steps add up within
 * a test, so their order counts.
 */
#include <gmock/gmock.h>

#include <map>
#include <set>

#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Scene/Template.h"
#include "tests/Catch/ScreenGame.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

// What the designer's lists say, from their first to their last entry.
struct DataTest : testing::Test {
  // Declared before the game, which needs its path. Members are destroyed in reverse order, so the
  // folder also outlasts the game.
  Engine::TemporaryFolder folder;
  ScreenGame game{folder.path};

  DataTest() { game.Start(); }
  template <class T>
  std::vector<std::shared_ptr<T>> All() {
    return game.app.assets.All<T>();
  }
  template <class T>
  std::shared_ptr<T> Get(const char* name) {
    return game.app.assets.Get<T>(name);
  }
};

// Many players read little: they go by the signs.
struct Signs {
  // The same pairs seen from both sides: the signs of a thing, and the things a sign stands for.
  // Being sets, they count a repeated pair once.
  std::map<std::string, std::set<std::string>> ofThings, meanings;

  void Add(const std::string& thing, const std::shared_ptr<Engine::Sprite>& sign) {
    ofThings[thing].insert(sign->name);
    meanings[sign->name].insert(thing);
  }
  std::vector<std::string> Faults() const {
    std::vector<std::string> faults;
    // A key with more than one value is a fault on either side. If "Speed" has the signs boot and
    // wing, ofThings reports "Speed"; if boot also stands for "Range", meanings reports boot.
    for (const auto& known : {ofThings, meanings})
      for (const auto& [one, several] : known)
        if (several.size() > 1) faults.push_back(one + ": " + testing::PrintToString(several));
    return faults;
  }
};

TEST_F(DataTest, EachThingHasOneSignAndEachSignMeansOneThing) {
  Signs signs;
  // A thing keeps the first name it is given, so the order of the loops below matters. A weather's
  // currency is named after its weather first, and the later loop over all currencies can't turn
  // it into a second thing with the same sign.
  std::map<std::shared_ptr<Engine::Asset>, std::string> names;
  const auto add = [&](const std::shared_ptr<Engine::Asset>& thing, const std::string& name,
                       const std::shared_ptr<Engine::Sprite>& sign) {
    // try_emplace leaves an existing entry alone and returns it, so the name passed in counts just
    // for a thing not seen before. Null things are skipped.
    if (thing) signs.Add(names.try_emplace(thing, name).first->second, sign);
  };
  // These belong together.
  for (const auto& weather : All<WeatherData>()) {
    add(weather, weather->title, weather->icon);
    if (weather->skill) add(weather->skill, weather->title, weather->skill->icon);
    if (weather->currency) add(weather->currency, weather->title, weather->currency->icon);
  }
  for (const auto& part : All<ShipComponent>()) {
    add(part, part->title, part->icon);
    if (part->unlockRequirement) add(part->unlockRequirement, part->title, part->unlockRequirement->icon);
  }
  for (const auto& skill : Get<PlayerDataConfig>("default")->allSkills) add(skill, skill->title, skill->icon);
  // Ties an effect to the skill whose sign it shares. The lookups use at(), which throws for an
  // effect that is not listed, so a buff or potion with a new effect needs an entry here.
  const std::map<GameEffect, const char*> skills = {{GameEffect::HealthPercentage, "hp"},
                                                    {GameEffect::DamagePercentage, "damagePerSecond"},
                                                    {GameEffect::CapacityPercentage, "capacity"},
                                                    {GameEffect::SpeedPercentage, "speed"},
                                                    {GameEffect::RangePercentage, "range"}};
  for (const auto& buff : All<PlayerBuff>()) {
    // A buff that pays out a currency must look like that currency; the others must look like the
    // skill they raise.
    if (buff->reward.currency)
      add(buff->reward.currency, buff->reward.currency->title, buff->icon);
    else
      signs.Add(Get<Skill>(skills.at(buff->effect))->title, buff->icon);
  }
  for (const auto& potion : All<ConsumableEffect>()) {
    const std::string skill = Get<Skill>(skills.at(potion->effect))->title;
    add(potion, skill, potion->icon);
    // The potion's currency takes the name of the skill too, so that potion, currency and skill
    // must all show one sign.
    add(potion->costCurrency, skill, potion->costCurrency->icon);
  }
  for (const auto& currency : All<Currency>()) {
    // Cards of all colours are cards.
    const auto& info = currency->popupData;
    // With an icon in its popup, a currency goes by the popup's header. Different currencies under
    // one header thus count as one thing.
    add(currency, info && info->icon ? info->header : currency->title, currency->icon);
    // The empty name is never used: the line above has made sure that the currency has one.
    if (info && info->icon) add(currency, "", info->icon);
  }
  EXPECT_THAT(signs.Faults(), IsEmpty());

  // A quest shows the sign of what it is about.
  for (const auto& condition : All<CatchQuestConditionBase>()) {
    std::shared_ptr<Engine::Sprite> sign;
    // For a condition of another type the cast gives null and the sign stays as it was. After all
    // the calls it is still null if none of them applied.
    const auto look = [&]<class T>(auto T::*about) {
      if (const auto* known = dynamic_cast<const T*>(condition.get()); known && known->*about)
        sign = (known->*about)->icon;
    };
    look(&CollectLootQuestCondition::currency);
    look(&EarnCurrencyQuestCondition::currency);
    look(&DoUpgradeQuestCondition::skill);
    look(&UpgradeShipQuestCondition::component);
    look(&HaveBuildingQuestCondition::building);
    look(&HaveBuildingUpgradeQuestCondition::building);
    look(&CollectGeneratorQuestCondition::generator);
    look(&WinLevelQuestCondition::machine);
    const auto* upgrades = dynamic_cast<const HaveUpgradesQuestCondition*>(condition.get());
    // With several skills there is no single sign to show, so such a quest is not checked.
    if (upgrades && upgrades->skills.size() == 1) sign = upgrades->skills[0]->icon;
    // The message is built just when the check fails, and that takes a sign, so reading its name
    // is no problem for quests without one.
    EXPECT_TRUE(!sign || condition->icon() == sign) << condition->name << " is about " << sign->name;
  }
}

TEST_F(DataTest, WhatFliesToABarIsWhatItShows) {
  for (const auto& currency : All<Currency>()) {
    if (!currency->particlePrefab) continue;
    // The sprite is read from the prefab's model, so nothing has to fly for this.
    const auto& flight = currency->particlePrefab->Model().Require<Engine::ParticleSystem>();
    EXPECT_EQ(flight.sprite, currency->icon) << currency->title;
  }
}

TEST_F(DataTest, NothingIsSoldBeforeItCanBeUsed) {
  // Which feature a currency is needed for. One that is missing here counts as usable from the
  // start.
  std::map<std::shared_ptr<Currency>, Feature> uses = {{game.bank->wildWildcardCurrency, Feature::Heroes}};
  for (const auto& potion : All<ConsumableEffect>()) uses[potion->costCurrency] = Feature::ConsumableEffects;
  const auto& features = *FeatureController::Instance();
  const auto check = [&](const std::string& title, const Cost& sold) {
    const auto use = uses.find(sold.currency);
    EXPECT_TRUE(use == uses.end() || features.IsFeatureUnlocked(use->second)) << title;
  };
  // The areas stay unlocked from one round to the next, so each round checks all that is on offer
  // at that point of the game.
  for (const char* area : {"landing", "woods", "shore"}) {
    Get<AreaData>(area)->Unlock();
    for (const auto& item : All<ShopItem>())
      if (item->isAvailable())
        for (const Cost& sold : item->items()) check(area + (": " + item->title), sold);
    if (features.IsFeatureUnlocked(Feature::BuffWheel))
      for (const auto& buff : Get<BuffWheelConfig>("default")->buffs) check(buff->title, buff->reward);
  }
  // By the last area both must be on sale. Otherwise the test would also pass if they were never
  // offered.
  EXPECT_TRUE(Get<ShopItem>("wildcards")->isAvailable() && Get<ShopItem>("allPotions")->isAvailable());
}

TEST_F(DataTest, NoChestHoldsCardsBeforeThereAreHeroes) {
  const auto findCards = [&] {
    std::set<std::string> found;
    // A single draw need not show all that a chest can hold, so each one is opened 60 times. The
    // set counts a chest once, however often it gives cards.
    for (const auto& chest : All<Chest>())
      for (int i = 0; i < 60 && chest->type == ChestType::Rewards; ++i)
        for (const auto& reward : chest->GetRewards(0, 0))
          if (reward.currency->requiredFeature == Feature::Heroes) found.insert(chest->name);
    return found;
  };
  EXPECT_THAT(findCards(), testing::IsEmpty());
  Get<AreaData>("shore")->Unlock();
  // The same search must now succeed, which shows that the empty result before was not due to the
  // search itself.
  EXPECT_GT(findCards().size(), 5u);
}

}  // namespace
}  // namespace Kelbo

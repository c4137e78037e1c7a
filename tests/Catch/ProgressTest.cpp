/*
 * Plays what lasts from one run to the next: skills, quests, badges, heroes, looks, the ship and
 * its worlds, presents, the wheel and potions. ProgressTest starts a game with three more areas
 * open and a clock of its own, and stops in the hub, where each test begins. The tests mostly go
 * by touch: they tap through a panel, let frames pass and compare the bank and the saves. Where a
 * state would take long to reach, they write it into the save and open the panel again, as that is
 * when it shows the new values. Look returns the faults of a screen in several shapes, so an empty
 * list is what is wanted.
 */
#include <gmock/gmock.h>

#include "Catch/Ads/AdCard.h"
#include "Catch/Ads/AdOffers.h"
#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Chests/DropTable.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Heroes/ActiveHeroHandler.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Heroes/HeroPanels.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/HubButtons.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Player/SkillPanels.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/DailyQuestManager.h"
#include "Catch/Quests/TaskPanels.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Ship/ShipPanels.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SkinCollection.h"
#include "Catch/Skins/SkinHandler.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Foundation/Events/Events.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;

struct ProgressTest : testing::Test {
  Engine::TemporaryFolder folder;
  ScreenGame game{folder.path};
  // A fixed start, moved on by hand, so that days and waiting times pass exactly when a test says
  // so.
  Engine::DateTime now = Engine::DateTime::FromIso("2024-05-01T10:00:00Z");

  void SetUp() override {
    // Set before the start, so the game reads no other time first. The lambda reads the member, so
    // a change of now counts from the next call on.
    TimeUtility::SetDeviceClock([this] { return now; });
    game.Start();
    for (const char* area : {"woods", "shore", "heights"}) game.app.assets.Get<AreaData>(area)->Unlock();
    game.app.RunFrames(5);
    // Passed through once here, so that no test meets this state on its way.
    game.Go(CatchState::AreaUnlock);
    game.Go(CatchState::Hub);
  }
  template <class T>
  std::shared_ptr<T> Get(const char* name) {
    return game.app.assets.Get<T>(name);
  }
  ScreenCheck::Faults Look(const char* name) { return ScreenCheck(game.app, name).InAllShapes(); }
  // By default one second longer than the ad lasts, at sixty frames a second. Fewer frames close
  // it early, and then nothing is earned.
  void WatchAd(int frames = 60 * (AdCard::duration + 1)) {
    game.app.RunFrames(frames);
    game.Tap("Close ad");
  }
  // Needs a chest on the screen. The frames between the two taps let it open before anything can
  // be claimed.
  void OpenChest() {
    game.Tap("Open");
    game.app.RunFrames(90);
    game.Tap("Claim", 2);
  }
  IdleNum Gems() { return game.bank->Get(game.bank->hardCurrency); }
};

TEST_F(ProgressTest, EachScreenIsReachedAndLeftByTouches) {
  EXPECT_THAT(Look("catch-hub-open"), IsEmpty());
  // The tab is null where the button alone leads to the state. Each way starts and ends in the
  // hub, so the rows do not depend on each other.
  struct Way {
    const char *button, *tab, *picture;
    CatchState state;
  };
  for (const Way& way : {Way{"Get stronger", nullptr, "catch-skills", CatchState::PlayerSkills},
                         {"Heroes", nullptr, "catch-heroes", CatchState::Heroes},
                         {"Heroes", "Tab Summon", "catch-summon", CatchState::Summon},
                         {"Heroes", "Tab Looks", "catch-skins", CatchState::Skins},
                         {"Today", nullptr, "catch-dailies", CatchState::DailyQuests},
                         {"Today", "Tab Badges", "catch-badges", CatchState::Badges},
                         {"Today", "Tab Creatures", "catch-creatures", CatchState::CreatureCollection},
                         {"Shop", nullptr, "catch-shop-open", CatchState::Shop},
                         {"Shop", "Tab Potions", "catch-potions", CatchState::ConsumableEffects},
                         {"Lucky wheel", nullptr, "catch-wheel", CatchState::Buffs}}) {
    game.Tap(way.button);
    if (way.tab) game.Tap(way.tab);
    EXPECT_EQ(CatchFSM::currentState(), way.state);
    EXPECT_THAT(Look(way.picture), IsEmpty());
    game.Tap("Close");
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  }
}

TEST_F(ProgressTest, SkillsGrowForCoinsOrAnAd) {
  const auto health = Get<Skill>("hp");
  const auto level = [&] { return SaveLoadController::Get<PlayerData>()->GetSkillIdx(*health); };
  game.bank->Add(health->GetCost(0));
  game.Tap("Get stronger");
  EXPECT_FALSE(game.Shows("Upgrade")) << "also who could pay gets the first level for an ad";
  // Takes back what was given above, so the ad is the only way left.
  game.bank->Spend(game.bank->softCurrency, game.Coins());
  game.TapNth("Upgrade for an ad", 0);
  WatchAd(60);  // closed early
  EXPECT_EQ(level(), 0);
  game.TapNth("Upgrade for an ad", 0);
  EXPECT_THAT(Look("catch-ad"), IsEmpty());
  WatchAd();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::PlayerSkills);
  EXPECT_EQ(level(), 1);
  game.TapNth("Upgrade", 0);
  // Without coins the button answers with advice, and the level stays.
  EXPECT_EQ(level(), 1);
  EXPECT_TRUE(game.ShowsText("Bring what you catch to the ship.")) << "that is how to get coins";
  game.Tap("Confirm");
  game.bank->Add(health->GetCost(1));
  game.TapNth("Upgrade", 0);
  // The bank got the price of exactly one level, so the second tap finds nothing to pay with:
  // level 2, and no coins left.
  game.TapNth("Upgrade", 0);
  EXPECT_EQ(level(), 2);
  EXPECT_EQ(game.Coins(), 0);
}

// Whoever can pay for it learns why he cannot have it, and how to change that.
TEST_F(ProgressTest, WhatWasRepairedBeforeItHadToBeFoundStaysInItsPlace) {
  const auto lantern = Get<ShipComponent>("lantern");
  // Only the tier is written, not that the part was found. Loading the ship has to conclude that
  // from the tier, or a part that is in use would have to be searched for again.
  lantern->save->Edit()->tier = 1;
  game.app.assets.Get<CurrentCatchWorld>()->current()->ship->Load();
  EXPECT_TRUE(lantern->IsUnlocked());
}

TEST_F(ProgressTest, ALockedSkillSaysWhatComesFirst) {
  const auto data = SaveLoadController::Get<PlayerData>();
  const auto look = [&](const char* reason) {
    // Opens the panel for each question and closes it again, so the answer shows what was just
    // changed.
    game.Tap("Get stronger");
    const bool isShown = game.ShowsText(reason);
    game.Tap("Close");
    return isShown;
  };
  for (const auto& skill : Get<PlayerDataConfig>("default")->allSkills)
    data->Edit()->SetSkillMinLevel(*skill, 1);
  struct Lock {
    const char* reason;
    std::function<void()> open;
  };
  // Unlocks the part besides setting its tier. That is why tier 0 is enough for the lantern, which
  // just has to be installed.
  const auto mend = [&](const char* part, int tier) {
    Get<ShipComponent>(part)->MarkUnlocked();
    Get<ShipComponent>(part)->save->Edit()->tier = tier;
  };
  const auto learn = [&](const char* skill, int level) {
    data->Edit()->SetSkillMinLevel(*Get<Skill>(skill), level);
  };
  learn("range", 2);
  learn("speed", 5);
  // Back to 0, after the loop above had put it at 1 with the others.
  data->Edit()->skills.Set(Get<Skill>("numTargets")->guid, 0);
  // The texts count from 1 and the saves from 0: "lvl 3" is level 2 in the save, and the engine's
  // "level 2" is tier 1. Each reason must be there before its lock is opened and gone right after,
  // while the later ones still stand.
  for (const Lock& lock : {Lock{"reach Health lvl 3\nto unlock", [&] { learn("hp", 2); }},
                           {"reach Pull lvl 4\nto unlock", [&] { learn("damagePerSecond", 3); }},
                           {"upgrade ship's Engine to level 2 to unlock", [&] { mend("engine", 1); }},
                           {"find and install ship's Lantern to unlock", [&] { mend("lantern", 0); }},
                           {"upgrade ship's Sail to level 3 to unlock", [&] { mend("sail", 2); }}}) {
    EXPECT_TRUE(look(lock.reason)) << lock.reason;
    lock.open();
    EXPECT_FALSE(look(lock.reason)) << lock.reason;
  }
}

TEST_F(ProgressTest, NoDotPromisesASkillThatIsLocked) {
  const auto hooks = Get<Skill>("numTargets");
  auto& skills = Get<PlayerDataConfig>("default")->allSkills;
  // This is a reference into the asset, so the list itself shrinks to one skill, and no other can
  // light the dot.
  skills = {hooks};
  game.bank->Add(hooks->GetCost(0));
  const auto& button = *game.app.scenes.FindFirst<UpgradesButtonContainer>();
  // The first level could be paid for, but the engine is not far enough yet. Money alone must not
  // light the dot.
  EXPECT_FALSE(button.ShowNotification());
  Get<ShipComponent>("engine")->save->Edit()->tier = 1;
  EXPECT_TRUE(button.ShowNotification());
}

TEST_F(ProgressTest, ADaysQuestsBringItsChestAndFifteenALargerOne) {
  auto& dailies = *DailyQuestManager::Instance();
  // Three more make the fifteen that the larger chest asks for.
  dailies.save()->Edit()->totalCompleted = 12;
  ASSERT_EQ(dailies.save()->questData.size(), 3u);
  game.Tap("Today");
  EXPECT_FALSE(game.Shows("Claim quest of the day"));
  for (const auto& entry : dailies.save()->questData) entry->quest->threshold = 0;  // all are met
  // A checker measures when it is set up, so the new thresholds count only after this.
  for (const auto& entry : dailies.save()->questData) entry->questConditionChecker->InitChecker();
  game.app.RunFrames(2);
  EXPECT_THAT(Look("catch-dailies-done"), IsEmpty());
  IdleNum coins = game.Coins(), gems = Gems();
  // Rewards come in two currencies. The condition picks which of the two sums grows, and both are
  // compared after the last claim.
  for (const auto& entry : dailies.save()->questData)
    (entry->quest->rewards[0].currency == game.bank->softCurrency ? coins : gems) +=
        entry->quest->rewards[0].amount;
  for (int i = 0; i < 3; ++i) {
    // Looked for before each of the three claims: two finished quests are not yet enough for the
    // chest.
    EXPECT_FALSE(game.Shows("Claim daily chest"));
    game.Tap("Claim quest of the day", 2);
  }
  EXPECT_TRUE(game.Coins() == coins && Gems() == gems);
  EXPECT_EQ(dailies.save()->totalCompleted, 15);

  game.Tap("Claim daily chest", 2);
  // The gems are in the bank as soon as the chest is claimed, before it is opened.
  EXPECT_GT(Gems(), gems) << "also for whoever is called away now";
  game.Go(CatchState::Hub);
  EXPECT_EQ(game.Coins(), coins) << "they are worth something else in each world";
  game.Tap("Today");
  EXPECT_FALSE(game.Shows("Claim daily chest"));
  game.Tap("Claim mega chest", 2);
  OpenChest();
  // Claiming the larger chest starts the count to fifteen over.
  EXPECT_EQ(dailies.save()->totalCompleted, 0);

  // The next day brings three new quests, none of them completed.
  now = now + Engine::TimeSpan::Days(1);
  game.Tap("Today");
  game.app.RunFrames(3);
  EXPECT_EQ(dailies.CompletedDailyQuests(), 0);
  EXPECT_EQ(dailies.save()->questData.size(), 3u);
}

TEST_F(ProgressTest, ComingHomeMeasuresTheDaysQuestsAgainAndNamesThoseWithoutAChecker) {
  auto& dailies = *DailyQuestManager::Instance();
  // A claimed quest has no checker after the reload, and that is the one warning expected below.
  dailies.OnClaimQuest(*dailies.save()->questData[0]);
  int warnings = 0;
  const auto listening = Engine::Log::Listen([&](const Engine::LogLine& line) {
    warnings +=
        line.level == Engine::LogLevel::Warning && line.text == "Quest or its condition checker is null";
  });
  const auto& last = *dailies.save()->questData[2];
  // Changed without setting up the checker again, so only the reload can notice that the quest is
  // met.
  last.quest->threshold = 0;
  game.app.scenes.Load(Scenes::CatchSceneIndex);
  game.app.RunFrames(3);
  EXPECT_EQ(warnings, 1);
  EXPECT_TRUE(last.questConditionChecker->conditionMet());
}

TEST_F(ProgressTest, ADayAsksForNothingThatLivesElsewhere) {
  const auto isRolled = [&](const char* condition) {
    const auto quest =
        game.app.assets.Declare<CatchQuest>(std::string("daily ") + condition, [&](CatchQuest& made) {
          made.baseGuid = condition;
          made.condition = Get<SuckEnemyQuestCondition>(condition);
        });
    // What is added stays in the table. In the last round the two that must not come are still
    // there, and the third has to be drawn beside them.
    game.app.assets.Get<DropTable>("dailyQuests")->drops.push_back({quest, {}, 1000000, false, true, {}});
    // Quests are drawn once a day, so the new entry can come up only after the date has changed.
    now = now + Engine::TimeSpan::Days(1);
    game.app.RunFrames(3);
    const auto& rolled = DailyQuestManager::Instance()->save()->questData;
    EXPECT_EQ(rolled.size(), 3u);
    return std::ranges::any_of(rolled, [&](const auto& entry) { return entry->questGuid == condition; });
  };
  EXPECT_FALSE(isRolled("penguins"));  // of the next world
  EXPECT_FALSE(isRolled("puffs"));     // beyond a bridge
  EXPECT_TRUE(isRolled("catch-bees"));
}

TEST_F(ProgressTest, ABadgeIsClaimedOnceAllItsQuestsAreDone) {
  const auto badge = Get<BadgeData>("friend");
  const auto collection = game.app.assets.Get<CreatureCollectionConfig>();
  // Three of four kinds: the count moves, but the badge does not ask for attention yet.
  for (const char* kind : {"slime", "bee", "bird"}) collection->AddToCollection(*Get<EnemyData>(kind));
  game.app.RunFrames(3);
  EXPECT_EQ(BadgeQuestManager::save()->GetMetadata(*badge)->CountComplete(*badge), 3);
  EXPECT_FALSE(BadgeQuestManager::Instance()->ShouldNotify());
  collection->AddToCollection(*Get<EnemyData>("ghost"));
  game.app.RunFrames(3);
  EXPECT_TRUE(BadgeQuestManager::Instance()->ShouldNotify());
  // What was won before a badge opens counts, too.
  const auto champion = Get<BadgeData>("player");
  // The wins are announced before this badge is open, and its checker must have counted them all
  // the same.
  for (int i = 0; i < 3; ++i) Get<VoidEvent>(CatchChannels::MachineWon)->Invoke();
  EXPECT_EQ(BadgeQuestManager::Instance()->GetConditionChecker(*champion, *champion->quests[0])->progress(),
            3);
  const IdleNum before = Gems();
  game.Tap("Today");
  game.Tap("Tab Badges");
  EXPECT_THAT(Look("catch-badge-done"), IsEmpty());
  EXPECT_TRUE(game.ShowsText("4/4")) << "its bar stays until it is claimed";
  EXPECT_EQ(game.app.scenes.FindFirst<BadgeItem>()->reward->text->Text(), "5") << "what it pays";
  game.Tap("Badge");  // the last one is still locked
  // Touching the locked badge changed nothing: the finished one can still be claimed.
  EXPECT_TRUE(game.Shows("Claim badge"));
  game.Tap("Friend of all");
  EXPECT_THAT(Look("catch-badge-page"), IsEmpty());
  game.Tap("Claim", 2);
  EXPECT_EQ(Gems(), before + 5);
  game.Tap("All badges");
  // One that opens at a later level pays from then on.
  const auto hopper = Get<BadgeData>("explorer");
  for (const auto& quest : hopper->quests)
    BadgeQuestManager::save()->GetMetadata(*hopper)->Edit()->CompleteQuest(quest->guid());
  game.Tap("Close");
  game.Tap("Today");
  game.Tap("Tab Badges");
  EXPECT_FALSE(game.Shows("Claim badge"));
  EXPECT_FALSE(game.ShowsText("4/4"));
  EXPECT_FALSE(game.Shows("Claim badge"));
  EXPECT_THAT(Look("catch-badge-taken"), IsEmpty());
}

TEST_F(ProgressTest, HeroesAreSummonedGrowAndComeAlong) {
  game.bank->Add(game.bank->hardCurrency, 10);
  game.Tap("Heroes");
  game.Tap("Summon your first hero");
  game.Tap("Call ten heroes", 2);
  // Ten heroes cost everything: the ten gems added here and those that the game starts with.
  EXPECT_EQ(Gems(), 0);
  game.app.RunFrames(150);
  EXPECT_THAT(Look("catch-summoned"), IsEmpty());
  int copies = 0;
  std::shared_ptr<HeroData> hero;
  for (const auto& each : ActiveHeroHandler::allHeroes())
    if (each->GetSave()->owned) {
      hero = hero ? hero : each;
      // The first copy makes a hero owned, and further ones become cards. One who was drawn three
      // times counts 1 + 2, and over all heroes the ten draws must come out.
      copies += 1 + each->GetSave()->cards;
    }
  EXPECT_EQ(copies, 10);

  game.Tap("Tab Heroes");
  hero->GetSave()->Edit()->level = 0;
  // One card more than the level takes, so it can be had without a wildcard.
  hero->GetSave()->Edit()->cards = hero->totalCardsForLevel() + 1;
  // The save was changed behind the panel's back; opening it again shows the new cards.
  game.Tap("Close");
  game.Tap("Heroes");
  EXPECT_THAT(Look("catch-heroes-owned"), IsEmpty());
  game.Tap("Level up everybody");
  game.Tap("Confirm");
  EXPECT_EQ(hero->GetSave()->level, 1);
  EXPECT_TRUE(game.ShowsText("Tap a hero and take it along!"));
  game.Tap("Squad 1");  // nobody is there
  game.TapNth("Catch hero card", 0);
  EXPECT_THAT(Look("catch-hero"), IsEmpty());
  game.Tap("Take along", 2);
  EXPECT_THAT(Look("catch-hero-joined"), IsEmpty());
  // He takes the place that was tapped, and the next one stays empty.
  EXPECT_EQ(ActiveHeroHandler::Instance()->squad()[0], hero);
  EXPECT_EQ(ActiveHeroHandler::Instance()->squad()[1], nullptr);
  game.Tap("All heroes");
  EXPECT_FALSE(game.ShowsText("Tap a hero and take it along!"));
  hero->GetSave()->Edit()->level = 0;
  // Exactly enough this time, for levelling up on the hero's own page.
  hero->GetSave()->Edit()->cards = hero->totalCardsForLevel();
  game.Tap("Squad 1");
  game.Tap("Level up hero", 2);
  EXPECT_EQ(hero->GetSave()->level, 1);

  // One card is missing, and a wildcard stands in for it.
  hero->GetSave()->Edit()->cards = hero->totalCardsForLevel() - 1;
  const auto wildcard = game.bank->wildWildcardCurrency;
  game.Tap("All heroes");
  game.Tap("Squad 1");
  game.Tap("Level up with wildcards");
  // With no wildcard in the bank the missing card holds him back.
  EXPECT_EQ(hero->GetSave()->level, 1);
  game.TapNth("Balance", 1);
  EXPECT_TRUE(
      game.ShowsText("Heroes level up with cards. A wildcard stands in for any card that you still lack."));
  game.Tap("Confirm");
  game.bank->Add(wildcard, 3);
  game.Tap("All heroes");
  game.Tap("Squad 1");
  game.Tap("Level up with wildcards");
  EXPECT_EQ(hero->GetSave()->level, 2);
  // One of the three wildcards filled the gap; the other two are kept.
  EXPECT_EQ(game.bank->Get(wildcard), 2);
}

TEST_F(ProgressTest, PlacesInTheSquadOpenOneByOne) {
  // SetUp opened this area. Closing it again takes one place in the squad away.
  Get<AreaData>("heights")->Reset();
  game.Tap("Heroes");
  auto& panel = *game.app.scenes.FindFirst<HeroPanel>();
  const auto free = [&] {
    // Rebuilds the main page first, so the places are counted by what holds now.
    panel.ShowMain();
    return std::ranges::count_if(panel.slots, [](const auto& slot) { return !slot->isLocked(); });
  };
  EXPECT_EQ(free(), 1);
  EXPECT_TRUE(game.ShowsText("Find the heights"));
  EXPECT_THAT(Look("catch-squad-locked"), IsEmpty());
  Get<AreaData>("heights")->Unlock();
  EXPECT_EQ(free(), 2);
  const auto hero = ActiveHeroHandler::allHeroes()[0];
  // Puts a hero into a place that is still locked, as an older save might have it. The place then
  // counts as open, so he is not lost.
  ActiveHeroHandler::Instance()->SetSquadMember(2, hero);
  EXPECT_EQ(free(), 3);
  EXPECT_EQ(panel.slots[2]->data(), hero) << "who came along before goes on";
}

TEST_F(ProgressTest, WhoWantsToJoinAFullSquadIsShown) {
  auto heroes = ActiveHeroHandler::allHeroes();
  for (const auto& hero : heroes) hero->GetSave()->Edit()->owned = true;
  game.Tap("Heroes");
  auto& panel = *game.app.scenes.FindFirst<HeroPanel>();
  size_t next = 0;
  // Fills the open places one after the other. Afterwards next is the first hero who found none,
  // so there must be more heroes than open places.
  for (const auto& slot : panel.slots)
    if (!slot->isLocked()) ActiveHeroHandler::Instance()->SetSquadMember(slot->index, heroes[next++]);
  panel.SelectHero(heroes[next]);
  game.app.RunFrames(2);
  game.Tap("Take along");
  EXPECT_TRUE(game.ShowsText("Whose place shall it be?"));
  // The one who waits is shown while a place is chosen for him.
  EXPECT_EQ(panel.newcomerIcon->sprite, heroes[next]->icon);
  EXPECT_THAT(Look("catch-hero-wants-place"), IsEmpty());
  game.Tap("Squad 1");
  // The newcomer takes over the place that was tapped.
  EXPECT_EQ(ActiveHeroHandler::Instance()->squad()[0], heroes[next]);
}

// Upright, on a short phone.
TEST_F(ProgressTest, WhatLevelsUpAHeroIsInSight) {
  const auto hero = ActiveHeroHandler::allHeroes()[0];
  hero->GetSave()->Edit()->owned = true;
  ActiveHeroHandler::Instance()->SetSquadMember(0, hero);
  // Plenty of wildcards, so that a lack of cards cannot be what stops the level.
  game.bank->Add(game.bank->wildWildcardCurrency, 99);
  // Set before the panel opens, with two frames for the layout to follow.
  Engine::RenderWorld::Get().screenSize = {450, 800};
  game.app.RunFrames(2);
  game.Tap("Heroes");
  game.Tap("Squad 1");
  // No scrolling comes before this tap, so the button has to be in view when the page opens.
  game.Tap("Level up with wildcards");
  EXPECT_EQ(hero->GetSave()->level, 1);
}

TEST_F(ProgressTest, LooksAreBoughtAndPutOn) {
  const auto ember = Get<CatchSkinData>("red");
  // Leads to the fourth card, counted from 0, which the text below confirms to be the right one.
  const auto open = [&] {
    game.Tap("Heroes");
    game.Tap("Tab Looks");
    game.TapNth("Catch skin card", 3);
  };
  open();
  EXPECT_TRUE(game.ShowsText("Ember"));
  EXPECT_THAT(Look("catch-skin"), IsEmpty());
  game.Tap("Buy look");
  // There is not enough money at first: the tap brings up a window to confirm, and the look is not
  // owned.
  EXPECT_FALSE(ember->GetSave()->owned);
  game.Tap("Confirm");
  game.bank->Add(game.bank->softCurrency, 1500);
  game.Tap("Buy look", 2);
  EXPECT_TRUE(ember->GetSave()->owned);
  EXPECT_EQ(game.Coins(), 50);
  game.Tap("Put it on");
  EXPECT_EQ(SkinHandler::Instance()->currentSkin(), ember);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

TEST_F(ProgressTest, APartOfTheShipMayHaveToBeFoundFirst) {
  const auto lantern = Get<ShipComponent>("lantern");
  // What has to be found is kept in the bank like a currency, so adding 1 below is the same as
  // finding it.
  const auto& found = lantern->unlockRequirement;
  const auto ship = game.app.assets.Get<CurrentCatchWorld>()->current()->ship;
  EXPECT_FALSE(ship->CanBeMended(*game.bank));
  game.Tap("Your ship");
  EXPECT_TRUE(game.ShowsText("0/1"));
  EXPECT_FALSE(game.Shows("Install"));
  EXPECT_THAT(Look("catch-ship-lost"), IsEmpty());
  // The button lies further down the list and has to be brought into view before it can be tapped.
  game.ScrollTo("Where?");
  game.Tap("Where?");
  EXPECT_TRUE(game.ShowsText("It fell into the thorns, in the west of the woods."));
  game.Tap("Confirm");
  game.Tap("Close");
  game.bank->Add(found, 1);
  // Installing counts as mending, so having found the part is enough for this.
  EXPECT_TRUE(ship->CanBeMended(*game.bank));
  game.Tap("Your ship");
  EXPECT_THAT(Look("catch-ship-found"), IsEmpty());
  game.Tap("Install", 2);  // at the top of the list
  EXPECT_TRUE(lantern->IsUnlocked());
  // The find is used up when the part is installed. From then on its first tier has to be paid
  // for.
  EXPECT_EQ(game.bank->Get(found), 0);
  EXPECT_FALSE(ship->CanBeMended(*game.bank)) << "it takes wood, too";
}

TEST_F(ProgressTest, ThePartsOfTheShipKeepTheirOrder) {
  const auto& parts = game.app.assets.Get<CurrentCatchWorld>()->current()->ship->components;
  // One part gets ahead of the others, which must not move its panel.
  parts[0]->save->Edit()->tier = 1;
  game.Tap("Your ship");
  EXPECT_THAT(Look("catch-ship-order"), IsEmpty());
  const auto panels = game.app.scenes.FindAll<ShipComponentPanel>();
  // Stops the test if a panel is missing, as the loop below uses the same index for both lists.
  ASSERT_EQ(panels.size(), parts.size());
  for (size_t i = 0; i < parts.size(); ++i) EXPECT_EQ(panels[i]->title->Text(), parts[i]->title);
}

TEST_F(ProgressTest, AWholeShipSailsOnWithAKey) {
  const auto ship = game.app.assets.Get<CurrentCatchWorld>()->current()->ship;
  game.bank->Add(Get<Currency>("shipPart"), 4);
  game.bank->Add(Get<Currency>("wood"), 30);
  game.app.RunFrames(3);
  EXPECT_THAT(Look("catch-hub-stock"), IsEmpty());
  game.Tap("Your ship");
  EXPECT_THAT(Look("catch-ship-parts"), IsEmpty());
  game.Tap("Close");
  // A tier equal to the number of tiers means that a part is finished, one past the last index.
  // The ship's own tier ends at its last picture instead, hence the 1 taken off below.
  for (const auto& part : ship->components) part->save->Edit()->tier = int(part->tiers.size());
  ship->save->Edit()->tier = int(ship->shipIcons.size()) - 1;
  game.Tap("Your ship");
  EXPECT_THAT(Look("catch-ship-end"), IsEmpty());
  // Being whole is not enough: without the key there is no setting sail.
  EXPECT_FALSE(game.Shows("Set sail"));
  game.Tap("Close");
  auto& player = *game.app.scenes.FindFirst<PlayerController>();
  // The mark on the button itself, kept to be compared before and after the key arrives.
  const auto* dot = &*game.Find("Your ship")->Object().GetInParents<HubButtonContainer>()->notification;
  game.app.RunFrames(2);
  EXPECT_FALSE(dot->IsActive() || player.chatBubble->IsActive());
  game.bank->Add(Get<Currency>("starKey"), 1);
  game.app.RunFrames(2);
  EXPECT_TRUE(dot->IsActive() && player.chatBubble->IsActive()) << "the way to the next world is announced";
  game.Tap("Your ship");
  game.Tap("Set sail", 2);
  EXPECT_TRUE(ship->save->complete);
  EXPECT_EQ(game.bank->Get(Get<Currency>("starKey")), 0);
  EXPECT_THAT(Look("catch-worlds"), IsEmpty());
  game.Tap("Meadow Isles");  // here they are
  // Tapping the world one is in starts no journey; the choice stays open.
  EXPECT_EQ(CatchFSM::currentState(), CatchState::WorldSelect);
  game.Tap("Close");

  // She needs no further key, and sails back as well.
  game.bank->Add(Get<Currency>("starKey"), 1);
  game.Tap("Your ship");
  EXPECT_THAT(Look("catch-ship-sails"), IsEmpty());
  game.Tap("Close");
  int visits = 0;
  // There, back and there again: the first visit is to a new world, the others to worlds already
  // known.
  for (const char* world : {"Frostfell", "Meadow Isles", "Frostfell"}) {
    ++visits;
    // Older games know less of what was said.
    SaveLoadController::Get<GeneralPlayerData>()->Edit()->triggeredChats.clear();
    // Looked up in each round, because the player found before the journey need not be the one
    // after it.
    auto& player = *game.app.scenes.FindFirst<PlayerController>();
    // One creature in the hold, so that the coins can show that it was paid in on departure.
    player.AddToCargo("creature-slime", 1);
    const IdleNum coins = game.Coins();
    game.Tap("Your ship");
    EXPECT_FALSE(game.Shows("Set sail"));
    game.Tap("Other worlds");
    EXPECT_TRUE(game.ShowsText("Sail there"));
    game.Tap(world);
    game.app.RunFrames(5);
    EXPECT_EQ(game.app.assets.Get<CurrentCatchWorld>()->current()->title, world);
    EXPECT_EQ(game.ShowsText("Brrr! In this cold I am weak again."), visits == 1);
    EXPECT_GT(game.Coins(), coins) << "the hold is paid for";
    auto& quests = *CatchQuestManager::Instance();
    // Skips one quest on the first visit and all that are left on the later ones. After the second
    // visit the home world has none, but Frostfell still has some, so the farewell comes on the
    // third.
    do quests.ForceSkipQuest();
    while (quests.currentQuest() && visits > 1);
    game.app.RunFrames(3);
    EXPECT_EQ(game.ShowsText("That was the very last quest. Hooray!"), visits == 3);
  }
  EXPECT_EQ(game.bank->Get(Get<Currency>("starKey")), 1);
}

TEST_F(ProgressTest, APresentInTheWorldIsPaidForWithAnAd) {
  Engine::Ref<CatchBuildingSlot> present;
  for (auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>())
    if (slot->building->name == "present") present = slot;
  ASSERT_TRUE(present);
  auto& player = *game.app.scenes.FindFirst<PlayerController>();
  const auto come = [&] {
    // Steps away first, so that coming back counts as a new arrival even if he stood there
    // already.
    player.OnSpawn({0, -0.4f, 0});
    game.app.RunFrames(30);
    player.OnSpawn(present->buildingEntry->GetTransform().Position());
    game.app.RunFrames(120);
  };
  come();  // it is still being filled
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_THAT(player.chatText->Text(), testing::StartsWith("It opens in ")) << "who is there wants to know";
  // Longer than the present takes to fill.
  now = now + Engine::TimeSpan::Minutes(16);
  come();
  ASSERT_EQ(CatchFSM::currentState(), CatchState::InWorldRewardedAd);
  EXPECT_THAT(Look("catch-present"), IsEmpty());
  const IdleNum before = Gems();
  game.Tap("Watch and get it", 2);
  // While the ad runs, the save still says that the present can be had. It is used up when the ad
  // has been watched to its end.
  EXPECT_TRUE(present->building->CanEnterState(*present->buildingSave())) << "who closes the game now has it";
  WatchAd();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_EQ(Gems(), before + 10);
  come();  // it has to recharge
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);

  // That takes no longer if the device's clock is set back by a month meanwhile.
  const std::string wait = present->buildingEntry->timerText->Text();
  now = now + Engine::TimeSpan::Days(-30);
  come();
  EXPECT_EQ(present->buildingEntry->timerText->Text(), wait);
  // Counted from the new, earlier time: the same sixteen minutes are enough, and not a month more.
  now = now + Engine::TimeSpan::Minutes(16);
  come();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::InWorldRewardedAd);
}

TEST_F(ProgressTest, TheWheelGivesOneBuffADayAndOneForEachAd) {
  auto& buffs = *PlayerBuffHandler::Instance();
  for (int i = 0; i < 3; ++i) {
    game.Tap("Lucky wheel");
    // Ends what the last turn gave, so that a running buff does not stand in the way of the next
    // turn.
    buffs.Clear();
    game.app.RunFrames(2);
    game.Tap(i == 0 ? "Turn the wheel for free" : "Turn the wheel", 2);
    if (i > 0) WatchAd();
    // Three turns a day: 2, 1 and 0 are left after the free one and the two for ads.
    EXPECT_EQ(buffs.buffsRemaining(), 2 - i);
    game.app.RunFrames(60 * 12);
    // What the wheel gives is left to chance. It may be a chest, which has to be opened, and it
    // may end in the hub, where there is nothing left to close.
    if (CatchFSM::currentState() == CatchState::Chest) OpenChest();
    EXPECT_THAT(Look("catch-wheel-turned"), IsEmpty());
    if (CatchFSM::currentState() != CatchState::Hub) game.Tap("Close");
  }
  buffs.Clear();
  game.Tap("Lucky wheel");
  game.Tap("Turn the wheel");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Buffs);  // no spin is left today

  // It rests while an ad is on.
  const auto speed = Get<PlayerBuff>("speed");
  buffs.ActivateBuff(speed);
  game.Go(CatchState::Ads);
  // Longer than the whole buff lasts, yet its 300 seconds are untouched afterwards.
  now = now + Engine::TimeSpan::Seconds(400);
  game.app.RunFrames(2);
  game.Go(CatchState::Hub);
  EXPECT_NEAR(buffs.timeRemaining(), 300, 1);
  now = now + Engine::TimeSpan::Seconds(12);
  game.app.RunFrames(2);
  // 300 less the 12 seconds that passed in the hub are 288, which is 4m 48s.
  EXPECT_TRUE(game.ShowsText("4m 48s"));
  EXPECT_FALSE(game.ShowsText("Wheel")) << "the time takes its place";
  EXPECT_THAT(Look("catch-buff-timer"), IsEmpty());
  game.Go(CatchState::Buffs);
  EXPECT_TRUE(game.ShowsText("You walk 30% faster for 5 minutes."));
  game.Tap("Slot Ship part");
  EXPECT_TRUE(game.ShowsText("1 part for mending your ship."));
  EXPECT_THAT(Look("catch-wheel-slot"), IsEmpty());
  game.Tap("Confirm");
  // More than the 288 seconds that were left.
  now = now + Engine::TimeSpan::Seconds(301);
  game.app.RunFrames(2);
  EXPECT_FALSE(buffs.isBuffActive());
}

TEST_F(ProgressTest, WhoeverLeavesTheTurningWheelGetsWhatItGives) {
  // With the same prize on the whole wheel the outcome is known: three gems.
  std::ranges::fill(game.app.assets.Get<BuffWheelConfig>()->buffs, Get<PlayerBuff>("gems"));
  game.Tap("Lucky wheel");
  const IdleNum before = Gems();
  game.Tap("Turn the wheel for free");
  // Closed without waiting for the wheel to stop; the prize must be paid out nevertheless.
  game.Tap("Close");
  EXPECT_EQ(Gems(), before + 3);
}

TEST_F(ProgressTest, APotionIsBoughtWhereThereIsNone) {
  const auto speed = Get<ConsumableEffect>("speed");
  game.Tap("Shop");
  game.Tap("Tab Potions");
  // None is in stock, so the tap asks for a purchase first. Cancelling it costs nothing and starts
  // nothing.
  game.Tap("Drink Quick feet", 2);
  game.Tap("Cancel");
  EXPECT_FALSE(speed->isActive());
  EXPECT_EQ(Gems(), 20);
  game.Tap("Drink Quick feet");
  game.Tap("Price", 2);
  EXPECT_TRUE(speed->isActive());
  // Three of the twenty gems are gone. The potion was drunk as it was bought, so the stock below
  // stays at 0.
  EXPECT_EQ(Gems(), 17);
  EXPECT_EQ(game.bank->Get(speed->costCurrency), 0);
}

}  // namespace
}  // namespace Kelbo

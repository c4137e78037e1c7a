/*
 * Plays a whole game world and checks that its quests begin, progress, pay out and point the way
 * as they should. Quests, conditions and chains are mostly declared as fresh assets inside a test;
 * a few tests take up chains and quests that the game ships with. The usual path is to begin a
 * chain, let frames run, act through the player, an event channel, the purse or a save, let frames
 * run again, and then look at the state of the quest manager. Claiming is a separate step after
 * completion. The tests of the arrow compare its direction, or the goal behind it, with where
 * things were put.
 */
#include <gmock/gmock.h>

#include <set>

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/Skill.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/Quests/CatchQuestUI.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Quests/QuestPlaces.h"
#include "Catch/Quests/WaySign.h"
#include "Catch/Raids/Raid.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Foundation/Events/Events.h"
#include "tests/Catch/Walker.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

using testing::IsEmpty;
using State = ICatchQuests::QuestState;

struct QuestTest : testing::Test, WorldGame {
  // Bases are built before members, so the world of WorldGame is constructed by the time the
  // manager is asked for.
  CatchQuestManager& quests = *CatchQuestManager::Instance();

  template <class T>
  std::shared_ptr<T> Get(const char* name) {
    return app.assets.Get<T>(name);
  }
  // Conditions, quests and chains draw their asset names from the same counter, so no two of them
  // made in one test share a name. A condition made first is "1", a quest around it "2" and its
  // chain "3".
  template <class T>
  std::shared_ptr<T> Condition(const std::function<void(T&)>& setUp = nullptr) {
    return app.assets.Declare<T>(std::to_string(++count), setUp);
  }
  std::shared_ptr<CatchQuest> Quest(std::shared_ptr<CatchQuestConditionBase> condition, float threshold) {
    // The counter is raised before the set-up function reads it, so the asset named "2" gets the
    // guid "test-2". That function captures by reference and moves the condition out, so it has to
    // run before Declare returns, and only once.
    return app.assets.Declare<CatchQuest>(std::to_string(++count), [&](CatchQuest& quest) {
      quest.baseGuid = "test-" + std::to_string(count);
      quest.condition = std::move(condition);
      quest.threshold = threshold;
      quest.rewards = {{bank->softCurrency, 7}};
    });
  }
  std::shared_ptr<CatchQuestChain> Chain(std::vector<std::shared_ptr<CatchQuest>> tasks) {
    return app.assets.Declare<CatchQuestChain>(std::to_string(++count), [&](CatchQuestChain& chain) {
      chain.guid = "chain-" + std::to_string(count);
      chain.quests = std::move(tasks);
    });
  }
  void Begin(std::shared_ptr<CatchQuestConditionBase> condition, float threshold) {
    // Each call makes a quest and a chain with new guids, so nothing saved for an earlier one
    // belongs to it. It may be called while another quest is still in progress or unclaimed; the
    // new one becomes the current quest.
    quests.BeginQuestChain(Chain({Quest(std::move(condition), threshold)}));
    app.RunFrames(2);
  }
  // Of the arrow; none if it does not show.
  Engine::Vector2 Way() {
    Pass(1.1f);  // it looks anew every second
    const auto& sign = *app.scenes.FindFirst<WaySign>();
    // The offset from player to arrow, brought to length one, is the direction. The tests compare
    // a part of it with 0.7, about the cosine of 45 degrees: x above 0.7 means roughly to the
    // right, y above 0.7 roughly up. A hidden arrow gives the zero vector, which fails such checks
    // in either direction.
    const Engine::Vector3 aside = sign.arrow->GetTransform().Position() - Player().transform().Position();
    return sign.arrow->IsEnabled() ? aside.XY().Normalized() : Engine::Vector2();
  }
  void Raise(const char* channel) { app.assets.Get<VoidEvent>(channel)->Invoke(); }
  void Raise(const char* channel, const std::string& guid) {
    app.assets.Get<StringEvent>(channel)->Invoke(guid);
  }
  // Gives the save of the slot itself, so what is written through Edit() is what the quests
  // measure. A name that no slot has throws here instead of handing a null pointer to the caller.
  std::shared_ptr<const BuildingSave> SaveOf(const char* building) {
    for (auto* slot : app.scenes.FindAll<CatchBuildingSlot>())
      if (slot->building->name == building) return slot->buildingSave();
    throw Engine::Error("There is no such building.");
  }
  IdleNum Coins() const { return bank->Get(bank->softCurrency); }
  int count = 0;
};

TEST_F(QuestTest, EachConditionIsMetByWhatItAsksFor) {
  const auto slime = Get<EnemyData>("slime"), bee = Get<EnemyData>("bee");
  const auto wood = Get<Currency>("wood");
  const auto pull = Get<Skill>("damagePerSecond");
  const auto sail = Get<ShipComponent>("sail");
  const auto ship = app.assets.Get<CurrentCatchWorld>()->current()->ship;
  // One row for a kind of condition: almost must leave the quest in progress, done must then
  // complete it. The text is the description which the condition makes from its own fields and the
  // threshold.
  struct Case {
    std::shared_ptr<CatchQuestConditionBase> condition;
    float threshold;
    const char* text;
    std::function<void()> almost, done;
  };
  const Case cases[] = {
      {Condition<CatchEnemyQuestCondition>([&](auto& made) { made.enemy = slime; }), 2,
       "Deposit Blobbo at ship",
       [&] {
         Player().AddToCargo(slime->guid, 1);
         // The five bees are of the wrong kind: counted, they would carry the quest past its
         // threshold of 2, while it must stand at 1 after this.
         Player().AddToCargo(bee->guid, 5);
         Player().OnProcessCargo();
       },
       [&] {
         Player().AddToCargo(slime->guid, 1);
         Player().OnProcessCargo();
       }},
      {Condition<SuckEnemyQuestCondition>(), 3, "Catch any creatures",
       [&] {
         Player().AddToCargo(slime->guid, 2);
         // Wood is no creature. With it the count would be 6 of 3; without it it stays at 2, and
         // the one bee that follows completes the quest.
         Player().AddToCargo(wood->guid, 4);
       },
       [&] { Player().AddToCargo(bee->guid, 1); }},
      {Condition<SuckEnemyQuestCondition>([&](auto& made) { made.enemy = bee; }), 1, "Catch Bumbo",
       [&] { Player().AddToCargo(slime->guid, 2); }, [&] { Player().AddToCargo(bee->guid, 1); }},
      {Condition<CollectLootQuestCondition>([&](auto& made) { made.currency = wood; }), 4, "Collect Wood",
       [&] { Player().AddToCargo(wood->guid, 3); }, [&] { Player().AddToCargo(wood->guid, 1); }},
      {Condition<CollectGeneratorQuestCondition>(
           [&](auto& made) { made.generator = Get<Generator>("sawmill"); }),
       1, "Collect from Sawmill", [&] { Raise(CatchChannels::GeneratorCollected, "another"); },
       [&] { Raise(CatchChannels::GeneratorCollected, "building-sawmill"); }},
      {Condition<DepositObjectsMultiQuestCondition>([&](auto& made) {
         // The threshold of 1 stands for the whole list being brought, not for one piece of it.
         made.requirements = {{slime, 2}, {wood, 1}};
       }),
       1, "Bring Items",
       [&] {
         // Five where two are wanted: what is left over must not make up for the wood, which is
         // still to come.
         quests.currentQuestChecker()->AddSubProgress({slime->guid, 5});
       },
       [&] {
         quests.currentQuestChecker()->AddSubProgress({wood->guid, 1});
       }},
      {Condition<DoUpgradeQuestCondition>([&](auto& made) { made.skill = pull; }), 1, "Upgrade Pull",
       [&] { Raise(CatchChannels::SkillUpgraded, "another"); },
       [&] { Raise(CatchChannels::SkillUpgraded, pull->guid); }},
      {Condition<EarnCurrencyQuestCondition>([&](auto& made) { made.currency = bank->softCurrency; }), 20,
       "Earn Coins",
       [&] {
         bank->Add(bank->softCurrency, 19);
         // Spending takes nothing from what was earned. The count stays at 19 though only 9 of
         // those coins are left, so one more coin reaches 20.
         bank->Spend(bank->softCurrency, 10);
       },
       [&] { bank->Add(bank->softCurrency, 1); }},
      {Condition<LevelUpHeroQuestCondition>(), 2, "Level up Hero",
       [&] { Raise(CatchChannels::HeroLevelled); }, [&] { Raise(CatchChannels::HeroLevelled); }},
      {Condition<SummonHeroQuestCondition>(), 10, "Summon Hero",
       [&] { app.assets.Get<IntEvent>(CatchChannels::HeroesSummoned)->Invoke(1); },
       [&] { app.assets.Get<IntEvent>(CatchChannels::HeroesSummoned)->Invoke(10); }},
      {Condition<PlayMiniGameLevelQuestCondition>(), 1, "Beat any mini game level", [] {},
       [&] { Raise(CatchChannels::MachineWon); }},
      {Condition<PlayRaidLevelQuestCondition>(), 1, "Beat a raid level", [] {},
       [&] { Raise(CatchChannels::RaidWon); }},
      {Condition<WalkQuestCondition>(), 3, "Walk for meters",
       [&] {
         // Progress is the length of the way, not the distance from where it began: the next step
         // leads back from x = 2 to x = 0 and still adds to it.
         Player().OnSpawn({2, 0, 0});
       },
       [&] {
         Player().OnSpawn({0, 0, 0});
       }},
      {Condition<ReachShipQuestCondition>(), 1, "Reach the Ship", [] {},
       [&] { Raise(CatchChannels::ReachShip); }},

      {Condition<CatchEnemyQuestConditionTotal>([&](auto& made) { made.enemy = slime; }), 1,
       "Beat Boss Blobbo", [] {},
       [&] { app.assets.Get<CreatureCollectionConfig>()->AddToCollection(*slime); }},
      {Condition<EquipHeroQuestCondition>(), 1, "Add hero to squad", [] {},
       [&] { SaveLoadController::Get<HeroCollection>()->Edit()->squad[1] = "somebody"; }},
      {Condition<HaveBuildingQuestCondition>([&](auto& made) { made.building = Get<Generator>("sawmill"); }),
       1, "Fix Sawmill", [] {},
       [&] {
         SaveOf("sawmill")->Edit()->constructed = true;
         SaveOf("sawmill")->Edit()->placementTimestamp = 0;
         // The save was changed directly, so the slots have to load again before the scene shows
         // the building as built.
         for (auto* slot : app.scenes.FindAll<CatchBuildingSlot>()) slot->Load();
       }},
      {Condition<HaveBuildingUpgradeQuestCondition>([&](auto& made) {
         made.building = Get<Generator>("sawmill");
         // Levels are counted from zero here and from one in the text: node 2 is "lv3", and node 1
         // must not be enough.
         made.level = 2;
       }),
       1, "Upgrade Sawmill to lv3", [&] { SaveOf("sawmill")->Edit()->node = 1; },
       [&] { SaveOf("sawmill")->Edit()->node = 2; }},
      {Condition<WinLevelQuestCondition>([&](auto& made) { made.machine = Get<Machine>("gardens"); }), 1,
       "Beat Apple Gardens lv 1-1", [] {}, [&] { SaveOf("gardens")->Edit()->node = 1; }},
      {Condition<UpgradeShipQuestCondition>([&](auto& made) {
         made.component = sail;
         // Tiers too start at zero, so tier 1 reads "lv2" in the description.
         made.tier = 1;
       }),
       1, "Upgrade Sail to lv2", [] {}, [&] { sail->save->Edit()->tier = 1; }},
      {Condition<HaveShipLevelQuestCondition>([](auto& made) { made.tier = 1; }), 1, "Upgrade ship to lv2",
       [] {}, [&] { ship->save->Edit()->tier = 1; }},
      {Condition<HaveLevelQuestCondition>(), 4, "Reach Level 4",
       [&] { app.assets.Get<LevelManager>()->ForceLevel(3); },
       [&] { app.assets.Get<LevelManager>()->ForceLevel(4); }},
      {Condition<HaveUpgradesQuestCondition>([&](auto& made) {
         // Either of the two will do: only "hp" is raised below, and the quest is complete with
         // that.
         made.skills = {pull, Get<Skill>("hp")};
         made.tier = 1;
       }),
       1, "Upgrade any skill to lv2", [] {},
       [&] { SaveLoadController::Get<PlayerData>()->Edit()->IncrementSkill(*Get<Skill>("hp")); }},
      {Condition<ReachAreaQuestCondition>([&](auto& made) { made.area = Get<AreaData>("woods"); }), 1,
       "Clear fog", [] {}, [&] { Get<AreaData>("woods")->Unlock(); }},
  };
  // The rows share one game, and what a row did to saves, purse and levels stays for those after
  // it. The later rows measure such lasting things, so a new row must not find its goal already
  // reached: the first check for InProgress would fail. Nothing is claimed, so no rewards flow
  // into the purse between rows.
  for (const Case& each : cases) {
    SCOPED_TRACE(each.text);
    Begin(each.condition, each.threshold);
    EXPECT_EQ(quests.currentQuest()->desc(), each.text);
    EXPECT_EQ(quests.state(), State::InProgress);
    each.almost();
    app.RunFrames(2);
    EXPECT_EQ(quests.state(), State::InProgress);
    each.done();
    app.RunFrames(2);
    EXPECT_EQ(quests.state(), State::Complete);
  }
}

TEST_F(QuestTest, ARewardIsPaidOnceAndTheNextQuestBegins) {
  const auto first = quests.currentQuest();
  ASSERT_EQ(first, Get<CatchQuest>("first-catch"));
  // The quest is not done yet, so claiming it changes nothing: the 50 coins are what the player
  // starts with.
  quests.ClaimCurrentQuest();
  EXPECT_EQ(Coins(), 50);
  Player().AddToCargo("creature-slime", 3);
  app.RunFrames(2);
  quests.ClaimCurrentQuest();
  // By now the next quest is the current one and is not complete, so the second claim pays
  // nothing: 50 + 15 = 65, not 80.
  quests.ClaimCurrentQuest();
  EXPECT_EQ(Coins(), 65);
  EXPECT_EQ(quests.currentQuest(), Get<CatchQuest>("first-slimes"));

  // One with a chest counts as done only once the chest was looked at.
  while (!quests.currentQuest()->chest) quests.ForceSkipQuest();
  const auto rich = quests.currentQuest();
  // Completes the current quest without its condition being met. It takes effect as frames run, so
  // a claim must wait for them.
  quests.completeCurrentQuest = true;
  app.RunFrames(2);
  quests.ClaimCurrentQuest();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Chest);
  const auto save = SaveLoadController::Get<CatchQuestSave>();
  EXPECT_FALSE(save->IsCompleted(*rich));
  // Something comes between: all of it was paid, and the next quest begins.
  const IdleNum paid = Coins();
  CatchFSM::ChangeState(CatchState::Hub);
  quests.CancelQuestChain();  // begins it again, as a new start of the game does
  quests.completeCurrentQuest = true;
  app.RunFrames(2);
  // No claim follows the restart. Neither the coins nor the chest come a second time, and yet the
  // quest ends up as completed in the save.
  EXPECT_EQ(Coins(), paid);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_TRUE(save->IsCompleted(*rich));

  while (quests.currentQuest()) quests.ForceSkipQuest();
  app.RunFrames(3);
  // Once the last quest is done there is no checker, so whoever asks for it must be ready for
  // null.
  EXPECT_EQ(quests.currentQuestChecker(), nullptr);
  quests.ResetQuests();
  app.RunFrames(2);
  EXPECT_EQ(quests.currentQuest(), first);
  EXPECT_EQ(quests.progress(), 0);
}

TEST_F(QuestTest, HeroesOfAChestComeOnce) {
  // A threshold of 0 is met from the start, so both quests can be claimed without anything being
  // done.
  const auto quest = Quest(Condition<WalkQuestCondition>(), 0), older = Quest(quest->condition, 0);
  quest->chest = older->chest = Get<Chest>("hero");
  // An older game was closed while they showed: it knows only of the coins.
  SaveLoadController::Get<CatchQuestSave>()->Edit()->MarkPaid(*older);
  // The third quest wants a way of 9 and stays open, so the chain does not end, and with it change
  // the state, while the first two are looked at.
  quests.BeginQuestChain(Chain({quest, older, Quest(Condition<WalkQuestCondition>(), 9)}));
  app.RunFrames(2);
  quests.ClaimCurrentQuest();
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Chest);
  CatchFSM::ChangeState(CatchState::Hub);  // called away
  for (const auto& paid : {quest, older}) {
    ASSERT_EQ(quests.currentQuest(), paid);
    app.RunFrames(2);
    // For the first quest this is the second claim, for the other the first one since it was
    // marked as paid. Neither may open the chest again, and both must make way for the next quest.
    quests.ClaimCurrentQuest();
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
    EXPECT_NE(quests.currentQuest(), paid);
  }
}

TEST_F(QuestTest, ChainsGoOnWhereTheyWereLeft) {
  // Both quests share this condition, so progress has to be kept for the quest and not for the
  // condition: the second starts from zero after the first had its two.
  const auto any = Condition<SuckEnemyQuestCondition>();
  const auto chain = Chain({Quest(any, 2), Quest(any, 5)});
  const auto main = quests.currentQuest();
  quests.BeginQuestChain(chain);
  Player().AddToCargo("creature-slime", 2);
  app.RunFrames(2);
  quests.ClaimCurrentQuest();
  EXPECT_EQ(quests.currentQuest(), chain->quests[1]);
  Player().AddToCargo("creature-slime", 3);
  // No frame runs between the catch and this, so the three slimes must be in the save already.
  // Begun again, the chain stands at 3 of 5, and two more complete it.
  quests.CancelQuestChain();
  EXPECT_EQ(quests.currentQuest(), main);
  EXPECT_EQ(SaveLoadController::Get<CatchQuestSave>()->activeQuestChain, "");

  quests.BeginQuestChain(chain);
  EXPECT_EQ(quests.progress(), 3);
  Player().AddToCargo("creature-slime", 2);
  app.RunFrames(2);
  quests.ClaimCurrentQuest();
  EXPECT_TRUE(chain->isComplete());  // it has no closing words
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_EQ(quests.currentQuest(), main);
}

// Somebody may be in the middle of it when an update puts its quests in another order.
TEST_F(QuestTest, AChainEndsWithWhateverIsDoneLast) {
  const auto walk = Condition<WalkQuestCondition>();
  const auto chain = Chain({Quest(walk, 0), Quest(walk, 9)});
  // The last quest in order is done beforehand, so the first is the one that closes the chain. A
  // chain that waited for its last entry to be claimed would never end here.
  SaveLoadController::Get<CatchQuestSave>()->Edit()->MarkCompleted(*chain->quests[1]);
  quests.BeginQuestChain(chain);
  app.RunFrames(2);
  quests.ClaimCurrentQuest();
  EXPECT_TRUE(chain->isComplete());
}

TEST_F(QuestTest, WhatCannotBeDoneIsPassedOver) {
  const auto speed = Get<Skill>("speed");
  const auto upgrade = Condition<DoUpgradeQuestCondition>([&](auto& made) { made.skill = speed; });
  const auto chain = Chain({Quest(upgrade, 3), Quest(upgrade, 2)});
  // This leaves two levels to be bought. Three upgrades can no longer be done, so the first quest
  // is passed over and saved as completed; two still can, so the second becomes the current one.
  SaveLoadController::Get<PlayerData>()->Edit()->SetSkillMinLevel(*speed, speed->maxLevel - 3);
  quests.BeginQuestChain(chain);
  EXPECT_EQ(quests.currentQuest(), chain->quests[1]);
  EXPECT_TRUE(SaveLoadController::Get<CatchQuestSave>()->IsCompleted(*chain->quests[0]));

  // The last levels were bought for it, so its reward still waits after a restart.
  for (int i = 0; i < 2; ++i) {
    // The level goes into the save and the event makes the quest count it; it takes both, as
    // neither line does the work of the other.
    SaveLoadController::Get<PlayerData>()->Edit()->IncrementSkill(*speed);
    Raise(CatchChannels::SkillUpgraded, speed->guid);
  }
  quests.CancelQuestChain();
  quests.BeginQuestChain(chain);
  app.RunFrames(2);
  EXPECT_EQ(quests.currentQuest(), chain->quests[1]);
  // The skill is at its end now, so a quest that still needed an upgrade would be passed over.
  // This one has its two already, and being complete comes before being impossible.
  EXPECT_EQ(quests.state(), State::Complete);
  EXPECT_FALSE(upgrade->isPossibleHere()) << "no day may ask for it now";
}

// The ship would take them: who is full or hurt is led there, and some come from behind her.
TEST_F(QuestTest, TheArrowLeadsGuestsPastTheShipToTheirHost) {
  int wanted = 5;
  Get<DepositObjectsMultiQuestCondition>("picnic")->requirements[0].count = wanted;
  quests.BeginQuestChain(Get<CatchQuestChain>("picnic"));
  Walker walker(*this);
  const auto& arrow = app.scenes.FindFirst<WaySign>()->arrow->GetTransform();
  // Sets the player down with a fresh load, has him follow the arrow until some of the load is
  // taken, and leaves the checks to the caller. The load is measured after the wait, so that only
  // what is handed over on the way ends the walk.
  const auto bring = [&](const char* kind, int number, const Engine::Vector3& from, bool isHurt = false) {
    Player().ClearCargo();
    Player().OnSpawn(from);
    Player().AddToCargo(Get<EnemyData>(kind)->guid, number);
    if (isHurt) Player().ApplyDamage(Player().maxHP() * 0.9f);
    Pass(1.1f);
    const float load = Player().totalCargo();
    walker.Push(
        [&] {
          // Asked again as he walks, so he follows the arrow round obstacles. The zero vector
          // makes him stand still once the basket got lighter.
          return Player().totalCargo() < load ? Engine::Vector2() : arrow.Position().XY() - walker.Place();
        },
        10);
    Pass(1);
  };
  // Behind the sawmill, beside the ship, and between her and her pad.
  for (const Engine::Vector3& from : {Engine::Vector3(-5.1f, 2.8f, 0), {-3, 1.4f, 0}, {-0.9f, 4.2f, 0}}) {
    bring("slime", 1, from);
    // Had the ship taken the slime, the number would not fall. It goes from 5 to 4, 3 and 2 over
    // the three places.
    EXPECT_EQ(quests.GetRemainingRequirements().at(0).value, --wanted) << from.x;
  }
  // With nine tenths of his health gone the ship would be the place to go, yet the guest has to
  // reach the host first.
  bring("slime", 1, {-6, -2, 0}, true);
  EXPECT_EQ(quests.GetRemainingRequirements().at(0).value, 1);
  Engine::SceneObject& tooMany = Spawn("bee", {-6, -3.5f, 0}).Object();
  bring("slime", 10, {-6, -2, 0});
  // Ten are carried and one is wanted: the number stops at 0, and the entry stays in the list.
  EXPECT_EQ(quests.GetRemainingRequirements().at(0).value, 0);
  tooMany.Destroy();
  bring("bee", 1, {-6, 4, 0});
  EXPECT_EQ(quests.state(), State::Complete);
}

TEST_F(QuestTest, TheArrowLeavesTheKindOfWhichThereIsEnough) {
  Player().OnSpawn({0, -4, 0});
  Spawn("slime", {-4, -4, 0});
  Spawn("bee", {6, -4, 0});
  quests.BeginQuestChain(Get<CatchQuestChain>("picnic"));
  EXPECT_LT(Way().x, -0.7f);
  // What is in the basket counts before it is handed over. Two slimes are enough for the picnic,
  // so the arrow turns from the nearer slime on the left to the bee on the right.
  Player().AddToCargo(Get<EnemyData>("slime")->guid, 2);
  EXPECT_GT(Way().x, 0.7f);
}

TEST_F(QuestTest, TheArrowLeadsToWhatIsWantedNext) {
  const auto way = [this] { return Way(); };
  const auto slime = Get<EnemyData>("slime"), bee = Get<EnemyData>("bee");
  Player().OnSpawn({0, -4, 0});
  Spawn("bee", {6, -4, 0});
  Spawn("slime", {-6, -4, 0});
  Begin(Condition<SuckEnemyQuestCondition>([&](auto& made) { made.enemy = bee; }), 1);
  EXPECT_GT(way().x, 0.7f);
  Begin(Condition<CatchEnemyQuestCondition>([&](auto& made) { made.enemy = slime; }), 1);
  EXPECT_LT(way().x, -0.7f);
  // One slime in the basket covers what the quest asks for, so the goal is no longer the slime on
  // the left but the place to deposit it.
  Player().AddToCargo(slime->guid, 1);
  EXPECT_GT(way().y, 0.7f) << "to the ship";
  Player().ClearCargo();

  // What a building costs comes first; what is done on a screen has no place.
  const auto sawmill = Get<Generator>("sawmill");
  Begin(Condition<HaveBuildingQuestCondition>([&](auto& made) { made.building = sawmill; }), 1);
  // Puts the whole remaining price into the purse, so that nothing has to be gathered first and
  // the pad itself is the goal.
  for (const auto& cost : sawmill->GetRemainingCosts(*SaveOf("sawmill"))) bank->Add(cost);
  const auto* pad = QuestPlaces::PadOf(QuestPlaces::FindSlot(*sawmill));
  EXPECT_EQ(quests.GetGoal(), pad);
  Begin(Condition<DoUpgradeQuestCondition>([&](auto& made) { made.skill = Get<Skill>("damagePerSecond"); }),
        1);
  EXPECT_EQ(way(), Engine::Vector2());
  // Without coins the upgrade cannot be bought, and earning them does have a place in the world:
  // the arrow shows again for the same quest.
  bank->Spend(bank->softCurrency, Coins());
  EXPECT_NE(way(), Engine::Vector2());
}

// Wherever the player stands: at the coast, between trees, and behind the ship.
TEST_F(QuestTest, TheArrowPointsAtWhatIsInSight) {
  const auto bee = Get<EnemyData>("bee");
  struct Case {
    Engine::Vector3 player, wanted;
  };
  for (const auto& [player, wanted] :
       {Case{{-12, 3, 0}, {-8, 1, 0}}, Case{{-11, 7, 0}, {-8, 4, 0}}, Case{{-10, -8, 0}, {-8, -4, 0}},
        Case{{-4, -5, 0}, {-5.7f, -1.5f, 0}}, Case{{-5, 4, 0}, {-5.6f, -0.9f, 0}},
        Case{{11, -6, 0}, {8, -3, 0}}, Case{{0.4f, 3.4f, 0}, {-6, -1, 0}}}) {
    Player().OnSpawn(player);
    auto& creature = Spawn("bee", wanted);
    Begin(Condition<SuckEnemyQuestCondition>([&](auto& made) { made.enemy = bee; }), 1);
    const Engine::Vector2 way = Way();
    const Engine::Vector2 straight =
        (creature.transform().Position() - Player().transform().Position()).XY().Normalized();
    // The arrow may go round an obstacle, but by no more than about 45 degrees from the straight
    // line.
    EXPECT_GT(Engine::Vector2::Dot(way, straight), 0.7f) << player.x << ' ' << player.y;
    // Gone at once, so that the arrow of the next row cannot lead to the bee of this one.
    creature.Object().DestroyNow();
  }
}

// From beside the ship the woods lie straight ahead: nobody is sent round the present.
TEST_F(QuestTest, TheArrowLeadsToTheNextIslandWithoutADetour) {
  ReachTheWoods();
  Pass(12);
  CatchFSM::ChangeState(CatchState::Hub);
  // Coins enough for the price, as otherwise the arrow could lead to where they are earned and not
  // to the island.
  bank->Add({bank->softCurrency, 1000});
  Begin(Condition<HaveBuildingQuestCondition>([&](auto& made) { made.building = Get<Machine>("gardens"); }),
        1);
  for (const Engine::Vector3& place : {Engine::Vector3(2.4f, 3, 0), {3, 3, 0}, {4, 3, 0}, {5, 3, 0}}) {
    Player().OnSpawn(place);
    EXPECT_GT(Way().y, 0.7f) << place.x;
  }
}

// Everything was caught, and has yet to come back.
TEST(UsedUpWorldTest, EachQuestStillSaysWhereToGo) {
  // The order of the bases matters: the folder must exist before the game is given its path, and
  // it is destroyed after the game.
  struct Game : Engine::TemporaryFolder, FullGame {
    Game() : FullGame(path) { Start(); }
  } game;
  for (auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>()) {
    if (!std::dynamic_pointer_cast<Bridge>(slot->building)) continue;
    slot->buildingSave()->Edit()->constructed = true;
    slot->Load();
  }
  game.app.RunFrames(600);
  // The spawners are stopped before the creatures go, or they would fill the world again.
  for (auto* spawner : game.app.scenes.FindAll<ObjectSpawner>()) spawner->spawningEnabled = false;
  for (auto* creature : game.app.scenes.FindAll<EnemyController>()) creature->Object().Destroy();
  for (auto* node : game.app.scenes.FindAll<ResourceNodeController>()) node->Object().Destroy();
  auto& quests = *CatchQuestManager::Instance();
  int count = 0;
  // Skipping and counting stand in the head of the loop so that they also happen on continue. In
  // the body a quest that is already complete would be met again and again.
  for (; quests.currentQuest(); quests.ForceSkipQuest(), ++count) {
    game.app.RunFrames(2);
    if (quests.state() != State::InProgress) continue;
    const auto targets = game.app.scenes.FindAll<CatchQuestUITarget>();
    // A quest has to lead somewhere: to a goal in the world or to something on the screen that
    // answers to its condition.
    const bool isOnScreen = std::ranges::any_of(
        targets, [&](const auto* target) { return target->HasCondition(quests.currentQuest()->condition); });
    EXPECT_TRUE(quests.GetGoal() || isOnScreen) << quests.currentQuest()->name;
  }
  // Guards against a loop that ended early and so proved next to nothing.
  EXPECT_GT(count, 30);
}

// A repair is paid from the purse.
TEST_F(QuestTest, TheArrowLeadsToTheShipWithWhatRepairsHer) {
  const auto engine = Get<ShipComponent>("engine");
  Begin(Condition<UpgradeShipQuestCondition>([&](auto& made) {
          made.component = engine;
          made.tier = 1;
        }),
        1);
  const auto* ship = QuestPlaces::First<CatchBase>();
  // Parts in the basket do not pay for anything yet, so they go to the ship first; once they are
  // in the purse, the pad is the goal. GetGoal takes this from the present cargo and purse, with
  // no frame in between.
  Player().AddToCargo(Get<Currency>("shipPart")->guid, 2);
  EXPECT_EQ(quests.GetGoal(), ship);
  Player().ClearCargo();
  bank->Add(Get<Currency>("shipPart"), 2);
  EXPECT_EQ(quests.GetGoal(), QuestPlaces::ShipPad());
}

// The basket already holds the price, as creatures: no pad takes those.
TEST_F(QuestTest, TheArrowLeadsToTheShipWithWhatIsWorthThePrice) {
  const auto sawmill = Get<Generator>("sawmill");
  bank->Spend(bank->softCurrency, Coins());
  const auto* ship = QuestPlaces::First<CatchBase>();
  const auto slime = Get<EnemyData>("slime");
  for (const auto& cost : sawmill->GetRemainingCosts(*SaveOf("sawmill")))
    if (cost.currency != bank->softCurrency) bank->Add(cost);
  const auto build = Condition<HaveBuildingQuestCondition>([&](auto& made) { made.building = sawmill; });
  const auto train = Condition<DoUpgradeQuestCondition>([&](auto& made) { made.skill = Get<Skill>("hp"); });
  // The casts give both conditions one type, without which the list in braces has none.
  for (const auto& condition : {std::static_pointer_cast<CatchQuestConditionBase>(build),
                                std::static_pointer_cast<CatchQuestConditionBase>(train)}) {
    Player().ClearCargo();
    Begin(condition, 1);
    // With an empty basket there is nothing to sell, so the ship would be the wrong way. A hundred
    // slimes then cover the coins that are lacking, and the goal changes.
    EXPECT_NE(quests.GetGoal(), ship) << condition->GetDescription(1);
    Player().AddToCargo(slime->guid, 100);
    EXPECT_EQ(quests.GetGoal(), ship) << condition->GetDescription(1);
  }
}

// The picture stands still with the player, whatever the goal does.
TEST_F(QuestTest, TheViewDoesNotSwayWithACreatureThatWanders) {
  Player().OnSpawn({0, -6, 0});
  auto& slime = Spawn("slime", {0, -1, 0});
  Begin(Condition<SuckEnemyQuestCondition>([&](auto& made) { made.enemy = Get<EnemyData>("slime"); }), 5);
  // Called for its wait alone: the arrow has to take the slime as its goal before the camera is
  // given time to settle.
  Way();
  Pass(3);
  const float before = Engine::Camera::Main()->GetTransform().Position().y;
  for (const float y : {0.0f, 1.0f, 2.0f, 3.0f}) {
    for (float step = 0; step < 1; step += 0.05f) {
      slime.transform().SetPosition({0, y + step, 0});
      app.RunFrames(2);
    }
    // The slime wanders some four units up while the player stands still, and the camera may
    // follow by 0.3 at most.
    EXPECT_NEAR(Engine::Camera::Main()->GetTransform().Position().y, before, 0.3f) << y;
  }
}

// Also where nothing leads on, as at the ship with an empty basket.
TEST_F(QuestTest, TheCardOfARewardDoesNotCoverThePlayer) {
  Player().OnSpawn(StateOf<AIBlackboard>()->basePosition + Engine::Vector3(0, -1, 0));
  quests.BeginQuestChain(Get<CatchQuestChain>("picnic"));
  quests.completeCurrentQuest = true;
  ScreenCheck reward(app, "catch-reward-at-the-ship");
  for (const auto& shape : ScreenCheck::Shapes) {
    Engine::RenderWorld::Get().screenSize = shape;
    Pass(3);
    EXPECT_THAT(reward.In(shape), IsEmpty());
    // Feet, middle and head of the player, each turned into a point on the screen that the card
    // must not contain.
    for (const float height : {0.0f, 0.8f, 1.6f}) {
      const Engine::Vector3 part = Player().transform().Position() + Engine::Vector3(0, height, 0);
      EXPECT_FALSE(Find("Card")->ContainsScreenPoint(Engine::Camera::Main()->WorldToScreen(part).XY()))
          << shape.x << ": " << height;
    }
  }
}

TEST_F(QuestTest, TheArrowLeadsABeginnerToWhatHeCanCatch) {
  Player().OnSpawn({0, -4, 0});
  Spawn("ghost", {4, -4, 0});
  Spawn("slime", {-6, -4, 0});
  Begin(Condition<SuckEnemyQuestCondition>(), 5);
  EXPECT_LT(Way().x, -0.7f) << "the near one is strong";
  Spawn("slime", {5, -4, 0});
  // The new slime is 5 away and the old one 6, so by distance alone the arrow would turn round.
  EXPECT_LT(Way().x, -0.7f) << "it does not jump from one to the next";
  Player().ApplyDamage(Player().maxHP() * 0.8f);
  EXPECT_GT(Way().y, 0.7f) << "to the ship, to rest";

  Player().OnSpawn({0, -4, 0});
  Player().AddToCargo("creature-slime", int(Player().capacity()));
  // The bee is right beside him, but with the basket filled to its capacity it cannot be taken
  // along.
  Spawn("bee", {1, -4, 0});
  EXPECT_GT(Way().y, 0.7f) << "there is no room";
  Player().OnSpawn({0, -9, 0});
  EXPECT_GT(Way().y, 0.7f) << "nor is there any far from what did not fit";
}

TEST_F(QuestTest, NobodyMissesTheWayToTheNextWorld) {
  const auto king = Get<EnemyData>("king");
  const auto key = Get<Currency>("starKey");
  const auto burrow = Get<Raid>("burrow");
  // King and burrow are dealt with before their quests come up, and those must then be complete by
  // themselves instead of asking for something that is over.
  app.assets.Get<CreatureCollectionConfig>()->AddToCollection(*king);
  SaveLoadController::Get<BuildingDataStore>()->GetData("place-burrow", *burrow)->Edit()->node =
      burrow->totalLevels;
  for (std::string name; quests.currentQuest(); quests.ForceSkipQuest()) {
    name = quests.currentQuest()->name;
    app.RunFrames(2);
    if (name == "crown" || name == "burrow") {
      EXPECT_EQ(quests.state(), State::Complete) << name;
    }
    // Looked at before each skip, so the key can only come from the last one: there is none before
    // it and exactly one after.
    EXPECT_EQ(bank->Get(key), 0);
  }
  EXPECT_EQ(bank->Get(key), 1);
}

// One that measures what is there would be paid at once.
TEST_F(QuestTest, NoneAsksForWhatAnEarlierOneAskedFor) {
  for (const char* world : {"meadow", "frostfell"}) {
    // Begun anew for each world, so the same text may appear in both but not twice in one.
    std::set<std::string> asked;
    for (const auto& quest : Get<CatchQuestList>(world)->quests)
      if (!quest->condition->persistent()) {
        EXPECT_TRUE(asked.insert(quest->desc()).second) << quest->name << ": " << quest->desc();
      }
  }
}

TEST_F(QuestTest, AButtonIsPointedAtOnATapOrWhereTheQuestSaysSo) {
  const auto points = [&] {
    Pass(1.5f);
    return Find("Catch pointer") != nullptr;
  };
  bank->Add(bank->softCurrency, 1000);
  // Takes only the condition of "hold" and puts it into another quest. Nothing is pointed at until
  // the player taps; below, the quest "hold" itself does it unasked, so the wish belongs to the
  // quest and not to its condition.
  Begin(Get<CatchQuest>("hold")->condition, 1);
  EXPECT_FALSE(points());
  Walker(*this).Tap("In progress");
  EXPECT_TRUE(points());
  Pass(9);
  EXPECT_FALSE(points());
  quests.BeginQuestChain(Chain({Get<CatchQuest>("hold")}));
  EXPECT_TRUE(points());
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
}

TEST_F(QuestTest, SomebodyInTheWorldHasAChainOfQuests) {
  Walker walker(*this);
  // A Ref and not a plain pointer, as the slot is destroyed by the end and the last check asks
  // whether it is still there.
  Engine::Ref<CatchBuildingSlot> captain;
  for (auto* slot : app.scenes.FindAll<CatchBuildingSlot>())
    if (slot->building->name == "picnic") captain = slot;
  Player().OnSpawn(captain->buildingEntry->GetTransform().Position() + Engine::Vector3(0, -2, 0));
  Pass(0.3f);
  walker.Picture("catch-quest-giver");
  EXPECT_TRUE(walker.WalkTo(captain->buildingEntry->GetTransform().Position().XY(), 0.3f));
  Pass(1);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::InWorldQuestBegin);
  walker.Picture("catch-quest-giver-asks");
  walker.Tap("Accept");
  EXPECT_EQ(quests.currentQuestChain(), Get<CatchQuestChain>("picnic"));
  Pass(0.5f);
  walker.Picture("catch-quest-giver-waits");
  EXPECT_TRUE(Find("0/1"));
  for (size_t i = 0; i < Get<CatchQuestChain>("picnic")->quests.size(); ++i) {
    quests.completeCurrentQuest = true;
    app.RunFrames(2);
    quests.ClaimCurrentQuest();
  }
  EXPECT_EQ(CatchFSM::currentState(), CatchState::InWorldQuestEnd);
  // Goes through the closing words until the hub is back, with a bound so that a speech that never
  // ends fails the test and does not hang it.
  for (int i = 0; i < 5 && CatchFSM::currentState() != CatchState::Hub; ++i) {
    Pass(2);
    if (Find("Speech")) walker.Tap("Speech");
  }
  app.RunFrames(3);
  EXPECT_FALSE(captain);  // there is nothing more to be done
}

TEST_F(QuestTest, ThingsAreBroughtToWhoeverWantsThem) {
  const auto chain = Get<CatchQuestChain>("picnic");
  Engine::Vector3 place;
  for (auto* slot : app.scenes.FindAll<CatchBuildingSlot>())
    if (slot->building->name == "picnic") place = slot->GetTransform().Position();
  quests.BeginQuestChain(chain);
  app.RunFrames(2);
  EXPECT_EQ(quests.GetPreviewTransform()->transform.Position(), place);
  const auto come = [&] {
    Player().OnSpawn(place + Engine::Vector3(0, -1.2f, 0));
    Pass(1);
  };
  Player().AddToCargo("creature-slime", 2);
  // Creatures left at the ship are no guests: the host still wants both slimes afterwards, as the
  // next delivery shows.
  Player().OnSpawn(app.scenes.FindFirst<CatchBase>()->GetTransform().Position());
  Pass(0.2f);
  EXPECT_TRUE(Player().currentCargo().IsEmpty()) << "the ship takes all";
  Player().AddToCargo("creature-slime", 5);
  come();
  // The host takes the two he wants of the five and leaves the rest in the basket.
  EXPECT_EQ(*Player().currentCargo().Find("creature-slime"), 3);
  EXPECT_EQ(quests.state(), State::InProgress);
  ScreenCheck(app, "catch-half-brought").InAllShapes();
  // Away from the host first, so that the bees are in the basket before the player comes back to
  // him.
  Player().OnSpawn({});
  Pass(0.2f);
  Player().AddToCargo("creature-bee", 2);
  come();
  EXPECT_EQ(quests.state(), State::Complete);
}

TEST_F(QuestTest, WhoIsCaughtBesideTheHostIsAGuestAtOnce) {
  quests.BeginQuestChain(Get<CatchQuestChain>("picnic"));
  app.RunFrames(2);
  const Engine::Vector3 place = quests.GetPreviewTransform()->transform.Position();
  Player().OnSpawn(place + Engine::Vector3(0, -1.2f, 0));
  Pass(1);
  // Two slimes and a bee are all that the picnic wants. The player does not move between them, so
  // what he catches has to be handed over where he stands.
  for (const char* guest : {"slime", "bee", "slime"}) {
    Spawn(guest, place + Engine::Vector3(0.5f, -2, 0));
    Pass(6);
  }
  EXPECT_EQ(quests.state(), State::Complete);
}

}  // namespace
}  // namespace Kelbo

/*
 * Plays raid levels inside a running game and checks what they hold, how they are lost, won and
 * paid for, and when a boss stays away. The fixture hands a level over by writing its number into
 * the save, putting raid and save into CurrentRaid and travelling to the raid scene. The tests
 * then move the game on by frames, taps and kills, and read the outcome from CatchFSM, the bank
 * and that same shared save.
 */
#include <gmock/gmock.h>

#include "Catch/Ads/AdsManager.h"
#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Raids/RaidSequence.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Start/SceneTravel.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/Arenas.h"
#include "tests/Catch/ScreenGame.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

// Answers at once, as the test wants.
class FakeAds : public Engine::Component, public IAds {
 public:
  bool isComplete = true;
  std::vector<AdSource> requests;
  void OnCreated() override { AdsManager::Instance()->ForceDestroy(); }
  void RequestAd(AdType, AdSource source, std::function<void(bool)> onComplete) override {
    requests.push_back(source);
    onComplete(isComplete);
  }
};

struct RaidTest : testing::Test, WorldGame {
  // In the level of that number, from 0.
  RaidSequence& Enter(int level) {
    save->Edit()->node = level;
    const auto current = app.assets.Get<CurrentRaid>();
    current->data = raid;
    current->save = save;
    SceneTravel::LeaveWorld(CatchState::Raid, Scenes::CatchRaidSceneIndex, nullptr);
    // The scene change takes frames, and the RaidSequence is dereferenced without a check, so the
    // raid must be up by then.
    app.RunFrames(70);
    return *app.scenes.FindFirst<RaidSequence>();
  }
  // All that chance decides about a level.
  std::vector<std::string> Describe(int level) {
    // One flat list in floor order: the name of a floor, then an entry such as "3 crab" for a
    // spawner with maxObjects 3. Spawners without a prefab add nothing.
    std::vector<std::string> found;
    for (const auto& floor : Enter(level).floors()) {
      found.push_back(floor->name);
      for (const auto* spawner : floor->AllInChildren<RaidSpawner>(true))
        if (spawner->prefab)
          found.push_back(std::to_string(spawner->maxObjects) + " " + spawner->prefab->name);
    }
    return found;
  }
  void Tap(const char* name) {
    Engine::ScriptedInput touches(app.System<Engine::Input>());
    touches.Tap(Find(name)->ScreenCenter()).Finish();
    app.RunFrames(2);
  }

  std::shared_ptr<Raid> raid = app.assets.Get<Raid>("burrow");
  std::shared_ptr<const BuildingSave> save = std::make_shared<BuildingSave>();
};

TEST_F(RaidTest, TheSameLevelHoldsTheSameEachTime) {
  const auto first = Describe(0), seventh = Describe(7);
  EXPECT_GT(first.size(), 8u);
  EXPECT_EQ(Describe(0), first);
  EXPECT_EQ(Describe(7), seventh);
  EXPECT_NE(first, seventh);
}

TEST_F(RaidTest, LevelsGrowHarder) {
  // The pairs sit on both sides of a step: 2 and 3, then 6 and 7. Level 99 shows that Medium holds
  // far beyond the last step.
  for (const auto& [level, difficulty] : {std::pair(0, RaidDifficulty::VeryEasy),
                                          {2, RaidDifficulty::VeryEasy},
                                          {3, RaidDifficulty::Easy},
                                          {6, RaidDifficulty::Easy},
                                          {7, RaidDifficulty::Medium},
                                          {99, RaidDifficulty::Medium}}) {
    save->Edit()->node = level;
    EXPECT_EQ(raid->GetDifficulty(*save), difficulty) << level;
  }
}

TEST_F(RaidTest, AnAdSavesOncePerReason) {
  auto& ads = app.scenes.Active().Create("Ads").AddComponent<FakeAds>();
  // Enter changes the scene, and the reference to the fake is still used after that.
  ads.Object().SurviveLoads();
  // Level 0 is VeryEasy, so this is its limit. The 5 on the panel and the 18 played would make 23,
  // past the limit, yet the raid goes on; 2 more make 20 played, and it is lost.
  raid->raidTimes.Set(RaidDifficulty::VeryEasy, 20);
  Enter(0);
  Player().Kill();
  app.RunFrames(2);
  Pass(5);
  Tap("Go on");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Raid);
  EXPECT_EQ(Player().currHP(), Player().maxHP());
  Pass(18);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Raid) << "the time of the panel does not count";
  Pass(2);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Dead);
  Tap("Go on");
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Raid);
  Pass(29);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Raid);
  Player().Kill();
  app.RunFrames(2);
  // The first death has used up the offer for that reason, though the timer had its own in
  // between.
  EXPECT_FALSE(Find("Go on"));
  EXPECT_THAT(ads.requests, testing::ElementsAre(AdSource::RaidLoseDeath, AdSource::RaidLoseTimer));
  EXPECT_EQ(save->node, 0);
}

TEST_F(RaidTest, AnAdThatWasNotWatchedEndsTheLevel) {
  auto& ads = app.scenes.Active().Create("Ads").AddComponent<FakeAds>();
  ads.Object().SurviveLoads();
  ads.isComplete = false;
  Enter(0);
  Pass(1);
  Player().Kill();
  app.RunFrames(2);
  Tap("Go on");
  app.RunFrames(5);
  // A lost level is left behind as well: the save moves from 0 to 1.
  EXPECT_EQ(save->node, 1);
  EXPECT_EQ(app.scenes.Active().Path(), Scenes::Catch);
}

// The hold that the player left with is there again.
TEST_F(RaidTest, AFloorWithoutCreaturesIsClearedAndTheHoldIsKept) {
  Player().AddToCargo("creature-slime", 2);
  app.RunFrames(2);
  RaidSequence& sequence = Enter(0);
  EXPECT_TRUE(Player().currentCargo().IsEmpty());
  // Both steps are needed: this removes the creatures already there, and without the spawners
  // switched off new ones could take their place.
  for (auto* creature : app.scenes.FindAll<EnemyController>()) creature->Object().Destroy();
  for (const auto& floor : sequence.floors())
    for (auto* spawner : floor->AllInChildren<RaidSpawner>(true)) spawner->Object().SetActive(false);
  Pass(8);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::RaidWin);
  SceneTravel::ReturnToWorld();
  app.RunFrames(3);
  EXPECT_EQ(Player().currentCargo().At("creature-slime"), 2);
}

TEST_F(RaidTest, ATicketIsPaidForABurrowThatOpens) {
  const auto ticket = app.assets.Get<Currency>("raidTicket");
  const auto enter = [&] {
    for (auto* slot : app.scenes.FindAll<CatchBuildingSlot>())
      if (slot->guid == "place-burrow") {
        slot->buildingSave()->Edit()->placementTimestamp = 0;
        slot->GoToState();
      }
    app.RunFrames(2);
    Tap("Go down");
  };
  bank->Add(ticket, 1);
  const IdleNum tickets = bank->Get(ticket);
  // With this builder the entry fails halfway, and the balance must stay as it was. The real
  // builder is put back below, and the same steps then cost one ticket.
  app.scenes.Declare(Scenes::CatchRaid, [](Engine::Scene&) { throw Engine::Error("It is broken."); });
  enter();
  ReachHub();
  EXPECT_EQ(bank->Get(ticket), tickets);
  app.scenes.Declare(Scenes::CatchRaid, Scenes::BuildCatchRaid);
  enter();
  EXPECT_EQ(bank->Get(ticket), tickets - 1);
}

// ---- Whether the boss is there

TEST_F(RaidTest, ABossGoesForGoodOnceItsRewardWasEarned) {
  const auto& node = *app.assets.Get<MiniBossNode>("king");
  const auto reward = node.bossData->reward;
  const auto& verifier = app.scenes.Active().Create("Verifier").AddComponent<MiniBossSlotVerifier>();
  EXPECT_TRUE(verifier.ShouldSlotExist(node));
  bank->Add(reward, 1);
  EXPECT_FALSE(verifier.ShouldSlotExist(node));
  // The balance is as before the reward, so from here on the bank cannot tell that it was earned;
  // the cost paid on the ship has to.
  bank->Spend(reward, 1);

  const ShipComponentTier& golden = app.assets.Get<ShipComponent>("sail")->tiers[1];
  ASSERT_EQ(golden.unlockCosts.back().currency, reward) << "the ship needs it";
  EXPECT_TRUE(verifier.ShouldSlotExist(node));
  // Costs are marked by index, so this is the last one, whose currency was asserted above.
  golden.MarkCostPaid(int(golden.unlockCosts.size()) - 1);
  EXPECT_FALSE(verifier.ShouldSlotExist(node));
}

}  // namespace
}  // namespace Kelbo

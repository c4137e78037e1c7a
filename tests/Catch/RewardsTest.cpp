/*
 * Checks that progress survives from one run of the game to the next, above all where the first
 * run is cut off. A row of the table earns a reward in a first game, whose save folder is copied
 * while that game still runs; a second game then starts on the copy and must show the reward as
 * claimed, with the same balances. The other tests do the same for a bridge on its way, and let a
 * second game take over the folder of one that ended.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/Quests/DailyQuestManager.h"
#include "Catch/Raids/Raid.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Start/SceneTravel.h"
#include "Catch/Weather/WeatherData.h"
#include "Catch/Weather/WeatherPanels.h"
#include "Catch/Weather/WeatherSave.h"
#include "tests/Catch/ScreenGame.h"

namespace Kelbo {
namespace {

// What the player has read is his, also where the program is killed right there; and it comes once.
struct Reward {
  const char* panel;
  CatchState state;
  std::function<void(ScreenGame&)> earn;
  std::function<bool(ScreenGame&)> isClaimed;  // in the next run
};

void EnterHub(ScreenGame& game) {
  for (const char* area : {"woods", "shore", "heights"}) game.app.assets.Get<AreaData>(area)->Unlock();
  game.app.RunFrames(5);
  game.Go(CatchState::Hub);
}
// Looked up in the store at each call, so the second run sees what it loaded itself and not an
// object of the first.
std::shared_ptr<const BuildingSave> Burrow(ScreenGame& game) {
  const auto raid = game.app.assets.Get<Raid>("burrow");
  return SaveLoadController::Get<BuildingDataStore>()->GetData("place-burrow", *raid);
}
std::shared_ptr<CatchQuest> FindQuestWithChest(ScreenGame& game) {
  for (const auto& quest : game.app.assets.Get<CatchQuestList>("meadow")->quests)
    if (quest->chest) return quest;
  return nullptr;
}

const Reward rewards[] = {
    {"the chest of a day", CatchState::Chest, [](auto&) { DailyQuestManager::Instance()->ClaimDailyChest(); },
     [](auto&) { return DailyQuestManager::Instance()->HasClaimedDailyChest(); }},
    {"the large chest", CatchState::Chest,
     [](auto&) {
       // Claiming takes the count from 15 back to 0. If the claim were lost with the first run,
       // the next one would not find 0 here.
       DailyQuestManager::Instance()->save()->Edit()->totalCompleted = 15;
       DailyQuestManager::Instance()->ClaimMegaChest();
     },
     [](auto&) { return DailyQuestManager::Instance()->save()->totalCompleted == 0; }},
    {"the chest of a quest", CatchState::Chest,
     [](ScreenGame& game) {
       auto& quests = *CatchQuestManager::Instance();
       while (quests.currentQuest() != FindQuestWithChest(game)) quests.ForceSkipQuest();
       // The flag is raised only once the right quest is current, and the frames let the manager
       // notice it before the claim.
       quests.completeCurrentQuest = true;
       game.app.RunFrames(2);
       quests.ClaimCurrentQuest();
     },
     [](ScreenGame& game) {
       auto& quests = *CatchQuestManager::Instance();
       // The claimed quest may still be the current one after the restart. The flag is raised in
       // that case alone, so that a later quest is not completed by mistake.
       quests.completeCurrentQuest = quests.currentQuest() == FindQuestWithChest(game);
       game.app.RunFrames(3);
       return SaveLoadController::Get<CatchQuestSave>()->IsCompleted(*FindQuestWithChest(game));
     }},
    {"the chest of a weather", CatchState::Chest,
     [](ScreenGame& game) {
       const auto rain = game.app.assets.Get<WeatherData>("rain");
       game.app.assets.Get<CurrentWeather>()->current = rain;
       SaveLoadController::Get<WeatherSave>()->GetLevelData(*rain)->Edit()->level = rain->maxLevel();
       CatchFSM::ChangeState(CatchState::WeatherXP);
       game.app.scenes.FindFirst<WeatherXPPanel>()->ClaimFinalReward();
     },
     [](ScreenGame& game) {
       const auto rain = game.app.assets.Get<WeatherData>("rain");
       return SaveLoadController::Get<WeatherSave>()->GetLevelData(*rain)->claimedFinalReward;
     }},
    {"the wheel", CatchState::Buffs,
     [](ScreenGame& game) {
       // With the same buff in all places, it does not matter where the wheel stops.
       std::ranges::fill(game.app.assets.Get<BuffWheelConfig>()->buffs,
                         game.app.assets.Get<PlayerBuff>("wood"));
       game.Tap("Lucky wheel");
       game.Tap("Turn the wheel for free");
     },
     [](auto&) { return PlayerBuffHandler::Instance()->buffsRemaining() == 2; }},
    {"a burrow", CatchState::RaidWin,
     [](ScreenGame& game) {
       const auto current = game.app.assets.Get<CurrentRaid>();
       current->data = game.app.assets.Get<Raid>("burrow");
       current->save = Burrow(game);
       SceneTravel::LeaveWorld(CatchState::Raid, Scenes::CatchRaidSceneIndex, nullptr);
       game.app.RunFrames(70);
       CatchFSM::ChangeState(CatchState::RaidWin);
     },
     [](ScreenGame& game) { return Burrow(game)->node == 1; }},
};

TEST(RewardsTest, WhatWasReadIsKeptByWhoeverClosesTheGameThere) {
  for (const Reward& reward : rewards) {
    // Two folders, because whatever the first game writes as it ends goes to its own and leaves
    // the copy as it was at the kill.
    Engine::TemporaryFolder folder, killed;
    std::vector<std::string> before, owned;
    const auto list = [](ScreenGame& game) {
      std::vector<std::string> balances;
      for (const auto& currency : game.bank->currencies())
        if (!currency->isGenerated)
          balances.push_back(currency->title + " " + game.bank->Get(currency).ToString());
      return balances;
    };
    {
      ScreenGame game(folder.path);
      game.Start();
      EnterHub(game);
      // Taken after the areas were unlocked, so that a difference from here on comes from the
      // reward.
      before = list(game);
      reward.earn(game);
      game.app.RunFrames(3);
      ASSERT_EQ(CatchFSM::currentState(), reward.state) << reward.panel;
      owned = list(game);
      EXPECT_NE(owned, before) << reward.panel;
      // As it lies on the disk at this moment.
      std::filesystem::copy(folder.path, killed.path, std::filesystem::copy_options::recursive);
    }
    ScreenGame game(killed.path);
    game.Start();
    EnterHub(game);
    // This comes before the balances are compared, since the check may run frames and complete a
    // quest; a reward paid twice would then show up in the list.
    EXPECT_TRUE(reward.isClaimed(game)) << reward.panel;
    EXPECT_EQ(list(game), owned) << reward.panel;
  }
}

// The level was read, and its bridge was on the way.
TEST(RewardsTest, ABridgeThatWasEarnedIsBuiltInTheNextRun) {
  const Engine::TemporaryFolder folder, killed;
  {
    ScreenGame game(folder.path);
    game.Start();
    game.ReachTheWoods();
    game.app.RunFrames(30);
    // The area must still be locked when the copy is made, or the next run would just load it as
    // unlocked and prove nothing about the bridge.
    EXPECT_FALSE(game.app.assets.Get<AreaData>("woods")->isUnlocked());
    std::filesystem::copy(folder.path, killed.path, std::filesystem::copy_options::recursive);
  }
  ScreenGame game(killed.path);
  game.Start();
  game.app.RunFrames(60 * 12);
  EXPECT_TRUE(game.app.assets.Get<AreaData>("woods")->isUnlocked());
}

// The basket is saved in each frame, the place only now and then.
TEST(RewardsTest, WhatTheShipTakesAtTheStartCountsForTheQuest) {
  const Engine::TemporaryFolder folder;
  {
    ScreenGame game(folder.path);
    game.Start();
    CatchQuestManager::Instance()->ForceSkipQuest();
    // The player is put 8 away from the ship, so that the two creatures are still in the hold when
    // the first run ends.
    const Engine::Vector3 ship = StateOf<AIBlackboard>()->basePosition;
    PlayerController::Instance()->OnSpawn(ship + Engine::Vector3(0, -8, 0));
    PlayerController::Instance()->AddToCargo("creature-slime", 2);
    game.app.RunFrames(5);
    // No frame runs after this, so the saved place stays at the ship although the player stands
    // elsewhere. The next run thus begins there with a full hold, and the 2 creatures must be
    // counted.
    PlayerPositionSaver::SavePosition(ship);
  }
  ScreenGame game(folder.path);
  game.Start();
  game.app.RunFrames(60);
  EXPECT_TRUE(PlayerController::Instance()->currentCargo().IsEmpty());
  EXPECT_EQ(CatchQuestManager::Instance()->progress(), 2);
}

}  // namespace
}  // namespace Kelbo

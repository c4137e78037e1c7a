/*
 * Plays whole games through a bot and checks that their levels can be won when chosen from the
 * menu, replayed, or entered as the next one after a win or a loss. A table says what to take in
 * each game and where to go. The fixture looks up controller and menu afresh at each use; Choose
 * and GoOn enter a level and wait in Begins until it runs, then Win or Lose ends it. Two further
 * tests follow the gardens in order and count how often a card covers the end.
 */
#include <gtest/gtest.h>

#include "App/Cards/Plome.h"
#include "App/LevelMenu.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/RoomManager.h"
#include "Storage/GameValues.h"
#include "tests/Games/Bot.h"

namespace Kelbo {
namespace {

// What one takes in a game, and where one goes with it; the first that is there counts.
struct Aims {
  const char *guid, *name;
  // Treasures are tried in this order at each thought, goals in turn from one thought to the next.
  // Goals count only while no treasure is found.
  std::vector<const char*> treasures, goals;
  const char* dangerousValue = nullptr;  // lost once it is 1
};
// gtest finds this through the namespace of Aims and prints the name in its reports; without it, a
// parameter would show as raw bytes.
void PrintTo(const Aims& game, std::ostream* out) { *out << game.name; }

const Aims AllAims[] = {{"6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01", "StarGarden", {"Star"}, {"Way out"}},
                        {"7c41e9b2-0d5a-4f83-a6c7-91be3d20f507",
                         "HungryMonster",
                         {"Sweet"},
                         {"Monster", "Cave portal", "Home portal"}},
                        {"a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803", "SkyRoad", {}, {"Crown", "Portal"}},
                        {"95d8f3a4-6be1-4c27-b05d-2c8e71a9f408",
                         "SnowRocket",
                         {"Wheel", "Gear", "Key", "Fuel"},
                         {"Rocket", "Cave portal", "Garden portal"},
                         "cold"},
                        {"d2c70b5e-3a86-4f19-8e24-7b95c1f6e804", "CastleTown", {"Gem"}, {"Crown"}},
                        {"3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02", "GhostNight", {}, {}},
                        {"d3c5a0e6-2b7f-4f19-8c64-1a9e57d0b804", "HedgeMaze", {"Apple"}, {"Golden crown"}},
                        {"e8b1f4d7-6a3c-4d52-9e07-c2f5813a6b05", "LavaTower", {}, {"Crown"}},
                        {"b91f6c3e-58d2-4e7a-9c40-6d2a7e1f5b06", "AppleGardens", {"Apple"}, {}}};

// Begins games as their panels offer it, and takes short ways to their ends.
class LevelMenuTest : public testing::TestWithParam<Aims> {
 protected:
  GameController& Game() const { return *bot.app.assets.Get<GameControllerReference>()->Reference(); }
  LevelMenu& Menu() const { return *bot.app.scenes.FindFirst<LevelMenu>(true); }

  void Win() {
    const std::vector<const char*>&treasures = GetParam().treasures, &goals = GetParam().goals;
    // Lives outside the thought, so the goals rotate. With three goals and only the second one
    // there, the first thought tries 0 and 1 and leaves 2 here; the following thought starts with
    // the third.
    size_t next = 0;
    bot.Wait(1.2f);  // portals open a second after the start
    bot.Play(
        30,
        [&] {
          bot.Heal();
          for (const char* treasure : treasures)
            if (const Instance* found = bot.Nearest(treasure)) return bot.Put(Bot::PlaceOf(*found));
          for (size_t tried = 0; tried < goals.size(); ++tried)
            if (const Instance* found = bot.Nearest(goals[next++ % goals.size()])) return GoTo(*found);
          if (goals.empty() && treasures.empty()) Game().GetGame().AddTime(1, 1);  // it is won by waiting
        },
        8);
    EXPECT_TRUE(bot.HasWon());
    bot.Wait(1.5f);  // until the panel offers more
  }

  // Whoever stands in a portal already has to come anew.
  void GoTo(const Instance& goal) {
    const Engine::Vector3 place = Bot::PlaceOf(goal);
    // Within 1 of the goal the bot is put 2 to the right, so the next thought finds it outside and
    // puts it onto the goal again.
    const bool isThere = Engine::Vector3::Distance(place, bot.Place()) < 1;
    bot.Put(isThere ? place + Engine::Vector3::Right * 2 : place);
  }

  void Lose() {
    if (const char* value = GetParam().dangerousValue) {
      bot.Wait(1);
      bot.app.assets.Get<GameValues>()->SetValue(value, 1);
    } else {
      Game().GetGame().LoseGameOrLoadCheckpoint();
    }
    bot.Wait(2);
    EXPECT_TRUE(bot.HasLost());
  }

  std::vector<Engine::Button*> Levels() const {
    return Menu().container->AllInChildren<Engine::Button>(true);
  }

  void Choose(size_t level) {
    // No level buttons means there is nothing to choose from, and the same game is played again.
    if (Levels().empty()) {
      bot.Tap("Play again");
    } else {
      Menu().ShowAllLevels();
      // The buttons are asked for again once all levels are shown; at() throws if the level is not
      // among them.
      Levels().at(level)->Click();
    }
    ASSERT_TRUE(Begins());
  }

  // Where there is another one.
  bool GoOn() {
    if (!Menu().buttonNextLevel->IsActive()) return false;
    Menu().buttonNextLevel->GetComponent<Engine::Button>()->Click();
    return Begins();
  }

  bool Begins() {
    bot.Wait(0.2f);
    // Polls up to 50 times, about 5 seconds at most, and goes on as soon as the game runs.
    for (int i = 0; i < 50 && Game().GetState() != RunState::Running; ++i) bot.Wait(0.1f);
    return Game().GetState() == RunState::Running;
  }

  Bot bot{GetParam().guid, std::string("levels-") + GetParam().name};
};

TEST_P(LevelMenuTest, EachLevelCanBeWonWhateverWasBefore) {
  Lose();
  // A game without level buttons still gets one round. The type is spelled out because size() and
  // the literal 1 differ in type, and std::max could not deduce one.
  for (size_t level = 0; level < std::max<size_t>(Levels().size(), 1); ++level) {
    SCOPED_TRACE("Level " + std::to_string(level + 1));
    const auto play = [&](const char* when, bool isNext = false) {
      SCOPED_TRACE(when);
      if (isNext && !GoOn()) return;
      if (!isNext) Choose(level);
      Win();
    };
    play("after a loss");
    play("after a win");
    play("as the next after a win", true);
    // A next level may have been played just before, so this goes back to the one under test.
    Choose(level);
    Lose();
    play("as the next after a loss", true);
  }
}

// Each row of AllAims becomes a test of its own with a fresh fixture and bot.
INSTANTIATE_TEST_SUITE_P(, LevelMenuTest, testing::ValuesIn(AllAims));

// Whoever goes on by himself sees the same levels as he who chooses "Next".
TEST(AppleGardensTest, LeadFromLevelToLevel) {
  Bot bot("b91f6c3e-58d2-4e7a-9c40-6d2a7e1f5b06", "gardens");
  const auto& rooms = StateOf<GameControllerReference>()->Reference()->roomManager;
  std::vector<int> way;
  bot.Play(
      60,
      [&] {
        const int level = rooms->CurrentWorld()->Position().x;
        // Notes a level only when it changes: 0, 0, 1, 1 gives 0, 1. A return to an earlier level
        // would add an entry and fail the comparison below.
        if (way.empty() || way.back() != level) way.push_back(level);
        bot.Heal();
        if (const Instance* apple = bot.Nearest("Apple")) bot.Put(Bot::PlaceOf(*apple));
      },
      8);
  EXPECT_TRUE(bot.HasWon());
  std::vector<int> levels;
  for (const auto& world : rooms->GetWorlds())
    if (world->Position().y == 0) levels.push_back(world->Position().x);
  std::ranges::sort(levels);
  EXPECT_EQ(way, levels);
}

// Coming back, it would take the touch that was meant for "Play again".
TEST(WonCardTest, CoversTheEndOnce) {
  Bot bot("d2c70b5e-3a86-4f19-8e24-7b95c1f6e804", "won-card");
  GameController& game = *bot.app.assets.Get<GameControllerReference>()->Reference();
  game.GetGame().AddScore(45);  // there are further cards
  bot.Wait(0.2f);
  game.WinGame();
  int times = 0;
  for (bool isCovered = false, was = false; bot.app.clock.Time() < 9; was = isCovered) {
    bot.Wait(0.1f);
    isCovered = bot.app.scenes.FindFirst<GameCollectedScreen>() != nullptr;
    // Counts only the change from uncovered to covered: a card that stays counts once, one that
    // goes and comes back counts twice.
    times += isCovered && !was;
  }
  EXPECT_EQ(times, 1);
}

}  // namespace
}  // namespace Kelbo

/*
 * Plays each sample game and template from start to end with a bot, to show that it can be won
 * and, for the samples, also lost. Each test hands the bot a function that is called again and
 * again as its thought: it looks at what is there now and sets a walk, a jump or a key press. What
 * must outlast one thought, such as a counter or a chosen goal, lives in the test or in a small
 * helper object. ExpectWin and ExpectLoss then check the end and that the bot has no complaints.
 */
#include <gtest/gtest.h>

#include <set>
#include <typeindex>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/World.h"
#include "tests/Games/Bot.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// The result is checked at once; the picture waits 1.5 seconds more.
void ExpectWin(Bot& bot) {
  EXPECT_TRUE(bot.HasWon());
  EXPECT_EQ(bot.Complaints(), "");
  bot.Wait(1.5f);
  bot.TakePicture("won");
}

void ExpectLoss(Bot& bot) {
  EXPECT_TRUE(bot.HasLost());
  EXPECT_EQ(bot.Complaints(), "");
  bot.Wait(1.5f);
  bot.TakePicture("lost");
}

// ---- Star Garden

constexpr auto StarGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";

TEST(StarGardenTest, IsWonWithAllStarsAtTheGate) {
  Bot bot(StarGarden, "star-garden");
  bot.TakePicture("start");
  const size_t all = bot.All("Star").size();
  bot.PlayToWin(
      240,
      [&] {
        // Half is a whole number: of 18 stars, this holds while 9 are left.
        if (bot.All("Star").size() == all / 2) bot.TakePicture("middle");
        const Instance* goal = bot.Nearest("Star");
        if (!goal) goal = bot.Nearest("Way out");
        bot.WalkTo(Bot::PlaceOf(*goal), {"Slime"});
      },
      5);
  ExpectWin(bot);
  // Slimes let the winner be.
  const Game& game = bot.app.assets.Get<GameControllerReference>()->Reference()->GetGame();
  // Hearts are filled first and read before the bot is put onto a slime, so a single bite would
  // show as a difference.
  bot.Heal();
  const float hearts = game.PlayerHealth();
  bot.Put(Bot::PlaceOf(*bot.Nearest("Slime")));
  bot.Wait(1);
  EXPECT_EQ(game.PlayerHealth(), hearts);
}

// They hurt when they begin to touch, so it steps back now and then.
auto SeekSlimes(Bot& bot) {
  // The counter belongs to the returned function, so each call of SeekSlimes starts a new rhythm:
  // of 12 thoughts, 9 go towards the slime and 3 (remainders 9, 10 and 11) away from it. The bot
  // is held by reference and must outlive the function.
  return [&bot, thoughts = 0]() mutable {
    const Vector3 slime = Bot::PlaceOf(*bot.Nearest("Slime"));
    if (++thoughts % 12 < 9) return bot.WalkTo(slime);
    if (!bot.All("Jump").empty()) bot.Jump();
    bot.Walk(bot.Place() - slime);
  };
}

TEST(StarGardenTest, IsLostAmongSlimes) {
  Bot bot(StarGarden, "star-garden");
  bot.Play(240, SeekSlimes(bot), 5);
  ExpectLoss(bot);
  // Another try.
  bot.Tap("Play again");
  bot.Wait(0.5f);
  EXPECT_FALSE(bot.HasLost());
  // All stars are back, even if some were taken in passing during the lost try.
  EXPECT_EQ(bot.All("Star").size(), 18u);
  bot.Play(240, SeekSlimes(bot), 5);
  EXPECT_TRUE(bot.HasLost());
}

// ---- Ghost Night

constexpr auto GhostNight = "3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02";

// How near the ghosts would come on a way with a turn, and how far from a light it ends.
float Foresee(const std::function<bool(Vector3)>& isFree, Vector3 place, Vector3 way, Vector3 then,
              std::vector<Vector3> ghosts, Vector3 light) {
  constexpr float seconds = 0.25f, ownSpeed = 5.5f, ghostSpeed = 2.8f;
  // Ghosts farther than 3 do not count, so among ways that keep this distance the light decides.
  float nearest = 3;
  for (int step = 0; step < 14; ++step) {
    const Vector3 next = place + (step < 4 ? way : then) * (ownSpeed * seconds);
    if (isFree(next)) place = next;
    for (Vector3& ghost : ghosts) {
      ghost += (place - ghost).Normalized() * (ghostSpeed * seconds);
      nearest = std::min(nearest, Vector3::Distance(ghost, place));
    }
  }
  // Distance to ghosts weighs far more than the light: a ghost kept at 3 with the light 10 away
  // gives 30 - 3 = 27, while a ghost at 2.5 with the light reached gives only 25.
  return nearest * 10 - Vector3::Distance(place, light) * 0.3f;
}

void FleeFrom(Bot& bot, const char* enemy, const char* treasure) {
  std::vector<Vector3> ghosts;
  for (const Instance* ghost : bot.All(enemy)) ghosts.push_back(Bot::PlaceOf(*ghost));
  const Instance* light = bot.Nearest(treasure);
  // All four corners of a square 0.8 wide must lie on ground of height 0. Where there is no ground
  // at all, the empty value also differs from 0 and blocks the way.
  const auto isFree = [&](Vector3 place) {
    constexpr float radius = 0.4f;
    for (const float x : {-radius, radius})
      for (const float z : {-radius, radius})
        if (bot.GroundAt(place + Vector3(x, 0, z)) != 0) return false;
    return true;
  };
  const auto wayAt = [](int eighth) {
    const float angle = float(eighth) * Engine::Pi / 4;
    return Vector3(std::cos(angle), 0, std::sin(angle));
  };
  Vector3 best;
  float most = -1e9f;
  // Tries 8 first ways with 8 second ways each: i = 19 goes by eighth 2 first and turns to eighth
  // 3. Only the first way is walked, since the next thought plans anew.
  for (int i = 0; i < 64; ++i) {
    const Vector3 way = wayAt(i / 8);
    const float worth =
        Foresee(isFree, bot.Place(), way, wayAt(i % 8), ghosts, light ? Bot::PlaceOf(*light) : Vector3());
    // Must come before most is raised, or the comparison would never hold. Equal plans keep the
    // earlier way.
    if (worth > most) best = way;
    most = std::max(most, worth);
  }
  bot.Walk(best);
}

TEST(GhostNightTest, IsWonByWhoKeepsAwayUntilMorning) {
  Bot bot(GhostNight, "ghost-night");
  bot.TakePicture("start");
  int thoughts = 0;
  bot.PlayToWin(
      150,
      [&] {
        FleeFrom(bot, "Ghost", "Magic light");
        if (++thoughts == 300) bot.TakePicture("middle");
      },
      4);
  ExpectWin(bot);
}

TEST(GhostNightTest, IsLostByWhoStandsStill) {
  Bot bot(GhostNight, "ghost-night");
  bot.Play(110, [] {});
  ExpectLoss(bot);
}

// ---- Sky Road

constexpr auto SkyRoad = "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803";

// Looks only at the nearest one, and only to the right: with a distance of 1.4, spikes 1.2 ahead
// count, and the same spikes 0.2 behind do not.
bool IsNear(Bot& bot, const char* entity, float distance) {
  const Instance* found = bot.Nearest(entity);
  if (!found) return false;
  const Vector3 way = Bot::PlaceOf(*found) - bot.Place();
  return way.x > 0 && way.x < distance && std::abs(way.y) < 1.5f;
}

// Runs to the right and jumps over all that is in the way. Lifts carry it up.
void RunRight(Bot& bot) {
  const Vector3 place = bot.Place();
  // No ground becomes -9, so the checks against -5 below mean "over a gap".
  const int ground = bot.GroundAt(place).value_or(-9);
  const Instance* lift = bot.Nearest("Lift");
  if (lift && std::abs(Bot::PlaceOf(*lift).x - place.x) < 5) {
    const Vector3 way = Bot::PlaceOf(*lift) - place;
    // Close to the middle it stands still, or it would sway to and fro on the lift.
    const Vector3 toLift = std::abs(way.x) > 0.3f ? Vector3(way.x, 0, 0) : Vector3();
    const float floor = Bot::PlaceOf(*lift).y + 0.9f;  // where one stands on it
    const int goal = bot.GroundAt(Bot::PlaceOf(*lift) + Vector3::Right * 3).value_or(0);
    const bool isOverIt = std::abs(way.x) < 2 && place.y > floor - 1.1f && ground < -5;
    // Rides on until the lift is at most 1.2 below the ground beyond it: with ground at 4, until
    // floor is 2.8. After that the code below jumps off to the right.
    if (isOverIt && floor < float(goal) - 1.2f) return bot.Walk(toLift);
    // Before the lift, it steps on only while floor is within half a unit of its own ground, and
    // otherwise waits. Once in the air over the gap, it steers for the lift at whatever height
    // that is.
    if (!isOverIt && way.x > 0 && way.x < 3.2f)
      return bot.Walk(ground < -5 || std::abs(floor - float(ground)) < 0.5f ? toLift : Vector3());
  }
  // Down onto what is below, if it ends soon.
  if (bot.IsFalling() && ground > -5 && float(ground) < place.y && !bot.GroundAt(place + Vector3::Right * 2))
    return bot.Walk({});
  // Looks 0.9 ahead. From ground 3 it jumps up to 4, walks down to 1, and jumps over a missing
  // ground or one at 0, which is more than 2 lower.
  const auto next = bot.GroundAt(place + Vector3::Right * 0.9f);
  if (!next || *next > ground || *next < ground - 2 || IsNear(bot, "Spikes", 1.4f) ||
      IsNear(bot, "Slime", 2.2f))
    bot.Jump();
  bot.Walk(Vector3::Right);
}

// Jumps only up steps, and lets go over the gap: a slime may have thrown it there. Each
// fall takes a heart.
void RunIntoTheGap(Bot& bot) {
  bot.Play(120, [&] {
    if (!bot.GroundAt(bot.Place())) return bot.Walk({});
    const Vector3 ahead = bot.Place() + Vector3::Right;
    // An empty value is less than any number, so a gap ahead causes no jump and the bot runs into
    // it.
    if (bot.GroundAt(ahead) > int(bot.Place().y)) bot.Jump();
    bot.Walk(Vector3::Right);
  });
}

TEST(SkyRoadTest, IsWonAtTheCrown) {
  Bot bot(SkyRoad, "sky-road");
  bot.TakePicture("start");
  int thoughts = 0;
  bot.PlayToWin(240, [&] {
    RunRight(bot);
    if (++thoughts == 350) bot.TakePicture("middle");
  });
  ExpectWin(bot);
}

TEST(SkyRoadTest, IsLostInTheFirstGap) {
  Bot bot(SkyRoad, "sky-road");
  RunIntoTheGap(bot);
  ExpectLoss(bot);
}

// ---- Castle Town

constexpr auto CastleTown = "d2c70b5e-3a86-4f19-8e24-7b95c1f6e804";

// Waits beside the lift until it is down, rides up, and leaves it over the battlements.
void TakeLift(Bot& bot) {
  const Vector3 lift = Bot::PlaceOf(*bot.Nearest("Lift")), place = bot.Place();
  // Leaves out the height, so a lift far above still counts as near.
  const Vector3 way(lift.x - place.x, 0, lift.z - place.z);
  // Standing on it comes first, or the checks below would send the rider back. It keeps to the
  // middle while riding and walks forward off the lift above 4.9.
  if (way.Length() < 1.5f && place.y > lift.y + 0.1f)
    return bot.Walk(place.y > 4.9f ? Vector3::Forward : way.Length() > 0.3f ? way : Vector3());
  // The meeting point lies 2 before the lift, outside its own place.
  if (way.Length() > 3) return bot.WalkTo(lift - Vector3(0, 0, 2), {"Slime"});
  // While the lift is up, the bot backs off if nearer than 2 and stands still from there on; only
  // a lift at 0.6 or lower is boarded.
  if (lift.y > 0.6f) return bot.Walk(way.Length() < 2 ? way * -1 : Vector3());
  bot.Jump();
  bot.Walk(way);
}

TEST(CastleTownTest, IsWonWithTheCrownOnTheRoof) {
  constexpr float roof = 4, castle = 28;  // how high, and where it begins
  Bot bot(CastleTown, "castle-town");
  bot.TakePicture("start");
  const size_t all = bot.All("Gem").size();
  bot.PlayToWin(
      240,
      [&] {
        const auto gems = bot.All("Gem");
        if (gems.size() == all / 2) bot.TakePicture("middle");
        if (gems.size() == 2) bot.TakePicture("roof");
        const Instance* goal = gems.empty() ? bot.Nearest("Crown") : bot.Nearest("Gem");
        // A gem below the roof replaces the nearest one, which saves riding up and down in
        // between. Of several, the last in the list is taken.
        for (const Instance* gem : gems)
          if (Bot::PlaceOf(*gem).y < roof) goal = gem;  // the streets first
        const Vector3 place = bot.Place(), end = Bot::PlaceOf(*goal);
        const bool isUp = place.y > roof - 0.2f && place.z > castle;
        // Bot and goal on the same level: walk there. Otherwise it walks back off the roof, or
        // takes the lift up.
        if (isUp == (end.y > roof - 0.2f))
          bot.WalkTo(end, {"Slime"});
        else
          isUp ? bot.Walk(Vector3::Back) : TakeLift(bot);
      },
      3);
  ExpectWin(bot);
}

TEST(CastleTownTest, IsLostAmongSlimes) {
  Bot bot(CastleTown, "castle-town");
  bot.Play(240, SeekSlimes(bot), 5);
  ExpectLoss(bot);
}

// ---- Hedge Maze

// The nearest one; keeps to it, or it would turn round and round between two.
class Picker {
 public:
  explicit Picker(Bot& bot) : _bot(bot) {}

  // Knows its choice again by place, within 0.1, so it suits things that stand still and needs no
  // pointer kept between thoughts. Once the chosen one is gone, the nearest takes its turn; with
  // none left the result is null.
  const Instance* Choose(const char* entity) {
    for (const Instance* each : _bot.All(entity))
      if (Vector3::Distance(Bot::PlaceOf(*each), _chosen) < 0.1f) return each;
    const Instance* nearest = _bot.Nearest(entity);
    if (nearest) _chosen = Bot::PlaceOf(*nearest);
    return nearest;
  }

 private:
  Bot& _bot;
  Vector3 _chosen;
};

constexpr auto HedgeMaze = "d3c5a0e6-2b7f-4f19-8c64-1a9e57d0b804";

TEST(HedgeMazeTest, IsWonWithAllApples) {
  Bot bot(HedgeMaze, "hedge-maze");
  bot.TakePicture("start");
  const size_t all = bot.All("Apple").size();
  Picker picker(bot);
  bot.PlayToWin(
      140,
      [&] {
        if (bot.All("Apple").size() == all / 2) bot.TakePicture("middle");
        const Instance* goal = picker.Choose("Apple");
        // The crown may not be found either, and then this thought changes nothing.
        if (!goal) goal = bot.Nearest("Golden crown");
        if (goal) bot.WalkTo(Bot::PlaceOf(*goal), {"Bee"});
      },
      5);
  ExpectWin(bot);
}

TEST(HedgeMazeTest, IsLostWhenTheTimeIsUp) {
  Bot bot(HedgeMaze, "hedge-maze");
  bot.Play(110, [] {});
  ExpectLoss(bot);
}

// ---- Lava Tower

constexpr auto LavaTower = "e8b1f4d7-6a3c-4d52-9e07-c2f5813a6b05";

// To the nearest ledge that is a jump higher, and on to the crown.
void ClimbUp(Bot& bot) {
  const Vector3 place = bot.Place();
  // A rising jump is left alone, and the way set at take-off goes on.
  if (!bot.IsFalling()) return;  // goes on through the air
  if (!bot.PieceAt(place - Vector3::Up * 0.2f)) {
    // Down onto what is below.
    if (bot.PieceAt(place - Vector3::Up * 1.2f)) bot.Walk({});
    return;
  }
  const Vector3 crown = Bot::PlaceOf(*bot.Nearest("Crown")) - place;
  // Less than 1 below the crown, no further ledge is needed.
  if (crown.y < 1) return bot.Walk({crown.x, 0, 0});
  // 99 stands for "no ledge found"; real ways are much shorter.
  float way = 99;
  // Rounding evens out small differences in standing height: from 3.02 it looks for pieces at 4.5.
  // Among the places from -7 to 6 the nearest wins, and of two equally near the left one.
  const float ledge = std::round(place.y) + 1.5f;
  for (float x = -7; x <= 6; ++x)
    if (bot.PieceAt({x, ledge, 0}) && std::abs(x - place.x) < std::abs(way)) way = x - place.x;
  if (way == 99) return bot.Walk({});  // it has broken, and grows again
  // Feels for a piece half a unit ahead and a little below the feet. Without one, it must jump now
  // even if the ledge is farther than 2.2.
  const bool isAtEdge = !bot.PieceAt(place + Vector3(way > 0 ? 0.5f : -0.5f, -0.2f, 0));
  if (std::abs(way) < 2.2f || isAtEdge) bot.Jump();
  bot.Walk({way, 0, 0});
}

TEST(LavaTowerTest, IsWonAtTheCrown) {
  Bot bot(LavaTower, "lava-tower");
  bot.TakePicture("start");
  int thoughts = 0;
  bot.PlayToWin(160, [&] {
    ClimbUp(bot);
    if (++thoughts % 250 == 0) bot.TakePicture("middle" + std::to_string(thoughts / 250));
  });
  ExpectWin(bot);
}

TEST(LavaTowerTest, IsLostByWhoStandsStill) {
  Bot bot(LavaTower, "lava-tower");
  bot.Play(60, [] {});
  ExpectLoss(bot);
  // The lava is down again.
  bot.Tap("Play again");
  bot.Wait(2);
  EXPECT_FALSE(bot.HasLost());
}

// ---- Apple Gardens

// Bees fly to and fro: whoever sees one come leaves its way, and waits until it has passed.
bool StepAside(Bot& bot, const char* enemy) {
  const auto isFree = [&](Vector3 place) {
    for (const float x : {-0.4f, 0.4f})
      for (const float z : {-0.4f, 0.4f})
        if (bot.GroundAt(place + Vector3(x, 0, z)) != 0) return false;
    return true;
  };
  // How near one comes within a second.
  const auto nearest = [&](Vector3 way) {
    float least = 9;
    Vector3 place = bot.Place();
    // Six steps ahead, its own of 0.55 each if free, while each enemy is taken to fly straight on
    // by 0.2 a step, 1.2 in all.
    for (int step = 1; step <= 6; ++step) {
      if (const Vector3 next = place + way * 0.55f; isFree(next)) place = next;
      for (const Instance* each : bot.All(enemy)) {
        const Vector3 there = Bot::PlaceOf(*each) + each->GetTransform().Forward() * (0.2f * float(step));
        // Ground other than 0 halfway between the two counts as a hedge, and an enemy behind it is
        // ignored.
        const bool isBehindHedge = bot.GroundAt((there + place) / 2) != 0;
        if (!isBehindHedge) least = std::min(least, Vector3::Distance(there, place));
      }
    }
    return least;
  };
  constexpr float safe = 1.2f;
  // An empty way means standing still: if nothing comes within 1.2 then, there is no need to step
  // aside.
  if (nearest({}) > safe) return false;
  Vector3 best;
  for (int i = 0; i < 8; ++i) {
    const float angle = float(i) * Engine::Pi / 4;
    const Vector3 way(std::cos(angle), 0, std::sin(angle));
    // Another way must be better by more than 0.05, so tiny gains do not change the direction. If
    // standing still gives 0.8, a way with 0.83 is passed over and one with 0.9 is taken.
    if (nearest(way) > nearest(best) + 0.05f) best = way;
  }
  bot.Walk(best);
  return true;
}

constexpr auto AppleGardens = "b91f6c3e-58d2-4e7a-9c40-6d2a7e1f5b06";

TEST(AppleGardensTest, IsWonInTheLastGarden) {
  Bot bot(AppleGardens, "apple-gardens");
  Picker picker(bot);
  int gardens = 0;
  size_t left = 0;
  bot.PlayToWin(
      200,
      [&] {
        const size_t apples = bot.All("Apple").size();
        // Apples only become fewer within a garden, so a rise means a new one: 0 to 5 is the
        // first, and after falling to 0, a rise to 6 is the second.
        if (apples > left) bot.TakePicture("garden" + std::to_string(++gardens));
        left = apples;
        // Stepping aside goes first. The check for apples keeps Choose from returning null here.
        if (!StepAside(bot, "Slime") && apples) bot.WalkTo(Bot::PlaceOf(*picker.Choose("Apple")));
      },
      5);
  EXPECT_GE(gardens, 4);
  ExpectWin(bot);
}

// Each bee stings once, and there are enough only in the last garden.
TEST(AppleGardensTest, IsLostByWhoMeetsAllBees) {
  Bot bot(AppleGardens, "apple-gardens");
  Picker picker(bot);
  bot.Play(
      240,
      [&] {
        const Instance* next = bot.Nearest("Slime");
        if (!next) next = picker.Choose("Apple");
        if (next) bot.WalkTo(Bot::PlaceOf(*next));
      },
      5);
  ExpectLoss(bot);
}

// ---- Hungry Monster

constexpr auto HungryMonster = "7c41e9b2-0d5a-4f83-a6c7-91be3d20f507";

// As on the sky road; it waits until bats are high enough, and goes to the monster when it
// comes back from the cave.
void RunBelowBats(Bot& bot, bool& hasBeenInCave) {
  const Instance* monster = bot.Nearest("Monster");
  // No monster in sight is taken as being in the cave. The flag belongs to the test and stays set,
  // so the monster becomes the goal as soon as it is seen again.
  hasBeenInCave |= !monster;
  if (hasBeenInCave && monster) return bot.Walk({Bot::PlaceOf(*monster).x - bot.Place().x, 0, 0});
  for (const Instance* bat : bot.All("Bat")) {
    const Vector3 way = Bot::PlaceOf(*bat) - bot.Place();
    // Stands still for a bat up to 2.2 ahead and less than 2.2 above: one 1.5 ahead and 1 higher
    // stops it, one 2.5 higher does not.
    if (way.x > 0 && way.x < 2.2f && way.y > -2 && way.y < 2.2f) return bot.Walk({});
  }
  RunRight(bot);
}

TEST(HungryMonsterTest, IsWonWithTwentySweets) {
  Bot bot(HungryMonster, "hungry-monster");
  bot.TakePicture("start");
  int thoughts = 0;
  bool hasBeenInCave = false;
  bot.PlayToWin(240, [&] {
    RunBelowBats(bot, hasBeenInCave);
    if (++thoughts % 300 == 0) bot.TakePicture("middle" + std::to_string(thoughts / 300));
  });
  ExpectWin(bot);
}

TEST(HungryMonsterTest, IsLostInTheFirstGap) {
  Bot bot(HungryMonster, "hungry-monster");
  // The monster does not eat from an empty bag.
  bot.Play(1.2f, [&] { bot.Walk(Vector3::Left); });
  bot.TakePicture("refused");
  EXPECT_FALSE(bot.HasWon());
  RunIntoTheGap(bot);
  ExpectLoss(bot);
}

// ---- Snow Rocket

constexpr auto SnowRocket = "95d8f3a4-6be1-4c27-b05d-2c8e71a9f408";

// Takes all parts that lie in a world before it goes to the next one.
class RocketBuilder {
 public:
  explicit RocketBuilder(Bot& bot) : _bot(bot) {}

  void Think() {
    const bool isHome = _bot.Nearest("Rocket");
    // A wheel at home means that the parts are back, so what was emptied before no longer holds.
    if (isHome && _bot.Nearest("Wheel")) _emptied.clear();  // it begins anew
    const std::string world = isHome ? "Home" : _bot.Nearest("Snowman") ? "Garden" : "Cave";
    const Instance* goal = nullptr;
    // There is no break, so a later part wins over an earlier one: with Gear and Fuel both there,
    // it goes for Fuel.
    for (const char* part : {"Wheel", "Gear", "Key", "Fuel"})
      if (const Instance* found = _bot.Nearest(part)) goal = found;
    // Must come before the fire can become the goal, as only a world without parts counts as
    // emptied. The insertion succeeds once per world, which gives one picture each.
    if (!goal && _emptied.insert(world).second) _bot.TakePicture(world);
    const Instance& fire = *_bot.Nearest("Campfire");
    ++_cold;
    if (Vector3::Distance(Bot::PlaceOf(fire), _bot.Place()) < 1.9f) _cold = 0;
    // After more than 110 thoughts away from a fire, warmth goes before parts. Within 1.9 of it
    // the count is 0 again and the parts are back in turn.
    if (_cold > 110) goal = &fire;
    // Away from home, the way back is the portal with the name of the world it is in.
    if (!goal) goal = _bot.Nearest(isHome ? NextGoal() : world + " portal");
    _bot.WalkTo(Bot::PlaceOf(*goal), {"Slime", "Snowball"});
  }

 private:
  // With only the cave emptied this gives "Garden portal"; with both emptied, the rocket.
  std::string NextGoal() const {
    for (const char* world : {"Cave", "Garden"})
      if (!_emptied.contains(world)) return std::string(world) + " portal";
    return "Rocket";
  }

  Bot& _bot;
  std::set<std::string> _emptied;
  int _cold = 0;  // thoughts since it was at a fire
};

TEST(SnowRocketTest, IsWonWithAllParts) {
  Bot bot(SnowRocket, "snow-rocket");
  bot.TakePicture("start");
  RocketBuilder builder(bot);
  bot.PlayToWin(
      240, [&] { builder.Think(); }, 5);
  ExpectWin(bot);
}

TEST(SnowRocketTest, IsLostByWhoStandsInTheCold) {
  Bot bot(SnowRocket, "snow-rocket");
  bot.Play(80, [] {});
  ExpectLoss(bot);
}

// ---- Other ways to lose

// Things hurt when they begin to touch: runs into the next one, back, and into it again.
void RunInto(Bot& bot, const char* danger, void (*search)(Bot&)) {
  const Instance* next = bot.Nearest(danger);
  if (!next || Vector3::Distance(Bot::PlaceOf(*next), bot.Place()) > 2.5f) return search(bot);
  const Vector3 way = Bot::PlaceOf(*next) - bot.Place();
  // Time is cut into half seconds, and every third one leads away: at 1.6 the slot is 3 and it
  // backs off, at 2.1 it is 4 and it runs in again.
  bot.Walk(int(bot.app.clock.Time() * 2) % 3 ? way : way * -1);
}

TEST(SampleGamesTest, AreLostByEachDanger) {
  constexpr struct {
    const char *guid, *name;
    void (*play)(Bot&);
  } ways[] = {{SkyRoad, "sky-road-spikes", [](Bot& bot) { RunInto(bot, "Spikes", RunRight); }},
              {HungryMonster, "hungry-monster-spikes", [](Bot& bot) { RunInto(bot, "Spikes", RunRight); }},
              {CastleTown, "castle-town-water", [](Bot& bot) { bot.Walk(Vector3::Back); }},
              {HedgeMaze, "hedge-maze-bees",
               [](Bot& bot) {
                 if (const Instance* bee = bot.Nearest("Bee")) bot.WalkTo(Bot::PlaceOf(*bee));
               }},
              {SnowRocket, "snow-rocket-slimes", [](Bot& bot) {
                 RunInto(bot, "Slime", [](Bot& bot) {
                   const Instance* goal = bot.Nearest("Slime");
                   bot.WalkTo(Bot::PlaceOf(goal ? *goal : *bot.Nearest("Cave portal")));
                 });
               }}};
  // Each danger gets its own bot, and the checks do not stop the loop, so one failure still lets
  // the others be played.
  for (const auto& way : ways) {
    Bot bot(way.guid, way.name);
    bot.Play(
        120, [&] { way.play(bot); }, 3);
    EXPECT_TRUE(bot.HasLost()) << way.name;
    EXPECT_EQ(bot.Complaints(), "") << way.name;
    bot.TakePicture("lost");
  }
}

// ---- What new games start from

void Collect(Bot& bot, const char* treasure) {
  if (const Instance* next = bot.Nearest(treasure)) bot.WalkTo(Bot::PlaceOf(*next), {"Slime"});
}

// The key opens the door, the door leads to the crown.
void FetchCrown(Bot& bot) {
  const Instance* next = bot.Nearest("Key");
  // The crown becomes the goal only when no key is found any more.
  if (!next) next = bot.Nearest("Crown");
  if (next) bot.WalkTo(Bot::PlaceOf(*next), {"Ghost"});
}

// First it gets the blaster.
void ShootSlimes(Bot& bot) {
  if (const Instance* blaster = bot.Nearest("Blaster")) return bot.WalkTo(Bot::PlaceOf(*blaster));
  // Keeps its distance as on the ghost night, with hearts in place of lights, and attacks at each
  // thought while walking.
  FleeFrom(bot, "Slime", "Heart");
  bot.Press("Attack");
}

TEST(TemplatesTest, AreGamesThatCanBeWon) {
  constexpr struct {
    const char *guid, *name;
    void (*play)(Bot&);
  } templates[] = {
      {"c2b1a0de-3f64-4d0e-8a41-5b7f10c4e101", "island", [](Bot& bot) { Collect(bot, "Gem"); }},
      {"c2b1a0de-3f64-4d0e-8a41-5b7f10c4e102", "jumps", RunRight},
      {"c2b1a0de-3f64-4d0e-8a41-5b7f10c4e103", "garden", FetchCrown},
      {"c2b1a0de-3f64-4d0e-8a41-5b7f10c4e104", "arena", ShootSlimes},
      {"c2b1a0de-3f64-4d0e-8a41-5b7f10c4e105", "track", [](Bot& bot) { Collect(bot, "Crown"); }},
      {"c2b1a0de-3f64-4d0e-8a41-5b7f10c4e106", "town", [](Bot& bot) { Collect(bot, "Present"); }}};
  std::set<std::type_index> levels;
  for (const auto& each : templates) {
    Bot bot(each.guid, std::string("template-") + each.name, "TemplateLibrary");
    const LevelBase& level =
        *bot.app.assets.Get<RoomManagerReference>()->Reference()->CurrentWorld()->Level();
    // Through the reference, typeid gives the actual kind of level. Six templates share four
    // kinds, and the set keeps each once.
    levels.insert(typeid(level));
    bot.TakePicture("start");
    bot.PlayToWin(
        90, [&] { each.play(bot); }, 3);
    EXPECT_TRUE(bot.HasWon()) << each.name;
    EXPECT_EQ(bot.Complaints(), "") << each.name;
    bot.TakePicture("end");
  }
  EXPECT_EQ(levels.size(), 4u) << "there is one of each kind";
}

// They bite by a rule, and are no hunters.
TEST(TemplatesTest, SlimesOfASideViewWalkOnBesideTheHero) {
  Bot bot("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e102", "slimes", "TemplateLibrary");
  const Instance& slime = *bot.Nearest("Slime");
  // Puts the hero 2.5 to the left of the slime at the same height, where a hunter would have its
  // prey close by.
  bot.Nearest("Hero")->SetPosition(Bot::PlaceOf(slime) - Vector3(2.5f, 0, 0));
  const float start = Bot::PlaceOf(slime).x;
  bot.Wait(1);
  EXPECT_GT(std::abs(Bot::PlaceOf(slime).x - start), 0.5f);
}

}  // namespace
}  // namespace Kelbo

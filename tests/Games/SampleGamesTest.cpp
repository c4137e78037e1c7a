#include <gtest/gtest.h>

#include "tests/Games/Bot.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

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
        if (bot.All("Star").size() == all / 2) bot.TakePicture("middle");
        const Instance* goal = bot.Nearest("Star");
        if (!goal) goal = bot.Nearest("Way out");
        bot.WalkTo(Bot::PlaceOf(*goal), {"Slime"});
      },
      5);
  ExpectWin(bot);
}

TEST(StarGardenTest, IsLostAmongSlimes) {
  Bot bot(StarGarden, "star-garden");
  const auto seekSlimes = [&] { bot.WalkTo(Bot::PlaceOf(*bot.Nearest("Slime"))); };
  bot.Play(240, seekSlimes, 5);
  ExpectLoss(bot);
  // Another try.
  bot.Tap("Play again");
  bot.Wait(0.5f);
  EXPECT_FALSE(bot.HasLost());
  EXPECT_EQ(bot.All("Star").size(), 18u);
  bot.Play(240, seekSlimes, 5);
  EXPECT_TRUE(bot.HasLost());
}

// ---- Ghost Night

constexpr auto GhostNight = "3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02";

// How near the ghosts would come, and how far from a light one would end.
float Foresee(const Bot& bot, Vector3 way, std::vector<Vector3> ghosts, Vector3 light) {
  constexpr float seconds = 0.25f, ownSpeed = 5.5f, ghostSpeed = 2.8f;
  Vector3 place = bot.Place();
  float nearest = 4;
  for (int step = 0; step < 10; ++step) {
    const Vector3 next = place + way * (ownSpeed * seconds);
    if (bot.GroundAt(int(std::floor(next.x)), int(std::floor(next.z))) == 0) place = next;
    for (Vector3& ghost : ghosts) {
      ghost += (place - ghost).Normalized() * (ghostSpeed * seconds);
      nearest = std::min(nearest, Vector3::Distance(ghost, place));
    }
  }
  return nearest * 10 - Vector3::Distance(place, light) - place.Length() * 0.5f;
}

void Flee(Bot& bot) {
  std::vector<Vector3> ghosts;
  for (const Instance* ghost : bot.All("Ghost")) ghosts.push_back(Bot::PlaceOf(*ghost));
  const Instance* light = bot.Nearest("Magic light");
  Vector3 best;
  float most = -1e9f;
  for (int i = 0; i < 16; ++i) {
    const float angle = float(i) * Engine::Pi / 8;
    const Vector3 way(std::cos(angle), 0, std::sin(angle));
    const float worth = Foresee(bot, way, ghosts, light ? Bot::PlaceOf(*light) : Vector3());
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
        Flee(bot);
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

bool IsNear(Bot& bot, const char* entity, float distance) {
  const Instance* found = bot.Nearest(entity);
  if (!found) return false;
  const Vector3 way = Bot::PlaceOf(*found) - bot.Place();
  return way.x > 0 && way.x < distance && std::abs(way.y) < 1.5f;
}

// Runs to the right and jumps over all that is in the way. Lifts carry it up.
void RunRight(Bot& bot) {
  const Vector3 place = bot.Place();
  const int x = int(std::floor(place.x)), ground = bot.GroundAt(x, 0).value_or(-9);
  const Instance* lift = bot.Nearest("Lift");
  if (lift && std::abs(Bot::PlaceOf(*lift).x - place.x) < 5) {
    const Vector3 way = Bot::PlaceOf(*lift) - place;
    const int goal = bot.GroundAt(int(std::floor(Bot::PlaceOf(*lift).x)) + 3, 0).value_or(0);
    const bool isOnIt = std::abs(way.x) < 1.6f && place.y > Bot::PlaceOf(*lift).y - 0.2f && ground < -5;
    if (isOnIt && place.y < float(goal) - 1.2f)
      return bot.Walk(std::abs(way.x) > 0.3f ? Vector3(way.x, 0, 0) : Vector3());
    if (!isOnIt && way.x > 0 && way.x < 3.2f)
      return bot.Walk(ground < -5 || std::abs(way.y + 0.9f) < 0.5f ? Vector3(way.x, 0, 0) : Vector3());
  }
  // Down onto what is below, if it ends soon.
  if (bot.IsFalling() && ground > -5 && float(ground) < place.y &&
      !bot.GroundAt(int(std::floor(place.x + 2)), 0))
    return bot.Walk({});
  const auto next = bot.GroundAt(int(std::floor(place.x + 0.9f)), 0);
  if (!next || *next > ground || *next < ground - 2 || IsNear(bot, "Spikes", 1.7f) ||
      IsNear(bot, "Slime", 2.2f))
    bot.Jump();
  bot.Walk(Vector3::Right);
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
  bot.Play(60, [&] {
    const Vector3 ahead = bot.Place() + Vector3::Right;
    if (bot.GroundAt(int(std::floor(ahead.x)), 0) > int(bot.Place().y)) bot.Jump();
    bot.Walk(Vector3::Right);
  });
  ExpectLoss(bot);
}

// ---- Castle Town

constexpr auto CastleTown = "d2c70b5e-3a86-4f19-8e24-7b95c1f6e804";

// Waits beside the lift until it is down, rides up, and leaves it over the battlements.
void TakeLift(Bot& bot) {
  const Vector3 lift = Bot::PlaceOf(*bot.Nearest("Lift")), place = bot.Place();
  const Vector3 way(lift.x - place.x, 0, lift.z - place.z);
  if (way.Length() < 1.5f && place.y > lift.y + 0.1f)
    return bot.Walk(place.y > 4.9f ? Vector3::Forward : way.Length() > 0.3f ? way : Vector3());
  if (way.Length() > 3) return bot.WalkTo(lift - Vector3(0, 0, 2), {"Slime"});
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
        for (const Instance* gem : gems)
          if (Bot::PlaceOf(*gem).y < roof) goal = gem;  // the streets first
        const Vector3 place = bot.Place(), end = Bot::PlaceOf(*goal);
        const bool isUp = place.y > roof - 0.2f && place.z > castle;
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
  bot.Play(
      240, [&] { bot.WalkTo(Bot::PlaceOf(*bot.Nearest("Slime"))); }, 5);
  ExpectLoss(bot);
}

}  // namespace
}  // namespace Kelbo

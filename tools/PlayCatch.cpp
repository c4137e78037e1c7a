// Plays the catching game at high speed, by its own rules, and prints when a player
// reaches what. For whoever tunes its prices in data/Catch.product.
//
//   kelbo-play-catch [--minutes 120] [--session 30] [--seed 1]
//
// After each session a day passes. Another seed is another player, with other luck. It
// fails where a player is too early or too late, or where one step is out of line.

#include <cstdio>
#include <cstring>

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Core/CatchCollections.h"
#include "Catch/Core/WorldData/CatchWorldData.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Ship/ShipConfig.h"
#include "tools/PlayCatch/CatchBot.h"

namespace Kelbo {
namespace {

// Where a player is wanted to be, and when.
struct Point {
  const char* what;
  double earliest, latest;  // minutes
  bool isPlace = true;      // the way from one place to the next is a step
};
constexpr Point points[] = {{"area woods", 7, 14},    {"first hero", 15, 26, false},
                            {"area shore", 16, 28},   {"built The burrow", 12, 120, false},
                            {"area heights", 27, 45}, {"world Frostfell", 45, 75},
                            {"area lake", 55, 95},    {"area embers", 65, 120},
                            {"area grotto", 80, 160}, {"Frostfell's ship level 3", 105, 240}};

// Too long beside its neighbours is a wall, too short a gap.
bool IsOutOfLine(const std::vector<double>& steps, size_t index) {
  const auto differs = [&](size_t other) {
    return other < steps.size() &&
           std::max(steps[index], steps[other]) > 2 * std::min(steps[index], steps[other]);
  };
  return differs(index + 1) && (index == 0 || differs(index - 1));
}

// Tells each thing once.
class Curve {
 public:
  Curve(FullGame& game, const CatchBot& bot) : _game(game), _bot(bot) {}

  void Look() {
    Engine::AssetStore& assets = _game.app.assets;
    const auto world = assets.Get<CurrentCatchWorld>()->current();
    Reach("world " + world->title);
    Reach("level " + std::to_string(assets.Get<LevelManager>()->currentLevel()));
    for (const auto* area : _game.app.scenes.FindAll<CatchArea>())
      if (area->isUnlocked()) Reach("area " + area->areaData->name);
    for (const auto& hero : assets.All<HeroData>()) {
      if (!hero->GetSave()->owned) continue;
      Reach("first hero");
      Reach("hero " + hero->heroName);
    }
    for (const auto* slot : _game.app.scenes.FindAll<CatchBuildingSlot>())
      if (slot->building && slot->isConstructed()) Reach("built " + slot->building->title);
    if (world->ship->save) Reach(world->title + "'s ship level " + std::to_string(world->ship->tier() + 1));
    const auto* quests = CatchQuestManager::Instance();
    const auto quest = quests ? quests->currentQuest() : nullptr;
    Reach(quest ? "quest: " + quest->desc() : world->title + " has no quest left");
  }

  void PrintLevels() const {
    std::vector<std::string> levels;
    std::vector<double> steps;
    double before = 0;
    for (int level = 2; level <= _game.app.assets.Get<LevelManager>()->currentLevel(); ++level) {
      // A new world raises the player's level at once.
      const auto reached = _reached.find("level " + std::to_string(level));
      if (reached == _reached.end()) continue;
      levels.push_back(reached->first);
      steps.push_back(reached->second - std::exchange(before, reached->second));
    }
    std::printf("\nminutes for\n");
    for (size_t i = 0; i < levels.size(); ++i)
      std::printf("%10s  %5.1f%s\n", levels[i].c_str(), steps[i],
                  IsOutOfLine(steps, i) ? "  <- out of line" : "");
  }

  // Says whether all that was due by now came in time, and no step is out of line.
  bool PrintPoints() const {
    std::printf("\nreached after  wanted   step\n");
    std::vector<double> steps;
    double before = 0;
    for (const Point& point : points)
      if (const auto reached = _reached.find(point.what); point.isPlace && reached != _reached.end())
        steps.push_back(reached->second - std::exchange(before, reached->second));
    bool isFine = true;
    size_t step = 0;
    for (const Point& point : points) {
      const auto reached = _reached.find(point.what);
      const bool isReached = reached != _reached.end();
      if (!isReached && _bot.minutesPlayed() < point.latest) continue;
      const double minutes = isReached ? reached->second : INFINITY;
      const bool isInTime = minutes >= point.earliest && minutes <= point.latest;
      std::printf("%13.1f  %3.0f-%-3.0f", minutes, point.earliest, point.latest);
      const bool isStep = point.isPlace && isReached, isInLine = !isStep || !IsOutOfLine(steps, step);
      isStep ? std::printf("  %5.1f", steps[step++]) : std::printf("       ");
      std::printf("  %s%s%s\n", point.what, isInTime ? "" : "  <- not in time",
                  isInLine ? "" : "  <- out of line");
      isFine = isFine && isInTime && isInLine;
    }
    return isFine;
  }

 private:
  void Reach(const std::string& what) {
    if (!_reached.emplace(what, _bot.minutesPlayed()).second) return;
    const std::string coins = _game.bank->Get(_game.bank->softCurrency).ToString();
    std::printf("%7.1f  %-50s %s coins\n", _bot.minutesPlayed(), what.c_str(), coins.c_str());
    std::fflush(stdout);
  }

  FullGame& _game;
  const CatchBot& _bot;
  std::map<std::string, double> _reached;
};

struct Options {
  double minutes = 120, session = 30;
  uint64_t seed = 1;
};

bool Run(const Options& options) {
  PlayerFolder folder;
  FullGame game(folder.path);
  game.app.random = Engine::Random(options.seed);
  double daysAway = 0;
  TimeUtility::SetDeviceClock([&] {
    return Engine::DateTime::FromIso("2024-05-01T10:00:00Z") +
           Engine::TimeSpan::Seconds(game.app.clock.UnscaledTime() + daysAway * 86400);
  });
  game.Start();
  CatchBot bot(game);
  Curve curve(game, bot);
  int frames = 0;
  bot.onFrame = [&] {
    if (++frames % 100 == 0) curve.Look();
  };
  for (; bot.minutesPlayed() < options.minutes; ++daysAway)
    bot.Play(std::min(options.session, options.minutes - bot.minutesPlayed()));
  curve.PrintLevels();
  return curve.PrintPoints();
}

}  // namespace
}  // namespace Kelbo

int main(int count, char** arguments) {
  Kelbo::Options options;
  for (int i = 1; i + 1 < count; i += 2) {
    if (!std::strcmp(arguments[i], "--minutes")) options.minutes = std::atof(arguments[i + 1]);
    if (!std::strcmp(arguments[i], "--session")) options.session = std::atof(arguments[i + 1]);
    if (!std::strcmp(arguments[i], "--seed")) options.seed = std::strtoull(arguments[i + 1], nullptr, 10);
  }
  return Kelbo::Run(options) ? 0 : 1;
}

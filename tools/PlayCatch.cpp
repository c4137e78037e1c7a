// Plays the catching game at high speed, by its own rules, and prints when a player
// reaches what. For whoever tunes its prices in data/Catch.product.
//
//   kelbo-play-catch [--minutes 120] [--session 30] [--seed 1] [--restless 1]
//
// After each session the program is closed, and a day passes. Another seed is another
// player, with other luck. A restless one wanders about, fights as soon as possible and
// closes the program at any moment; give that one 300 minutes. It fails where a player is
// too early or too late, where one step is out of line, where nothing new comes for too
// long, or where something was paid for that changed nothing.

#include <cstdio>
#include <cstring>

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Raids/Raid.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchWorldData.h"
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
constexpr Point points[] = {{"area woods", 6, 14},
                            {"first hero", 15, 26, false},
                            {"area shore", 14, 28},
                            {"built The burrow", 10, 30, false},
                            {"area heights", 27, 45},
                            {"world Frostfell", 45, 75},
                            {"area lake", 55, 95},
                            {"area embers", 65, 120},
                            {"area grotto", 70, 130},
                            {"Frostfell's ship level 3", 80, 140},
                            {"Frostfell has no quest left", 85, 150, false}};
// Who looks around takes so much longer.
constexpr double restlessShare = 2;

// How many minutes may pass without anything new to see or to do: a further level alone is
// none. Whoever plays for the first time takes two or three times as long. A fight or a
// machine's game, which is over after more than a minute, may lie within.
double PatienceAt(double minutes) { return minutes < 20 ? 2.5 : 4; }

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
  explicit Curve(bool isRestless) : _isRestless(isRestless) {}

  void Look(FullGame& game, double minutes) {
    Engine::AssetStore& assets = game.app.assets;
    _minutes = minutes;
    _coins = game.bank->Get(game.bank->softCurrency).ToString();
    const auto levels = assets.Get<LevelManager>();
    _level = levels->currentLevel();
    _stars =
        game.bank->Get(levels->xpCurrency).ToString() + "/" + levels->GetXPTotalForNextLevel().ToString();
    const auto world = assets.Get<CurrentCatchWorld>()->current();
    Reach("world " + world->title);
    Reach("level " + std::to_string(_level), false);
    for (const auto* area : game.app.scenes.FindAll<CatchArea>())
      if (area->isUnlocked()) Reach("area " + area->areaData->name);
    for (const auto& hero : assets.All<HeroData>()) {
      if (!hero->GetSave()->owned) continue;
      Reach("first hero");
      Reach("hero " + hero->heroName);
    }
    for (const auto* slot : game.app.scenes.FindAll<CatchBuildingSlot>()) {
      const auto& building = slot->building;
      if (!building || !slot->isConstructed()) continue;
      Reach("built " + building->title);
      // Each of their levels is another one.
      const int won = slot->buildingSave()->node;
      if (won > 0 &&
          (dynamic_cast<const Raid*>(building.get()) || dynamic_cast<const Machine*>(building.get())))
        Reach("won " + building->title + " " + std::to_string(slot->buildingSave()->tier + 1) + "-" +
              std::to_string(won));
    }
    const auto collection = assets.Get<CreatureCollectionConfig>()->save();
    for (const auto& creature : assets.All<EnemyData>())
      if (const auto caught = collection->data.Find(creature->guid); caught && caught->totalCount > 0)
        Reach("caught " + creature->title);
    for (const auto& part : world->ship->components)
      if (part->save && part->tier() > 0) Reach("mended " + part->title + " " + std::to_string(part->tier()));
    if (world->ship->save) Reach(world->title + "'s ship level " + std::to_string(world->ship->tier() + 1));
    const auto* quests = CatchQuestManager::Instance();
    const auto quest = quests ? quests->currentQuest() : nullptr;
    Reach(quest ? "quest: " + quest->desc() : world->title + " has no quest left");
    _isThrough = _isThrough || (quests && !quest && !world->next);
  }

  void PrintLevels() const {
    std::vector<std::string> levels;
    std::vector<double> steps;
    double before = 0;
    for (int level = 2; level <= _level; ++level) {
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

  // Says whether there was always something new in time.
  bool PrintSpans() const {
    std::vector<Span> spans = _spans;
    if (!_isThrough) spans.push_back({_lastNews, _minutes, "the end"});
    const auto patience = [this](const Span& span) {
      return PatienceAt(span.from) * (_isRestless ? restlessShare : 1);
    };
    std::stable_sort(spans.begin(), spans.end(), [&](const Span& a, const Span& b) {
      return a.minutes() / patience(a) > b.minutes() / patience(b);
    });
    std::printf("\nlongest without news\n");
    bool isFine = true;
    for (size_t i = 0; i < spans.size(); ++i) {
      const Span& span = spans[i];
      const bool isShort = span.minutes() <= patience(span);
      if (isShort && i >= 5) break;
      std::printf("%10.1f  from %5.1f until %s%s\n", span.minutes(), span.from, span.until.c_str(),
                  isShort ? "" : "  <- too long");
      isFine = isFine && isShort;
    }
    return isFine;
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
      const double latest = point.latest * (_isRestless ? restlessShare : 1);
      if (!isReached && _minutes < latest) continue;
      const double minutes = isReached ? reached->second : INFINITY;
      const bool isInTime = (_isRestless || minutes >= point.earliest) && minutes <= latest;
      std::printf("%13.1f  %3.0f-%-3.0f", minutes, point.earliest, latest);
      const bool isStep = point.isPlace && isReached,
                 isInLine = !isStep || _isRestless || !IsOutOfLine(steps, step);
      isStep ? std::printf("  %5.1f", steps[step++]) : std::printf("       ");
      std::printf("  %s%s%s\n", point.what, isInTime ? "" : "  <- not in time",
                  isInLine ? "" : "  <- out of line");
      isFine = isFine && isInTime && isInLine;
    }
    return isFine;
  }

 private:
  struct Span {
    double from, to;
    std::string until;
    double minutes() const { return to - from; }
  };

  void Reach(const std::string& what, bool isNews = true) {
    if (!_reached.emplace(what, _minutes).second) return;
    std::printf("%7.1f  %-50s %s coins, %s stars\n", _minutes, what.c_str(), _coins.c_str(), _stars.c_str());
    std::fflush(stdout);
    if (!isNews || _isThrough) return;
    const double before = std::exchange(_lastNews, _minutes);
    _spans.push_back({before, _minutes, what});
  }

  bool _isRestless;
  double _minutes = 0;
  std::string _coins, _stars;  // what there is; of the stars also how many the next level takes
  int _level = 1;
  double _lastNews = 0;
  bool _isThrough = false;   // there is no further quest
  std::vector<Span> _spans;  // without news
  std::map<std::string, double> _reached;
};

struct Options {
  double minutes = 120, session = 30;
  uint64_t seed = 1;
  bool isRestless = false;
};

// From opening the program to closing it. Gives the minutes that were played by then.
double PlayOnce(const std::string& folder, const Options& options, int run, double played, Curve& curve,
                std::vector<std::string>& useless) {
  FullGame game(folder);
  game.app.random = Engine::Random(options.seed * 1000 + uint64_t(run));
  TimeUtility::SetDeviceClock([&game, run, played] {
    return Engine::DateTime::FromIso("2024-05-01T10:00:00Z") +
           Engine::TimeSpan::Seconds(game.app.clock.UnscaledTime() + played * 60 + run * 86400.0);
  });
  game.Start();
  CatchBot bot(game, options.isRestless, played);
  int frames = 0;
  bot.onFrame = [&] {
    if (++frames % 100 == 0) curve.Look(game, bot.minutesPlayed());
  };
  const double left = options.minutes - played;
  if (options.isRestless)
    bot.PlayUntilClosed(std::min(double(game.app.random.Range(3.0f, 25.0f)), left));
  else
    bot.Play(std::min(options.session, left));
  useless.insert(useless.end(), bot.useless.begin(), bot.useless.end());
  return bot.minutesPlayed();
}

bool Run(const Options& options) {
  Engine::TemporaryFolder folder;
  Curve curve(options.isRestless);
  std::vector<std::string> useless;
  double played = 0;
  for (int run = 0; played < options.minutes; ++run)
    played = PlayOnce(folder.path, options, run, played, curve, useless);
  curve.PrintLevels();
  const bool arePointsFine = curve.PrintPoints(), areSpansFine = curve.PrintSpans();
  const bool isFine = arePointsFine && areSpansFine;
  for (const std::string& purchase : useless) std::printf("paid for nothing: %s\n", purchase.c_str());
  return isFine && useless.empty();
}

}  // namespace
}  // namespace Kelbo

int main(int count, char** arguments) {
  if (count % 2 == 0) {
    std::puts("kelbo-play-catch [--minutes 120] [--session 30] [--seed 1] [--restless 1]");
    return 2;
  }
  Kelbo::Options options;
  for (int i = 1; i + 1 < count; i += 2) {
    if (!std::strcmp(arguments[i], "--minutes")) options.minutes = std::atof(arguments[i + 1]);
    if (!std::strcmp(arguments[i], "--session")) options.session = std::atof(arguments[i + 1]);
    if (!std::strcmp(arguments[i], "--seed")) options.seed = std::strtoull(arguments[i + 1], nullptr, 10);
    if (!std::strcmp(arguments[i], "--restless")) options.isRestless = std::atoi(arguments[i + 1]) != 0;
  }
  return Kelbo::Run(options) ? 0 : 1;
}

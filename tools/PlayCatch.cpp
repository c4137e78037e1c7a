// Plays the catching game at high speed, by its own rules, and prints when a player
// reaches what. For whoever tunes its prices in data/Catch.product.
//
//   kelbo-play-catch [--minutes 120] [--session 30]
//
// After each session a day passes.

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
#include "Catch/Ship/ShipConfig.h"
#include "tools/PlayCatch/CatchBot.h"

namespace Kelbo {
namespace {

// Tells each thing once.
class Curve {
 public:
  Curve(FullGame& game, const CatchBot& bot) : _game(game), _bot(bot) {}

  void Look() {
    Engine::AssetStore& assets = _game.app.assets;
    const auto world = assets.Get<CurrentCatchWorld>()->current();
    Reach("world " + world->title);
    Level(assets.Get<LevelManager>()->currentLevel());
    for (const auto& area : assets.All<AreaData>())
      if (area->isUnlocked()) Reach("area " + area->name);
    for (const auto& hero : assets.All<HeroData>())
      if (hero->GetSave()->owned) Reach("hero " + hero->heroName);
    for (const auto* slot : _game.app.scenes.FindAll<CatchBuildingSlot>())
      if (slot->building && slot->isConstructed()) Reach("built " + slot->building->title);
    if (world->ship->save) Reach(world->title + "'s ship level " + std::to_string(world->ship->tier() + 1));
    if (const auto* quests = CatchQuestManager::Instance(); quests && quests->currentQuest())
      Reach("quest: " + quests->currentQuest()->desc());
  }

  // A level that takes far longer than those beside it is a wall, or a gap.
  void PrintLevels() const {
    std::printf("\nlevel  minutes\n");
    for (size_t i = 1; i < _levels.size(); ++i) {
      const double taken = _levels[i] - _levels[i - 1];
      const double before = i > 1 ? _levels[i - 1] - _levels[i - 2] : taken;
      std::printf("%5zu  %7.1f%s\n", i, taken, taken > 2 * before || before > 2 * taken ? "  <-" : "");
    }
  }

 private:
  void Reach(const std::string& what) {
    if (!_reached.insert(what).second) return;
    const std::string coins = _game.bank->Get(_game.bank->softCurrency).ToString();
    std::printf("%7.1f  %-50s %s coins\n", _bot.minutesPlayed(), what.c_str(), coins.c_str());
    std::fflush(stdout);
  }
  void Level(int level) {
    Reach("level " + std::to_string(level));
    while (int(_levels.size()) <= level) _levels.push_back(_bot.minutesPlayed());
  }

  FullGame& _game;
  const CatchBot& _bot;
  std::set<std::string> _reached;
  std::vector<double> _levels;
};

void Run(double minutes, double session) {
  PlayerFolder folder;
  FullGame game(folder.path);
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
  for (; bot.minutesPlayed() < minutes; ++daysAway)
    bot.Play(std::min(session, minutes - bot.minutesPlayed()));
  curve.PrintLevels();
}

}  // namespace
}  // namespace Kelbo

int main(int count, char** arguments) {
  double minutes = 120, session = 30;
  for (int i = 1; i + 1 < count; i += 2) {
    if (!std::strcmp(arguments[i], "--minutes")) minutes = std::atof(arguments[i + 1]);
    if (!std::strcmp(arguments[i], "--session")) session = std::atof(arguments[i + 1]);
  }
  Kelbo::Run(minutes, session);
}

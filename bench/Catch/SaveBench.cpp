#include <benchmark/benchmark.h>

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "tests/Catch/FullGame.h"

namespace Kelbo {
namespace {

struct House : Building {
  CatchState destinationState() const override { return CatchState::Hub; }
};

// A save of somebody who has played for weeks.
void Fill(CatchGame& game) {
  const auto meta = SaveLoadController::Get<PlayerMetaData>();
  meta->hasSave = meta->finishedOnboarding = true;
  for (int i = 0; i < 40; ++i) game.bank->Add(game.AddCurrency("currency" + std::to_string(i)), i);
  House house;
  house.constructionCosts = {{game.coin, 5}};
  const auto store = SaveLoadController::Get<BuildingDataStore>();
  for (int i = 0; i < 60; ++i) {
    house.guid = "building" + std::to_string(i);
    store->GetData("slot" + std::to_string(i), house)->Spend({{game.coin, 5}, {game.gem, 5}});
  }
}

// What a frame costs in which one object is saved, less what one without costs, is
// the main thread's share.
void SaveOneObject(benchmark::State& state) {
  Engine::TemporaryFolder folder;
  CatchGame game(folder.path);
  game.Load();
  Fill(game);
  game.app.RunFrames(3);
  for (auto _ : state) {
    state.PauseTiming();
    game.app.scheduler.waitsForResults = true;
    game.app.RunFrames(3);
    game.app.scheduler.waitsForResults = false;
    if (state.range(0)) SaveLoadController::Get<BuildingDataStore>()->SetDirty();
    state.ResumeTiming();
    game.app.RunFrame();
  }
}
BENCHMARK(SaveOneObject)->Arg(0)->Arg(1)->Iterations(300)->Unit(benchmark::kMicrosecond);

// From the start of the program to the hub.
void StartWithFullSave(benchmark::State& state) {
  Engine::TemporaryFolder folder;
  {
    CatchGame game(folder.path);
    game.Load();
    Fill(game);
  }
  for (auto _ : state) {
    FullGame game(folder.path);
    game.Start();
  }
}
BENCHMARK(StartWithFullSave)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo

#include <benchmark/benchmark.h>

#include <thread>

#include "App/Home/VerticalPageScroll.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/GameController.h"
#include "Scenes/Catalogue.h"
#include "Services/DocumentDatabase.h"
#include "Storage/GameData.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {
namespace {

// A player's folder whose cloud holds as many games of others.
class Folder : public Engine::TemporaryFolder {
 public:
  explicit Folder(int games) {
    Services::DocumentDatabase documents(path / "cloud/documents.db");
    const auto now = Engine::DateTime::UtcNow().ToUnixSeconds();
    for (int i = 0; i < games;) {
      std::vector<Services::WriteBatch::Write> writes;
      for (const int end = std::min(games, i + 5000); i < end; ++i) {
        GameData game;
        game.guid = Engine::NewGuid();
        game.userId = "player " + std::to_string(i % 1000);
        game.title = "Game " + std::to_string(i);
        game.isPublished = true;
        game.publishedAt = Engine::DateTime::FromUnixSeconds(now - 3600 - i);
        writes.push_back({Services::WriteBatch::Kind::Set, {"public", game.guid}, Engine::ToValue(game)});
      }
      documents.Apply(writes, {"", true});
    }
  }
};

class Program {
 public:
  explicit Program(const std::string& folder) : app({.dataFolder = folder, .randomSeed = 1}) {
    app.scenes.SetBuildIndices(LaunchProfile::Named("creator").scenes);
    AddPlatform(app, true);
    StartRuntime(app);
    StartCloud(app, folder + "/cloud", "creator");
    Scenes::DeclareAll(app);
    app.scenes.Load(0).Detach();
  }
  template <class Condition>
  void RunUntil(Condition condition) {
    while (!condition()) app.RunFrame();
  }
  // The first game stands there with its picture.
  void AwaitFeed() {
    RunUntil([&] {
      const auto* feed = app.scenes.FindFirst<VerticalPageScroll>();
      return feed && feed->ActiveGameData() && feed->MiddlePage->thumbnail->Texture();
    });
  }
  Engine::App app;
};

using Clock = std::chrono::steady_clock;
double SecondsSince(Clock::time_point start) {
  return std::chrono::duration<double>(Clock::now() - start).count();
}

void StartToFirstPage(benchmark::State& state) {
  Folder folder(int(state.range(0)));
  { Program(folder.path).AwaitFeed(); }
  for (auto _ : state) {
    const auto start = Clock::now();
    Program program(folder.path);
    program.AwaitFeed();
    state.SetIterationTime(SecondsSince(start));
  }
}
BENCHMARK(StartToFirstPage)
    ->Arg(0)
    ->Arg(100'000)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(5)
    ->UseManualTime();

void OpenGame(benchmark::State& state) {
  Folder folder(0);
  Program program(folder.path);
  for (auto _ : state) {
    program.AwaitFeed();
    const auto start = Clock::now();
    program.app.scenes.FindFirst<VerticalPageScroll>()->MiddlePage->OnTapped();
    program.RunUntil([&] {
      const auto* game = program.app.scenes.FindFirst<GameController>();
      return game && game->IsRunning();
    });
    state.SetIterationTime(SecondsSince(start));
    program.app.scenes.Load(Scenes::TitleSceneIndex).Detach();
    program.app.RunFrame();
  }
}
BENCHMARK(OpenGame)->Unit(benchmark::kMillisecond)->Iterations(5)->UseManualTime();

void Swipe(benchmark::State& state) {
  Folder folder(1000);
  Program program(folder.path);
  program.AwaitFeed();
  auto& feed = *program.app.scenes.FindFirst<VerticalPageScroll>();
  double longest = 0;
  for (auto _ : state) {
    feed.Turn(1);
    for (int i = 0; i < 25; ++i) {
      const auto start = Clock::now();
      program.app.RunFrame();
      longest = std::max(longest, SecondsSince(start) * 1000);
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  }
  state.counters["longest frame, ms"] = longest;
  state.counters["page"] = feed.MiddlePageIndex();
}
BENCHMARK(Swipe)->Unit(benchmark::kMillisecond)->Iterations(100);

}  // namespace
}  // namespace Kelbo

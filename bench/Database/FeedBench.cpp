#include <benchmark/benchmark.h>

#include <thread>

#include "Database/FeedDataProvider.h"
#include "Database/TrafficStats.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Services/DocumentStore.h"
#include "Services/ServiceHost.h"
#include "Storage/GameData.h"

namespace Kelbo {
namespace {

constexpr int gameCount = 100'000;

// A program on a data folder with many published games.
class Cloud {
 public:
  Cloud() {
    Services::ServiceHost server(app.scheduler, {_folder.path.string(), "server", true});
    for (int i = 0; i < gameCount;) {
      Services::WriteBatch batch;
      for (int end = i + 5000; i < end; ++i) {
        GameData game;
        game.guid = Engine::NewGuid();
        game.userId = Engine::NewGuid();
        game.title = "Game " + std::to_string(i);
        game.description = std::string(200, 'd');
        game.isPublished = true;
        game.isEditorPick = i % 1000 == 0;
        game.publishedAt = Engine::DateTime::FromUnixSeconds(i * 7919 % gameCount);
        batch.Set({"public", game.guid}, ToDocument(game));
      }
      Wait(server.documents.Commit(std::move(batch)));
    }
    Services::ServiceHost::AddTo(app, {_folder.path.string()});
  }

  // Frames follow each other without a pause.
  void Wait(const Engine::Task<>& task) {
    while (!task.IsDone()) {
      app.RunFrame();
      std::this_thread::yield();
    }
    task.Result();
  }

 private:
  Engine::TemporaryFolder _folder;

 public:
  Engine::App app;
};

void Feed(benchmark::State& state) {
  Cloud cloud;
  auto feed = cloud.app.assets.Get<CollectionFeedDataProvider>();
  cloud.Wait(feed->LoadInitialAsync());  // makes the index, once for a data folder
  enum Move { First, After, Before };
  for (auto _ : state) {
    state.PauseTiming();
    if (state.range(0) != First)
      for (int i = 0; i < 2; ++i) cloud.Wait(feed->LoadAfterAsync((*feed)[9]));
    state.ResumeTiming();
    if (state.range(0) == First) cloud.Wait(feed->LoadInitialAsync());
    if (state.range(0) == After) cloud.Wait(feed->LoadAfterAsync((*feed)[9]));
    if (state.range(0) == Before) cloud.Wait(feed->LoadBeforeAsync((*feed)[0]));
    if (feed->Count() != 10) state.SkipWithError("The window is not full.");
  }
}
BENCHMARK(Feed)->DenseRange(0, 2)->ArgName("move")->Unit(benchmark::kMillisecond)->UseRealTime();

void Picks(benchmark::State& state) {
  Cloud cloud;
  CuratedDataProvider first;
  cloud.Wait(first.LoadInitialAsync());
  for (auto _ : state) {
    CuratedDataProvider feed;
    cloud.Wait(feed.LoadInitialAsync());
    if (feed.Count() != 10) state.SkipWithError("The window is not full.");
  }
}
BENCHMARK(Picks)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Kelbo

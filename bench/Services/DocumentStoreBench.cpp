#include <benchmark/benchmark.h>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Services/DocumentDatabase.h"

namespace Services {
namespace {

const Caller server{"", true};

Value MakeGame(int64_t number) {
  Value game;
  for (const char* field : {"guid", "originGuid", "userId"}) game[field] = Engine::NewGuid();
  game["version"] = 14 + number % 2;
  game["title"] = "Game " + std::to_string(number);
  game["description"] = std::string(200, 'd');
  game["isPublished"] = true;
  game["isEditorPick"] = number % 100 == 0;
  game["publishedAt"] = Engine::DateTime{number * 7919 % 100'000 * Engine::TimeSpan::ticksPerSecond};
  game["playCount"] = number;
  game["blocks"] = Value::List{Engine::NewGuid(), Engine::NewGuid()};
  return game;
}

Query Feed() {
  Query feed({"public"});
  feed.WhereIn("version", {14, 15}).Where("isPublished", true).OrderBy("publishedAt", true).Limit(10);
  return feed;
}

// A data folder with as many games, whose feed was read before.
class Database {
 public:
  explicit Database(int games) {
    for (int i = 0; i < games;) {
      std::vector<WriteBatch::Write> writes;
      for (int end = std::min(games, i + 5000); i < end; ++i)
        writes.push_back({WriteBatch::Kind::Set, {"public", Engine::NewGuid()}, MakeGame(i)});
      documents.Apply(writes, server);
    }
    documents.Get(Feed(), server);
  }

 private:
  Engine::TemporaryFolder _folder;

 public:
  DocumentDatabase documents{_folder.path / "documents.db"};
};

void CommitBatch(benchmark::State& state) {
  Database database(int(state.range(0)));
  int number = 0;
  for (auto _ : state) {
    state.PauseTiming();
    std::vector<WriteBatch::Write> writes;
    for (int i = 0; i < 500; ++i)
      writes.push_back({WriteBatch::Kind::Set, {"public", Engine::NewGuid()}, MakeGame(++number)});
    state.ResumeTiming();
    database.documents.Apply(writes, server);
  }
}
BENCHMARK(CommitBatch)->Arg(0)->Arg(100'000)->Unit(benchmark::kMillisecond);

void ReadFeed(benchmark::State& state) {
  Database database(100'000);
  for (auto _ : state) {
    auto page = database.documents.Get(Feed(), server);
    if (page.size() != 10) state.SkipWithError("The page is not full.");
  }
}
BENCHMARK(ReadFeed)->Unit(benchmark::kMillisecond);

void MakeIndex(benchmark::State& state) {
  Database database(100'000);
  Query byPlays({"public"});
  byPlays.OrderBy("playCount", true).Limit(10);
  for (auto _ : state) benchmark::DoNotOptimize(database.documents.Get(byPlays, server));
}
BENCHMARK(MakeIndex)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Services

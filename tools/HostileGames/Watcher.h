#pragma once

#include <sys/types.h>

#include <atomic>
#include <chrono>
#include <string>
#include <vector>

#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Core/Value.h"
#include "tools/HostileGames/DocumentChanges.h"
#include "tools/HostileGames/HostileGame.h"

namespace Engine {
class App;
}

namespace Kelbo {

// Plays many damaged games, each in a process of its own: one that crashes, hangs or
// eats the memory ends only itself, and its seed makes the same game again.
class Watcher {
 public:
  struct Options {
    uint64_t first = 1;
    uint64_t count = 200;
    uint64_t jobs = 6;
    uint64_t seconds = 20;         // of the processor, for one frame
    uint64_t megabytes = 2500;     // for one game, with the app that all share
    uint64_t milliseconds = 2000;  // until "pause" or "leave" is answered
    std::string library;           // whose games are played as they are, in place of damaged ones
    std::string keep;              // where the files of those that fail or do not open go
  };

  // The app is ready to open games and has no threads yet.
  Watcher(Engine::App& app, Options options);
  Watcher(const Watcher&) = delete;
  ~Watcher();

  // Whether all are well; what is not is printed.
  bool Run();

 private:
  using Clock = std::chrono::steady_clock;
  // What a game's process leaves behind.
  struct Report {
    std::atomic<uint32_t> frames;
    bool isOpened;
    HostileGame::Wait longestWait;
  };
  struct Running {
    pid_t process = 0;
    uint64_t seed = 0;
    // What it had done when the watcher last saw progress.
    uint32_t frames = 0;
    double seconds = 0, secondsAtFrame = 0;
    Clock::time_point lastProgress;
    const char* endedFor = nullptr;
  };

  void ReadGames(const std::string& library);
  std::string FolderOf(uint64_t seed) const { return (_folder.path / std::to_string(seed)).string(); }
  void Start(size_t place, uint64_t seed);
  [[noreturn]] void Play(uint64_t seed, Report& report);
  bool HasEnded(size_t place);
  // Null while the game stays within its limits.
  const char* FindExcess(Running& running, const Report& report) const;
  void Count(const Running& running, const Report& report, int status);
  void PrintFailure(const Running& running, int status) const;

  Engine::App& _app;
  Options _options;
  std::vector<Engine::Value> _games, _contents;
  std::unique_ptr<const DocumentChanges> _changes;
  const Engine::TemporaryFolder _folder;
  Report* const _reports;  // shared with the processes, one for each place
  std::vector<Running> _running;
  uint64_t _failed = 0, _closed = 0, _slow = 0, _slowestSeed = 0;
  float _longestWait = 0;
};

}  // namespace Kelbo

#include "tools/HostileGames/Watcher.h"

#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <thread>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Runtime/RuntimeLibrary.h"
#include "tools/HostileGames/HostileGame.h"

namespace Kelbo {

using Engine::Files;
using Engine::Value;
namespace fs = std::filesystem;

namespace {

const char* NameOf(Engine::FramePhase phase) {
  constexpr std::array names = {"input",    "physics step", "simulate",     "update",
                                "routines", "animate",      "late update",  "cameras",
                                "layout",   "draw",         "end of frame", "destroy"};
  static_assert(names.size() == size_t(Engine::FramePhase::Count));
  return names[size_t(phase)];
}

}  // namespace

Watcher::Watcher(Engine::App& app, Options options)
    : _app(app),
      _options(std::move(options)),
      _reports(static_cast<Report*>(mmap(nullptr, sizeof(Report) * _options.jobs, PROT_READ | PROT_WRITE,
                                         MAP_SHARED | MAP_ANONYMOUS, -1, 0))),
      _running(_options.jobs) {
  if (_reports == MAP_FAILED) throw Engine::Error("There is no memory for reports.");
  if (!_options.library.empty()) {
    ReadGames(_options.library);
    _options.count = _games.size();
    _options.first = 0;
    return;
  }
  for (const char* library : {"/GameLibrary", "/TemplateLibrary"})
    ReadGames(Engine::Paths::DataFolder() + library);
  _changes = std::make_unique<DocumentChanges>(*app.assets.Get<RuntimeLibrary>(), _contents);
}

Watcher::~Watcher() { munmap(_reports, sizeof(Report) * _options.jobs); }

void Watcher::ReadGames(const std::string& library) {
  for (const std::string& path : Files::List(library + "/GameData", ".txt")) {
    const std::string content = library + "/GameDataStore/" + fs::path(path).filename().string();
    _games.push_back(Engine::Json::Parse(Files::ReadText(path)));
    _contents.push_back(Engine::Json::Parse(Files::ReadText(content)));
  }
}

bool Watcher::Run() {
  uint64_t next = 0;
  for (size_t busy = 1; busy > 0;) {
    busy = 0;
    for (size_t place = 0; place < _running.size(); ++place) {
      if (!HasEnded(place))
        ++busy;
      else if (next < _options.count)
        Start(place, _options.first + next++), ++busy;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  std::printf("%d of %d games failed, %d others did not open. The longest wait: %.2f s, seed %d.\n",
              int(_failed), int(_options.count), int(_closed), double(_longestWait), int(_slowestSeed));
  std::printf("%d games were slow.\n", int(_slow));
  return _failed + _slow == 0;
}

void Watcher::Start(size_t place, uint64_t seed) {
  Files::CreateFolder(FolderOf(seed));
  new (&_reports[place]) Report{};
  std::fflush(nullptr);
  const pid_t process = fork();
  if (process < 0) throw Engine::Error("No process can be started.");
  if (process == 0) Play(seed, _reports[place]);
  _running[place] = {process, seed, 0, 0, 0, Clock::now()};
}

// In the game's own process.
void Watcher::Play(uint64_t seed, Report& report) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  const std::string folder = FolderOf(seed);
  if (!std::freopen((folder + "/log.txt").c_str(), "w", stderr)) _exit(1);
  int result = 0;
  try {
    Engine::Random random(seed);
    const size_t index = _changes ? size_t(random.Range(0, int(_games.size()))) : size_t(seed);
    Value content = _contents[index];
    if (_changes) _changes->Apply(content, random);
    _app.random = Engine::Random(seed);
    HostileGame game(_app, folder, seed, report.frames);
    report.isOpened = game.Run(_games[index], content);
    report.longestWait = game.LongestWait();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    result = 1;
  }
  std::fflush(nullptr);
  _exit(result);
}

bool Watcher::HasEnded(size_t place) {
  Running& running = _running[place];
  if (running.process == 0) return true;
  int status = 0;
  if (waitpid(running.process, &status, WNOHANG) == 0) {
    if (!running.endedFor && (running.endedFor = FindExcess(running, _reports[place])))
      kill(running.process, SIGKILL);
    return false;
  }
  Count(running, _reports[place], status);
  Files::Delete(FolderOf(running.seed));
  running.process = 0;
  return true;
}

const char* Watcher::FindExcess(Running& running, const Report& report) const {
  size_t pages = 0;
  std::ifstream("/proc/" + std::to_string(running.process) + "/statm") >> pages >> pages;
  if (pages * size_t(sysconf(_SC_PAGESIZE)) >> 20 > _options.megabytes) return "took too much memory";
  clockid_t clock;
  timespec used{};
  if (clock_getcpuclockid(running.process, &clock) == 0) clock_gettime(clock, &used);
  const double seconds = double(used.tv_sec) + double(used.tv_nsec) * 1e-9;
  if (const uint32_t frames = report.frames; frames != running.frames) {
    running.frames = frames;
    running.secondsAtFrame = seconds;
  }
  if (seconds > running.secondsAtFrame + double(_options.seconds)) return "stood still";
  // On a busy machine a game may get little time, but not none.
  if (seconds > running.seconds + 0.01) {
    running.seconds = seconds;
    running.lastProgress = Clock::now();
  }
  return Clock::now() - running.lastProgress > std::chrono::minutes(2) ? "waited for ever" : nullptr;
}

void Watcher::Count(const Running& running, const Report& report, int status) {
  const auto& [seconds, number, phase] = report.longestWait;
  if (seconds > _longestWait) {
    _longestWait = seconds;
    _slowestSeed = running.seed;
  }
  const auto longest = float(_options.milliseconds) / 1000;
  if (seconds > longest) {
    ++_slow;
    std::printf("The game of seed %d answered after %.2f s, in frame %d; most of it was \"%s\".\n",
                int(running.seed), double(seconds), int(number), NameOf(phase));
  }
  if (status == 0 && report.isOpened) return;
  ++(status == 0 ? _closed : _failed);
  if (status != 0) PrintFailure(running, status);
  if (_options.keep.empty()) return;
  Files::CreateFolder(_options.keep);
  fs::copy(FolderOf(running.seed), _options.keep + "/" + std::to_string(running.seed),
           fs::copy_options::recursive | fs::copy_options::overwrite_existing);
}

void Watcher::PrintFailure(const Running& running, int status) const {
  constexpr size_t longest = 4000;
  const std::string log = Files::ReadText(FolderOf(running.seed) + "/log.txt");
  // A sanitizer's report begins with what matters.
  size_t start = log.find("ERROR: AddressSanitizer");
  if (start == std::string::npos) start = log.size() > longest ? log.size() - longest : 0;
  const std::string signal = "ended with signal " + std::to_string(WTERMSIG(status));
  std::printf("The game of seed %d %s:\n%s\n", int(running.seed),
              running.endedFor      ? running.endedFor
              : WIFSIGNALED(status) ? signal.c_str()
                                    : "failed",
              log.substr(start, longest).c_str());
  std::fflush(stdout);
}

}  // namespace Kelbo

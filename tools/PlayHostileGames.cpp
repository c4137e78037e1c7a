#include <cstdio>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "tools/HostileGames/HostileGame.h"
#include "tools/HostileGames/Watcher.h"

using Kelbo::Watcher;

namespace {

constexpr const char* usage =
    "kelbo-play-hostile-games [--count N] [--seed N] [--jobs N] [--seconds N] [--megabytes N]\n"
    "                         [--milliseconds N] [--library FOLDER] [--keep FOLDER]\n"
    "Damages stored games at random, plays, saves and opens them. What fails is named by its\n"
    "seed, which makes the same game again; its files, and those of games that do not open, go\n"
    "into the folder. Games are named, too, in which \"pause\" or \"leave\" would be answered after\n"
    "more milliseconds of the processor's time (2000).\n"
    "With a library its games are played as they are.\n";

Watcher::Options Read(int count, char** arguments) {
  Watcher::Options options;
  const std::pair<std::string_view, uint64_t*> numbers[] = {
      {"--count", &options.count},         {"--seed", &options.first},
      {"--jobs", &options.jobs},           {"--seconds", &options.seconds},
      {"--megabytes", &options.megabytes}, {"--milliseconds", &options.milliseconds}};
  const std::pair<std::string_view, std::string*> folders[] = {{"--keep", &options.keep},
                                                               {"--library", &options.library}};
  for (int i = 1; i < count; i += 2) {
    bool isKnown = false;
    if (i + 1 == count) throw Engine::ArgumentError(usage);
    for (const auto& [name, folder] : folders)
      if (name == arguments[i]) *folder = arguments[i + 1], isKnown = true;
    for (const auto& [name, number] : numbers)
      if (name == arguments[i]) {
        *number = std::strtoull(arguments[i + 1], nullptr, 10);
        isKnown = *number > 0;
      }
    if (!isKnown) throw Engine::ArgumentError(usage);
  }
  return options;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    const Watcher::Options options = Read(count, arguments);
    Engine::Log::SetConsoleLevel(Engine::LogLevel::Exception);
    Engine::App app;
    Kelbo::HostileGame::Prepare(app);
    return Watcher(app, options).Run() ? 0 : 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
  }
}

#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Paths.h"
#include "Main/StartRuntime.h"
#include "Storage/GameData.h"
#include "tools/SampleGames/SampleGames.h"

using Engine::Files;

namespace {

// The library lacks the file or has another one.
bool IsStale(const std::string& made, const std::string& stored) {
  return !Files::Exists(stored) || Files::ReadText(made) != Files::ReadText(stored);
}

void Write(const Kelbo::GameLibrary& library, const std::vector<Kelbo::PackedGame>& games) {
  std::string order;
  for (const Kelbo::PackedGame& game : games) {
    library.Write(game);
    order += game.game->guid + "\n";
  }
  Files::WriteText(library.folder + "/Order.txt", order);
}

// Whether the library holds the games as they are made now.
bool IsUpToDate(Kelbo::GameLibrary& library, const std::vector<Kelbo::PackedGame>& games) {
  // Others may check at the same time.
  const auto folder =
      std::filesystem::temp_directory_path() / ("kelbo-make-games-" + std::to_string(getpid()));
  const std::string stored = std::exchange(library.folder, folder.string());
  Write(library, games);
  std::string stale;
  for (const std::string& made : Files::List(library.folder, "", true))
    if (const std::string file = stored + made.substr(library.folder.size()); IsStale(made, file))
      stale += file + " is not what kelbo-make-games makes; run it.\n";
  Files::Delete(library.folder);
  std::fputs(stale.c_str(), stderr);
  return stale.empty();
}

}  // namespace

// Puts our own games, and what new ones start from, into the libraries that come with
// the app.
int main(int count, char** arguments) {
  try {
    Engine::App app;
    Kelbo::StartRuntime(app);
    Kelbo::GameLibrary games, templates;
    templates.folder = Engine::Paths::DataFolder() + "/TemplateLibrary";
    const auto madeGames = Kelbo::MakeSampleGames(), madeTemplates = Kelbo::MakeTemplates();
    if (count > 1 && std::string_view(arguments[1]) == "--check")
      return IsUpToDate(games, madeGames) && IsUpToDate(templates, madeTemplates) ? 0 : 1;
    Write(games, madeGames);
    Write(templates, madeTemplates);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-make-games: %s\n", error.what());
    return 1;
  }
}

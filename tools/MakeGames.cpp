#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Main/StartRuntime.h"
#include "tools/SampleGames/SampleGames.h"

using Engine::Files;

namespace {

// The library lacks the file or has another one.
bool IsStale(const std::string& made, const std::string& stored) {
  return !Files::Exists(stored) || Files::ReadText(made) != Files::ReadText(stored);
}

// Whether the library holds the games as they are made now.
int Check(Kelbo::GameLibrary& library) {
  // Others may check at the same time.
  const auto folder =
      std::filesystem::temp_directory_path() / ("kelbo-make-games-" + std::to_string(getpid()));
  const std::string stored = std::exchange(library.folder, folder.string());
  for (const Kelbo::PackedGame& game : Kelbo::MakeSampleGames()) library.Write(game);
  std::string stale;
  for (const std::string& made : Files::List(library.folder, "", true))
    if (const std::string file = stored + made.substr(library.folder.size()); IsStale(made, file))
      stale += file + " is not what kelbo-make-games makes; run it.\n";
  Files::Delete(library.folder);
  std::fputs(stale.c_str(), stderr);
  return stale.empty() ? 0 : 1;
}

}  // namespace

// Puts our own games into the library that comes with the app.
int main(int count, char** arguments) {
  try {
    Engine::App app;
    Kelbo::StartRuntime(app);
    const auto library = app.assets.Get<Kelbo::GameLibrary>();
    if (count > 1 && std::string_view(arguments[1]) == "--check") return Check(*library);
    for (const Kelbo::PackedGame& game : Kelbo::MakeSampleGames()) library->Write(game);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-make-games: %s\n", error.what());
    return 1;
  }
}

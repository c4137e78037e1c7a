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
  const std::string stored =
      std::exchange(library.folder, (std::filesystem::temp_directory_path() / "kelbo-make-games").string());
  for (const Kelbo::PackedGame& game : Kelbo::MakeSampleGames()) library.Write(game);
  for (const std::string& made : Files::List(library.folder, "", true)) {
    const std::string file = stored + made.substr(library.folder.size());
    if (!IsStale(made, file)) continue;
    std::fprintf(stderr, "%s is not what kelbo-make-games makes; run it.\n", file.c_str());
    return 1;
  }
  return 0;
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

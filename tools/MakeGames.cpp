#include <cstdio>
#include <functional>

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Main/StartRuntime.h"
#include "Storage/GameData.h"
#include "tools/SampleGames/SampleGames.h"

using Engine::Files;

namespace {

// The library lacks the file or has another one.
bool IsStale(const std::string& made, const std::string& stored) {
  return !Files::Exists(stored) || Files::ReadText(made) != Files::ReadText(stored);
}

void Write(const Kelbo::GameLibrary& library, const Kelbo::PackedGame& game) { library.Write(game); }

// In place of a game's own document it has the kit's.
void Write(const Kelbo::GameLibrary& library, const Kelbo::PackedKit& kit) {
  library.Write(kit.contents);
  Files::WriteText(library.folder + "/GameData/" + kit.data.guid + ".txt",
                   Engine::Json::Write(Engine::ToValue(kit.data), true) + "\n");
}

const std::string& GuidOf(const Kelbo::PackedGame& game) { return game.game->guid; }
const std::string& GuidOf(const Kelbo::PackedKit& kit) { return kit.data.guid; }

template <class T>
void WriteAll(const Kelbo::GameLibrary& library, const std::vector<T>& all) {
  std::string order;
  for (const T& each : all) {
    Write(library, each);
    order += GuidOf(each) + "\n";
  }
  Files::WriteText(library.folder + "/Order.txt", order);
}

// The files that it would add to the library or change.
std::vector<std::string> FindStale(Kelbo::GameLibrary& library, const std::function<void()>& write) {
  const Engine::TemporaryFolder folder;
  const std::string stored = std::exchange(library.folder, folder.path.string());
  write();
  std::vector<std::string> stale;
  for (const std::string& made : Files::List(library.folder, "", true))
    if (const std::string file = stored + made.substr(library.folder.size()); IsStale(made, file))
      stale.push_back(file);
  library.folder = stored;
  return stale;
}

// Whether the library holds them as they are made now.
template <class T>
bool IsUpToDate(Kelbo::GameLibrary& library, const std::vector<T>& all) {
  const auto stale = FindStale(library, [&] { WriteAll(library, all); });
  for (const std::string& file : stale)
    std::fprintf(stderr, "%s is not what kelbo-make-games makes; run it.\n", file.c_str());
  return stale.empty();
}

Engine::DateTime& TimeOf(Kelbo::PackedGame& packed) {
  const auto game = std::make_shared<Kelbo::GameData>(*packed.game);
  packed.game = game;
  return game->publishedAt;
}
Engine::DateTime& TimeOf(Kelbo::PackedKit& packed) { return packed.data.publishedAt; }

// Of their last change. An update renews what the services have of an earlier time.
template <class T>
void SetTimes(Kelbo::GameLibrary& library, std::vector<T>& all) {
  for (T& packed : all) {
    Engine::DateTime& time = TimeOf(packed);
    if (const auto stored = library.GetGameData(GuidOf(packed))) time = stored->publishedAt;
    if (!time.IsSet() || !FindStale(library, [&] { Write(library, packed); }).empty())
      time = Engine::DateTime::UtcNow();
  }
}

}  // namespace

// Puts our own games, what new ones start from, and ready-made things into the libraries that come with
// the app.
int main(int count, char** arguments) {
  try {
    Engine::App app;
    Kelbo::StartRuntime(app);
    Kelbo::GameLibrary games, templates, kits;
    templates.folder = Engine::Paths::DataFolder() + "/TemplateLibrary";
    kits.folder = Engine::Paths::DataFolder() + "/KitLibrary";
    auto madeGames = Kelbo::MakeSampleGames();
    auto madeTemplates = Kelbo::MakeTemplates();
    auto madeKits = Kelbo::MakeKits();
    SetTimes(games, madeGames);
    SetTimes(templates, madeTemplates);
    SetTimes(kits, madeKits);
    if (count > 1 && std::string_view(arguments[1]) == "--check")
      return IsUpToDate(games, madeGames) && IsUpToDate(templates, madeTemplates) &&
                     IsUpToDate(kits, madeKits)
                 ? 0
                 : 1;
    WriteAll(games, madeGames);
    WriteAll(templates, madeTemplates);
    WriteAll(kits, madeKits);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-make-games: %s\n", error.what());
    return 1;
  }
}

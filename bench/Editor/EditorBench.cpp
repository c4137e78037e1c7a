#include <benchmark/benchmark.h>

#include <filesystem>

#include "Database/StartCloud.h"
#include "Editor/Autosave.h"
#include "Editor/EditorState.h"
#include "Editor/GameEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Levels.h"
#include "Runtime/RoomManager.h"
#include "Scenes/Catalogue.h"

namespace Kelbo {
namespace {

// A large game: 2,000 things on 50,000 blocks.
class LargeGame {
 public:
  LargeGame() {
    app.scheduler.waitsForResults = true;
    AddPlatform(app, true);
    StartRuntime(app);
    std::filesystem::create_directories(app.options.dataFolder);
    StartCloud(app, (app.options.dataFolder / "cloud").string(), "bench");
    Scenes::DeclareAll(app);
    Open();
    GameEditor& editor = *app.scenes.FindFirst<GameEditor>();
    for (int x = -50; x < 50; ++x)
      for (int z = -50; z < 50; ++z)
        for (int y = -5; y < 0; ++y)
          editor.Builder()->SetPiece({float(x) + 0.5f, float(y) + 0.5f, float(z) + 0.5f}, 1);
    const char* names[] = {"Coin", "Heart", "Crate", "Scenery"};
    for (int i = 0; i < 2000; ++i) {
      static std::shared_ptr<Entity> entity;
      if (i % 500 == 0) entity = editor.CreateEntity(*app.assets.Get<Entity>(names[i / 500]));
      editor.SpawnInstance(entity, {float(i % 50) * 2 - 50, 0, float(i / 50) * 2 - 40});
    }
    app.RunFrame();
    Save();
    app.RunFrames(3);
  }
  void Open() {
    autosave.CloseGame();
    app.scenes.Load(Scenes::Edit).Detach();
    while (!autosave.IsGameOpen()) app.RunFrame();
  }
  void Save() { autosave.SaveDraft().Detach(); }

  Engine::App app{{.dataFolder = std::filesystem::temp_directory_path() / ("kelbo-" + Engine::NewGuid()),
                   .randomSeed = 1}};
  AutosaveData& autosave = *app.assets.Get<AutosaveData>();
};

LargeGame& Game() {
  static LargeGame game;
  return game;
}

// Loading from the documents and waiting for them included.
void OpenEditor(benchmark::State& state) {
  LargeGame& game = Game();
  for (auto _ : state) game.Open();
  const RoomManager& rooms = *game.app.scenes.FindFirst<RoomManager>();
  const auto level = std::dynamic_pointer_cast<VoxelLevel>(rooms.CurrentWorld()->Level());
  state.counters["blocks"] = double(level->voxels.GetCells().size());
  state.counters["things"] = double(game.app.scenes.FindFirst<GameEditor>()->stage->Instances().size());
}
BENCHMARK(OpenEditor)->Unit(benchmark::kMillisecond)->UseRealTime();

// What the player feels: the main thread's share.
void SaveDraft(benchmark::State& state) {
  LargeGame& game = Game();
  for (auto _ : state) {
    game.Save();
    state.PauseTiming();
    game.app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(SaveDraft)->Unit(benchmark::kMillisecond)->UseRealTime();

void BeginAndEndTest(benchmark::State& state) {
  LargeGame& game = Game();
  const auto editorState = game.app.assets.Get<CurrentEditorState>();
  for (auto _ : state) {
    editorState->SetState(GameEditorStateType::Play);
    game.app.RunFrame();
    editorState->SetState(GameEditorStateType::World);
    game.app.RunFrame();
  }
}
BENCHMARK(BeginAndEndTest)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Kelbo

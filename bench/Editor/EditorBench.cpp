#include <benchmark/benchmark.h>

#include <filesystem>

#include "Builders/Voxel/VoxelLevel.h"
#include "Database/CurrentGame.h"
#include "Database/StartCloud.h"
#include "Editor/EditorState.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TransformWidget.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/ObjectID.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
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
    openGame.Close();
    app.scenes.Load(Scenes::Edit).Detach();
    while (!openGame.IsOpen()) app.RunFrame();
  }
  void Save() { openGame.Save().Detach(); }

  Engine::TemporaryFolder folder;
  Engine::App app{{.dataFolder = folder.path, .randomSeed = 1}};
  OpenGame& openGame = *app.assets.Get<OpenGame>();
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

using Scenes::PageName;

// With the frame that shows the page.
void SwitchPage(benchmark::State& state, PageName one, PageName other) {
  Engine::App& app = Game().app;
  auto& ui = *app.scenes.FindFirst<EditorUI>();
  app.assets.Get<SelectedInstanceData>()->SetInstance(
      *app.scenes.FindFirst<GameEditor>()->stage->Instances()[600], true);
  app.RunFrames(3);
  int step = 0;
  for (auto _ : state) {
    ui.ShowPage(*Scenes::EditorPageId(++step % 2 ? one : other));
    app.RunFrame();
  }
  ui.ShowPage(*Scenes::EditorPageId(PageName::Ground));
  app.RunFrame();
}
BENCHMARK_CAPTURE(SwitchPage, GroundAndThings, PageName::Ground, PageName::Things)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(SwitchPage, ThingAndSettings, PageName::Abilities, PageName::Settings)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(SwitchPage, Libraries, PageName::EntityLibrary, PageName::AbilityLibrary)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

// ---- A frame of the player's work, without drawing

Engine::Vector2 OnScreen(Engine::Vector3 place) { return Engine::Camera::Main()->WorldToScreen(place).XY(); }

// A finger goes round on the screen for as long as it is measured.
void MoveFinger(
    benchmark::State& state, Engine::Vector2 start,
    const std::function<void(int step)>& beforeFrame = [](int) {}) {
  Engine::App& app = Game().app;
  Engine::ScriptedInput finger(app.System<Engine::Input>());
  finger.Down(1, start);
  app.RunFrame();
  int step = 0;
  for (auto _ : state) {
    const float angle = float(++step) * 0.1f;
    Engine::ScriptedInput(app.System<Engine::Input>())
        .Move(1, start + Engine::Vector2(std::cos(angle), std::sin(angle)) * 80);
    beforeFrame(step);
    app.RunFrame();
  }
  Engine::ScriptedInput(app.System<Engine::Input>()).Up(1);
  app.RunFrames(2);
}

Instance& SelectCoin() {
  Engine::App& app = Game().app;
  Instance& coin = *app.scenes.FindFirst<GameEditor>()->stage->Instances()[600];
  app.assets.Get<SelectedInstanceData>()->SetInstance(coin, true);
  app.RunFrames(3);
  return coin;
}

void DragThing(benchmark::State& state) {
  MoveFinger(state, OnScreen(SelectCoin().GetTransform().Position() + Engine::Vector3::Up * 0.3f));
}
BENCHMARK(DragThing)->Unit(benchmark::kMillisecond)->UseRealTime();

// With 1: all 500 of its kind.
void TurnThing(benchmark::State& state) {
  SelectCoin();
  Engine::App& app = Game().app;
  app.scenes.FindFirst<TransformWidget>()->allToggle->SetOn(state.range(0));
  for (const TransformIcon* icon : app.scenes.FindAll<TransformIcon>())
    if (icon->type == ManipulationType::Rotation)
      return MoveFinger(state, Engine::RectTransform::Of(icon->Object())->ScreenCenter());
}
BENCHMARK(TurnThing)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

void MoveView(benchmark::State& state) {
  const auto editorState = Game().app.assets.Get<CurrentEditorState>();
  editorState->SetState(GameEditorStateType::World);
  editorState->SetFocusState(EntityFocusMode::World, EntityHighlightMode::None);
  MoveFinger(state, {640, 400});
}
BENCHMARK(MoveView)->Unit(benchmark::kMillisecond)->UseRealTime();

void PaintGround(benchmark::State& state) {
  Engine::App& app = Game().app;
  app.assets.Get<CurrentEditorState>()->SetState(GameEditorStateType::World);
  const auto palette = app.assets.Get<WorldPaletteData>();
  palette->SetPieceIndex(3);
  auto& paint = *app.scenes.FindFirst<PaintModeController>();
  paint.SetPaintModeActive(true);
  // Each frame changes a block: the finger comes back with another one.
  MoveFinger(state, {640, 400}, [&](int step) { palette->SetPieceIndex(3 + step % 2); });
  paint.SetPaintModeActive(false);
}
BENCHMARK(PaintGround)->Unit(benchmark::kMillisecond)->UseRealTime();

// A tap, and the end of each stroke: then the whole level's colliders are looked over.
void PlaceBlock(benchmark::State& state) {
  Engine::App& app = Game().app;
  LevelBuilderBase& builder = *app.scenes.FindFirst<GameEditor>()->Builder();
  int piece = 0;
  for (auto _ : state) {
    builder.SetPiece({20.5f, 0.5f, 20.5f}, piece ^= 1);
    app.RunFrame();
  }
}
BENCHMARK(PlaceBlock)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Kelbo

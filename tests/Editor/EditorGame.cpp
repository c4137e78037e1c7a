#include "tests/Editor/EditorGame.h"

#include <cstdlib>

#include "Database/CurrentGame.h"
#include "Database/GameDataLoader.h"
#include "Database/StartCloud.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/Json.h"
#include "Engine/Interface/Control.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Scenes/Catalogue.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

constexpr float frameSeconds = 1 / 30.0f;

EditorGame::EditorGame(std::filesystem::path folder, const std::string& game, const std::string& collection,
                       const std::string& device)
    : app({.dataFolder = folder.empty() ? _ownFolder.emplace().path : folder, .randomSeed = 1}) {
  app.scheduler.waitsForResults = true;
  AddPlatform(app, true);
  StartRuntime(app);
  std::filesystem::create_directories(app.options.dataFolder);
  StartCloud(app, (app.options.dataFolder / "cloud").string(), device);
  Scenes::DeclareAll(app);
  if (!game.empty()) app.assets.Get<CurrentGame>()->Open({game, collection});
  app.scenes.Load(Scenes::Edit).Detach();
  if (!RunUntil([this] { return app.assets.Get<OpenGame>()->IsOpen(); }))
    throw Engine::Error("The editor did not open: " + _complaints);
  Run(0.1f);
}

void EditorGame::Run(float seconds) { app.RunFrames(int(seconds / frameSeconds) + 1, frameSeconds); }

bool EditorGame::RunUntil(const std::function<bool()>& condition, float seconds) {
  for (float time = 0; time < seconds && !condition(); time += frameSeconds) app.RunFrame(frameSeconds);
  return condition();
}

// ---- Touches

Vector2 EditorGame::OnScreen(Vector3 place) const {
  return Engine::Camera::Main()->WorldToScreen(place).XY();
}

void EditorGame::Tap(Vector2 point) {
  Engine::ScriptedInput(app.System<Engine::Input>()).Tap(point).Wait(0.5f).Finish();
  Run(0.1f);
}

void EditorGame::Hold(Vector3 place, float seconds) {
  Engine::ScriptedInput(app.System<Engine::Input>()).Down(1, OnScreen(place)).Wait(seconds).Up(1).Finish();
  Run(0.1f);
}

void EditorGame::Drag(Vector3 from, Vector3 to) {
  Engine::ScriptedInput(app.System<Engine::Input>()).Drag(OnScreen(from), OnScreen(to)).Finish();
  Run(0.1f);
}

void EditorGame::TapButton(std::string_view text) {
  for (auto* control : app.scenes.FindAll<Engine::Control>()) {
    const auto* label = control->Object().GetInChildren<Engine::Label>();
    const auto* icon = control->Object().GetInChildren<Engine::Icon>();
    if (label ? label->Text() == text : icon && icon->Name() == text)
      return Tap(Engine::RectTransform::Of(control->Object())->ScreenCenter());
  }
  throw Engine::MissingObjectError("There is no button " + std::string(text));
}

void EditorGame::Write(std::string_view question, std::string_view text) {
  for (auto* field : app.scenes.FindAll<Engine::TextField>())
    if (field->placeholder->GetInChildren<Engine::Label>(true)->Text() == question) {
      Tap(Engine::RectTransform::Of(field->Object())->ScreenCenter());
      Engine::ScriptedInput(app.System<Engine::Input>()).Type(std::string(text)).Finish();
      return Run(0.1f);
    }
  throw Engine::MissingObjectError("Nothing asks: " + std::string(question));
}

void EditorGame::TakeNew(std::string_view thing) {
  TapButton("More");
  TapButton(thing);
}

// ---- What is there

RoomManager& EditorGame::Rooms() const { return *app.assets.Get<RoomManagerReference>()->Reference(); }
Stage& EditorGame::Edited() const { return *app.scenes.FindFirst<GameEditor>(true)->stage; }
SelectedInstanceData& EditorGame::Selection() const { return *app.assets.Get<SelectedInstanceData>(); }

std::vector<Instance*> EditorGame::All(std::string_view entity) const {
  std::vector<Instance*> found;
  for (const auto& instance : Edited().Instances())
    if (instance && instance->GetEntity().entityName.starts_with(entity)) found.push_back(instance.Get());
  return found;
}

std::string EditorGame::BlockAt(int x, int y, int z) const {
  const LevelBuilderBase& builder = *Rooms().CurrentBuilder();
  const int piece = builder.GetPiece(Vector3(float(x), float(y), float(z)) + Vector3::One / 2);
  return builder.GetPieceSets().at(size_t(piece))->Title();
}

std::string EditorGame::Content() const {
  const GameDataStore content = SaveManager::CopyContent(*app.assets.Get<RuntimeLibrary>(), Rooms());
  std::string text;
  const auto add = [&](const auto& records) {
    for (const auto& record : records) text += Engine::Json::Write(Engine::ToValue(record)) + "\n";
  };
  add(content.worlds);
  add(content.entities);
  add(content.rules);
  for (const auto& level : content.levels) text += Engine::Json::Write(level->ToDocument()) + "\n";
  return text + Engine::Json::Write(Engine::ToValue(*content.view));
}

int EditorGame::CountSounds(std::string_view clip) const {
  auto& audio = Engine::Audio::Current();
  const uint32_t last = audio.Start({.clip = std::make_shared<Engine::AudioClip>()});
  int count = 0;
  for (uint32_t id = last - std::min(last, 40u); id < last; ++id)
    if (const auto* voice = audio.Find(id)) count += voice->clip && voice->clip->name == clip;
  return count;
}

void EditorGame::TakePicture(const std::string& moment) const {
  if (const char* folder = std::getenv("KELBO_SCREENSHOTS"))
    Engine::SaveScreenshot(std::string(folder) + "/editor-" + moment + ".png");
}

}  // namespace Kelbo

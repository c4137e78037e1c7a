#include "Editor/PlayController.h"

#include <map>
#include <string>
#include <vector>

#include "Editor/EditorEvents.h"
#include "Editor/OpenGame.h"
#include "Editor/PaintModeController.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

struct PlayController::Snapshot {
  std::string currentWorldGuid;
  ViewData view;
  std::vector<WorldData> worlds;
  std::map<std::string, std::unique_ptr<LevelData>> levels;  // by their worlds' GUIDs
  std::map<std::string, EntityData> entities;                // by GUID
};

PlayController::PlayController() = default;
PlayController::~PlayController() = default;

// ---- Before

std::unique_ptr<PlayController::Snapshot> PlayController::TakeSnapshot() const {
  RoomManager& rooms = *editor->roomManager;
  auto taken = std::make_unique<Snapshot>();
  if (rooms.CurrentWorld()) taken->currentWorldGuid = rooms.CurrentWorld()->Guid();
  rooms.GetView().WriteTo(taken->view);
  for (const auto& world : rooms.GetWorlds()) {
    world->WriteTo(taken->worlds.emplace_back());
    taken->levels[world->Guid()] = world->Level()->Serialize();
  }
  // What a test says about the camera is meant to stay.
  for (const auto& [guid, entity] : editor->library->entities)
    if (!entity->HasProperty<PropertyTagCamera>()) entity->WriteTo(taken->entities[guid]);
  return taken;
}

// A list may name a prototype of which the game has got a copy since. Loading puts the copy in
// its place, so the test must, too: it plays what will be published.
static void NameOwnEntities(const EntityLibrary& entities) {
  for (const auto& [guid, entity] : entities)
    for (const auto& state : entity->Properties())
      for (const auto& value : state->ParametersValues())
        if (std::dynamic_pointer_cast<EntityListParameterType>(value->Type())) value->ValidateValue();
}

void PlayController::OnEnabled() {
  NameOwnEntities(editor->library->entities);
  _game->Lend();
  _snapshot = TakeSnapshot();
  editor->stage->Object().SetActive(false);
  if (editor->tooltipManager) editor->tooltipManager->ClearAllTooltips();
  RoomManager& rooms = *editor->roomManager;
  if (rooms.audio) rooms.audio->Resume();
  rooms.ToggleShadows(true);
  paintModeController->SetPaintModeActive(false);
  editor->events->onBeforePlaytestStarted();
  editor->events->onPlaytest(true);
}

// ---- After

void PlayController::OnDisabled() {
  // A test that did not get as far as its copy changed nothing.
  if (!_snapshot) return;
  // The editor closes in the middle of it. What was played must not be saved, so it is
  // still a test for whoever asks.
  if (IsDying()) return;
  const std::unique_ptr<Snapshot> snapshot = std::move(_snapshot);
  editor->events->onPlaytest(false);
  Restore(*snapshot);
  _game->TakeBack();
  ShowEditedWorld();
  if (_selectedInstance->GetInstance()) _selectedInstance->Reload(false, true);
  if (editor->tooltipManager) editor->tooltipManager->SpawnTooltips();
  RoomManager& rooms = *editor->roomManager;
  if (rooms.audio) rooms.audio->Pause();
  rooms.ToggleShadows(false);
  editor->events->onEditorRestored();
}

void PlayController::Restore(const Snapshot& snapshot) const {
  RoomManager& rooms = *editor->roomManager;
  RuntimeLibrary& library = *editor->library;
  rooms.ClearWorld();
  rooms.CreateView(snapshot.view);
  rooms.ReadFrom(snapshot.view, library);
  rooms.CreateWorlds(snapshot.worlds);
  rooms.ReadFrom(snapshot.worlds, library, snapshot.currentWorldGuid);
  for (const auto& world : rooms.GetWorlds())
    world->Level()->RestoreFromCache(*snapshot.levels.at(world->Guid()), library);
  // What a test made stays.
  for (const auto& [guid, entity] : library.entities) {
    const auto found = snapshot.entities.find(guid);
    if (found == snapshot.entities.end()) continue;
    entity->Initialize(found->second);
    entity->ReadFrom(found->second, library);
  }
}

void PlayController::ShowEditedWorld() const {
  RoomManager& rooms = *editor->roomManager;
  if (rooms.CurrentWorld()) rooms.RenderWorld(rooms.CurrentWorld());
  editor->stage->Object().SetActive(true);
  if (!rooms.CurrentWorld()) return;
  // Sky, light and the like may be those of another world, or of a rule.
  for (const auto& entity : rooms.CurrentWorld()->GetPerWorldEntities())
    for (const auto& instance : editor->stage->GetInstances(*entity))
      for (const auto& property : instance->Properties())
        if (property) property->OnParameterUpdated();
}

}  // namespace Kelbo

#include "Editor/Autosave.h"

#include "Database/GameDataLoader.h"
#include "Editor/PlayController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/CurrentGame.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Storage/GameData.h"

namespace Kelbo {
namespace {

Engine::AssetStore& Assets() { return Engine::App::Current().assets; }
double Now() { return Engine::App::Current().clock.UnscaledTime(); }

void Show(const Engine::Ref<Engine::SceneObject>& object, bool shows) {
  if (object && object->IsActive() != shows) object->SetActive(shows);
}

// However a save ends, the next one can begin.
class Flag {
 public:
  explicit Flag(bool& flag) : _flag(flag) { _flag = true; }
  Flag(const Flag&) = delete;
  ~Flag() { _flag = false; }

 private:
  bool& _flag;
};

}  // namespace

// ---- AutosaveData

AutosaveData::AutosaveData()
    : _currentGame(Assets().Get<CurrentGame>()), _runtimeLibrary(Assets().Get<RuntimeLibrary>()) {}

void AutosaveData::OpenGame(RoomManager& rooms) {
  _rooms = &rooms;
  _game = _currentGame->GetGameData();
}

Engine::Task<> AutosaveData::SaveDraft() {
  if (!IsGameOpen()) co_return;
  // Whoever opens the game before the save has ended must not get what it was.
  Assets().Get<GameDataCache>()->Forget("drafts", _game->guid);
  const Engine::Task<> saving = SaveManager::SaveEverything(_game, *_runtimeLibrary, *_rooms, "drafts");
  co_await saving;
}

void AutosaveData::OnSaved() { _lastSaveTime = Now(); }

bool AutosaveData::TryAutosave() {
  if (_isAutosaving || !IsGameOpen() || Now() - _lastSaveTime <= autosavePeriodSeconds) return false;
  Autosave().Detach();
  return true;
}

// The game is copied at once and travels later, so that players may go on: the touch of
// one who has a finger on the screen just now must not be lost.
Engine::Task<> AutosaveData::Autosave() {
  const Flag flag(_isAutosaving);
  OnSaved();
  const Engine::Task<> saving = SaveDraft();
  co_await saving;
}

// ---- AutosaveHandler

AutosaveHandler::AutosaveHandler() : _autosaveData(Assets().Get<AutosaveData>()) {}

void AutosaveHandler::OnStart() { _autosaveData->OnSaved(); }

bool AutosaveHandler::IsAutosaveAllowed() const { return !playController->IsPlaytesting(); }

void AutosaveHandler::OnLateUpdate() {
  const bool saves = _autosaveData->IsAutosaving() || (IsAutosaveAllowed() && _autosaveData->TryAutosave());
  Show(autoSaveUI, saves);
}

// A workshop has opened above the editor, maybe for hours.
void AutosaveHandler::OnDisabled() {
  if (!IsDying() && IsAutosaveAllowed()) _autosaveData->SaveDraft().Detach();
}

// The services finish what they were given before the program ends. Whoever leaves
// by the editor's own way has saved already.
void AutosaveHandler::OnDestroyed() {
  if (IsAutosaveAllowed()) _autosaveData->SaveDraft().Detach();
  _autosaveData->CloseGame();
}

}  // namespace Kelbo

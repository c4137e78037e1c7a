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
class Flags {
 public:
  Flags(bool& first, bool& second) : _first(first), _second(second) { _first = _second = true; }
  Flags(const Flags&) = delete;
  ~Flags() { _first = _second = false; }

 private:
  bool& _first;
  bool& _second;
};

}  // namespace

// ---- AutosaveData

AutosaveData::AutosaveData()
    : _currentGame(Assets().Get<CurrentGame>()), _runtimeLibrary(Assets().Get<RuntimeLibrary>()) {}

void AutosaveData::OpenGame(RoomManager& rooms) {
  _rooms = &rooms;
  _game = _currentGame->GetGameData();
}

Engine::Task<> AutosaveData::SaveDraft(std::function<void()> onCopied) {
  if (!IsGameOpen()) co_return;
  // Whoever opens the game before the save has ended must not get what it was.
  Assets().Get<GameDataCache>()->Forget("drafts", _game->guid);
  const Engine::Task<> saving =
      SaveManager::SaveEverything(_game, *_runtimeLibrary, *_rooms, "drafts", onCopied);
  co_await saving;
}

void AutosaveData::OnSaved() { _lastSaveTime = Now(); }

bool AutosaveData::TryAutosave() {
  if (_isAutosaving || !IsGameOpen() || Now() - _lastSaveTime <= autosavePeriodSeconds) return false;
  Autosave().Detach();
  return true;
}

Engine::Task<> AutosaveData::Autosave() {
  const Flags flags(_isAutosaving, _isEditorLocked);
  // So that the player sees why nothing answers for a moment.
  co_await Engine::Wait::RealSeconds(0.2);
  OnSaved();
  const Engine::Task<> saving = SaveDraft([this] { UnlockEditor(); });
  co_await saving;
}

// ---- AutosaveHandler

AutosaveHandler::AutosaveHandler() : _autosaveData(Assets().Get<AutosaveData>()) {}

void AutosaveHandler::OnStart() { _autosaveData->OnSaved(); }

bool AutosaveHandler::IsAutosaveAllowed() const { return !playController->IsPlaytesting(); }

void AutosaveHandler::OnLateUpdate() {
  const bool saves = _autosaveData->IsAutosaving() || (IsAutosaveAllowed() && _autosaveData->TryAutosave());
  Show(autoSaveUI, saves);
  Show(editorLockUI, _autosaveData->IsEditorLocked());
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

#include "Editor/Autosave.h"

#include <chrono>

#include "Editor/OpenGame.h"
#include "Editor/PlayController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {
namespace {

double Now() { return Engine::App::Current().clock.UnscaledTime(); }

void Show(const Engine::Ref<Engine::SceneObject>& object, bool shows) {
  if (object && object->IsActive() != shows) object->SetActive(shows);
}

}  // namespace

// ---- AutosaveData

void AutosaveData::OnSaved() { _lastSaveTime = Now(); }

// What others have saved shows as soon as it can: whoever changes something before that makes a
// second draft.
bool AutosaveData::TryAutosave() {
  const double pause = Now() - _lastSaveTime;
  const bool isOutdated = _game->IsOutdated() && _game->Problem().empty();
  const float period = isOutdated ? _pauseSeconds : std::max(autosavePeriodSeconds, _pauseSeconds);
  if (_game->IsSaving() || pause <= period) return false;
  constexpr float longestTouch = 10;  // periods
  const bool isTouched = !Engine::App::Current().System<Engine::Input>().Fingers().empty();
  if (isTouched && (isOutdated || pause < longestTouch * period)) return false;
  Autosave().Detach();
  if (isOutdated && !_game->IsSaving()) onNewerDraft();
  return _game->IsSaving();
}

Engine::Task<> AutosaveData::Autosave() {
  constexpr float leastShare = 20;
  OnSaved();
  const auto start = std::chrono::steady_clock::now();
  const Engine::Task<> saving = _game->Save();
  _pauseSeconds = leastShare * std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count();
  return saving;
}

// ---- AutosaveHandler

void AutosaveHandler::OnStart() { _autosaveData->OnSaved(); }

bool AutosaveHandler::IsAutosaveAllowed() const { return !playController->IsPlaytesting(); }

void AutosaveHandler::OnLateUpdate() {
  if (IsAutosaveAllowed()) _autosaveData->TryAutosave();
  Show(autoSaveUI, _game->IsSaving());
  ShowProblem();
}

void AutosaveHandler::ShowProblem() const {
  if (!problem) return;
  const std::string& text = _game->Problem();
  if (!text.empty()) problem->SetText("Not saved! " + text);
  Show(problem->Object().Parent(), !text.empty());
}

// A workshop has opened above the editor, maybe for hours.
void AutosaveHandler::OnDisabled() {
  if (!IsDying() && IsAutosaveAllowed()) _game->Save().Detach();
}

// The services finish what they were given before the program ends. Whoever leaves
// by the editor's own way has saved already.
void AutosaveHandler::OnDestroyed() {
  if (IsAutosaveAllowed()) _game->Save().Detach();
  _game->Close();
}

}  // namespace Kelbo

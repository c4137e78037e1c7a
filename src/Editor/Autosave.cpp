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

// The pause that this work is worth, in seconds.
template <class Work>
static float Measure(Work work) {
  constexpr float leastShare = 20;
  const auto start = std::chrono::steady_clock::now();
  work();
  return leastShare * std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count();
}

// ---- AutosaveData

void AutosaveData::OnSaved() { _lastSaveTime = Now(); }

// What others have saved shows as soon as it can.
bool AutosaveData::TryAutosave() {
  const double pause = Now() - _lastSaveTime;
  const float longPause = std::max(autosavePeriodSeconds, _pauseSeconds);
  const bool isOutdated = _game->IsOutdated() && _game->Problem().empty();
  if (_game->IsSaving() || pause <= (isOutdated ? _pauseSeconds : longPause)) return false;
  constexpr float longestTouch = 10;  // periods
  const bool isTouched = !Engine::App::Current().System<Engine::Input>().Fingers().empty();
  if (isTouched && pause < longestTouch * longPause) return false;
  Autosave().Detach();
  _pauseSeconds += Measure([this] { _game->ShowNews(); });
  return _game->IsSaving();
}

Engine::Task<> AutosaveData::Autosave() {
  OnSaved();
  Engine::Task<> saving;
  _pauseSeconds = Measure([&] { saving = _game->Save(); });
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
  if (!IsDying()) _game->Save().Detach();
}

// The services finish what they were given before the program ends. Whoever leaves
// by the editor's own way has saved already. Of a game that is tried out this saves what it was.
void AutosaveHandler::OnDestroyed() {
  _game->Save().Detach();
  _game->Close();
}

}  // namespace Kelbo

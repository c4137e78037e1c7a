#include "App/Home/AdminButtons.h"

#include <charconv>

#include "App/Home/Home.h"
#include "Database/CurrentGameQueue.h"
#include "Database/CurrentUser.h"
#include "Database/UserDataDb.h"
#include "Database/WriteOnlyTransaction.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Task;

// ---- On the page of a game

Task<> AdminFeedPageElement::Activate() {
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  if (!_currentUser->user.isAdmin) {
    Object().SetActive(false);
    co_return;
  }
  const Task<> loaded = queue->Loaded();
  co_await loaded;
  Object().SetActive(true);
  OnActivated();
}

void EditGameAdmin::ExecuteAction() { Home::Of(*this).EditDraft(Game()->guid); }

void ToggleGameAdmin::OnCreated() {
  toggle->onChanged.Add(*this, [this](bool isOn) { OnGamePicked(isOn); });
}

void EnqueueGameAdmin::OnActivated() {
  if (Game()->isPublished)
    toggle->SetOn(queue->IsEnqueued(Game()->guid));
  else
    Object().SetActive(false);
}

void EnqueueGameAdmin::OnGamePicked(bool isPicked) {
  if (isPicked == queue->IsEnqueued(Game()->guid)) return;
  if (isPicked)
    queue->EnqueueGame(Game()->guid);
  else
    queue->RemoveGame(Game()->guid);
}

void PickGameAdmin::OnActivated() { toggle->SetOn(Game()->isEditorPick); }

void PickGameAdmin::OnGamePicked(bool isPicked) {
  if (Game()->isEditorPick == isPicked) return;
  Game()->isEditorPick = isPicked;
  // Others count in the same document.
  WriteOnlyTransaction batch;
  batch.Merge({"public", Game()->guid}, Engine::Value::Map({{"isEditorPick", isPicked}}));
  batch.CommitAsync().Detach();
}

void ShowIndexGameAdmin::OnActivated() {
  toggle->SetOn(false);
  inputField->SetText("");
  const int index = queue->GetGameIndex(Game()->guid);
  if (index < 0)
    Object().SetActive(false);
  else
    text->SetText(std::to_string(index + 1));
}

void ShowIndexGameAdmin::ExecuteMove() {
  const std::string& typed = inputField->Text();
  int place = 0;
  const auto [end, error] = std::from_chars(typed.data(), typed.data() + typed.size(), place);
  if (error != std::errc() || end != typed.data() + typed.size()) return;
  // Others may have come before it since its place was shown.
  queue->MoveGame(queue->GetGameIndex(Game()->guid), place - 1);
  OnActivated();
}

// ---- On the main screen

void MainAdminButtons::OnStart() { ShowToAdmin().Detach(); }

Task<> MainAdminButtons::ShowToAdmin() {
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  adminOnlyButtons->SetActive(_currentUser->user.isAdmin);
}

void MainAdminButtons::CopyUserGuid() const {
  Engine::InterfaceSystem::Get().clipboard.Set(_currentUser->user.guid);
}

Task<> MainAdminButtons::ResetQueue() {
  const Task<> loaded = _currentGameQueue->Loaded();
  co_await loaded;
  const auto update = UserDataDb::UpdateUserQueue(_currentUser->user.guid, _currentGameQueue->Queue());
  _currentUser->user = co_await update;
  onSceneReset();
}

}  // namespace Kelbo

/*
 * Shows who is signed in and runs the account actions and the ways out of a dead end. Account
 * tasks go through `Wait`, which shows the blocker until they end and then puts the outcome in the
 * message line. Signing out, getting unstuck and skipping a quest first ask in a popup, and act
 * when the player confirms.
 */
#include "Catch/Settings/SettingsPanel.h"

#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/IPlayerStatus.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/Popups.h"
#include "Catch/SaveLoad/PlayerSession.h"
#include "Catch/Start/CatchAuth.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

void SettingsPanel::OnEnabled() {
  waitingBlocker->SetActive(false);
  message->SetText("");
  const auto& quests = StateOf<CurrentQuests>()->quests;
  // `quests` may be null, which counts as having no quest left.
  const bool hasQuest = quests && quests->currentQuest();
  skipQuest->SetActive(hasQuest);
  questsDone->SetActive(!hasQuest);
  UpdateUserInfo();
}

void SettingsPanel::UpdateUserInfo() const {
  // An empty id means signed out. With the id "ab12" the label reads "u: ab12" and the sign-out
  // part takes the place of the sign-in part.
  const std::string id = PlayerSession::PlayerId();
  userID->SetText(id.empty() ? "" : "u: " + id);
  loginRoot->SetActive(id.empty());
  logoutRoot->SetActive(!id.empty());
}

Engine::Task<> SettingsPanel::Wait(Engine::Task<> task, std::string done, std::string failed) {
  task.Detach();  // logs a failure
  waitingBlocker->SetActive(true);
  message->SetText("");
  // Awaits the end rather than the task itself, so a failure cannot skip the lines that hide the
  // blocker and show the text.
  const Engine::TaskEnd end{task.State()};
  co_await end;
  waitingBlocker->SetActive(false);
  message->SetText(task.HasFailed() ? failed : done);
  // The task may have signed the player in or out, so the id is read again.
  UpdateUserInfo();
}

void SettingsPanel::Login() {
  // The blocker doubles as the sign that a task is running: while it is active no second one is
  // started.
  if (!waitingBlocker->IsActive()) Wait(CatchAuth::Instance()->DoManualLoginAsync(), "").Detach();
}

void SettingsPanel::CloudSave() {
  if (!waitingBlocker->IsActive())
    Wait(CatchAuth::Instance()->KeepInCloud(), "Your progress is in the cloud.").Detach();
}

void SettingsPanel::CopyUIDToClipboard() const {
  Engine::InterfaceSystem::Get().clipboard.Set(PlayerSession::PlayerId());
  message->SetText("Copied.");
}

void SettingsPanel::Ask(const std::shared_ptr<CancellablePopupData>& question, std::function<void()> action) {
  PopupHandler::Instance()->RequestPopup<CancellablePopup>(question).onConfirm.Add(std::move(action));
}

void SettingsPanel::Logout() {
  Ask(logoutConfirm, [this] {
    Wait(CatchAuth::Instance()->Logout(), "",
         "You stay signed in: the cloud cannot be reached to keep your game. Try again later.")
        .Detach();
  });
}

void SettingsPanel::RequestUnstuck() {
  Ask(unstuckPopupData, [] {
    // Without a player there is nothing to free, but the way to the hub is taken all the same.
    if (auto* player = IPlayerStatus::Instance()) player->Unstick();
    CatchFSM::ChangeState(CatchState::Hub);
  });
}

void SettingsPanel::RequestSkipQuest() {
  Ask(skipQuestPopupData, [] {
    if (const auto& quests = StateOf<CurrentQuests>()->quests) quests->ForceSkipQuest();
    CatchFSM::ChangeState(CatchState::Hub);
  });
}

}  // namespace Kelbo

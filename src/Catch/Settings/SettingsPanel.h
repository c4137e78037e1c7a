#pragma once

#include <functional>
#include <string>

#include "Catch/Interface/StatePanel.h"
#include "Engine/Core/Task.h"

namespace Engine {
class Label;
}

namespace Kelbo {

class CancellablePopupData;

// The player's account, and ways out of a dead end.
class SettingsPanel : public StatePanel {
 public:
  std::shared_ptr<CancellablePopupData> unstuckPopupData, skipQuestPopupData, logoutConfirm;
  Engine::Ref<Engine::Label> userID;
  Engine::Ref<Engine::Label> message;                      // what went wrong last
  Engine::Ref<Engine::SceneObject> loginRoot, logoutRoot;  // shown while signed out, and in
  Engine::Ref<Engine::SceneObject> skipQuest, questsDone;  // while there is a quest, and after the last one
  Engine::Ref<Engine::SceneObject> waitingBlocker;

  void Login();
  void Logout();
  void CloudSave();
  void CopyUIDToClipboard() const;
  void RequestUnstuck();
  void RequestSkipQuest();
  void UpdateUserInfo() const;

  void OnEnabled() override;

 private:
  void Ask(const std::shared_ptr<CancellablePopupData>& question, std::function<void()> action);
  // Holds off touches until it ends, well or not.
  Engine::Task<> Wait(Engine::Task<> task, std::string done,
                      std::string failed = "The cloud cannot be reached. Try again later.");
};

}  // namespace Kelbo

#include "EditorUI/Kits/CreateKitUI.h"

#include "Database/CurrentUser.h"
#include "Editor/Kits/KitManager.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Instance.h"
#include "Widgets/Effects.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/SidePanel.h"

namespace Kelbo {

void CreateKitUI::OnEnabled() {
  if (Instance* selected = _selectedInstance->GetInstance()) Show(*selected);
}

void CreateKitUI::Show(Instance& instance) {
  _instance = &instance;
  for (const auto& input : {nameInput, descriptionInput, categoryInput}) input->SetTextSilently("");
  const bool isAdmin = _currentUser->user.isAdmin;
  if (!isAdmin) publicToggle->SetOn(false);
  publicToggle->Object().SetActive(isAdmin);
  UpdateCreateButtonState();
}

void CreateKitUI::UpdateCreateButtonState() {
  const char* missing = nameInput->Text().empty()          ? "It needs a name."
                        : categoryInput->Text().empty()    ? "Say what kind it is."
                        : descriptionInput->Text().empty() ? "Say in a few words what it does."
                                                           : "";
  hint->SetText(missing);
  createButton->SetInteractable(!*missing);
}

Engine::Task<> CreateKitUI::CreateKit() {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Creating kit");
  const Engine::Task<> creating = kitManager->CreateKit(
      _instance, nameInput->Text(), descriptionInput->Text(), categoryInput->Text(), publicToggle->IsOn());
  const Engine::TaskEnd end{creating.State()};
  co_await end;
  // What was written stays, for another try.
  flashText->Show(creating.HasFailed() ? "It is not packed yet. Is there a connection? Try again."
                                       : "Packed! In all your games it waits under “More”, “My kits”.",
                  4);
  if (!creating.HasFailed()) Hide();
  co_await creating;
}

void CreateKitUI::Hide() { panel->Hide(); }

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Button;
class Label;
class TextField;
class Toggle;
}  // namespace Engine

namespace Kelbo {

class CurrentUser;
class FlashText;
class Instance;
class KitManager;
class LoadingUI;
class SelectedInstanceData;
class SidePanel;

// Packs the selected thing as a kit, once it has a name, a category and a description.
class CreateKitUI final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<Engine::TextField> nameInput, descriptionInput, categoryInput;
  Engine::Ref<Engine::Toggle> publicToggle;  // for administrators
  Engine::Ref<Engine::Button> createButton;
  Engine::Ref<Engine::Label> hint;  // what is still missing
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Ref<FlashText> flashText;
  Engine::Ref<KitManager> kitManager;
  Engine::Ref<SidePanel> panel;  // around it

  void Show(Instance& instance);
  void OnInputUpdated(const std::string&) { UpdateCreateButtonState(); }
  void OnCreateClicked() { CreateKit().Detach(); }
  void Hide();

  void OnEnabled() override;

 private:
  void UpdateCreateButtonState();
  Engine::Task<> CreateKit();

  SharedState<CurrentUser> _currentUser;
  SharedState<SelectedInstanceData> _selectedInstance;
  Engine::Ref<Instance> _instance;
};

}  // namespace Kelbo

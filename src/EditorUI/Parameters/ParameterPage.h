#pragma once

#include "Editor/ParameterController.h"
#include "EditorUI/Parameters/ParameterUI.h"

namespace Engine {
class Label;
class Toggle;
}  // namespace Engine

namespace Kelbo {

// The settings of an ability: a strip with the abilities, the names of the values of
// the open one, and the view of the chosen value.
class ParameterPage final : public Engine::Component, public IParameterPanel {
 public:
  // ---- Set by the scene
  Engine::Ref<ParameterController> controller;
  Engine::Ref<ParameterUIFactory> factory;
  Engine::Ref<ToggleStrip> parametersStrip;
  Engine::Ref<Engine::SceneObject> editRulesButton;
  Engine::Ref<Engine::Label> hint;  // where there is nothing to set, or more than one sees
  // The value is this thing's own, not that of all things of its kind.
  Engine::Ref<Engine::Toggle> ownValue;
  Engine::Ref<Engine::SceneObject> ownHint;  // then says why the name is struck out
  // Nobody can write rules without it.
  bool canWriteRules = false;

  void ShowParameters(const Items& parameters, int index) override;
  void ShowParameterValue(const std::shared_ptr<IParameter>& parameter) override;
  void ClearParameterValue() override;
  void DisplayHeader(const std::vector<std::shared_ptr<RuleBase>>& abilities, int index) override;
  void ShowEditRulesButton(bool shows) override;

  void OnCreated() override;

 private:
  void ShowHint(const std::string& text);
};

}  // namespace Kelbo

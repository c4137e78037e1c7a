#include "EditorUI/Parameters/ParameterPage.h"

#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/RuleBase.h"

namespace Kelbo {

void ParameterPage::OnCreated() {
  factory->onHeaderElementSelected.Add(*this, [this](int index) { controller->SelectParentElement(index); });
  ownValue->onChanged.Add(*this,
                          [this](bool) { controller->SelectElement(controller->CurrentParameterIndex()); });
}

void ParameterPage::ShowParameters(const Items& parameters, int index) {
  parametersStrip->onSelectionChanged.Remove(*this);
  parametersStrip->Object().SetActive(!parameters.empty());
  parametersStrip->Init(parameters);
  if (index >= 0) parametersStrip->Select(index);
  parametersStrip->onSelectionChanged.Add(*this, [this](int chosen) { controller->SelectElement(chosen); });
  // Rules do only what their makers write.
  hint->SetActive(parameters.empty() && !editRulesButton->IsActive());
}

void ParameterPage::ShowParameterValue(const std::shared_ptr<IParameter>& parameter) {
  factory->ShowParameterValue(parameter);
  const auto selected = StateOf<SelectedInstanceData>();
  const bool canBeOwn = std::dynamic_pointer_cast<PropertyRule>(selected->SelectedRule()) &&
                        parameter->Type()->isPerInstance && selected->IsOverrideAllowed();
  ownValue->Object().SetActive(canBeOwn);
  const int index = controller->CurrentParameterIndex();
  const bool isOwn = canBeOwn && controller->Parameters().at(size_t(index)).IsOverriden();
  if (canBeOwn) ownValue->SetOnSilently(isOwn);
  ownHint->SetActive(isOwn);
}

void ParameterPage::ClearParameterValue() {
  factory->Clear();
  ownValue->Object().SetActive(false);
  ownHint->SetActive(false);
}

void ParameterPage::DisplayHeader(const std::vector<std::shared_ptr<RuleBase>>& rules, int index) {
  ToggleStrip::Items items;
  for (const auto& rule : rules) items.push_back(rule.get());
  factory->DisplayHeader(items, index);
}

void ParameterPage::ShowEditRulesButton(bool shows) { editRulesButton->SetActive(shows && canWriteRules); }

}  // namespace Kelbo

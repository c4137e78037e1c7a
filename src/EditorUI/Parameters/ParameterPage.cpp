#include "EditorUI/Parameters/ParameterPage.h"

#include "Editor/EditorEvents.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Format.h"
#include "Foundation/ScriptableReference.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Instance.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/World.h"
#include "Runtime/WorldSettings.h"

namespace Kelbo {

static std::string GuidOfThing() {
  const Instance* thing = StateOf<SelectedInstanceData>()->GetInstance();
  return thing ? thing->Guid() : "";
}

static std::shared_ptr<Property> SelectedProperty() {
  const auto ability =
      std::dynamic_pointer_cast<PropertyRule>(StateOf<SelectedInstanceData>()->SelectedAbility());
  return ability ? ability->State()->GetProperty() : nullptr;
}

// Of an ability without settings.
static std::string TellWhatItDoes() {
  const Instance* thing = StateOf<SelectedInstanceData>()->GetInstance();
  const auto links = thing ? PortalLinks::Of(thing->GetEntity()) : nullptr;
  const auto& rooms = StateOf<RoomManagerReference>()->Reference();
  const auto world = links ? rooms->GetWorld(links->OtherEnd(thing->Guid()).worldGuid) : nullptr;
  const auto property = SelectedProperty();
  if (!world) return (property ? property->description + " " : "") + "There is nothing to set here.";
  return Engine::Format("It leads to the world {0}, {1} on the map.", world->Position().x,
                        world->Position().y);
}

// Doors and goals wait for all of a kind, also for those that one does not see here.
static std::string TellOfOtherWorlds(const IParameter& value) {
  const auto wanted = std::dynamic_pointer_cast<IObjectives>(SelectedProperty());
  if (!wanted || value.Type()->GetInternalType() != Engine::Class::Of<EntityList>()) return "";
  const RoomManager& rooms = *StateOf<RoomManagerReference>()->Reference();
  int count = 0;
  for (const auto& world : rooms.GetWorlds())
    for (const auto& kind : value.Get<std::shared_ptr<EntityList>>()->items)
      if (kind && world != rooms.CurrentWorld()) count += world->GetInstanceCount(*kind);
  if (count == 0) return "";
  return count == 1 ? "One of them is in another world."
                    : Engine::Format("{0} of them are in other worlds.", count);
}

void ParameterPage::ShowHint(const std::string& text) {
  hint->SetText(text);
  hint->Object().SetActive(!text.empty());
}

void ParameterPage::OnCreated() {
  StateOf<EditorEvents>()->onParameterChanged.Add(*this, [this] {
    if (const auto& value = controller->CurrentParameter()) ShowHint(TellOfOtherWorlds(*value));
  });
  factory->onHeaderElementSelected.Add(*this, [this](int index) { controller->SelectParentElement(index); });
  ownValue->onChanged.Add(*this,
                          [this](bool) { controller->SelectElement(controller->CurrentParameterIndex()); });
}

void ParameterPage::ShowParameters(const Items& parameters, int index) {
  parametersStrip->onSelectionChanged.Remove(*this);
  parametersStrip->Object().SetActive(!parameters.empty());
  const auto ability = StateOf<SelectedInstanceData>()->SelectedAbility();
  parametersStrip->Refill(parameters, index, GuidOfThing() + (ability ? ability->Title() : ""));
  // Chosen again, it would change whose value it is.
  parametersStrip->onSelectionChanged.Add(*this, [this](int chosen) {
    if (chosen != controller->CurrentParameterIndex()) controller->SelectElement(chosen);
  });
  // Rules do only what their makers write.
  const bool isEmpty = parameters.empty() && !editRulesButton->IsActive();
  ShowHint(isEmpty ? TellWhatItDoes() : "");
}

void ParameterPage::ShowParameterValue(const std::shared_ptr<IParameter>& parameter) {
  factory->ShowParameterValue(parameter);
  ShowHint(TellOfOtherWorlds(*parameter));
  const auto selected = StateOf<SelectedInstanceData>();
  const bool canBeOwn = std::dynamic_pointer_cast<PropertyRule>(selected->SelectedAbility()) &&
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

void ParameterPage::DisplayHeader(const std::vector<std::shared_ptr<RuleBase>>& abilities, int index) {
  ToggleStrip::Items items;
  for (const auto& ability : abilities) items.push_back(ability.get());
  factory->DisplayHeader(items, index, GuidOfThing());
}

void ParameterPage::ShowEditRulesButton(bool shows) { editRulesButton->SetActive(shows && canWriteRules); }

}  // namespace Kelbo

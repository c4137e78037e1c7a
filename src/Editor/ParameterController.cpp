#include "Editor/ParameterController.h"

#include <algorithm>

#include "Behaviours/SkinKinds.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorFacts.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeInstanceList.h"

namespace Kelbo {

void ParameterController::OnCreated() {
  _selectedInstance->onRenewed.Add(*this, [this] {
    // A text that is being typed is changed by nobody else.
    if (IsLive() && !Engine::InterfaceSystem::Get().Focused())
      Initialize(_currentParameter ? _currentParameter->Type() : nullptr);
  });
}

void ParameterController::OnEnabled() {
  if (!_selectedInstance->GetInstance()) return;
  if (!std::exchange(_wasChosenElsewhere, false)) _opened = nullptr;
  _editorState->SetState(_selectedInstance->EditState());
  _editorState->SetFocusState(_selectedInstance->GetInstance(), _selectedInstance->FocusMode(),
                              EntityHighlightMode::Entity);
  Initialize();
  _events->onParameterChanged();
}

void ParameterController::OnDisabled() {
  // Whatever plays for it is heard only here.
  if (const auto ability = SelectedAbility(); ability && ability->State()->GetProperty())
    ability->State()->GetProperty()->CleanAfterEdit();
  _events->onParameterHidden();
}

std::shared_ptr<PropertyRule> ParameterController::SelectedAbility() const {
  return std::dynamic_pointer_cast<PropertyRule>(_selectedInstance->SelectedAbility());
}

// ---- What is listed

// Two abilities can share a type, so an override needs both GUIDs to be the right one.
std::shared_ptr<IParameter> ParameterController::OwnValue(const IParameter& parameter) const {
  const auto ability = SelectedAbility();
  if (!ability) return nullptr;
  for (const ParameterOverride& each : _selectedInstance->Descriptor().overrides)
    if (each.Parameter() && each.Guid() == parameter.Type()->guid && each.PropertyGuid() == ability->Guid())
      return each.Parameter();
  return nullptr;
}

// All conditions see the whole list: one that hides a value does not hide what
// depends on it.
std::vector<std::shared_ptr<IParameter>> ParameterController::VisibleParameters(
    const RuleBase& ability) const {
  std::vector<std::shared_ptr<IParameter>> candidates = ability.Parameters();
  std::erase_if(candidates, [](const auto& each) {
    return each->Type()->IsHidden() || std::dynamic_pointer_cast<IHiddenParameterType>(each->Type());
  });
  const auto* withProperty = dynamic_cast<const PropertyRule*>(&ability);
  if (!withProperty) return candidates;
  const auto valueOf = [&](const std::shared_ptr<ParameterType>& type) -> const IParameter* {
    const auto found = std::ranges::find(candidates, type, [](const auto& each) { return each->Type(); });
    return found == candidates.end() ? nullptr : found->get();
  };
  std::vector<const IParameter*> hidden;
  for (const PropertyCondition& condition : withProperty->State()->GetProperty()->conditions) {
    const IParameter* deciding = valueOf(condition.conditionalParameter);
    const auto own = deciding ? OwnValue(*deciding) : nullptr;
    if (deciding && !condition.comparer->TestCondition((own ? *own : *deciding).Value()))
      hidden.push_back(valueOf(condition.dynamicParameter));
  }
  std::erase_if(candidates,
                [&](const auto& each) { return std::ranges::find(hidden, each.get()) != hidden.end(); });
  return candidates;
}

void ParameterController::Initialize(std::shared_ptr<ParameterType> shown) {
  const std::shared_ptr<RuleBase> ability = _selectedInstance->SelectedAbility();
  const auto withProperty = SelectedAbility();
  _parameters.clear();
  panel->ShowEditRulesButton(withProperty &&
                             std::dynamic_pointer_cast<Rule>(withProperty->State()->GetProperty()));
  if (ability)
    for (const auto& parameter : VisibleParameters(*ability))
      _parameters.emplace_back(parameter, OwnValue(*parameter));
  const auto typeOf = [](const auto& each) { return each.Parameter()->Type(); };
  const auto found = std::ranges::find(_parameters, shown, typeOf);
  const int index = found == _parameters.end() ? 0 : int(found - _parameters.begin());
  _currentParameterIndex = _parameters.empty() ? -1 : index;
  ShowParameterList(_currentParameterIndex);
  if (_parameters.empty())
    ShowNoParameter();
  else
    ShowParameter(_parameters[size_t(index)].Parameter());
  panel->DisplayHeader(_selectedInstance->Abilities(), _selectedInstance->SelectedAbilityIndex());
}

void ParameterController::ShowParameterList(int index) const {
  IParameterPanel::Items items;
  for (const CombinedParameter& parameter : _parameters) items.push_back(&parameter);
  panel->ShowParameters(items, index);
}

void ParameterController::ShowNoParameter() {
  if (_currentParameter) _currentParameter->onValueChanged.Remove(_valueChanged);
  _currentParameter = nullptr;
  panel->ClearParameterValue();
}

void ParameterController::ShowParameter(std::shared_ptr<IParameter> parameter) {
  if (_currentParameter) _currentParameter->onValueChanged.Remove(_valueChanged);
  if (!_opened || parameter != _currentParameter) _opened = ParameterUtils::Clone(*parameter);
  _currentParameter = std::move(parameter);
  // Pictures and models are chosen on pages of their own, while this one is hidden. But
  // games change values, too, when nothing is selected any more.
  _valueChanged = _currentParameter->onValueChanged.Add(*this, [this] {
    if (!_selectedInstance->GetInstance()) return;
    _wasChosenElsewhere = !IsLive();
    _events->onInstanceChanged();
    OnParameterChanged();
  });
  panel->ShowParameterValue(_currentParameter);
}

// ---- What the player chooses

void ParameterController::SelectElement(int index) {
  const auto ability = SelectedAbility();
  const bool isChosenAgain = index == _currentParameterIndex;
  if (ability && isChosenAgain && _selectedInstance->IsOverrideAllowed() &&
      _currentParameter->Type()->isPerInstance) {
    ToggleOverride(*ability);
    if (DecidesOthers(*ability)) return ShowAgain();
  }
  _currentParameterIndex = index;
  ShowParameter(_parameters.at(size_t(index)).Parameter());
}

void ParameterController::ToggleOverride(const PropertyRule& ability) {
  CombinedParameter& changed = _parameters.at(size_t(_currentParameterIndex));
  auto& overrides = _selectedInstance->Descriptor().overrides;
  const std::shared_ptr<IParameter> before = changed.Parameter();
  changed.ToggleOverride();
  if (changed.IsOverriden())
    overrides.emplace_back(ability.Guid(), changed.Parameter());
  else
    std::erase_if(overrides, [&](const ParameterOverride& each) {
      return each.Parameter() && each.PropertyGuid() == ability.Guid() &&
             each.Guid() == changed.Parameter()->Type()->guid;
    });
  ShowParameterList(_currentParameterIndex);
  _selectedInstance->StoreDescriptor();
  if (changed.IsOverriden()) return GiveBack(*before);
  if (before->Value() != changed.Parameter()->Value()) OfferBack(ability, before);
  // It looks like all others again. Whether it is seen shows only when that value comes by itself.
  _selectedInstance->GetInstance()->SetOverrides({{ability.Guid(), changed.Parameter()}});
  ApplyProperty(ability);
}

// What was chosen just now was meant for the one thing alone.
void ParameterController::GiveBack(IParameter& ofKind) const {
  if (ofKind.Value() == _opened->Value()) return;
  ofKind.SetValue(_opened->Value());
  ofKind.onValueChanged();
}

void ParameterController::OfferBack(const PropertyRule& ability, std::shared_ptr<IParameter> own) {
  const std::string sentence = "Its own “" + own->Name() + "” is gone.";
  const auto restore = [this, controller = Engine::Ref(this), own, property = ability.Guid(),
                        instance = Engine::Ref(_selectedInstance->GetInstance())] {
    if (!controller || !instance) return;
    RoomManager& rooms = *StateOf<RoomManagerReference>()->Reference();
    for (RuntimeInstanceList* list :
         std::initializer_list<RuntimeInstanceList*>{rooms.CurrentWorld().get(), &rooms.GetView()}) {
      auto descriptor = list->TryGetInstance(instance->Guid());
      if (!descriptor) continue;
      std::erase_if(descriptor->overrides, [&](const ParameterOverride& each) {
        return each.PropertyGuid() == property && each.Guid() == own->Type()->guid;
      });
      descriptor->overrides.emplace_back(property, own);
      list->AddOrUpdateInstance(*descriptor);
      instance->SetOverrides(descriptor->overrides);
    }
    if (_selectedInstance->GetInstance() == instance.Get()) ShowAgain();
  };
  _events->onDeleted({sentence, restore});
}

void ParameterController::ShowAgain() {
  _selectedInstance->Reload(false, true);
  if (IsLive()) Initialize(_currentParameter ? _currentParameter->Type() : nullptr);
}

void ParameterController::SelectParentElement(int index) {
  _selectedInstance->SelectRule(index, true);
  Initialize();
}

void ParameterController::EditCurrentRule() {
  if (const auto ability = SelectedAbility())
    if (auto custom = std::dynamic_pointer_cast<Rule>(ability->State()->GetProperty()))
      _selectedCustomRule->SelectRule(std::move(custom));
}

// ---- What a change does

void ParameterController::OnParameterChanged() {
  if (const auto ability = SelectedAbility())
    ApplyProperty(*ability);
  else if (std::dynamic_pointer_cast<EntitySkinRule>(_selectedInstance->SelectedAbility()))
    ApplySkin();
  _events->onParameterChanged();
}

// Which of them are listed.
bool ParameterController::DecidesOthers(const PropertyRule& ability) const {
  return std::ranges::any_of(ability.State()->GetProperty()->conditions, [this](const auto& condition) {
    return condition.conditionalParameter == _currentParameter->Type();
  });
}

void ParameterController::ApplyProperty(const PropertyRule& ability) {
  const std::shared_ptr<Property> property = ability.State()->GetProperty();
  const std::shared_ptr<ParameterType> changed = _currentParameter->Type();
  const bool decidesOthers = DecidesOthers(ability);
  if (changed->isPerInstance) _selectedInstance->StoreDescriptor();
  if (changed->isInteractive) {
    property->UpdateInstances(stage->GetInstances(_selectedInstance->GetEntity()),
                              _selectedInstance->Provider().GetAllInstances(), *ability.State());
    // What stands in for the thing has no values of its own.
    if (!_selectedInstance->IsOverrideAllowed())
      property->UpdateInstance(*_selectedInstance->GetInstance(), *ability.State());
    else if (_parameters.at(size_t(_currentParameterIndex)).IsOverriden())
      _selectedInstance->GetInstance()->SetOverrides(_selectedInstance->Descriptor().overrides);
  }
  if (decidesOthers) Initialize(changed);
}

void ParameterController::ApplySkin() const {
  const Entity& entity = _selectedInstance->GetEntity();
  if (const PropertyState* state = entity.GetPropertyState<SkinPropertySimple>())
    state->GetProperty()->UpdateInstances(_selectedInstance->InstancesOf(entity, *stage), *state);
}

}  // namespace Kelbo

#include "EditorUI/Parameters/ParameterTypeList.h"

#include "Database/CurrentGame.h"
#include "Editor/OpenGame.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/Parameters/ChoiceViews.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Layout.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/TextUtils.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Entity.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Widgets/Kit.h"

namespace Kelbo {
namespace {

using Engine::ButtonLook;
using Engine::Ui;

template <class TType>
bool TakeAs(StorableParameterType& type, const IParameter& value) {
  auto* kind = dynamic_cast<TType*>(&type);
  if (kind) kind->defaultValue = value.Get<typename TType::ValueType>();
  return kind;
}

struct Limits {
  float* min = nullptr;
  float* max = nullptr;
};

Limits LimitsOf(StorableParameterType& type) {
  if (auto* number = dynamic_cast<NumberParameterType*>(&type)) return {&number->minValue, &number->maxValue};
  if (auto* number = dynamic_cast<AniNumberParameterType*>(&type))
    return {&number->minValue, &number->maxValue};
  return {};
}

}  // namespace

// ---- One of them

ParameterTypeUI& ParameterTypeUI::AddTo(const Ui& parent) {
  const Ui card = parent.AddCard();
  auto& made = card.Get<ParameterTypeUI>();
  const Ui head = card.AddRow().Spacing(8);
  made._nameText = &head.AddInput(
      "What is it called?", [&made](const std::string& name) { made._parameterType->displayName = name; });
  made._nameText->onEndEdit.Add([&made](const std::string&) {
    made._callbacks.onNamed();
    made._nameText->SetTextSilently(made._parameterType->displayName);
  });
  Ui(*made._nameText).Grow();
  Engine::Button& bin =
      head.AddIconButton("trash", [&made] { made._callbacks.onDelete(made._parameterType->guid); });
  bin.Object().GetInChildren<Engine::Icon>(true)->color = Engine::InterfaceTheme::Get().danger;
  const Ui start = card.AddColumn().Spacing(8);
  start.AddSmallText("At first it is");
  auto& factory = start.Get<ParameterUIFactory>();
  factory.content = &start.AddColumn().Object();
  made._parameterUI = &factory;

  const Ui limits = card.AddRow().Spacing(8);
  made._limits = &limits.Object();
  const auto add = [&](const char* word, bool isMax) {
    // The fields take all that they get.
    Ui(limits.AddSmallText(word)).Get<Engine::LayoutElement>().min.x = isMax ? 18 : 34;
    Engine::TextField& field = limits.AddInput("0");
    field.filter = TMProUtils::OnValidateCharacterForInputField;
    field.onEndEdit.Add([&made, isMax](const std::string& text) { made.SetLimit(isMax, text); });
    Ui(field).Grow();
    return &field;
  };
  made._min = add("from", false);
  made._max = add("to", true);
  made._hiddenToggle = &card.AddSwitch("Only for rules", false,
                                       [&made](bool isHidden) { made._parameterType->SetHidden(isHidden); });
  made._detachedToggle = &card.AddSwitch("Each thing has its own start", false, [&made](bool isOwn) {
    made._parameterType->isOverriddenByDefault = isOwn;
  });
  return made;
}

void ParameterTypeUI::Initialize(std::shared_ptr<StorableParameterType> type, bool isOverrideAllowed,
                                 std::shared_ptr<PropertyState> state, Callbacks callbacks) {
  _parameterType = std::move(type);
  _state = std::move(state);
  _callbacks = std::move(callbacks);
  _nameText->SetTextSilently(_parameterType->displayName);
  _hiddenToggle->SetOnSilently(_parameterType->IsHidden());
  _hiddenToggle->Object().SetActive(!std::dynamic_pointer_cast<IHiddenParameterType>(_parameterType));
  _detachedToggle->SetOnSilently(_parameterType->isOverriddenByDefault);
  _detachedToggle->Object().SetActive(isOverrideAllowed);
  ShowLimits();
  ShowDefault();
}

void ParameterTypeUI::ShowLimits() {
  const Limits limits = LimitsOf(*_parameterType);
  _limits->SetActive(limits.min != nullptr);
  if (!limits.min) return;
  _min->SetTextSilently(Engine::ToText(*limits.min));
  _max->SetTextSilently(Engine::ToText(*limits.max));
}

// The default is edited like any value of its kind.
void ParameterTypeUI::ShowDefault() {
  _shownDefault = _parameterType->CreateValue();
  _shownDefault->onValueChanged.Add(*this, [this] { TakeDefault(*_shownDefault); });
  _parameterUI->ShowParameterValue(_shownDefault);
}

void ParameterTypeUI::TakeDefault(const IParameter& value) {
  StorableParameterType& type = *_parameterType;
  if (auto* moving = dynamic_cast<AniNumberParameterType*>(&type))
    moving->defaultValue->SetValue(value.Get<std::shared_ptr<AniNumber>>()->GetSettledValue());
  else if (!TakeAs<NumberParameterType>(type, value) && !TakeAs<BoolParameterType>(type, value) &&
           !TakeAs<StringParameterType>(type, value) && !TakeAs<VectorParameterType>(type, value) &&
           !TakeAs<ColorParameterType>(type, value) && !TakeAs<EntityParameterType>(type, value))
    return;
  if (_state) _state->UpdateParameterValue(type);
  if (_callbacks.onDefaultValueUpdated) _callbacks.onDefaultValueUpdated();
}

void ParameterTypeUI::SetLimit(bool isMax, const std::string& text) {
  const Limits limits = LimitsOf(*_parameterType);
  float &changed = isMax ? *limits.max : *limits.min, &other = isMax ? *limits.min : *limits.max;
  try {
    changed = TMProUtils::GetValue(text);
  } catch (const Engine::FormatError&) {
    // What is no number changes nothing.
  }
  if (*limits.min > *limits.max) other = changed;
  ShowLimits();
  if (_state) _state->UpdateParameterValue(*_parameterType);
  ShowDefault();
}

// ---- All of a rule

ParameterTypeListUI& ParameterTypeListUI::AddTo(const Ui& parent) {
  const Ui column = parent.AddColumn().Named("Values");
  auto& made = column.Get<ParameterTypeListUI>();
  const Ui head = column.AddRow().Spacing(8);
  std::vector<std::string> kinds;
  for (const auto& kind : made._runtimeLibrary->parameterTypePrototypes) kinds.push_back(kind->displayName);
  made._dropdown = &head.AddDropdown(std::move(kinds), 0);
  Ui(*made._dropdown).Grow();
  Ui(head.AddButton(
         "plus", "Add", [&made] { made.AddParameterType(); }, ButtonLook::Primary))
      .Width(110);
  made._hint = &column.AddText("Your rule can remember numbers, texts and more. Add the first.").Object();
  made._content = &column.AddColumn().Object();
  made._cleaner = &ParameterTypeCleanerUI::AddTo(column);
  return made;
}

void ParameterTypeListUI::LoadRule(std::shared_ptr<Rule> rule, bool isOverrideAllowed,
                                   std::shared_ptr<PropertyState> state) {
  _rule = std::move(rule);
  _isOverrideAllowed = isOverrideAllowed;
  _state = std::move(state);
  Reload();
}

void ParameterTypeListUI::Reload() {
  _content->DestroyChildren();
  int count = 0;
  for (const auto& each : _rule->PublicParameterTypes()) {
    const auto type = std::dynamic_pointer_cast<StorableParameterType>(each);
    if (!type) continue;
    ++count;
    ParameterTypeUI::AddTo(Ui(*_content))
        .Initialize(type, _isOverrideAllowed, _state,
                    {[this](const std::string& guid) {
                       ask("Delete this value? Lines that use it stop working.",
                           [this, guid] { RemoveParameterType(guid); });
                     },
                     [this, type] { OnDefaultValueUpdated(*type); }, [this, type] { SetFreeName(*type); }});
  }
  _hint->SetActive(count == 0);
  _cleaner->UpdateCount();
  _cleaner->Object().SetActive(!_cleaner->GetUnusedParameters().empty());
}

void ParameterTypeListUI::AddParameterType() {
  const auto type = _runtimeLibrary->parameterTypePrototypes.at(size_t(_dropdown->Index()))->Clone();
  // Lines about somebody mean somebody from the start.
  if (auto* thing = dynamic_cast<EntityParameterType*>(type.get()))
    if (const auto offered = EntitiesToChoose(*thing); !offered.empty())
      thing->defaultValue = offered.front().get();
  SetFreeName(*type);
  _runtimeLibrary->AddCustomRuntime(type);
  _rule->PushParameterType(type);
  SyncPropertyStates();
  Reload();
}

// Its name is the word for it in lines.
void ParameterTypeListUI::SetFreeName(ParameterType& type) const {
  const auto& others = _rule->PublicParameterTypes();
  type.displayName = FreeName(type.displayName.empty() ? "Value" : type.displayName, [&](const auto& name) {
    return std::ranges::any_of(
        others, [&](const auto& each) { return each.get() != &type && each->displayName == name; });
  });
}

// What single things have for themselves of a value that is gone.
static void RemoveOwnValues(const std::string& typeGuid) {
  const auto clean = [&](InstanceDescriptor& instance) {
    std::erase_if(instance.overrides,
                  [&](const auto& own) { return own.Parameter() && own.Guid() == typeGuid; });
  };
  const auto cleanAll = [&](RuntimeInstanceList& list) {
    std::vector<InstanceDescriptor> instances = list.Descriptors();
    for (InstanceDescriptor& instance : instances) clean(instance);
    list.ReplaceInstances(std::move(instances));
  };
  RoomManager& rooms = *StateOf<RoomManagerReference>()->Reference();
  for (const auto& world : rooms.GetWorlds()) cleanAll(*world);
  cleanAll(rooms.GetView());
  // The selection stores a copy of its own.
  if (const auto selection = StateOf<SelectedInstanceData>(); selection->GetInstance())
    clean(selection->Descriptor());
}

void ParameterTypeListUI::RemoveParameterType(const std::string& guid) {
  // The row that asks for it goes, too.
  const std::string removed = guid;
  RemoveOwnValues(removed);
  _rule->RemoveParameterType(removed);
  _runtimeLibrary->RemoveCustomRuntime(removed);
  SyncPropertyStates();
  Reload();
}

void ParameterTypeListUI::RemoveLastParameterType() {
  const auto types = _rule->PublicParameterTypes();
  if (!types.empty()) RemoveParameterType(types.back()->guid);
}

void ParameterTypeListUI::SyncPropertyStates() const {
  for (const auto& entity : _runtimeLibrary->entities.GetByProperty(*_rule))
    entity->GetPropertyState(*_rule)->SyncParametersWithProperty();
}

void ParameterTypeListUI::OnDefaultValueUpdated(ParameterType& type) const {
  for (const auto& entity : _runtimeLibrary->entities.GetByProperty(*_rule))
    entity->GetPropertyState(*_rule)->UpdateParameterValue(type);
}

// ---- What is left over

ParameterTypeCleanerUI& ParameterTypeCleanerUI::AddTo(const Ui& parent) {
  const Ui row = parent.AddRow();
  return row.Object().AddComponentWith<ParameterTypeCleanerUI>([&](ParameterTypeCleanerUI& made) {
    Ui(row.AddText("Values that no rule uses")).Grow();
    made._countText = &row.AddText("0");
    made._button = &row.AddIconButton("trash", [&made] { made.ClearUnusedParameterTypes(); });
  });
}

std::vector<std::shared_ptr<StorableParameterType>> ParameterTypeCleanerUI::GetUnusedParameters() const {
  // A friend may have put one into the rule that is open here.
  if (StateOf<OpenGame>()->HasNews()) return {};
  const auto library = StateOf<RuntimeLibrary>();
  const auto rules = library->GetRuntimes<Rule>();
  std::vector<std::shared_ptr<StorableParameterType>> unused;
  for (const auto& [guid, object] : library->Custom()) {
    const auto type = std::dynamic_pointer_cast<StorableParameterType>(object);
    if (type &&
        std::ranges::none_of(rules, [&](const auto& rule) { return rule->HasPublicParameterType(guid); }))
      unused.push_back(type);
  }
  return unused;
}

void ParameterTypeCleanerUI::UpdateCount() {
  const size_t count = GetUnusedParameters().size();
  _countText->SetText(std::to_string(count));
  _button->SetInteractable(count > 0);
}

void ParameterTypeCleanerUI::ClearUnusedParameterTypes() {
  const auto library = StateOf<RuntimeLibrary>();
  for (const auto& type : GetUnusedParameters()) library->RemoveCustomRuntime(type->guid);
  UpdateCount();
}

}  // namespace Kelbo

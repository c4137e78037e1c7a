#include "Widgets/TagsInput.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Collections.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleTokens.h"
#include "RuleSystem/Tags.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {
namespace {

// They part tags in a stored query.
constexpr std::string_view Separators = ",!&";

void AddTagsOf(const Rule& rule, std::vector<std::string>& tags) {
  for (const auto& token : rule.GetAllTokens())
    if (const auto* literal = dynamic_cast<const UserValueToken<TagsInput::Value>*>(token.get()))
      if (literal->UserValue()) AddRangeUnique(tags, literal->UserValue()->GetTags());
}

void AddTagsOf(const Entity& entity, std::vector<std::string>& tags) {
  const PropertyState* state = entity.GetPropertyState<PropertyTags>();
  if (!state) return;
  for (const auto& parameter : state->ParametersValues())
    if (const auto* value = dynamic_cast<const ParameterValue<TagsInput::Value>*>(parameter.get()))
      if (value->Get()) AddRangeUnique(tags, value->Get()->GetTags());
}

}  // namespace

void TagsInput::Initialize(std::function<Value()> getValuesCallback) {
  _getValuesCallback = std::move(getValuesCallback);
  inputObject->SetActive(false);
  inputText->SetText("");
  strip->onSelectionChanged.Remove(*this);
  strip->onToggleDeselected.Remove(*this);
  strip->onSelectionChanged.Add(*this, [this](int index) { SelectItem(index); });
  strip->onToggleDeselected.Add(*this, [this](int index) { DeselectItem(index); });
  RefreshTagsList();
}

std::vector<std::string> TagsInput::FetchAllTags() const {
  std::vector<std::string> tags;
  for (const auto& [guid, object] : runtimeLibrary->Custom())
    if (const auto* rule = dynamic_cast<const Rule*>(object.get())) AddTagsOf(*rule, tags);
  for (const auto& [guid, entity] : runtimeLibrary->entities) AddTagsOf(*entity, tags);
  return tags;
}

void TagsInput::RefreshTagsList() {
  const Value values = _getValuesCallback();
  _tags = FetchAllTags();
  AddRangeUnique(_tags, values->GetTags());
  _tags.push_back(newEventIDLabel);

  std::vector<std::unique_ptr<ToggleData>> items;
  for (const std::string& tag : _tags) items.push_back(std::make_unique<ToggleData>(tag));
  strip->Init(items);
  _isRefreshing = true;
  for (const std::string& tag : values->GetTags()) {
    const int index = int(std::ranges::find(_tags, tag) - _tags.begin());
    strip->Select(index);
    if (isExclusionAllowed && values->IsExcluded(tag)) strip->Select(index);
  }
  _isRefreshing = false;
}

void TagsInput::SelectItem(int index) {
  if (_isRefreshing) return;
  if (IsLast(index)) return ToggleNewTag();
  const Value values = _getValuesCallback();
  const std::string& tag = _tags.at(size_t(index));
  const bool excludes = isExclusionAllowed && values->Contains(tag);
  values->AddTag(tag, excludes);
  onValuesUpdated(values);
}

// A second tap closes the field again, and the button is none that could be unwanted.
void TagsInput::ToggleNewTag() {
  const bool opens = !inputObject->IsActive();
  inputObject->SetActive(opens);
  if (opens) return inputText->Focus();
  strip->Buttons().back()->Deselect();
}

void TagsInput::DeselectItem(int index) {
  if (_isRefreshing) return;
  if (IsLast(index)) return inputObject->SetActive(false);
  const Value values = _getValuesCallback();
  values->RemoveTag(_tags.at(size_t(index)));
  onValuesUpdated(values);
}

void TagsInput::AddNewTag() {
  const Value values = _getValuesCallback();
  // A button without a name could never be found again.
  if (const std::string tag = Engine::Trim(_newTagValue); !tag.empty()) {
    values->AddTag(tag);
    onValuesUpdated(values);
  }
  inputText->SetText("");
  inputObject->SetActive(false);
  RefreshTagsList();
}

TagsInput& TagsInput::AddTo(const Engine::Ui& parent, bool isExclusionAllowed) {
  const Engine::Ui column = parent.AddColumn().Named("Tags");
  return column.Object().AddComponentWith<TagsInput>([&](TagsInput& made) {
    made.runtimeLibrary = StateOf<RuntimeLibrary>();
    made.isExclusionAllowed = isExclusionAllowed;
    made.strip = &ToggleStrip::AddTo(column, isExclusionAllowed ? StripItems::Tag() : StripItems::Tab(),
                                     StripChoice::Any);
    const Engine::Ui row = column.AddRow().Hidden();
    made.inputObject = &row.Object();
    made.inputText =
        &row.AddInput("New tag", [&made](const std::string& text) { made.OnNewTagValueSet(text); });
    // Whoever typed a tag and goes on to something else means it.
    made.inputText->onEndEdit.Add(made, [&made](const std::string& text) {
      if (!text.empty()) made.AddNewTag();
    });
    made.inputText->filter = [](const std::string&, int, char32_t character) {
      return character < 128 && Separators.find(char(character)) != std::string_view::npos ? U'\0'
                                                                                           : character;
    };
    row.AddIconButton(
        "check", [&made] { made.AddNewTag(); }, Engine::ButtonLook::Primary);
  });
}

}  // namespace Kelbo

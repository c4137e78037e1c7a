#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "EditorUI/Parameters/ParameterUI.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Button;
class Dropdown;
class Label;
class TextField;
class Toggle;
}  // namespace Engine

// The values that makers invent for their own rules.
namespace Kelbo {

class PropertyState;
class Rule;
class RuntimeLibrary;

// One of them: its name, its default with the limits, and how it shows.
class ParameterTypeUI final : public Engine::Component {
 public:
  struct Callbacks {
    std::function<void(const std::string& guid)> onDelete;
    // Every thing with the rule gets the new one.
    std::function<void()> onDefaultValueUpdated;
    // It may have no name now, or that of another one.
    std::function<void()> onNamed;
  };
  static ParameterTypeUI& AddTo(const Engine::Ui& parent);

  void Initialize(std::shared_ptr<StorableParameterType> type, bool isOverrideAllowed,
                  std::shared_ptr<PropertyState> state, Callbacks callbacks);

 private:
  void ShowLimits();
  void ShowDefault();
  void SetLimit(bool isMax, const std::string& text);
  void TakeDefault(const IParameter& value);

  Engine::Ref<Engine::TextField> _nameText, _min, _max;
  Engine::Ref<Engine::SceneObject> _limits;
  Engine::Ref<Engine::Toggle> _hiddenToggle, _detachedToggle;
  Engine::Ref<ParameterUIFactory> _parameterUI;
  std::shared_ptr<StorableParameterType> _parameterType;
  std::shared_ptr<PropertyState> _state;
  std::shared_ptr<IParameter> _shownDefault;
  Callbacks _callbacks;
};

class ParameterTypeCleanerUI;

// All of a rule:
//
//   ParameterTypeListUI& list = ParameterTypeListUI::AddTo(page);
//   list.LoadRule(rule, isOverrideAllowed, state);
class ParameterTypeListUI final : public Engine::Component {
 public:
  static ParameterTypeListUI& AddTo(const Engine::Ui& parent);

  // Whoever is asked runs the action, or not.
  std::function<void(std::string question, std::function<void()> action)> ask;

  // The state is that of the edited thing; it may be absent.
  void LoadRule(std::shared_ptr<Rule> rule, bool isOverrideAllowed, std::shared_ptr<PropertyState> state);
  // Of the kind that is chosen.
  void AddParameterType();
  void RemoveParameterType(const std::string& guid);
  void RemoveLastParameterType();

 private:
  void Reload();
  void SyncPropertyStates() const;
  void OnDefaultValueUpdated(ParameterType& type) const;
  void SetFreeName(ParameterType& type) const;

  SharedState<RuntimeLibrary> _runtimeLibrary;
  Engine::Ref<Engine::SceneObject> _content, _hint;
  Engine::Ref<Engine::Dropdown> _dropdown;
  Engine::Ref<ParameterTypeCleanerUI> _cleaner;  // only where there is something to clean
  std::shared_ptr<Rule> _rule;
  std::shared_ptr<PropertyState> _state;
  bool _isOverrideAllowed = false;
};

// Deletes what no rule uses any more, also from the stored draft.
class ParameterTypeCleanerUI final : public Engine::Component {
 public:
  static ParameterTypeCleanerUI& AddTo(const Engine::Ui& parent);

  void UpdateCount();
  std::vector<std::shared_ptr<StorableParameterType>> GetUnusedParameters() const;
  void ClearUnusedParameterTypes();

  void OnEnabled() override { UpdateCount(); }

 private:
  Engine::Ref<Engine::Label> _countText;
  Engine::Ref<Engine::Button> _button;
};

}  // namespace Kelbo

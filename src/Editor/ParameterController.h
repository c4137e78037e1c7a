#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"
#include "Foundation/IDataProvider.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/Stage.h"

namespace Kelbo {

class CurrentEditorState;
class EditorEvents;
class PropertyRule;
class RuleBase;
class SelectedCustomRule;
class SelectedInstanceData;

// The views of the panel that `ParameterController` thinks for.
class IParameterPanel {
 public:
  using Items = std::vector<const IDataProvider*>;
  virtual ~IParameterPanel() = default;
  // The list of values; index -1 chooses none. What is chosen now is no choice of
  // the player's.
  virtual void ShowParameters(const Items& parameters, int index) = 0;
  virtual void ShowParameterValue(const std::shared_ptr<IParameter>& parameter) = 0;
  virtual void ClearParameterValue() = 0;
  // The strip of all rows of the selected thing.
  virtual void DisplayHeader(const std::vector<std::shared_ptr<RuleBase>>& abilities, int index) = 0;
  // The button that opens a custom rule for writing.
  virtual void ShowEditRulesButton(bool shows) = 0;
};

// The open row of the selected instance: which of its values are listed, whose value
// is changed (the entity's or the instance's own), and who learns of it.
class ParameterController final : public Engine::Component {
 public:
  // A value of the entity beside the instance's own.
  class CombinedParameter final : public IDataProvider, public IOverrideDataProvider {
   public:
    // Without a value of the instance's own the entity's counts.
    CombinedParameter(std::shared_ptr<IParameter> parameter, std::shared_ptr<IParameter> own)
        : _parameter(std::move(parameter)), _paramOverride(std::move(own)) {}

    bool IsOverriden() const override { return _paramOverride != nullptr; }
    ThumbnailData Icon() const override { return {}; }
    std::string Title() const override { return _parameter->Name(); }
    // The one that counts.
    const std::shared_ptr<IParameter>& Parameter() const {
      return _paramOverride ? _paramOverride : _parameter;
    }
    // What becomes its own begins as it is now.
    void ToggleOverride() { _paramOverride = _paramOverride ? nullptr : ParameterUtils::Clone(*_parameter); }

   private:
    std::shared_ptr<IParameter> _parameter;
    std::shared_ptr<IParameter> _paramOverride;
  };

  // ---- Set by the scene
  Engine::Ref<Stage> stage;
  Engine::Ref<IParameterPanel> panel;

  // ---- For the panel's controls
  // Chosen again, a value that instances can have for themselves becomes the
  // instance's own, or the entity's again.
  void SelectElement(int index);
  // Another row.
  void SelectParentElement(int index);
  void EditCurrentRule();

  const std::vector<CombinedParameter>& Parameters() const { return _parameters; }
  int CurrentParameterIndex() const { return _currentParameterIndex; }
  // Null where there is nothing to set.
  const std::shared_ptr<IParameter>& CurrentParameter() const { return _currentParameter; }

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  // Shows the value of this type or, where it isn't listed, the first one.
  void Initialize(std::shared_ptr<ParameterType> shown = nullptr);
  std::vector<std::shared_ptr<IParameter>> VisibleParameters(const RuleBase& ability) const;
  // What the selected instance has for itself; null where the entity's counts.
  std::shared_ptr<IParameter> OwnValue(const IParameter& parameter) const;
  bool DecidesOthers(const PropertyRule& ability) const;
  void ToggleOverride(const PropertyRule& ability);
  void GiveBack(IParameter& ofKind) const;
  // One tap takes it away.
  void OfferBack(const PropertyRule& ability, std::shared_ptr<IParameter> own);
  void ShowAgain();
  void ShowParameterList(int index) const;
  void ShowNoParameter();
  void ShowParameter(std::shared_ptr<IParameter> parameter);
  void OnParameterChanged();
  void ApplyProperty(const PropertyRule& ability);
  void ApplySkin() const;
  std::shared_ptr<PropertyRule> SelectedAbility() const;

  SharedState<CurrentEditorState> _editorState;
  SharedState<EditorEvents> _events;
  SharedState<SelectedCustomRule> _selectedCustomRule;
  SharedState<SelectedInstanceData> _selectedInstance;

  std::vector<CombinedParameter> _parameters;
  std::shared_ptr<IParameter> _currentParameter;
  std::shared_ptr<IParameter> _opened;  // a copy of it as it was when the player came to it
  bool _wasChosenElsewhere = false;     // on a page of its own, from which the player comes back
  Engine::Subscription _valueChanged = 0;
  int _currentParameterIndex = -1;
};

}  // namespace Kelbo

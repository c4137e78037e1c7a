#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Engine/Core/OrderedMap.h"
#include "Engine/Scene/Component.h"
#include "Runtime/IParameter.h"

namespace Engine {
class FieldTable;
}

namespace Kelbo {

class Game;
class Instance;
class PropertyState;

// Base of every behaviour: one component for each property of an instance. The
// instance and the play loop call its hooks.
class InstanceProperty : public Engine::Component {
 public:
  static void Describe(Engine::Fields<InstanceProperty>&) {}

  using Parameters = Engine::OrderedMap<std::string, std::shared_ptr<IParameter>>;

  // The GUID of the property whose state was applied last.
  const std::string& Guid() const { return _guid; }
  Instance& GetInstance() const;

  // Registers with the instance. `fields` describe the component's own class.
  void Initialize(Instance& instance, const Engine::FieldTable& fields);

  // The instance's own values, by the GUID of their type. An unknown GUID throws
  // MissingKeyError.
  const Parameters& GetParameters() const { return _parameterValues; }
  RuleValue GetParameter(std::string_view typeGuid) const { return _parameterValues.At(typeGuid)->Value(); }
  void SetParameter(std::string_view typeGuid, const RuleValue& value);
  // A GUID that is taken throws ArgumentError.
  void AddParameter(const std::string& typeGuid, std::shared_ptr<IParameter> value);
  // Grows when the set of values is replaced; links look their value up again.
  uint32_t ParametersVersion() const { return _parametersVersion; }

  // Takes copies of the state's per-instance values; all own values go.
  virtual void ApplyPropertyState(const PropertyState& state);
  // The instance has all its properties, or its model changed. Fills the sibling fields.
  virtual void OnInstanceReloaded();
  virtual void OnInitialized() {}
  virtual void StartProperty(Game&) {}
  virtual void StopProperty() {}
  virtual void UpdateProperty(Game&) {}
  virtual void FixedUpdateProperty(Game&) {}
  virtual void TogglePropertyEnabled(bool) {}
  // May come before the sibling fields are filled and before the start.
  virtual void OnParameterUpdated() {}
  virtual void RemoveProperty() {}
  virtual void OnInstanceDestroyed() {}

 private:
  std::string _guid;
  Engine::Ref<Instance> _instance;
  Parameters _parameterValues;
  uint32_t _parametersVersion = 0;
  const Engine::FieldTable* _fields = nullptr;
};

}  // namespace Kelbo

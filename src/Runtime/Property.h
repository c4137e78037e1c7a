#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Class.h"
#include "Foundation/RuntimeBase.h"
#include "Runtime/ParameterType.h"
#include "Runtime/PropertyCondition.h"

namespace Engine {
class FieldTable;
}

namespace Kelbo {

class Instance;
class InstanceDescriptor;
class InstanceProperty;
class PropertyState;

using Instances = std::vector<Engine::Ref<Instance>>;

// One kind of behaviour: its parameter types and its relations to other kinds. It
// gives a component to each instance that has it. Kinds derive from `PropertyFor`.
class Property : public RuntimeHandlerBase {
 public:
  static void Describe(Engine::Fields<Property>& f);

  std::vector<std::weak_ptr<Property>> exclusions;
  std::vector<PropertyCondition> conditions;
  bool isRequired = false;   // copies of a prototype that has it always get it
  bool isPermanent = false;  // players cannot delete it
  bool isMarker = false;     // at most one entity of a game has it; found without a search

  // In the order in which they are shown.
  const std::vector<std::shared_ptr<ParameterType>>& ParameterTypes() const { return _parameterTypes; }
  bool HasParameterType(const ParameterType& type) const;
  void PushParameterType(std::shared_ptr<ParameterType> type) { _parameterTypes.push_back(std::move(type)); }
  void RemoveParameterType(std::string_view typeGuid);
  void ClearParameterTypes() { _parameterTypes.clear(); }

  using States = std::vector<std::shared_ptr<PropertyState>>;
  bool AreDependenciesSatisfied(const States& states) const;
  bool DependsOn(const Property& other) const;
  bool AnyDependent(const States& states) const;

  // Adds the component to an instance and brings it up.
  virtual void Apply(Instance& instance, const PropertyState& state) = 0;
  // The instance's component of this kind; null if there is none.
  virtual InstanceProperty* GetInstanceProperty(const Instance& instance) const = 0;
  bool HasProperty(const Instance& instance) const { return GetInstanceProperty(instance) != nullptr; }
  // Joins the fields, then applies the state.
  virtual void UpdateProperty(InstanceProperty& component, const PropertyState& state) = 0;
  // An instance without the component throws MissingObjectError.
  virtual void UpdateInstance(const Instance& instance, const PropertyState& state);
  void UpdateInstances(const Instances& instances, const PropertyState& state);
  // Then sets the overrides of the instances' descriptors again.
  void UpdateInstances(const Instances& instances, const std::vector<InstanceDescriptor>& descriptors,
                       const PropertyState& state);
  void RemoveProperty(const Instances& instances);
  virtual void PrepareForEdit() {}
  virtual void CleanAfterEdit() {}
  // Values that each instance holds beside those of the parameter types.
  virtual size_t HiddenValueCount() const { return 0; }
  // The class of its components.
  virtual Engine::Class GetInstanceType() const = 0;
  // When the vocabulary is ready; rules type their lines.
  virtual void UpdateReferencedTypes() {}

  void OnLoaded() override { _dependencies = LoadDependencies(); }

 protected:
  virtual std::vector<Engine::Class> LoadDependencies() const { return {}; }

  // Makes one of the kind's parameter types. Its GUID comes from the kind's GUID,
  // which must be set, and the key, which never changes.
  template <class T>
  std::shared_ptr<T> AddParameter(std::string_view key, std::string displayName,
                                  const std::function<void(T&)>& setUp = nullptr) {
    auto type = std::make_shared<T>();
    type->guid = DeriveGuid(guid, key);
    type->displayName = std::move(displayName);
    if (setUp) setUp(*type);
    _parameterTypes.push_back(type);
    return type;
  }

  std::vector<std::shared_ptr<ParameterType>> _parameterTypes;
  std::vector<Engine::Class> _dependencies;
};

}  // namespace Kelbo

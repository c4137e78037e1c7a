#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Runtime/IParameter.h"
#include "Storage/EntityData.h"

namespace Kelbo {

class Property;

namespace ParameterUtils {
// A value as it was stored; null, with a line in the log, if its type is unknown,
// its form is wrong, or it names something that is missing.
std::shared_ptr<IParameter> Read(const ParameterData& data, RuntimeLibrary& library);
}  // namespace ParameterUtils

// One property of an entity with a value for each of the property's parameter
// types. What cannot be read from a document is kept and written back unchanged.
class PropertyState {
 public:
  using Parameters = std::vector<std::shared_ptr<IParameter>>;

  // Empty; `Initialize` and `ReadFrom` follow.
  PropertyState() = default;
  // With the defaults.
  explicit PropertyState(std::shared_ptr<Property> property);

  // Null until it is known.
  const std::shared_ptr<Property>& GetProperty() const { return _property; }
  // Null if there is none; throws CastError if it is no T.
  template <class T>
  std::shared_ptr<T> GetProperty() const {
    if (!_property) return nullptr;
    auto property = std::dynamic_pointer_cast<T>(_property);
    if (!property) throw Engine::CastError("The property is no " + Engine::Class::Of<T>().Name() + ".");
    return property;
  }
  // The property's, or the stored one until it is known.
  const std::string& Guid() const;
  const Parameters& ParametersValues() const { return _parameterValues; }
  // The first value of this type; null if there is none.
  IParameter* GetParameter(const ParameterType& type) const;

  // Drops foreign values, validates the others and adds what is missing.
  void ValidateParameters();
  void ValidateParameters(const Property* property);
  // After parameter types were added to or removed from a rule.
  void SyncParametersWithProperty();
  // A new value with the type's present default.
  void UpdateParameterValue(ParameterType& type);

  std::shared_ptr<PropertyState> Clone() const;

  // The stored form, in two phases.
  void Initialize(const PropertyData& data);
  void ReadFrom(const PropertyData& data, RuntimeLibrary& library);
  void InitializeAndReadFrom(const PropertyData& data, RuntimeLibrary& library);
  void WriteTo(PropertyData& data) const;

 private:
  // A stored value that could not be read, and its place in the document. Until
  // somebody changes the value that stands in for it, the stored one is written.
  struct Unread {
    size_t place;
    ParameterData data;
    std::shared_ptr<IParameter> standIn;
    Engine::Value untouched;
  };

  template <class Test>
  void RemoveValues(Test test);
  void Validate(IParameter& value);
  std::shared_ptr<IParameter> FindByGuid(std::string_view typeGuid) const;
  void AddStandIns();

  std::shared_ptr<Property> _property;
  Parameters _parameterValues;
  std::string _guidCache;
  std::vector<Unread> _unread;
};

}  // namespace Kelbo

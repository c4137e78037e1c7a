#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Class.h"
#include "Foundation/RuntimeBase.h"
#include "RuleSystem/RuleType.h"

namespace Engine {
class Template;
class Value;
}  // namespace Engine

namespace Kelbo {

class IParameter;
class RuntimeLibrary;
struct ParameterTypeData;

// One kind of editable value: what it holds, its default and its limits. Makes
// the values; compared by identity.
class ParameterType : public RuntimeBase {
 public:
  static void Describe(Engine::Fields<ParameterType>& f);

  std::string displayName;
  std::shared_ptr<Engine::Template> uiPrefab;  // the editor's view of such a value
  bool isInteractive = true;
  bool isPerInstance = false;  // placed instances may have values of their own
  bool isReadOnly = false;
  bool isOverriddenByDefault = false;

  // A new value that holds the default.
  virtual std::shared_ptr<IParameter> CreateValue() = 0;
  virtual Engine::Class GetInternalType() const = 0;
  virtual RuleType GetRuleType() const { return RuleType(GetInternalType()); }

 protected:
  template <class T>
  std::shared_ptr<T> Self() {
    return std::static_pointer_cast<T>(shared_from_this());
  }
};

// Kinds that the editor never lists.
class IHiddenParameterType {
 public:
  virtual ~IHiddenParameterType() = default;
};

// What the values of a kind hold, what is allowed, and how it is stored.
template <class T>
class IParameterType {
 public:
  using ValueType = T;
  static void Describe(Engine::Fields<IParameterType>& f);
  // The default is an empty object where values hold one of their own.
  IParameterType();
  virtual ~IParameterType() = default;

  T defaultValue;

  // Gives what is allowed in place of the value.
  virtual T ProcessValue(T value) const { return value; }

  // A value with nothing set is stored as null. A stored value of a wrong form
  // throws, and so does one that names something that this program lacks.
  Engine::Value WriteValue(const T& value) const;
  T ReadValue(const Engine::Value& stored, RuntimeLibrary& library) const;

 protected:
  // Of kinds that refer to something: what a stored identifier stands for.
  virtual T FindValue(const std::string&, RuntimeLibrary&) const { return T(); }

  static Engine::Class HeldClass();
  std::shared_ptr<IParameter> NewValue(std::shared_ptr<ParameterType> type) const;
  void CopyDefault();
};

// Base of a kind; its values are `ParameterValue<T>`.
template <class T, class TBase = ParameterType>
class TypedParameterType : public TBase, public IParameterType<T> {
 public:
  static void Describe(Engine::Fields<TypedParameterType>& f) {
    f.template Base<TBase>().template Base<IParameterType<T>>();
  }
  std::shared_ptr<IParameter> CreateValue() override {
    return this->NewValue(this->template Self<ParameterType>());
  }
  Engine::Class GetInternalType() const override { return this->HeldClass(); }
  // A copy of a type shares no default that could change.
  void OnLoaded() override { this->CopyDefault(); }
};

// A kind that games can have types of their own of: copies of a built-in one,
// stored with the game.
class StorableParameterType : public ParameterType {
 public:
  static void Describe(Engine::Fields<StorableParameterType>& f);

  std::shared_ptr<Engine::Template> parameterTypeUI;  // the editor's view of the type itself

  // Empty on built-in ones.
  const std::string& PrototypeGuid() const { return _prototypeGuid; }
  bool HasPrototype() const { return !_prototypeGuid.empty(); }
  // A copy with all fields and a new GUID, registered nowhere.
  std::shared_ptr<StorableParameterType> Clone() const;
  // A game's own type. Where its prototype is retired or unknown, a placeholder
  // keeps what is stored.
  static std::shared_ptr<StorableParameterType> Create(const ParameterTypeData& data,
                                                       const RuntimeLibrary& library);

  // The stored form, in two phases. A default that cannot be read leaves the
  // prototype's, and is stored again as it was until somebody sets another one.
  virtual void Initialize(const ParameterTypeData& data);
  void ReadFrom(const ParameterTypeData& data, RuntimeLibrary& library);
  void WriteTo(ParameterTypeData& data) const;

 protected:
  // Of kinds that store their default. The first may throw, and then changes nothing.
  virtual void ReadDefault(const Engine::Value&, RuntimeLibrary&) {}
  virtual Engine::Value WriteDefault() const;

  std::string _prototypeGuid;

 private:
  struct Unread;
  std::shared_ptr<const Unread> _unread;
};

// A storable kind whose default players set.
template <class T>
class TypedStorableParameterType : public TypedParameterType<T, StorableParameterType> {
 public:
 protected:
  void ReadDefault(const Engine::Value& stored, RuntimeLibrary& library) override;
  Engine::Value WriteDefault() const override;
};

// Stands for one member of an enumeration; equal to any other of the same member.
class EnumObject : public RuntimeBase {
 public:
  EnumObject(Engine::Class type, int64_t member) : enumClass(type), value(member) {}

  std::string displayName;
  const Engine::Class enumClass;
  const int64_t value;

  bool IsSame(const EnumObject& other) const { return enumClass == other.enumClass && value == other.value; }
};

// A choice among enum objects.
class EnumParameterType : public ParameterType {
 public:
  explicit EnumParameterType(Engine::Class type) : enumClass(type) {}

  const Engine::Class enumClass;
  std::vector<std::shared_ptr<EnumObject>> possibleValues;  // as the editor lists them
  std::shared_ptr<EnumObject> defaultValue;

  // Another possible value; the first one is the default until it is set. Its GUID
  // comes from the type's, which must be set, and its name.
  void AddValue(int64_t member, std::string assetName, std::string display);
  // All members of the enumeration, as `MembersOf` names them.
  void AddAll();
  // The asset names of the possible values.
  std::vector<std::string> GetEnumNames() const;
  // The first possible value with this member; null if there is none.
  std::shared_ptr<EnumObject> FindValue(int64_t member) const;
  std::shared_ptr<IParameter> CreateValue() override;
  Engine::Class GetInternalType() const override { return enumClass; }
};

template <class E>
class TypedEnumParameterType final : public EnumParameterType {
 public:
  using ValueType = E;
  TypedEnumParameterType() : EnumParameterType(Engine::Class::Of<E>()) {}
  void Add(E member, std::string assetName, std::string display) {
    AddValue(int64_t(member), std::move(assetName), std::move(display));
  }
};

}  // namespace Kelbo

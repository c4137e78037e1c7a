#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "Runtime/EnumParameter.h"
#include "Runtime/InstanceProperty.h"
#include "Runtime/ParameterKinds.h"
#include "Storage/Number.h"

// What makers can set of a behaviour is written once, in a record:
//
//   struct HealthSettings {
//     Setting<Number> healthPoints{"healthPoints", "Health", NumberBetween(1, 100, 3)};
//     SharedSetting<EffectAsset> deathEffect{"deathEffect", "Effect at its end", EffectNamed("smoke")};
//     float cooldown = 0.2f;  // makers never see it; the kind may change it
//   };
//
// Each line says under which key games store the value, which never changes, how players
// see it, and how its parameter type is set up. Both the kind and its component derive
// from the record (see PropertyFor.h): there, `healthPoints.Value()` is the instance's own.
namespace Kelbo {

class Property;

// The parameter type by what it holds; one that has no short name stands for itself:
// `Setting<CameraFilterParameterType>`.
template <class T>
struct TypeOfSetting {
  using Type = T;
};
template <class E>
requires std::is_enum_v<E>
struct TypeOfSetting<E> {
  using Type = TypedEnumParameterType<E>;
};
// clang-format off
template <> struct TypeOfSetting<Number> { using Type = NumberParameterType; };
template <> struct TypeOfSetting<bool> { using Type = BoolParameterType; };
template <> struct TypeOfSetting<std::string> { using Type = StringParameterType; };
template <> struct TypeOfSetting<Engine::Vector3> { using Type = VectorParameterType; };
template <> struct TypeOfSetting<Engine::AudioClip> { using Type = AudioParameterType; };
template <> struct TypeOfSetting<CharacterSkinData> { using Type = CharacterSkinDataParameterType; };
template <> struct TypeOfSetting<ColorData> { using Type = ColorParameterType; };
template <> struct TypeOfSetting<EffectAsset> { using Type = EffectParameterType; };
template <> struct TypeOfSetting<Entity> { using Type = EntityParameterType; };
template <> struct TypeOfSetting<EntityList> { using Type = EntityListParameterType; };
template <> struct TypeOfSetting<MaterialData> { using Type = MaterialParameterType; };
template <> struct TypeOfSetting<SimpleSkinData> { using Type = SimpleSkinDataParameterType; };
template <> struct TypeOfSetting<Tags> { using Type = TagsParameterType; };
template <> struct TypeOfSetting<Theme> { using Type = ThemeParameterType; };
// clang-format on

class SettingBase {
 public:
  // The component gets the value; of its entity it is this one.
  virtual void Join(InstanceProperty& component, const IParameter& ofEntity) = 0;

 protected:
  SettingBase() = default;
  ~SettingBase() = default;
  SettingBase(const SettingBase&) = default;
  SettingBase& operator=(const SettingBase&) = default;

  // For the kind that lists its settings now.
  void Declare(std::shared_ptr<ParameterType> type, const char* key, const char* label);
  IParameter& Find(const PropertyState& state) const;
  // Throws MissingObjectError without a component.
  IParameter& Find(const InstanceProperty* component) const;

  ParameterType* _type = nullptr;

 private:
  friend class SettingList;
};

// Where the settings of a record lie. Each kind has one for each of its records.
class SettingList {
 public:
  // Fills the kind's own record, and gives the kind its parameter types.
  template <class Record>
  void Declare(Property& kind, Record& record) {
    const Listing listing(*this, kind);
    const Record declared;
    for (Place& place : _places) place.offset -= reinterpret_cast<std::uintptr_t>(&declared);
    record = declared;
  }
  // Fills a component's record from the kind's. A setting that cannot be joined is
  // logged; the others go on.
  template <class Record>
  void Join(const Record& ofKind, Record& record, const Property& kind, InstanceProperty& component,
            const PropertyState& state) const {
    record = ofKind;
    JoinAll(&record, kind, component, state);
  }

  // Nearly always false: then a setting only waits to be joined.
  static bool IsListing() { return _current; }

 private:
  friend class SettingBase;
  struct Place {
    std::uintptr_t offset;
    const char* key;
  };
  struct Listing {
    Listing(SettingList& places, Property& owner) : list(places), kind(owner) { _current = this; }
    ~Listing() { _current = outer; }
    SettingList& list;
    Property& kind;
    Listing* outer = _current;  // a set-up may ask for another kind
  };

  void JoinAll(void* record, const Property& kind, InstanceProperty& component,
               const PropertyState& state) const;

  std::vector<Place> _places;
  static inline Listing* _current = nullptr;
};

template <class T>
class TypedSetting : public SettingBase {
 public:
  using TType = typename TypeOfSetting<T>::Type;
  using ValueType = typename TType::ValueType;
  using Parameter = std::conditional_t<std::is_enum_v<T>, EnumParameter, ParameterValue<ValueType>>;

  TType& Type() const { return static_cast<TType&>(*_type); }
  // What an entity with this state is set to.
  Parameter& In(const PropertyState& state) const { return dynamic_cast<Parameter&>(Find(state)); }

 protected:
  template <class SetUp>
  TypedSetting(const char* key, const char* label, const SetUp& setUp, bool isPerInstance) {
    if (!SettingList::IsListing()) return;
    auto type = std::make_shared<TType>();
    Declare(type, key, label);
    setUp(*type);
    type->isPerInstance = isPerInstance;
  }
};

inline constexpr auto AsItIs = [](auto&) {};

// Each placed instance may have a value of its own, which rules can change.
template <class T>
class Setting : public TypedSetting<T> {
 public:
  using ValueType = typename TypedSetting<T>::ValueType;

  template <class SetUp = decltype(AsItIs)>
  Setting(const char* key, const char* label, const SetUp& setUp = {})
      : TypedSetting<T>(key, label, setUp, true) {}

  // Quick enough for every frame: it remembers where the value lies.
  const ValueType& Value() const {
    if (!_value || _version != _component->ParametersVersion()) LookUp();
    return *_value;
  }
  // Runs the component's OnParameterUpdated.
  void SetValue(ValueType value) {
    Value();
    _parameter->SetValue(RuleValue::Create(std::move(value)));
    _component->OnParameterUpdated();
  }
  bool IsJoined() const { return _component; }

  void Join(InstanceProperty& component, const IParameter& ofEntity) override {
    this->_type = ofEntity.Type().get();
    _component = &component;
    _value = nullptr;
  }

 private:
  void LookUp() const {
    _parameter = &this->Find(_component);
    _value = &_parameter->template Get<ValueType>();
    _version = _component->ParametersVersion();
  }

  InstanceProperty* _component = nullptr;  // holds this setting
  mutable IParameter* _parameter = nullptr;
  mutable const ValueType* _value = nullptr;
  mutable uint32_t _version = 0;
};

// All instances of an entity have the same value.
template <class T>
class SharedSetting : public TypedSetting<T> {
 public:
  using ValueType = typename TypedSetting<T>::ValueType;

  template <class SetUp = decltype(AsItIs)>
  SharedSetting(const char* key, const char* label, const SetUp& setUp = {})
      : TypedSetting<T>(key, label, setUp, false) {}

  const ValueType& Value() const { return _value; }

  void Join(InstanceProperty&, const IParameter& ofEntity) override { _value = ofEntity.Get<ValueType>(); }

 private:
  ValueType _value{};
};

}  // namespace Kelbo

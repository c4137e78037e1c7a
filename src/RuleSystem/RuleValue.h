#pragma once

#include <concepts>
#include <cstring>
#include <memory>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Class.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Math/Vector3.h"
#include "Foundation/RuleObject.h"
#include "Storage/Number.h"

namespace Kelbo {

enum class RuleValueType : int16_t { None = -1, Number, Vector2, Vector3, Boolean, Reference };

// What rules compute with: 24 bytes. Numbers, vectors and booleans lie inside;
// anything else is a reference: a `Ref` is held weakly, a shared_ptr keeps its
// object, records and texts are boxed. A value of either kind can be read as a
// `Ref` or a shared_ptr. The default value is the number 0.
class RuleValue {
 public:
  RuleValue() = default;
  RuleValue(Number number) { Put(RuleValueType::Number, number); }
  RuleValue(PlainNumber auto number) : RuleValue(Number(number)) {}
  RuleValue(std::same_as<bool> auto boolean) { Put(RuleValueType::Boolean, boolean); }
  RuleValue(Engine::Vector2 vector) { Put(RuleValueType::Vector2, vector); }
  RuleValue(Engine::Vector3 vector) { Put(RuleValueType::Vector3, vector); }
  template <class T>
  RuleValue(const Engine::Ref<T>& object) : _type(RuleValueType::Reference) {
    if (T* target = object.Get()) HoldWeakly(TrackableOf(*target));
  }
  template <class T>
  RuleValue(std::shared_ptr<T> object) : _type(RuleValueType::Reference) {
    using Plain = std::remove_const_t<T>;
    auto plain = std::const_pointer_cast<Plain>(std::move(object));
    if (!plain) return;
    if constexpr (std::derived_from<Plain, RuleObject>)
      HoldStrongly(Hold::Object, std::shared_ptr<RuleObject>(std::move(plain)));
    else
      HoldStrongly(Hold::Asset, std::shared_ptr<Engine::Trackable>(std::move(plain)));
  }
  // Of any value that a rule can hold; records, enum members and texts are boxed.
  template <class T>
  static RuleValue Create(T value) {
    if constexpr (std::is_enum_v<T>)
      return RuleValue(std::make_shared<BoxedEnum>(Engine::Class::Of<T>(), int64_t(value)));
    else if constexpr (std::constructible_from<RuleValue, T>)
      return RuleValue(std::move(value));
    else
      return RuleValue(std::make_shared<Boxed<T>>(std::move(value)));
  }

  RuleValue(const RuleValue& other) : _type(other._type), _hold(other._hold) {
    if (_hold == Hold::Inline)
      std::memcpy(_data, other._data, sizeof _data);
    else
      CopyReference(other);
  }
  RuleValue(RuleValue&& other) noexcept : _type(other._type), _hold(other._hold) {
    std::memcpy(_data, other._data, sizeof _data);
    other._hold = Hold::Inline;
    std::memset(other._data, 0, sizeof _data);
  }
  RuleValue& operator=(const RuleValue& other) {
    if (_hold == Hold::Inline && other._hold == Hold::Inline) {
      _type = other._type;
      std::memmove(_data, other._data, sizeof _data);
    } else {
      *this = RuleValue(other);
    }
    return *this;
  }
  RuleValue& operator=(RuleValue&& other) noexcept {
    if (this != &other) {
      this->~RuleValue();
      new (this) RuleValue(std::move(other));
    }
    return *this;
  }
  ~RuleValue() {
    if (_hold != Hold::Inline) DropReference();
  }

  // The tag; hides no class, so it is not named `Type`.
  RuleValueType Tag() const { return _type; }

  // The value as a T. An inline kind is read without looking at the tag. For
  // `Ref`, shared_ptr and text an absent reference gives an absent object or no
  // text; for a record it throws MissingObjectError. An object of another class
  // throws CastError.
  template <class T>
  T GetValue() const;
  // The boxed record itself, to read without copying.
  template <class T>
  const T& GetRecord() const {
    const RuleObject* object = Object();
    if (!object) ThrowNoRecord(typeid(T));
    if (object->GetClass() != Engine::Class::Of<T>()) ThrowCast(typeid(T));
    return static_cast<const Boxed<T>*>(object)->value;
  }
  // A reference to nothing: never set, or its object is gone.
  bool IsAbsent() const { return !Object() && !Tracked(); }

  // The class of the value as it is now; throws MissingObjectError if absent.
  Engine::Class GetValueType() const;
  bool Equals(const RuleValue& other) const;
  bool operator==(const RuleValue& other) const { return Equals(other); }
  size_t Hash() const;
  std::string ToText() const;
  // A value that shares nothing that could be changed through either of the two.
  RuleValue Clone() const;

 private:
  enum class Hold : int16_t { Inline, Weak, Object, Asset };
  struct Weak {
    Engine::Trackable* object;
    Engine::Life life;
  };
  using Strong = std::shared_ptr<void>;  // a RuleObject or Trackable, as `_hold` says
  static_assert(sizeof(Weak) <= 16 && sizeof(Strong) <= 16);

  // In one piece: values are copied right after they are made, and reading what was
  // written in several parts would wait for the memory.
  template <class T>
  void Put(RuleValueType type, T value) {
    using Piece = float __attribute__((vector_size(16)));
    Piece piece{};
    if constexpr (std::same_as<T, Number>)
      piece = Piece{value.value, 0, 0, 0};
    else
      std::memcpy(&piece, &value, sizeof value);
    _type = type;
    std::memcpy(_data, &piece, sizeof piece);
  }
  template <class T>
  T Inline() const {
    T value{};
    if (_hold == Hold::Inline) std::memcpy(static_cast<void*>(&value), _data, sizeof value);
    return value;
  }
  template <class T>
  static Engine::Trackable& TrackableOf(T& object) {
    if constexpr (std::derived_from<T, Engine::Trackable>)
      return const_cast<std::remove_const_t<T>&>(object);
    else
      return const_cast<Engine::Trackable&>(dynamic_cast<const Engine::Trackable&>(object));
  }
  template <class T, class Base>
  T* Cast(Base* object) const {
    if constexpr (std::derived_from<T, Base>)
      if (typeid(*object) == typeid(T)) return static_cast<T*>(object);
    T* found = dynamic_cast<T*>(object);
    if (!found) ThrowCast(typeid(T));
    return found;
  }
  const Weak& AsWeak() const { return *reinterpret_cast<const Weak*>(_data); }
  const Strong& AsStrong() const { return *reinterpret_cast<const Strong*>(_data); }
  RuleObject* Object() const {
    return _hold == Hold::Object ? static_cast<RuleObject*>(AsStrong().get()) : nullptr;
  }
  Engine::Trackable* Tracked() const {
    if (_hold == Hold::Asset) return static_cast<Engine::Trackable*>(AsStrong().get());
    return _hold == Hold::Weak && AsWeak().life.IsAlive() ? AsWeak().object : nullptr;
  }

  void HoldWeakly(Engine::Trackable& object);
  void HoldStrongly(Hold hold, Strong object);
  void CopyReference(const RuleValue& other);
  void DropReference();
  int64_t GetEnum(Engine::Class enumClass) const;
  [[noreturn]] void ThrowCast(const std::type_info& wanted) const;
  [[noreturn]] static void ThrowNoRecord(const std::type_info& wanted);

  alignas(8) std::byte _data[16] = {};
  RuleValueType _type = RuleValueType::Number;
  Hold _hold = Hold::Inline;
};

// How each C++ type is read from a rule value.
template <class T>
struct RuleValueReader {
  static constexpr bool isRecord = true;
};
template <class T>
struct RuleValueReader<Engine::Ref<T>> {
  static constexpr bool isRecord = false;
  using Target = T;
};
template <class T>
struct RuleValueReader<std::shared_ptr<T>> {
  static constexpr bool isRecord = false;
  using Target = std::remove_const_t<T>;
};

template <class T>
T RuleValue::GetValue() const {
  if constexpr (std::same_as<T, RuleValue>) {
    return *this;
  } else if constexpr (std::same_as<T, bool>) {
    return Inline<uint8_t>() != 0;
  } else if constexpr (std::same_as<T, Number> || std::same_as<T, Engine::Vector2> ||
                       std::same_as<T, Engine::Vector3>) {
    return Inline<T>();
  } else if constexpr (std::is_enum_v<T>) {
    return T(GetEnum(Engine::Class::Of<T>()));
  } else if constexpr (RuleValueReader<T>::isRecord) {
    if constexpr (std::same_as<T, std::string>)
      if (IsAbsent()) return {};
    return GetRecord<T>();
  } else {
    using Target = typename RuleValueReader<T>::Target;
    if (IsAbsent()) return {};
    if constexpr (std::derived_from<Target, RuleObject>) {
      if (!Object()) ThrowCast(typeid(Target));
      return T(AsStrong(), Cast<Target>(Object()));
    } else {
      if (!Tracked()) ThrowCast(typeid(Target));
      Target* target = Cast<Target>(Tracked());
      if constexpr (std::same_as<T, Engine::Ref<Target>>)
        return T(target);
      else if (_hold == Hold::Asset)
        return T(AsStrong(), target);
      else
        return T(static_cast<Engine::Asset*>(target)->shared_from_this(), target);
    }
  }
}

}  // namespace Kelbo

template <>
struct std::hash<Kelbo::RuleValue> {
  size_t operator()(const Kelbo::RuleValue& value) const { return value.Hash(); }
};

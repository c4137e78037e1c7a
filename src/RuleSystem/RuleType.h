#pragma once

#include <span>
#include <string>
#include <vector>

#include "Engine/Core/Class.h"
#include "Engine/Core/Ref.h"
#include "RuleSystem/RuleValue.h"

namespace Kelbo {

class Entity;
class Property;

// The static type of an expression: a small value, compared by content. That A
// converts to B means that an A is accepted where a B is expected.
class RuleType {
 public:
  enum class Kind : uint8_t {
    Error,  // of a failed type rule; converts to nothing
    Any,
    Void,
    Yield,
    Value,     // one class of values
    Entity,    // these three carry the entity for the editor; it does not
    Instance,  // matter to conversion
    InstanceList,
    Property,  // the component of one property kind
    List       // any rule list, or those of one class
  };

  constexpr RuleType() = default;
  constexpr explicit RuleType(Kind kind) : _kind(kind) {}
  explicit RuleType(Engine::Class valueClass) : RuleType(Kind::Value, &valueClass.Type()) {}

  static const RuleType Error, Any, Void, Yield, String, Number, Bool;
  // Over the class that rules handle: `Make<Instance>()` is also that of `Ref<Instance>`.
  template <class T>
  static RuleType Make() {
    if constexpr (RuleValueReader<T>::isRecord)
      return RuleType(Engine::Class::Of<T>());
    else
      return Make<std::remove_const_t<typename RuleValueReader<T>::Target>>();
  }
  static RuleType EntityType(Engine::Ref<Kelbo::Entity> entity);
  static RuleType InstanceType(Engine::Ref<Kelbo::Entity> entity);
  static RuleType ListInstanceType(Engine::Ref<Kelbo::Entity> entity);
  static RuleType PropertyType(Kelbo::Property& property);
  // Any list; of one class L of lists with elements V.
  static RuleType ListType() { return RuleType(Kind::List); }
  template <class L, class V>
  static RuleType ListType() {
    RuleType type(Kind::List, &typeid(L));
    type._element = Make<V>()._class;
    return type;
  }

  Kind GetKind() const { return _kind; }
  // "Number", "Instance", "Any Type", …
  std::string Name() const;
  bool CanConvertTo(const RuleType& other) const;
  // Either converts to the other.
  static bool AreEquivalent(const RuleType& left, const RuleType& right) {
    return left.CanConvertTo(right) || right.CanConvertTo(left);
  }

  // Of the kinds that carry one; else absent.
  Engine::Ref<Kelbo::Entity> GetEntity() const;
  Engine::Ref<Kelbo::Property> GetProperty() const;
  // Of a list: the type of its elements; `Any` for any list.
  RuleType ElementType() const;
  // Null for kinds without a class.
  const std::type_info* InternalType() const { return _class; }

  bool operator==(const RuleType& other) const;
  size_t Hash() const;

 private:
  constexpr RuleType(Kind kind, const std::type_info* type) : _kind(kind), _class(type) {}
  RuleType(Kind kind, Engine::Asset* subject) : _kind(kind), _subject(subject) {}

  Kind _kind = Kind::Error;
  const std::type_info* _class = nullptr;
  const std::type_info* _element = nullptr;
  Engine::Ref<Engine::Asset> _subject;
};

inline constinit const RuleType RuleType::Error(Kind::Error);
inline constinit const RuleType RuleType::Any(Kind::Any);
inline constinit const RuleType RuleType::Void(Kind::Void);
inline constinit const RuleType RuleType::Yield(Kind::Yield);
inline constinit const RuleType RuleType::String(Kind::Value, &typeid(std::string));
inline constinit const RuleType RuleType::Number(Kind::Value, &typeid(Kelbo::Number));
inline constinit const RuleType RuleType::Bool(Kind::Value, &typeid(bool));

// Operand types and the result that they give.
struct Signature {
  std::vector<RuleType> parameters;
  RuleType result;

  // As many, and each equivalent to its parameter.
  bool Matches(std::span<const RuleType> types) const;
  // The same with the types in reverse order.
  bool MatchesReverse(std::span<const RuleType> types) const;
};

}  // namespace Kelbo

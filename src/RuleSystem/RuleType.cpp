#include "RuleSystem/RuleType.h"

#include <algorithm>

#include "RuleSystem/RuleLists.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/Property.h"

namespace Kelbo {
namespace {

std::string NameOf(const std::type_info& type) {
  if (type == typeid(bool)) return "Boolean";
  if (type == typeid(std::string)) return "String";
  return Engine::Class(type).Name();
}

bool AreSame(const std::type_info* a, const std::type_info* b) { return a == b || (a && b && *a == *b); }

}  // namespace

RuleType RuleType::EntityType(Engine::Ref<Kelbo::Entity> entity) { return {Kind::Entity, entity.Get()}; }
RuleType RuleType::InstanceType(Engine::Ref<Kelbo::Entity> entity) { return {Kind::Instance, entity.Get()}; }
RuleType RuleType::ListInstanceType(Engine::Ref<Kelbo::Entity> entity) {
  return {Kind::InstanceList, entity.Get()};
}
RuleType RuleType::PropertyType(Kelbo::Property& property) { return {Kind::Property, &property}; }

std::string RuleType::Name() const {
  switch (_kind) {
    case Kind::Error:
      return "Type Error";
    case Kind::Any:
      return "Any Type";
    case Kind::Void:
      return "Void Type";
    case Kind::Yield:
      return "Yield Type";
    case Kind::Value:
      return NameOf(*_class);
    case Kind::Entity:
      return "Entity";
    case Kind::Instance:
      return "Instance";
    case Kind::InstanceList:
      return "InstanceList";
    case Kind::Property:
      return "Property";
    case Kind::List:
      return _class ? NameOf(*_class) : "List";
  }
  return {};
}

bool RuleType::CanConvertTo(const RuleType& other) const {
  const auto isOver = [&](const std::type_info& type) {
    return other._kind == Kind::Value && *other._class == type;
  };
  const bool isAnyOrSameKind = other._kind == Kind::Any || other._kind == _kind;
  switch (_kind) {
    case Kind::Error:
    case Kind::Void:
      return false;
    case Kind::Any:
      return true;
    case Kind::Yield:
      return other._kind == Kind::Yield;
    case Kind::Value:
      return isOver(*_class);
    case Kind::Entity:
      return isAnyOrSameKind || isOver(typeid(Kelbo::Entity));
    case Kind::Instance:
      return isAnyOrSameKind || isOver(typeid(Kelbo::Instance));
    case Kind::InstanceList:
      return isAnyOrSameKind || isOver(typeid(Kelbo::InstanceList));
    case Kind::Property: {
      const auto property = GetProperty();
      return isAnyOrSameKind || (property && isOver(property->GetInstanceType().Type()));
    }
    case Kind::List:
      if (other._kind == Kind::List) return !other._class || AreSame(other._class, _class);
      return other._kind == Kind::Any || isOver(typeid(ListBase));
  }
  return false;
}

Engine::Ref<Kelbo::Entity> RuleType::GetEntity() const {
  if (_kind == Kind::Property) return nullptr;
  return static_cast<Kelbo::Entity*>(_subject.Get());
}

Engine::Ref<Kelbo::Property> RuleType::GetProperty() const {
  if (_kind != Kind::Property) return nullptr;
  return static_cast<Kelbo::Property*>(_subject.Get());
}

RuleType RuleType::ElementType() const { return _element ? RuleType(Kind::Value, _element) : Any; }

bool RuleType::operator==(const RuleType& other) const {
  return _kind == other._kind && AreSame(_class, other._class) && _subject == other._subject;
}

size_t RuleType::Hash() const {
  return (_class ? _class->hash_code() : 0) ^ std::hash<Engine::Ref<Engine::Asset>>()(_subject) ^
         size_t(_kind);
}

static bool Match(const std::vector<RuleType>& parameters, auto first, auto last) {
  return std::equal(parameters.begin(), parameters.end(), first, last, RuleType::AreEquivalent);
}

bool Signature::Matches(std::span<const RuleType> types) const {
  return Match(parameters, types.begin(), types.end());
}
bool Signature::MatchesReverse(std::span<const RuleType> types) const {
  return Match(parameters, types.rbegin(), types.rend());
}

}  // namespace Kelbo

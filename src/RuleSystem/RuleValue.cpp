#include "RuleSystem/RuleValue.h"

#include <optional>

#include "Engine/Core/Errors.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/ParameterType.h"

namespace Kelbo {
namespace {

struct EnumMember {
  Engine::Class enumClass;
  int64_t value;
  bool operator==(const EnumMember&) const = default;
};

// A member is held as it is or as the enum object that stands for it.
std::optional<EnumMember> FindMember(const RuleObject* object, const Engine::Trackable* tracked) {
  if (auto* boxed = dynamic_cast<const BoxedEnum*>(object)) return EnumMember{boxed->enumClass, boxed->value};
  if (auto* asset = dynamic_cast<const EnumObject*>(tracked))
    return EnumMember{asset->enumClass, asset->value};
  return std::nullopt;
}

// What players know it by.
std::string NameOf(const Engine::Trackable& tracked) {
  if (auto* component = dynamic_cast<const Engine::Component*>(&tracked)) return component->Object().name;
  if (auto* item = dynamic_cast<const IDataProvider*>(&tracked)) return item->Title();
  return Engine::Class::Of(tracked).FullName();
}

std::string ToText(float component) { return Number(component).ToText("F2"); }

}  // namespace

void RuleValue::HoldWeakly(Engine::Trackable& object) {
  new (_data) Weak{&object, object.GetLife()};
  _hold = Hold::Weak;
}

void RuleValue::HoldStrongly(Hold hold, Strong object) {
  new (_data) Strong(std::move(object));
  _hold = hold;
}

void RuleValue::CopyReference(const RuleValue& other) {
  if (_hold == Hold::Weak)
    new (_data) Weak(other.AsWeak());
  else
    new (_data) Strong(other.AsStrong());
}

void RuleValue::DropReference() {
  if (_hold == Hold::Weak)
    AsWeak().~Weak();
  else
    AsStrong().~Strong();
}

int64_t RuleValue::GetEnum(Engine::Class enumClass) const {
  if (IsAbsent()) ThrowNoRecord(enumClass.Type());
  const auto member = FindMember(Object(), Tracked());
  if (!member || member->enumClass != enumClass) ThrowCast(enumClass.Type());
  return member->value;
}

void RuleValue::ThrowCast(const std::type_info& wanted) const {
  throw Engine::CastError("A " + GetValueType().Name() + " is no " + Engine::Class(wanted).Name() + ".");
}

void RuleValue::ThrowNoRecord(const std::type_info& wanted) {
  throw Engine::MissingObjectError("There is no " + Engine::Class(wanted).Name() + ".");
}

Engine::Class RuleValue::GetValueType() const {
  switch (_type) {
    case RuleValueType::Number:
      return Engine::Class::Of<Number>();
    case RuleValueType::Vector2:
      return Engine::Class::Of<Engine::Vector2>();
    case RuleValueType::Vector3:
      return Engine::Class::Of<Engine::Vector3>();
    case RuleValueType::Boolean:
      return Engine::Class::Of<bool>();
    default:
      break;
  }
  if (const RuleObject* object = Object()) return object->GetClass();
  if (const Engine::Trackable* tracked = Tracked()) return Engine::Class::Of(*tracked);
  ThrowNoRecord(typeid(RuleValue));
}

bool RuleValue::Equals(const RuleValue& other) const {
  if (_type != other._type) return false;
  switch (_type) {
    case RuleValueType::Number:
      return Inline<float>() == other.Inline<float>();
    case RuleValueType::Vector2:
      return Engine::Approximately(Inline<Engine::Vector2>(), other.Inline<Engine::Vector2>());
    case RuleValueType::Vector3:
      return Engine::Approximately(Inline<Engine::Vector3>(), other.Inline<Engine::Vector3>());
    case RuleValueType::Boolean:
      return GetValue<bool>() == other.GetValue<bool>();
    default:
      break;
  }
  const RuleObject* object = Object();
  const Engine::Trackable* tracked = Tracked();
  if (object == other.Object() && tracked == other.Tracked()) return true;
  if (object && other.Object()) return object->Equals(*other.Object());
  const auto member = FindMember(object, tracked);
  return member && member == FindMember(other.Object(), other.Tracked());
}

size_t RuleValue::Hash() const {
  const std::hash<float> hash;
  switch (_type) {
    case RuleValueType::Number:
      return hash(Inline<float>());
    case RuleValueType::Vector2:
    case RuleValueType::Vector3: {
      const auto v = Inline<Engine::Vector3>();
      return hash(v.x) ^ hash(v.y) << 2 ^ hash(v.z) >> 2;
    }
    case RuleValueType::Boolean:
      return GetValue<bool>();
    default:
      break;
  }
  if (const auto member = FindMember(Object(), Tracked())) return std::hash<int64_t>()(member->value);
  return Object() ? Object()->Hash() : std::hash<const void*>()(Tracked());
}

std::string RuleValue::ToText() const {
  switch (_type) {
    case RuleValueType::Number:
      return Inline<Number>().ToText();
    case RuleValueType::Vector2: {
      const auto v = Inline<Engine::Vector2>();
      return "(" + Kelbo::ToText(v.x) + ", " + Kelbo::ToText(v.y) + ")";
    }
    case RuleValueType::Vector3: {
      const auto v = Inline<Engine::Vector3>();
      return "(" + Kelbo::ToText(v.x) + ", " + Kelbo::ToText(v.y) + ", " + Kelbo::ToText(v.z) + ")";
    }
    case RuleValueType::Boolean:
      return GetValue<bool>() ? "True" : "False";
    default:
      break;
  }
  if (Object()) return Object()->ToText();
  if (const Engine::Trackable* tracked = Tracked()) return NameOf(*tracked);
  ThrowNoRecord(typeid(RuleValue));
}

RuleValue RuleValue::Clone() const {
  if (const RuleObject* object = Object())
    if (auto copy = object->Clone()) return RuleValue(std::move(copy));
  return *this;
}

}  // namespace Kelbo

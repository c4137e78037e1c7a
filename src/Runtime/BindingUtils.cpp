#include "Runtime/BindingUtils.h"

#include <algorithm>

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/Property.h"
#include "Runtime/Setting.h"
#include "Storage/PropertyState.h"

namespace Kelbo {
namespace {

using Engine::Class;
using Engine::FieldEntry;
using Engine::FieldMark;

BindingPlan::Kind KindOf(const FieldEntry& source, const FieldEntry& target) {
  if (!source.type->target || !Class(*source.type->target).IsA<ParameterType>())
    return BindingPlan::Kind::Copy;
  if (Class(*target.type->type).IsA<SettingBase>()) return BindingPlan::Kind::Setting;
  return Class(*target.type->type).IsA<InstanceParameterLink>() ? BindingPlan::Kind::Link
                                                                : BindingPlan::Kind::Value;
}

void CopyInto(const FieldEntry& target, void* component, const std::type_info& type, const void* value) {
  if (type != *target.type->type)
    throw Engine::CastError("A " + Class(type).FullName() + " does not fit into a " +
                            Class(*target.type->type).FullName() + ".");
  target.type->copy(target.In(component), value);
}

void Inject(const BindingPlan::Binding& binding, const void* handler, InstanceProperty& component,
            const PropertyState& state) {
  const FieldEntry& source = *binding.source;
  const FieldEntry& target = *binding.target;
  void* object = dynamic_cast<void*>(&component);
  if (binding.kind == BindingPlan::Kind::Copy)
    return CopyInto(target, object, *source.type->type, source.In(handler));
  auto* type = dynamic_cast<ParameterType*>(source.type->object(source.In(handler)));
  if (!type) throw Engine::MissingObjectError("The property has no such parameter type.");
  const IParameter* value = state.GetParameter(*type);
  if (!value) throw Engine::MissingKeyError("The entity has no value for " + type->displayName + ".");
  if (binding.kind == BindingPlan::Kind::Setting)
    return static_cast<SettingBase*>(target.In(object))->Join(component, *value);
  if (binding.kind == BindingPlan::Kind::Link)
    return static_cast<InstanceParameterLink*>(target.In(object))->Initialize(type->guid, component);
  IParameter::Held held = value->GetHeld();
  CopyInto(target, object, *held.type, held.value);
}

}  // namespace

void BindingUtils::MakePlan(BindingPlan& plan, const Engine::FieldTable& handler,
                            const Engine::FieldTable& component) {
  plan.bindings.clear();
  for (const FieldEntry& target : component.Entries()) {
    if (target.mark != FieldMark::Bind) continue;
    const FieldEntry* source = handler.Find(target.name);
    if (source && source->mark != FieldMark::Bind) source = nullptr;
    plan.bindings.push_back({source, &target, source ? KindOf(*source, target) : BindingPlan::Kind::Copy});
  }
  plan.isMade = true;
}

void BindingUtils::InjectBindings(const BindingPlan& plan, const Property& handler,
                                  InstanceProperty& component, const PropertyState& state) {
  const void* source = dynamic_cast<const void*>(&handler);
  for (const BindingPlan::Binding& binding : plan.bindings) {
    auto place = [&] { return binding.target->name + " on " + handler.handlerName; };
    if (!binding.source) {
      Engine::Log::Warning("Missing binding for " + place());
      continue;
    }
    try {
      Inject(binding, source, component, state);
    } catch (...) {
      Engine::Log::Error("Error injecting data into field " + place());
      Engine::Log::CurrentException();
    }
  }
}

void BindingUtils::InjectRequirements(InstanceProperty& component, const Engine::FieldTable& fields) {
  void* object = dynamic_cast<void*>(&component);
  for (const FieldEntry& field : fields.Entries()) {
    if (!field.handler) continue;
    void* member = field.In(object);
    const auto& siblings = component.GetInstance().Properties();
    bool isFound = std::ranges::any_of(
        siblings, [&](const auto& sibling) { return sibling && field.type->join(member, sibling.Get()); });
    if (!isFound) field.type->join(member, nullptr);
  }
}

std::vector<Class> BindingUtils::ExtractDependencies(const Engine::FieldTable& component) {
  std::vector<Class> handlers;
  for (const FieldEntry& field : component.Entries())
    if (field.mark == FieldMark::Require &&
        std::ranges::find(handlers, Class(*field.handler)) == handlers.end())
      handlers.push_back(Class(*field.handler));
  return handlers;
}

}  // namespace Kelbo

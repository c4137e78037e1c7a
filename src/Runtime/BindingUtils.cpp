#include "Runtime/BindingUtils.h"

#include <algorithm>

#include "Engine/Core/Fields.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceProperty.h"

namespace Kelbo {

using Engine::Class;
using Engine::FieldEntry;
using Engine::FieldMark;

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

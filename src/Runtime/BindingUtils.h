#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Class.h"

namespace Engine {
struct FieldEntry;
class FieldTable;
}  // namespace Engine

namespace Kelbo {

class InstanceProperty;
class Property;
class PropertyState;

// Which fields of a handler go to which of its component; made once for a handler.
struct BindingPlan {
  enum class Kind { Copy, Value, Link, Setting };
  struct Binding {
    const Engine::FieldEntry* source;  // null where the handler lacks the field
    const Engine::FieldEntry* target;
    Kind kind;
  };
  std::vector<Binding> bindings;
  bool isMade = false;
};

namespace BindingUtils {

void MakePlan(BindingPlan& plan, const Engine::FieldTable& handler, const Engine::FieldTable& component);
// A field that cannot be joined is logged; the others go on.
void InjectBindings(const BindingPlan& plan, const Property& handler, InstanceProperty& component,
                    const PropertyState& state);
// Fills the component's sibling fields from its instance.
void InjectRequirements(InstanceProperty& component, const Engine::FieldTable& fields);
// The handlers that the component's `Require` marks name, each once.
std::vector<Engine::Class> ExtractDependencies(const Engine::FieldTable& component);

}  // namespace BindingUtils
}  // namespace Kelbo

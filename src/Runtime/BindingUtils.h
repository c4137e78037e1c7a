#pragma once

#include <vector>

#include "Engine/Core/Class.h"

namespace Engine {
class FieldTable;
}  // namespace Engine

namespace Kelbo {

class InstanceProperty;

namespace BindingUtils {

// Fills the component's sibling fields from its instance.
void InjectRequirements(InstanceProperty& component, const Engine::FieldTable& fields);
// The handlers that the component's `Require` marks name, each once.
std::vector<Engine::Class> ExtractDependencies(const Engine::FieldTable& component);

}  // namespace BindingUtils
}  // namespace Kelbo

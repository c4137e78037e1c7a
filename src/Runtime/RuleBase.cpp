#include "Runtime/RuleBase.h"

#include "Runtime/Property.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

std::shared_ptr<EntityRule> EntityRule::CreateRule(std::shared_ptr<PropertyState> state, bool canDelete) {
  return std::make_shared<PropertyRule>(std::move(state), canDelete);
}

std::string PropertyRule::Name() const { return _state->GetProperty()->handlerName; }
std::string PropertyRule::Description() const { return _state->GetProperty()->description; }
std::shared_ptr<Engine::Sprite> PropertyRule::GetIcon() const { return _state->GetProperty()->icon; }
std::vector<std::shared_ptr<IParameter>> PropertyRule::Parameters() const {
  return _state->ParametersValues();
}
std::string PropertyRule::Guid() const { return _state->GetProperty()->guid; }

}  // namespace Kelbo

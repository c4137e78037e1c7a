#pragma once

#include <string>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/RuleObject.h"

namespace Kelbo {

// A place of a skin that takes a prop.
enum class PropSlotType { None, WeaponMelee, DebugProp1, DebugProp2 };

// The addresses of the models that an instance carries.
class PropSlots final : public RuleObject {
 public:
  Engine::OrderedMap<PropSlotType, std::string> slots;

  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<PropSlots>(*this); }
};

}  // namespace Kelbo

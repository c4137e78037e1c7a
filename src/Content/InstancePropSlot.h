#pragma once

#include <string_view>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Tables/PropSlots.h"

namespace Kelbo {

// Where a skin carries a model.
class InstancePropSlot : public Engine::Component {
 public:
  using Type = PropSlotType;

  Type type = Type::None;

  // The template with this address, in place of what it held before. Throws a
  // MissingKeyError, and keeps the old one, if there is none.
  void LoadProp(std::string_view address);
  void Clear();
  Engine::SceneObject* Prop() const { return _prop.Get(); }

 private:
  Engine::Ref<Engine::SceneObject> _prop;
};

}  // namespace Kelbo

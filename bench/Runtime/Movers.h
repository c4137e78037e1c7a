#pragma once

#include <string>

#include "Engine/Assets/AssetStore.h"
#include "Runtime/Entity.h"
#include "Runtime/PropertyFor.h"

namespace Kelbo {

// Four kinds that read their values in every frame, and the third writes one.
struct MoverSettings {
  Setting<Number> speed{"speed", "Speed"};
  Setting<Engine::Vector3> way{"way", "Way"};
  Setting<bool> isOn{"isOn", "On", [](auto& type) { type.defaultValue = true; }};
  SharedSetting<std::string> title{"title", "Title"};
};
template <int number>
class InstancePropertyMover : public InstanceProperty, public MoverSettings {
 public:
  void UpdateProperty(Game&) override {
    if (!isOn.Value()) return;
    _moved += way.Value() * speed.Value();
    if (number == 2) speed.SetValue(speed.Value() + 1);
    if (number == 3) GetInstance().GetProperty<InstancePropertyMover<0>>()->_moved = _moved;
  }

  Engine::Vector3 _moved;
};

template <int number>
class PropertyMover final : public PropertyFor<InstancePropertyMover<number>, MoverSettings> {
 public:
  PropertyMover()
      : PropertyMover::PropertyFor(RuntimeBase::DeriveGuid("mover", std::to_string(number)), "") {}
};

template <int... numbers>
void AddMovers(Engine::AssetStore& assets, Entity& entity) {
  (assets.RegisterKind<PropertyMover<numbers>>("Mover" + std::to_string(numbers)), ...);
  (entity.AddProperty(assets.Declare<PropertyMover<numbers>>("mover")), ...);
}

}  // namespace Kelbo

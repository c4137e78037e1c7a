#pragma once

#include <memory>
#include <string>

#include "Engine/Assets/AssetStore.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Storage/ParameterKinds.h"

namespace Kelbo {

// Four kinds that read their values in every frame, and the third writes one.
template <int number>
class InstancePropertyMover : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyMover>& f) {
    f.Bind("speed", &InstancePropertyMover::_speed)
        .Bind("way", &InstancePropertyMover::_way)
        .Bind("isOn", &InstancePropertyMover::_isOn)
        .Bind("title", &InstancePropertyMover::_title);
  }
  void UpdateProperty(Game&) override {
    if (!_isOn.Value()) return;
    _moved += _way.Value() * _speed.Value();
    if (number == 2) _speed.SetValue(_speed.Value() + 1);
    if (number == 3) GetInstance().GetProperty<InstancePropertyMover<0>>()->_moved = _moved;
  }

  Engine::Vector3 _moved;

 private:
  InstanceParameter<Number> _speed;
  InstanceParameter<Engine::Vector3> _way;
  InstanceParameter<bool> _isOn;
  std::string _title;
};

template <int number>
class PropertyMover final : public PropertyOf<PropertyMover<number>, InstancePropertyMover<number>> {
 public:
  static void Describe(Engine::Fields<PropertyMover>& f) {
    f.template Base<Property>()
        .Bind("speed", &PropertyMover::_speed)
        .Bind("way", &PropertyMover::_way)
        .Bind("isOn", &PropertyMover::_isOn)
        .Bind("title", &PropertyMover::_title);
  }
  PropertyMover() {
    this->guid = RuntimeBase::DeriveGuid("mover", std::to_string(number));
    auto perInstance = [](auto& type) { type.isPerInstance = true; };
    _speed = this->template AddParameter<NumberParameterType>("speed", "Speed", perInstance);
    _way = this->template AddParameter<VectorParameterType>("way", "Way", perInstance);
    _isOn = this->template AddParameter<BoolParameterType>("isOn", "On", [](auto& type) {
      type.isPerInstance = true;
      type.defaultValue = true;
    });
    _title = this->template AddParameter<StringParameterType>("title", "Title");
  }

 private:
  std::shared_ptr<NumberParameterType> _speed;
  std::shared_ptr<VectorParameterType> _way;
  std::shared_ptr<BoolParameterType> _isOn;
  std::shared_ptr<StringParameterType> _title;
};

template <int... numbers>
void AddMovers(Engine::AssetStore& assets, Entity& entity) {
  (assets.RegisterKind<PropertyMover<numbers>>("Mover" + std::to_string(numbers)), ...);
  (entity.AddProperty(assets.Declare<PropertyMover<numbers>>("mover")), ...);
}

}  // namespace Kelbo

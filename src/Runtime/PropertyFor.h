#pragma once

#include <concepts>
#include <string>
#include <utility>

#include "Runtime/ComponentProperty.h"
#include "Runtime/Setting.h"

namespace Kelbo {

// One of a kind's records of settings.
template <class Record>
class KindSettings : public Record {
 protected:
  void Declare(Property& kind) { _list.Declare<Record>(kind, *this); }
  void Join(Record& record, const Property& kind, InstanceProperty& component,
            const PropertyState& state) const {
    _list.Join<Record>(*this, record, kind, component, state);
  }

 private:
  SettingList _list;
};

// Base of a kind. It and the component that it gives to instances share a record of
// settings (see Setting.h):
//
//   class InstancePropertyFall final : public InstanceProperty, public FallSettings { … };
//   class PropertyFall final : public PropertyFor<InstancePropertyFall, FallSettings> { … };
//   PropertyFall::PropertyFall() : PropertyFor("7cf8e394-…", "Can Fall Out", "Is gone when …") {}
//
// There can be several records; players see their settings in that order. A family's
// shared base stands before them.
template <class Component, class... Settings>
class PropertyFor : public PropertyFor<Component, ComponentProperty, Settings...> {
 public:
  using PropertyFor<Component, ComponentProperty, Settings...>::PropertyFor;
};

template <class Component, std::derived_from<ComponentProperty> Base, class... Settings>
class PropertyFor<Component, Base, Settings...> : public Base, public KindSettings<Settings>... {
 public:
  PropertyFor(std::string kindGuid, std::string title, std::string text = "")
      : Base(std::move(kindGuid), std::move(title), std::move(text)) {
    (KindSettings<Settings>::Declare(*this), ...);
  }

  InstanceProperty* GetInstanceProperty(const Instance& instance) const override {
    return instance.GetProperty<Component>();
  }
  Engine::Class GetInstanceType() const override { return Engine::Class::Of<Component>(); }

 protected:
  InstanceProperty& AddInstanceProperty(Instance& instance) const override {
    return instance.Object().template AddComponent<Component>();
  }
  void JoinSettings(InstanceProperty& component, const PropertyState& state) const override {
    Base::JoinSettings(component, state);
    (KindSettings<Settings>::Join(static_cast<Component&>(component), *this, component, state), ...);
  }
  const Engine::FieldTable& ComponentFields() const override { return Engine::FieldTable::Of<Component>(); }
};

}  // namespace Kelbo

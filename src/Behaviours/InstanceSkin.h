#pragma once

#include <memory>
#include <string>

#include "Behaviours/ParameterSetup.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class Template;
}

namespace Kelbo {

// Each skin has them, after its own.
struct SkinSettings {
  Setting<bool> isVisible{"isVisible", "Visible", Switch(true)};
};

// Gives an instance its look: a copy of a template, which stands below it. Kinds
// say which template.
class InstanceSkin : public InstanceProperty, public IPropertyRequiresReload, public SkinSettings {
 public:
  // Null until it is loaded.
  Engine::SceneObject* CurrentSkinInstance() const { return _currentSkinInstance.Get(); }
  Engine::Task<> ReloadTask() const override { return _reloadTask; }
  // The name of the template among the assets.
  virtual std::string SkinPrefabAddress() const = 0;
  // As it was when it was made; in the instance's space.
  Engine::Vector3 initialSkinPosition;
  Engine::Vector3 initialSkinScale = Engine::Vector3::One;
  Engine::Vector3 initialSkinRotation;
  // When the editor selected the instance, by the unscaled clock.
  double lastSelectedTime = 0;

  // Shows the template at the address; the one that stands there stays.
  void LoadSkin();
  // Also needs the player's own switch.
  void SetVisibility(bool visible);
  // While one sees through its eyes.
  void HideFromItself(bool isHidden);
  // The player's own switch, for who shows what is hidden.
  bool IsMeantToBeSeen() const { return !isVisible.IsJoined() || isVisible.Value(); }
  void MeanToBeSeen();

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void StartProperty(Game& game) override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnParameterUpdated() override;
  void RemoveProperty() override;

 protected:
  // The skin is there, or is to be set up again.
  virtual void OnSkinLoaded() {}

 private:
  Engine::Task<> ShowTemplate(std::string address);

  std::string _currentSkinAddress;
  Engine::Ref<Engine::SceneObject> _currentSkinInstance;
  // In the place of a template that does not exist, so that makers see the instance.
  Engine::Ref<Engine::SceneObject> _loader;
  bool _isVisibleSelf = true;
  bool _isHiddenFromItself = false;
  // False while the instance gets its first behaviours.
  bool _isInstanceComplete = false;
  Engine::Task<> _reloadTask;
};

// Base of all skin kinds; an entity has one of them.
class SkinProperty : public ComponentProperty {
 public:
  using ComponentProperty::ComponentProperty;
};

}  // namespace Kelbo

#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "Behaviours/ParameterSetup.h"
#include "Runtime/PropertyFor.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class OpacityGroup;
class RectTransform;
class Template;
}  // namespace Engine

namespace Kelbo {

class UIContainer;

// The templates of screen elements, by key.
class UILibrary final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<UILibrary>& f);
  Engine::OrderedMap<std::string, std::shared_ptr<Engine::Template>> templates;
};

// Marks a part of such a template, so that behaviours find it by its key.
class UIRuntimeComponent final : public Engine::Component {
 public:
  std::string key;
};

// A screen element's look; its place on the screen, its view and layer.
struct UISkinSettings {
  // What an element is does not change.
  SharedSetting<std::string> skinKey{"skinKey", "Look", [](auto& type) {
                                       type.defaultValue = "text";
                                       type.SetHidden(true);
                                     }};
  SharedSetting<Engine::Vector3> anchoredPosition{"anchoredPosition", "Place"};
  SharedSetting<Number> layer{"layer", "Layer"};
  SharedSetting<Number> viewIndex{"viewIndex", "Screen"};
  SharedSetting<UIAnchor> anchor{"anchor", "Corner", Choice(UIAnchor::TopLeft)};
  SharedSetting<bool> isPivotCentered{"isPivotCentered", "Turns about its middle"};
  Setting<bool> isBlockingTouches{"isBlockingTouches", "Can be touched", Switch(true)};
  Setting<Number> alpha{"alpha", "See-through to solid", NumberBetween(0, 1, 1)};
};
class InstanceSkinUI final : public InstanceProperty, public UISkinSettings {
 public:
  // Null before the first state is applied.
  Engine::SceneObject* CurrentSkinInstance() const { return _currentSkinInstance.Get(); }
  // When the editor selected the instance, by the unscaled clock.
  double lastSelectedTime = 0;

  // Whether the element is under this point of the screen.
  bool IsAt(Engine::Vector2 screenPoint) const;
  // A keyed part of the element; null if it has none.
  Engine::SceneObject* FindObject(std::string_view key) const;
  // From the container: whether its view shows.
  void SetIsInActiveGroup(bool active);
  // From the anchor; it stays on the screen.
  void SetAnchoredPosition(Engine::Vector3 position);

  void OnInitialized() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnParameterUpdated() override;

 private:
  void CreateElement();
  void ApplyPlacement();
  void ApplyCanvasSettings();

  Engine::Ref<Engine::RectTransform> _rect;
  Engine::Ref<UIContainer> _uiContainer;
  Engine::Ref<Engine::OpacityGroup> _canvasGroup;
  bool _isInActiveGroup = false;
  std::map<std::string, Engine::Ref<Engine::SceneObject>, std::less<>> _uiComponents;
  Engine::Ref<Engine::SceneObject> _currentSkinInstance;
};

class SkinPropertyUI final : public PropertyFor<InstanceSkinUI, UISkinSettings> {
 public:
  SkinPropertyUI();
};

// Of the kinds that drive one part of a screen element: the part's key, which each kind
// sets and players never see.
struct UIPartSettings {
  SharedSetting<std::string> uiKey{"uiKey", "Part", [](auto& type) { type.SetHidden(true); }};
};
class InstanceUIPropertyBase : public InstanceProperty, public UIPartSettings {
 public:
  static void Describe(Engine::Fields<InstanceUIPropertyBase>& f);

 protected:
  // Null, with a word in the log, where a maker chose a look without it.
  Engine::SceneObject* FindPart() const;

  Engine::Ref<InstanceSkinUI> _skin;
};

// T is the part's component.
template <class T>
class InstanceUIProperty : public InstanceUIPropertyBase {
 public:
  void OnInstanceReloaded() override {
    InstanceUIPropertyBase::OnInstanceReloaded();
    Engine::SceneObject* part = FindPart();
    _primaryComponent = part ? part->GetComponent<T>() : nullptr;
  }

 protected:
  Engine::Ref<T> _primaryComponent;
};

}  // namespace Kelbo

#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "Engine/Math/Vector2.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Storage/EnumParameter.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class OpacityGroup;
class RectTransform;
class Template;
}  // namespace Engine

namespace Kelbo {

class BoolParameterType;
class NumberParameterType;
class StringParameterType;
class UIContainer;
class VectorParameterType;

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
class InstanceSkinUI final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceSkinUI>& f);

  // Null before the first state is applied.
  Engine::SceneObject* CurrentSkinInstance() const { return _currentSkinInstance.Get(); }
  Number Layer() const { return _layer; }
  Number ViewIndex() const { return _viewIndex; }
  // When the editor selected the instance, by the unscaled clock.
  double lastSelectedTime = 0;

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

  std::string _skinKey;
  Engine::Vector3 _anchoredPosition;
  Number _layer;
  Number _viewIndex;
  UIAnchor _anchor{};
  bool _isPivotCentered = false;
  InstanceParameter<bool> _isBlockingTouches;
  InstanceParameter<Number> _alpha;
  Engine::Ref<Engine::RectTransform> _rect;
  Engine::Ref<UIContainer> _uiContainer;
  Engine::Ref<Engine::OpacityGroup> _canvasGroup;
  bool _isInActiveGroup = false;
  std::map<std::string, Engine::Ref<Engine::SceneObject>, std::less<>> _uiComponents;
  Engine::Ref<Engine::SceneObject> _currentSkinInstance;
};

class SkinPropertyUI final : public PropertyOf<SkinPropertyUI, InstanceSkinUI> {
 public:
  static void Describe(Engine::Fields<SkinPropertyUI>& f);
  SkinPropertyUI();

 private:
  std::shared_ptr<StringParameterType> _skinKey;
  std::shared_ptr<VectorParameterType> _anchoredPosition;
  std::shared_ptr<NumberParameterType> _layer;
  std::shared_ptr<NumberParameterType> _viewIndex;
  std::shared_ptr<TypedEnumParameterType<UIAnchor>> _anchor;
  std::shared_ptr<BoolParameterType> _isPivotCentered;
  std::shared_ptr<BoolParameterType> _isBlockingTouches;
  std::shared_ptr<NumberParameterType> _alpha;
};

// Bases of the kinds that drive one part of a screen element.
class UIProperty : public ComponentProperty {
 public:
  static void Describe(Engine::Fields<UIProperty>& f);

 protected:
  // Kinds call it once their GUID is set.
  void AddUIKey(std::string defaultKey);

  std::shared_ptr<StringParameterType> _uiKey;
};

class InstanceUIPropertyBase : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceUIPropertyBase>& f);

 protected:
  // Null, with a word in the log, where a maker chose a look without it.
  Engine::SceneObject* FindPart() const;

  std::string _uiKey;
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

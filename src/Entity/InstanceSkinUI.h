#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "Engine/Math/Vector2.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class OpacityGroup;
class RectTransform;
}  // namespace Engine

namespace Kelbo {

class BoolParameterType;
class NumberParameterType;
class StringParameterType;
class UIContainer;
class VectorParameterType;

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

  // A keyed part of the element; an unknown key throws MissingKeyError.
  Engine::SceneObject& GetObject(std::string_view key) const;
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

}  // namespace Kelbo

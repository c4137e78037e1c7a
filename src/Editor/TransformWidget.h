#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Editor/Manipulators.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Interface/Pointer.h"

namespace Engine {
class Label;
class OpacityGroup;
class Toggle;
}  // namespace Engine

namespace Kelbo {

// A handle of the transform widget. Dragging it changes the instance; a tap offers
// its axes one by one.
class TransformIcon final : public Engine::Component,
                            public Engine::PressHandler,
                            public Engine::DragHandler {
 public:
  // ---- Set by the scene
  ManipulationType type = ManipulationType::None;
  ManipulationAxis axes = ManipulationAxis::All;

  Engine::Event<const PointerGesture&, ManipulationType, ManipulationAxis> onGesture;
  Engine::Event<ManipulationType> onClick;

  // Nothing where the press became a drag.
  void Click();
  // The same for a finger that drags the instance itself.
  void Pull(PointerGestureType type, const Gesture& finger);

  void OnPointerDown(const Engine::Pointer& pointer) override;
  void OnPointerUp(const Engine::Pointer& pointer) override;
  void OnDragBegin(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;

 private:
  void Raise(PointerGestureType gesture, const Engine::Pointer& pointer);

  Engine::Vector2 _initialPointerPosition;
  bool _canClick = false;
};

// Says in a few words what is being changed.
class TransformInfo final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<Engine::Label> infoText;
  // With the axis and the angle; the others with the three numbers.
  std::string rotationFormat = "Turned {1}°", scaleFormat = "Size {0}", translationFormat = "At {0}";
  std::string enabledText = "Shows from the start", disabledText = "Hidden at the start";
  std::string applyToOne = "Only this one", applyToAll = "All of its kind";
  float duration = 1.5f;  // of a message, in seconds

  void SetInstance(Instance& instance) { _currentInstance = &instance; }
  void OnGesture(const PointerGesture& gesture, ManipulationType type, ManipulationAxis axes);
  // The instance itself is dragged.
  void OnGesture(const Gesture& gesture, ManipulationType type, ManipulationAxis axes);
  // In whole degrees; 0 for more than one axis.
  int GetRotationComponent(ManipulationAxis axis) const;
  void OnEnableToggle(bool isOn) { FlashText(isOn ? enabledText : disabledText); }
  void OnApplyToAllToggle(bool isOn) { FlashText(isOn ? applyToAll : applyToOne); }
  void FlashText(const std::string& text);
  void ClearText() { Show(""); }

  void OnEnabled() override { ClearText(); }

 private:
  void Show(const std::string& text);
  Engine::Routine ClearLater();

  Engine::Ref<Instance> _currentInstance;
  Engine::Routine _clearing;
};

// Keeps its element over something in the world, or over another element.
class UITransformProjector final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::Others;

  // ---- Set by the scene
  bool isUsingScreenPosition = true;
  // It stays whole within this one, if it is set.
  Engine::Ref<Engine::RectTransform> room;

  void SetTransformToFollow(Engine::SceneObject& object) { _transformToFollow = &object; }
  void SetWorldOffset(Engine::Vector3 offset) { _worldOffset = offset; }

  void OnLateUpdate() override;

 private:
  Engine::Vector3 FindPlace() const;
  Engine::Vector3 KeepInRoom(Engine::Vector3 place) const;

  Engine::Ref<Engine::SceneObject> _transformToFollow;
  Engine::Vector3 _worldOffset;
};

// Handles around the selected instance, with switches for whether it is there from
// the start and whether all of its entity change alike.
class TransformWidget final : public Engine::Component, public ITransformWidget {
 public:
  // ---- Set by the scene
  std::vector<Engine::Ref<TransformIcon>> icons;
  Engine::Ref<Engine::OpacityGroup> body;  // all that stands around the instance
  Engine::Ref<Engine::SceneObject> toggles;
  Engine::Ref<Engine::Toggle> enabledToggle, allToggle;
  Engine::Ref<UITransformProjector> uiTransformProjector;
  Engine::Ref<TransformInfo> info;
  std::vector<Engine::Ref<ManipulatorBase>> manipulators;
  Engine::OrderedMap<ManipulationType, Engine::Ref<Engine::SceneObject>> perAxisIconRoots;
  // Absent where there are no kits.
  Engine::Ref<Engine::SceneObject> createKitButton;
  std::function<bool(const Instance&)> isKittable;

  void SetVisible(bool visible) override;
  void SelectInstance(Instance& instance, Stage::InstanceList others, InstanceUpdated onUpdated,
                      ManipulationType allowed) override;
  bool ModifyAll() const override { return _modifyAll; }
  void ShowTranslation(const Gesture& gesture) override;

  void OnGesture(const PointerGesture& gesture, ManipulationType type, ManipulationAxis axes);
  void ToggleModifyAll(bool setModifyAll);
  void ShowPerAxisIcons(ManipulationType type);

 private:
  void HidePerAxisIcons();
  void UpdateIconVisibility();
  void OnBeginDrag(ManipulationType type);
  void OnDragEnded();

  ManipulationType _currentInstanceManipulationFlags = ManipulationType::None;
  bool _modifyAll = false;
};

}  // namespace Kelbo

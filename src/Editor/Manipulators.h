#pragma once

#include <vector>

#include "Editor/EditorWidgets.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Runtime/Instance.h"

namespace Engine {
class RectTransform;
}

namespace Kelbo {

class IParameter;
class PropertyState;
class VectorInput;
class VectorParameterType;

enum class PointerGestureType { PointerDown, PointerUp, BeginDrag, OnDrag };

// A finger on a handle, in pixels.
struct PointerGesture {
  PointerGestureType type = PointerGestureType::PointerDown;
  Engine::Vector2 position;
  Engine::Vector2 startPosition;
  Engine::Vector2 deltaPosition;  // since the press
};

constexpr bool Includes(ManipulationAxis axes, ManipulationAxis axis) { return int(axes) & int(axis); }

// Changes the selected instance while a handle of the transform widget is dragged,
// and on request all others of its entity. Each frame starts from how it was at the
// press, so that nothing adds up.
class ManipulatorBase : public Engine::Component {
 public:
  using InstanceUpdated = ITransformWidget::InstanceUpdated;

  // The step of angles and sizes, and the smallest size. Set by the scene.
  float roundInterval = 0.25f;

  // For a new selection; it alone changes until `SetModifyAll`.
  virtual void Initialise(Instance& currentInstance, const Stage::InstanceList& otherInstances,
                          InstanceUpdated onInstanceUpdated);
  virtual void OnGesture(const PointerGesture&, ManipulationType, ManipulationAxis) {}
  void SetModifyAll(bool modifyAll) { _modifyAll = modifyAll; }

 protected:
  // The selected one last.
  template <class Change>
  void ForEachInstance(Change change) {
    if (_modifyAll)
      for (const auto& other : _otherInstances)
        if (other) ChangeOne(*other, change);
    if (_currentInstance) ChangeOne(*_currentInstance, change);
  }
  void Report(Instance& changed) const {
    if (_onInstanceUpdated) _onInstanceUpdated(changed);
  }

  Engine::Ref<Instance> _currentInstance;

 private:
  // `change` says whether it did anything.
  template <class Change>
  void ChangeOne(Instance& instance, Change& change) {
    if (change(instance)) Report(instance);
  }

  Stage::InstanceList _otherInstances;
  bool _modifyAll = false;
  InstanceUpdated _onInstanceUpdated;
};

class HeightManipulator final : public ManipulatorBase {
 public:
  float heightMultiplier = 0.02f;  // world units for each pixel
  void OnGesture(const PointerGesture& gesture, ManipulationType, ManipulationAxis) override;

 private:
  Engine::Vector3 _initialPosition;
};

// A degree for each pixel, in steps.
class RotationManipulator final : public ManipulatorBase {
 public:
  void OnGesture(const PointerGesture& gesture, ManipulationType, ManipulationAxis axes) override;

 private:
  Engine::Vector3 _initialRotation;
};

class SizeManipulator final : public ManipulatorBase {
 public:
  float maxScale = 10;
  float scaleMultiplier = 0.02f;  // for each pixel
  void OnGesture(const PointerGesture& gesture, ManipulationType, ManipulationAxis axes) override;

 private:
  Engine::Vector3 _initialScale;
};

class EnabledManipulator final : public ManipulatorBase {
 public:
  // Also where it stands on a screen of the game that does not show at first.
  static bool IsThereFromStart(const Instance& instance);
  void ToggleEnabled(bool setEnabled);
};

// An element of the screen keeps its place in its skin.
class UIInstancePositionHandler final : public Engine::Component {
 public:
  std::shared_ptr<VectorParameterType> skinPositionType;
  void ProcessInstancePosition(const Instance& instance) const;
};

// Moves an element of the screen.
class UITranslationManipulator final : public ManipulatorBase {
 public:
  Engine::Ref<UIInstancePositionHandler> positionHandler;
  void OnGesture(const PointerGesture& gesture, ManipulationType, ManipulationAxis axes) override;

 private:
  Engine::Vector3 _initialPosition;
};

// The same in numbers, without steps and as far as games can store it. It follows
// whatever else changes the instance.
class ExplicitTransformManipulator final : public ManipulatorBase {
 public:
  // ---- Set by the scene
  Engine::Ref<VectorInput> positionInput, rotationInput, scaleInput;
  Engine::Ref<UIInstancePositionHandler> uiInstancePositionHandler;  // for elements of the screen

  void Initialise(Instance& currentInstance, const Stage::InstanceList& otherInstances,
                  InstanceUpdated onInstanceUpdated) override;
  void UpdateValues() const;
  void UpdatePosition(Engine::Vector3 position);
  void UpdateRotation(Engine::Vector3 eulerAngles);
  void UpdateScale(Engine::Vector3 size);

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override { IgnoreChanges(); }

 private:
  void ListenForChanges();
  void IgnoreChanges() const;
  // Without the fields that are typed into being written anew.
  template <class Change>
  void ChangeSilently(Change change);
};

}  // namespace Kelbo

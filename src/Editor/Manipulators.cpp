#include "Editor/Manipulators.h"

#include "Behaviours/InstanceSkinUI.h"
#include "Editor/VectorInput.h"
#include "Engine/Interface/RectTransform.h"
#include "Foundation/MathUtils.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/ParameterKinds.h"

namespace Kelbo {

using Engine::Vector3;

// ---- ManipulatorBase

void ManipulatorBase::Initialise(Instance& currentInstance, const Stage::InstanceList& otherInstances,
                                 InstanceUpdated onInstanceUpdated) {
  _currentInstance = &currentInstance;
  _otherInstances = otherInstances;
  _onInstanceUpdated = std::move(onInstanceUpdated);
  _modifyAll = false;
}

// ---- Height

void HeightManipulator::OnGesture(const PointerGesture& gesture, ManipulationType, ManipulationAxis) {
  if (!_currentInstance) return;
  const Vector3 before = _currentInstance->GetInstanceTransform().Position();
  if (gesture.type == PointerGestureType::PointerDown) _initialPosition = before;
  if (gesture.type != PointerGestureType::OnDrag) return;
  const Vector3 target = _initialPosition + Vector3::Up * (gesture.deltaPosition.y * heightMultiplier);
  ForEachInstance([&](Instance& instance) {
    const bool isCurrent = _currentInstance == &instance;
    // The others go the same way from where they are.
    instance.SetPosition(isCurrent ? target : instance.GetInstanceTransform().Position() + target - before);
    return true;
  });
}

// ---- Rotation

namespace {

// Angles read back from a rotation lie a hair beside their step; rounding down would
// turn an axis that nobody touched by a whole step.
float OnItsStep(float angle, float step) {
  constexpr float hair = 0.01f;
  const float nearest = std::nearbyint(angle / step) * step;
  return std::abs(angle - nearest) < hair ? nearest + hair : angle;
}

}  // namespace

void RotationManipulator::OnGesture(const PointerGesture& gesture, ManipulationType, ManipulationAxis axes) {
  if (!_currentInstance) return;
  if (gesture.type == PointerGestureType::PointerDown) {
    const Vector3 angles = _currentInstance->GetInstanceTransform().Rotation().ToEuler();
    for (int axis = 0; axis < 3; ++axis) _initialRotation[axis] = OnItsStep(angles[axis], roundInterval);
  }
  if (gesture.type != PointerGestureType::OnDrag) return;
  Vector3 angles = _initialRotation;
  for (int axis = 0; axis < 3; ++axis) {
    if (Includes(axes, ManipulationAxis(1 << axis))) angles[axis] += gesture.deltaPosition.x;
    angles[axis] = FloatExtensions::RoundToNearest(angles[axis], roundInterval);
  }
  ForEachInstance([&](Instance& instance) {
    instance.SetRotation(angles);
    return true;
  });
}

// ---- Size

void SizeManipulator::OnGesture(const PointerGesture& gesture, ManipulationType, ManipulationAxis axes) {
  if (!_currentInstance) return;
  if (gesture.type == PointerGestureType::PointerDown)
    _initialScale = _currentInstance->GetTransform().LocalScale();
  if (gesture.type != PointerGestureType::OnDrag) return;
  Vector3 scale = _initialScale;
  for (int axis = 0; axis < 3; ++axis) {
    if (Includes(axes, ManipulationAxis(1 << axis))) scale[axis] += gesture.deltaPosition.x * scaleMultiplier;
    scale[axis] =
        FloatExtensions::RoundToNearest(Engine::Clamp(scale[axis], roundInterval, maxScale), roundInterval);
  }
  ForEachInstance([&](Instance& instance) {
    instance.SetSize(scale);
    return true;
  });
}

// ---- Enabled

bool EnabledManipulator::IsThereFromStart(const Instance& instance) {
  return instance.ToEditModeDescriptor().info.isEnabled;
}

void EnabledManipulator::ToggleEnabled(bool setEnabled) {
  ForEachInstance([&](Instance& instance) {
    if (IsThereFromStart(instance) == setEnabled) return false;
    instance.SetInstanceEnabled(setEnabled);
    return true;
  });
}

// ---- Elements of the screen

void UIInstancePositionHandler::ProcessInstancePosition(const Instance& instance) const {
  const auto* element = Engine::RectTransform::Of(instance.Object());
  const PropertyState* skin = instance.GetEntity().GetPropertyState<SkinPropertyUI>();
  IParameter* place = skin && element ? skin->GetParameter(*skinPositionType) : nullptr;
  if (!place) return;
  place->SetValue(RuleValue(element->AnchoredPosition3D()));
  skin->GetProperty()->UpdateInstance(instance, *skin);
}

void UITranslationManipulator::OnGesture(const PointerGesture& gesture, ManipulationType,
                                         ManipulationAxis axes) {
  if (!_currentInstance) return;
  if (gesture.type == PointerGestureType::PointerDown)
    _initialPosition = _currentInstance->GetInstanceTransform().Position();
  if (gesture.type != PointerGestureType::OnDrag) return;
  Vector3 position = _initialPosition;
  if (Includes(axes, ManipulationAxis::X)) position.x += gesture.deltaPosition.x;
  if (Includes(axes, ManipulationAxis::Y)) position.y += gesture.deltaPosition.y;
  _currentInstance->SetPosition(position);
  positionHandler->ProcessInstancePosition(*_currentInstance);
  Report(*_currentInstance);
}

// ---- In numbers

namespace {

constexpr float farthest = 1e6f, largest = 1e4f;

Vector3 Within(Vector3 typed, float limit) {
  return Vector3::Max(Vector3::Min(typed, Vector3::One * limit), Vector3::One * -limit);
}

}  // namespace

void ExplicitTransformManipulator::OnCreated() {
  positionInput->onUpdated = [this](Vector3 value) { UpdatePosition(value); };
  rotationInput->onUpdated = [this](Vector3 value) { UpdateRotation(value); };
  scaleInput->onUpdated = [this](Vector3 value) { UpdateScale(value); };
}

void ExplicitTransformManipulator::OnEnabled() {
  UpdateValues();
  ListenForChanges();
}

void ExplicitTransformManipulator::Initialise(Instance& currentInstance,
                                              const Stage::InstanceList& otherInstances,
                                              InstanceUpdated onInstanceUpdated) {
  IgnoreChanges();
  ManipulatorBase::Initialise(currentInstance, otherInstances, std::move(onInstanceUpdated));
  UpdateValues();
  if (IsLive()) ListenForChanges();
}

void ExplicitTransformManipulator::UpdateValues() const {
  if (!_currentInstance) return;
  const InstanceTransform& place = _currentInstance->GetInstanceTransform();
  positionInput->SetVector(place.Position());
  rotationInput->SetVector(place.Rotation().ToEuler());
  scaleInput->SetVector(_currentInstance->GetTransform().LocalScale());
}

void ExplicitTransformManipulator::ListenForChanges() {
  IgnoreChanges();
  if (_currentInstance) _currentInstance->onDataUpdated.Add(*this, [this](Instance&) { UpdateValues(); });
}

void ExplicitTransformManipulator::IgnoreChanges() const {
  if (_currentInstance) _currentInstance->onDataUpdated.Remove(*this);
}

template <class Change>
void ExplicitTransformManipulator::ChangeSilently(Change change) {
  if (!_currentInstance) return;
  IgnoreChanges();
  change(*_currentInstance);
  Report(*_currentInstance);
  ListenForChanges();
}

void ExplicitTransformManipulator::UpdatePosition(Vector3 position) {
  ChangeSilently([&](Instance& instance) {
    instance.SetPosition(Within(position, farthest));
    if (uiInstancePositionHandler) uiInstancePositionHandler->ProcessInstancePosition(instance);
  });
}

void ExplicitTransformManipulator::UpdateRotation(Vector3 eulerAngles) {
  ChangeSilently([&](Instance& instance) { instance.SetRotation(Within(eulerAngles, farthest)); });
}

void ExplicitTransformManipulator::UpdateScale(Vector3 size) {
  ChangeSilently([&](Instance& instance) { instance.SetSize(Within(size, largest)); });
}

}  // namespace Kelbo

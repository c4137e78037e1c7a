#pragma once

#include "Behaviours/CharacterController.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

inline void SwitchCharacter(Engine::RigidBody& body, CharacterController& controller, bool isOn) {
  body.isKinematic = !isOn;
  controller.SetEnabled(isOn);
}

// An upright body that does not stick to walls, and what makes it walk; both are off.
inline void AddCharacterBody(Engine::SceneObject& object, Engine::Ref<Engine::RigidBody>& body,
                             Engine::Ref<CharacterController>& controller) {
  body = &object.GetOrAdd<Engine::RigidBody>();
  controller = &object.GetOrAdd<CharacterController>();
  body->lockRotation = {true, true, true};
  body->isInterpolated = true;
  body->isSlippery = true;
  SwitchCharacter(*body, *controller, false);
}

}  // namespace Kelbo

/*
 * Moves the ability's object towards its target by speed times frame time, and reports arrival
 * once the remaining distance is below the tolerance; without a target it keeps waiting.
 */
#include "Catch/Heroes/Abilities/HeroAbilityActivators.h"

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

using Engine::Vector3;

bool HeroAbilityMoveToTargetActivator::UpdateActivator() {
  if (!_target) return false;
  const Vector3 target = _target->transform().Position();
  const float step = speed * Engine::App::Current().clock.DeltaTime();
  GetTransform().SetPosition(Vector3::MoveTowards(GetTransform().Position(), target, step));
  return Vector3::Distance(GetTransform().Position(), target) < targetTolerance;
}

}  // namespace Kelbo

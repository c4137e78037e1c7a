/*
 * Runs one use of an ability on its scene object. Init stores the hero's data and hands the target
 * to the activator; OnUpdate then checks the target, polls the activator until it says yes, and
 * updates the effects from that frame on. The object is destroyed when the target fails its check,
 * or after the effects have run if the activator allows it.
 */
#include "Catch/Heroes/Abilities/HeroAbilityController.h"

#include "Catch/Core/AIBlackboard.h"
#include "Catch/Heroes/HeroData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

bool HeroAbilityTargeter::ValidateTarget(const Target& target) const {
  // An empty reference casts to null and so counts as invalid.
  const auto* component = dynamic_cast<const Engine::Component*>(target.Get());
  return component && !component->IsDying();
}

std::vector<HeroAbilityEffect*> HeroAbilityController::effects() const {
  return Object().GetComponents<HeroAbilityEffect>();
}

std::string HeroAbilityController::EffectText() const {
  for (const HeroAbilityEffect* effect : effects())
    if (std::string text = effect->effectString(); !text.empty()) return text;
  return "";
}

void HeroAbilityController::Init(const std::shared_ptr<HeroData>& data,
                                 const Engine::Ref<ICatchInteractable>& target) {
  _data = data;
  _target = target;
  Object().Require<HeroAbilityActivator>().Init(target);
}

void HeroAbilityController::OnUpdate() {
  if (!_data) return;
  if (targeter->ValidateTarget(_target)) {
    // The frame that activates goes straight on to the first UpdateEffect.
    if (!_hasActivated && !Activate()) return;
    for (HeroAbilityEffect* effect : effects()) effect->UpdateEffect();
    if (!Object().Require<HeroAbilityActivator>().canDestroy()) return;
  }
  Object().Destroy();
}

bool HeroAbilityController::Activate() {
  _hasActivated = Object().Require<HeroAbilityActivator>().UpdateActivator();
  if (!_hasActivated) return false;
  const auto blackboard = StateOf<AIBlackboard>();
  for (HeroAbilityEffect* effect : effects()) {
    // The target has to be set first, because effects use it inside Activate.
    effect->Init(_target);
    effect->Activate(_data->value(), *blackboard);
  }
  return true;
}

}  // namespace Kelbo

/*
 * Fires hooks at targets and keeps them in two lists, those that are out and those that rest for
 * reuse. Fire takes a rested hook or makes a new one, and Initialize gives it the state for this
 * shot. Calls about a target go to the hooks whose target() matches; a hook that has flown back
 * hands itself in through ReduceHookCount.
 */
#include "Catch/Player/CatchGun.h"

#include "Catch/Characters/ISuckable.h"
#include "Catch/Player/CatchHook.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void CatchGun::OnUpdate() {
  // A share of the way that is left: a third of it at 60 frames a second, all of it from 0.05
  // seconds a frame on, and never beyond the target.
  const float share = Engine::Clamp01(Engine::App::Current().clock.DeltaTime() * 20);
  Engine::Transform& point = firePoint->transform;
  point.SetPosition(Engine::Vector3::Lerp(point.Position(), firePointTarget->transform.Position(), share));
  hookDisplay->SetActive(_activeHooks.empty());
}

CatchHook& CatchGun::TakeHook() {
  if (_restingHooks.empty()) return grappleRopePrefab->Instantiate<CatchHook>(firePoint.Get());
  CatchHook& hook = *_restingHooks.back();
  _restingHooks.pop_back();
  hook.Object().SetActive(true);
  return hook;
}

void CatchGun::Fire(ISuckable& target, const std::shared_ptr<const PlayerData>& data, bool impotent) {
  CatchHook& hook = TakeHook();
  hook.Initialize(*this, data, target, impotent);
  _activeHooks.push_back(&hook);
  PlaySound(SFX::HookFire);
}

void CatchGun::FireImpotentHookAt(ISuckable& target, const std::shared_ptr<const PlayerData>& data) {
  if (FindHooks(target).empty()) Fire(target, data, true);
}

std::vector<CatchHook*> CatchGun::FindHooks(const ISuckable& target) const {
  std::vector<CatchHook*> found;
  for (const auto& hook : _activeHooks)
    if (hook && hook->target() == &target) found.push_back(hook.Get());
  return found;
}

void CatchGun::RemoveHook(const ISuckable& target) const {
  // The list stays as it is during this loop, since a removed hook hands itself in later, from its
  // own update.
  for (const auto& hook : _activeHooks)
    if (hook && hook->target() == &target) hook->Remove();
}
void CatchGun::RetractHook(const ISuckable& target) const {
  for (const auto& hook : _activeHooks)
    if (hook && hook->target() == &target) hook->Retract();
}

void CatchGun::ForceDestroyHooks() {
  // These hooks are destroyed, so they leave the list without going to the resting ones.
  for (const auto& hook : std::exchange(_activeHooks, {})) {
    if (!hook) continue;
    hook->DestroyCaught();
    hook->Object().Destroy();
  }
}

void CatchGun::ReduceHookCount(CatchHook& hook) {
  std::erase_if(_activeHooks, [&](const auto& each) { return each == &hook; });
  hook.Object().SetActive(false);
  _restingHooks.push_back(&hook);
}

}  // namespace Kelbo

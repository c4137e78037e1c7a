#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class CatchHook;
class ISuckable;
class PlayerData;

// Shoots the player's hooks, one for each target.
class CatchGun : public Engine::Component {
 public:
  std::shared_ptr<Engine::Template> grappleRopePrefab;
  Engine::Ref<Engine::SceneObject> firePoint;        // ropes start here
  Engine::Ref<Engine::SceneObject> firePointTarget;  // which it follows
  Engine::Ref<Engine::SceneObject> ropeBiasPoint;    // near the gun ropes bend towards it
  float ropeBiasTime = 0.05f;
  Engine::Ref<Engine::SceneObject> hookDisplay;  // rests on the gun while none is out

  Engine::Vector3 firePosition() const { return firePoint->transform.Position(); }

  void FireHookAt(ISuckable& target, const std::shared_ptr<const PlayerData>& data) {
    Fire(target, data, false);
  }
  // Cannot bite: it shows that the target is out of the player's league.
  void FireImpotentHookAt(ISuckable& target, const std::shared_ptr<const PlayerData>& data);
  // They break off.
  void RemoveHook(const ISuckable& target) const;
  // They bring in the target.
  void RetractHook(const ISuckable& target) const;
  // At once. What is being reeled in goes with its hook.
  void ForceDestroyHooks();
  std::vector<CatchHook*> FindHooks(const ISuckable& target) const;
  // One that is back rests until the next shot.
  void ReduceHookCount(CatchHook& hook);
  const std::vector<Engine::Ref<CatchHook>>& activeHooks() const { return _activeHooks; }

  void OnUpdate() override;

 private:
  void Fire(ISuckable& target, const std::shared_ptr<const PlayerData>& data, bool impotent);
  CatchHook& TakeHook();

  std::vector<Engine::Ref<CatchHook>> _activeHooks, _restingHooks;
};

}  // namespace Kelbo

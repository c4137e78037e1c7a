#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class SceneObject;
class StateMachine;
class WorldText;
}  // namespace Engine

namespace Kelbo {

class AIBlackboard;
class CreatureAgent;
class HeroAbilityController;
class HeroData;

// A hero of the squad: walks behind the player, and uses its ability whenever that is
// ready and finds a target.
class HeroController : public Engine::Component {
 public:
  Engine::Ref<Engine::StateMachine> heroAnimator;  // "running"
  Engine::Ref<Engine::SceneObject> sprite;         // faces where it goes
  Engine::Ref<Engine::WorldText> effectText;

  const std::shared_ptr<HeroData>& data() const { return _data; }
  HeroAbilityController* activeAbility() const { return _activeAbility.Get(); }
  // Its place is the `index`th behind the player.
  void Init(const std::shared_ptr<HeroData>& data, int index);

  void OnCreated() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDestroyed() override;

 private:
  void TryAbility();
  void ShowEffect() const;
  Engine::Vector3 FindPlace() const;
  void ShowMovement();

  std::shared_ptr<AIBlackboard> _blackboard;
  std::shared_ptr<HeroData> _data;
  Engine::Ref<CreatureAgent> _agent;
  Engine::Ref<HeroAbilityController> _activeAbility;
  int _index = 0;
  Engine::Vector3 _lastPosition;
  double _lastAbilityActivationTime = 0;  // by the game's clock
};

}  // namespace Kelbo

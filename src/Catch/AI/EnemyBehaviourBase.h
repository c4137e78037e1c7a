#pragma once

#include <memory>

#include "Catch/AI/EnemyAIProfile.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class CreatureAgent;
class EnemyAI;
class EnemyController;
class PlayerController;

// One thing that a creature does. Its AI starts it, updates it while its group is at
// the front, and ends it, any number of times: each start is a new beginning.
class EnemyBehaviourBase : public Engine::Component {
 public:
  virtual float speedMultiplier() const { return 1; }
  // Whether a change of state may end it before it is done.
  virtual bool interruptOnStateChange() const { return true; }
  virtual void UpdateBehaviour() = 0;
  virtual void OnBehaviourStarted() {}
  virtual void OnBehaviourEnded() {}

  bool isComplete() const;
  void Setup(EnemyAI& ai, std::shared_ptr<const EnemyBehaviourDataBase> data, float timeout);
  void StartBehaviour();
  void EndBehaviour();

 protected:
  EnemyAI& ai() const;
  EnemyController& creature() const;
  CreatureAgent& agent() const;
  Engine::Vector3 creaturePosition() const;
  void SetCreaturePosition(const Engine::Vector3& position) const;
  const Engine::Vector3& playerPosition() const;
  // Null between two scenes.
  PlayerController* player() const;
  // Of this frame, scaled.
  static float frameTime();

  bool _isComplete = false;
  std::shared_ptr<const EnemyBehaviourDataBase> _data;

 private:
  Engine::Ref<EnemyAI> _ai;
  double _finishTimestamp = 0;
  float _timeout = 0;
};

template <class Data>
class EnemyBehaviour : public EnemyBehaviourBase {
 protected:
  const Data& data() const { return static_cast<const Data&>(*_data); }
};

}  // namespace Kelbo

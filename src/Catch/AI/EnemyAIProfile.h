#pragma once

#include <memory>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

class EnemyBehaviourBase;

enum class EnemyAIState { Default, PlayerInRange, Sucked };

// How a creature does one thing. Never changed while the game runs, so that any
// number of creatures may share it.
class EnemyBehaviourDataBase : public Engine::Asset {
 public:
  virtual EnemyBehaviourBase& AddBehaviour(Engine::SceneObject& object) const = 0;
};

template <class T>
class EnemyBehaviourDataGeneric : public EnemyBehaviourDataBase {
 public:
  EnemyBehaviourBase& AddBehaviour(Engine::SceneObject& object) const override {
    return object.AddComponent<T>();
  }
};

struct AIBehaviourPair {
  static void Describe(Engine::Fields<AIBehaviourPair>& f);
  std::shared_ptr<EnemyBehaviourDataBase> behaviour;
  float timeout = 0;  // seconds; 0: none
};

// These run side by side until all are done.
struct AIBehaviourGroup {
  static void Describe(Engine::Fields<AIBehaviourGroup>& f);
  std::vector<AIBehaviourPair> behaviours;
};

// What a kind of creature does in each state, group after group, over and over.
class EnemyAIProfile : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<EnemyAIProfile>& f);
  using Groups = std::vector<AIBehaviourGroup>;

  float playerDetectionRange = 3;
  std::vector<std::shared_ptr<EnemyBehaviourDataBase>> persistentBehaviours;  // all its life long
  Engine::OrderedMap<EnemyAIState, Groups> behaviours;

  // Those of the default state where it has none of its own.
  const Groups& GetBehavioursForState(EnemyAIState state) const;
  bool HasBehaviourForState(EnemyAIState state) const { return behaviours.Contains(state); }
};

}  // namespace Kelbo

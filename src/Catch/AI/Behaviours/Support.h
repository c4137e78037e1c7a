#pragma once

#include "Catch/AI/EnemyBehaviourBase.h"
#include "Catch/Characters/ISuckable.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Vector2.h"

namespace Engine {
class LineRenderer;
class Template;
}  // namespace Engine

// How creatures help each other and themselves.
namespace Kelbo {

class ObjectSpawner;

class EnemyBehaviourDig;
class EnemyBehaviourDigData : public EnemyBehaviourDataGeneric<EnemyBehaviourDig> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourDigData>& f);
  float digDistance = 2;
  std::shared_ptr<Engine::Template> enterExitParticlesPrefab, moveParticlesPrefab;
};
// Goes under ground and comes up elsewhere. Nobody can catch it meanwhile.
class EnemyBehaviourDig : public EnemyBehaviour<EnemyBehaviourDigData>, public ISuckPreventer {
 public:
  bool interruptOnStateChange() const override { return false; }
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override {}
  void OnBehaviourEnded() override;

 private:
  Engine::Routine DigOn();
  void AllowSuck() const;
};

class EnemyBehaviourShield;
class EnemyBehaviourShieldData : public EnemyBehaviourDataGeneric<EnemyBehaviourShield> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourShieldData>& f);
  float orbitRange = 1.5f;
  std::shared_ptr<Engine::Template> linePrefab;  // with a line
};
// Circles the creature that carries its spawner, which cannot be caught while it
// does so freely.
class EnemyBehaviourShield : public EnemyBehaviour<EnemyBehaviourShieldData>, public ISuckPreventer {
 public:
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;
  void OnBehaviourEnded() override;
  void OnDestroyed() override;

 private:
  EnemyController* Parent() const;
  void Protect(bool isProtecting) const;

  Engine::Ref<Engine::LineRenderer> _line;
  float _angle = 0;
};

class EnemyBehaviourEnableSpawner;
class EnemyBehaviourEnableSpawnerData : public EnemyBehaviourDataGeneric<EnemyBehaviourEnableSpawner> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourEnableSpawnerData>& f);
  bool prewarm = false;  // all at once
};
// Lets the spawner beside it work.
class EnemyBehaviourEnableSpawner : public EnemyBehaviour<EnemyBehaviourEnableSpawnerData> {
 public:
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override {}
  void OnBehaviourEnded() override;
};

class EnemyBehaviourDropObject;
class EnemyBehaviourDropObjectData : public EnemyBehaviourDataGeneric<EnemyBehaviourDropObject> {
 public:
  static void Describe(Engine::Fields<EnemyBehaviourDropObjectData>& f);
  float dropInterval = 2;  // seconds
  std::shared_ptr<Engine::Template> dropPrefab;
};
class EnemyBehaviourDropObject : public EnemyBehaviour<EnemyBehaviourDropObjectData> {
 public:
  void OnBehaviourStarted() override;
  void UpdateBehaviour() override;

 private:
  double _lastDropTime = 0;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class LineRenderer;
class StateMachine;
}  // namespace Engine

namespace Kelbo {

class AIBlackboard;
class CatchGun;
class ISuckable;
class PlayerData;

// Flies to its target on a rope, bites, wears it down and brings it in, or breaks
// off. Its animation says how far out it is.
class CatchHook : public Engine::Component {
 public:
  Engine::Ref<Engine::LineRenderer> lineRenderer;
  int numPoints = 24;
  Engine::Curve ropeAnimationCurve;  // the wave, along the rope
  Engine::Ref<Engine::SceneObject> hookHeadContainer;
  Engine::Ref<Engine::StateMachine> hookAnimator;  // "Open"
  Engine::Ref<Engine::StateMachine> animator;      // states "Fire", "Break" and "Retract"
  float curviness = 0.6f;                          // height of the bow
  float waveSize = 0.15f;
  float skew = 1;
  float suckSpeed = 4;
  float suckSize = 1;
  Engine::Curve suckCurve;          // a pulse, by the distance from its middle
  Engine::Curve suckStrengthCurve;  // of pulses, along the rope
  // Seconds between two bits of damage, by how many seconds the target lasts.
  Engine::Curve suckIntervalCurve;

  float fireTime = 0;  // 0 at the gun, 1 at the target; only the animation writes it

  void Initialize(CatchGun& gun, std::shared_ptr<const PlayerData> data, ISuckable& target, bool impotent);
  void Remove();
  void Retract();
  float GetDPS() const;
  // How far poison has come up the rope, 0 to 1.
  void SetPoisonAmount(float amount);
  ISuckable* target() const { return _suckable.Get(); }
  float damageInterval() const { return _damageInterval; }
  // What it was bringing in, if it is.
  void DestroyCaught() const;

  void OnCreated() override;
  void OnUpdate() override;

 private:
  struct Pulse {
    float place, height;  // from 1 on it is on the rope
  };

  void Damage();
  float CurrentDamage() const;
  void RegisterSuck();
  void MovePulses();
  void Bite();
  void ReelIn();
  void End();
  void DrawRope();
  float PulsesAt(float t) const;
  void PlaceHead(const Engine::Vector3& from, const Engine::Vector3& to) const;
  void Return(const char* state) const;

  std::shared_ptr<AIBlackboard> _blackboard;
  Engine::Ref<CatchGun> _gun;
  std::shared_ptr<const PlayerData> _data;
  Engine::Ref<ISuckable> _suckable;
  bool _impotent = false, _attached = false, _remove = false, _retract = false;
  Engine::Vector3 _lastTargetPos;
  std::vector<Pulse> _pulses;
  float _pulseSpeed = 0;
  float _curvinessMod = 1;
  float _poison = 0;
  Engine::Color _startColor, _endColor;  // of a healthy rope
  float _damageTimer = 0, _damageInterval = 0;
};

}  // namespace Kelbo

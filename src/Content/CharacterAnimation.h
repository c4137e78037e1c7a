#pragma once

#include <memory>
#include <vector>

#include "Engine/Scene/Component.h"

namespace Engine {
class Clip;
class ClipMask;
class ClipMixer;
class ClipState;
}  // namespace Engine

namespace Kelbo {

// What characters do beside standing and walking.
enum class AnimationClipType { None, MeleeAttack, Shoot, PlantExplosive, Jump, Land };

// Moves a character: steps that follow its speed, and single acts over them.
class CharacterAnimation : public Engine::Component {
 public:
  enum class Layer { Default, UpperBody };
  enum class State { Idle, Walk, Run, Jump, Fall };
  struct AnimationClipData {
    AnimationClipType type;
    std::shared_ptr<const Engine::Clip> clip;
    float speed = 1;
    Layer layer = Layer::Default;
  };
  static constexpr float IdleSpeedTreshold = 0.03f;
  static constexpr float WalkSpeedTreshold = 0.5f;

  // What is missing leaves the last clip playing.
  std::shared_ptr<const Engine::Clip> clipIdle, clipWalk, clipRun, clipFall;
  std::vector<AnimationClipData> overrides;
  std::shared_ptr<const Engine::ClipMask> upperBody;

  // Whoever moves the character sets these; the speed runs from 0 to 1.
  bool isGrounded = true;
  float MoveSpeed = 0;
  AnimationClipType currentOverride = AnimationClipType::None;

  void PlayClip(AnimationClipType type);
  void SwitchState(State state, Layer layer);
  State GetNextState() const;
  bool IsWalkRuning() const { return _speed > IdleSpeedTreshold; }

  void OnStart() override;
  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  static constexpr float OverrideReplayTime = 0.8f;

  Engine::ClipMixer& Mixer();
  bool IsActingWithWholeBody() const;

  std::shared_ptr<Engine::ClipState> _base, _override;
  State _state = State::Idle;
  float _speed = 0;
  // A whole-body act took the place of the steps; they have to start again.
  bool _areStepsStopped = false;
};

}  // namespace Kelbo

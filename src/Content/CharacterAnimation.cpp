#include "Content/CharacterAnimation.h"

#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/Transform.h"

namespace Kelbo {

using Engine::ClipState;

Engine::ClipMixer& CharacterAnimation::Mixer() { return Object().GetOrAdd<Engine::ClipPlayer>().Mixer(); }

void CharacterAnimation::OnStart() {
  Mixer().SetMask(int(Layer::UpperBody), upperBody);
  SwitchState(State::Idle, Layer::Default);
  // Neighbours must not breathe and blink as one.
  const Engine::Vector3 place = GetTransform().Position();
  if (_base) _base->SetNormalizedTime(Engine::Repeat(place.x * 0.37f + place.z * 0.61f, 1));
}

void CharacterAnimation::OnDestroyed() {
  // The player may outlive it.
  if (_override) _override->onEnd = nullptr;
}

CharacterAnimation::State CharacterAnimation::GetNextState() const {
  if (!isGrounded) return State::Fall;
  if (_speed < IdleSpeedTreshold) return State::Idle;
  return _speed < WalkSpeedTreshold ? State::Walk : State::Run;
}

void CharacterAnimation::SwitchState(State state, Layer layer) {
  _state = state;
  const auto& clip = state == State::Idle   ? clipIdle
                     : state == State::Walk ? clipWalk
                     : state == State::Run  ? clipRun
                     : state == State::Fall ? clipFall
                                            : nullptr;
  if (clip) _base = Mixer().Play(clip, int(layer));
}

bool CharacterAnimation::IsActingWithWholeBody() const {
  return _override && !_override->IsStopped() && _override->Layer() == int(Layer::Default);
}

void CharacterAnimation::OnUpdate() {
  if (IsActingWithWholeBody()) return;
  _speed = MoveSpeed;
  const State next = GetNextState();
  if (next != _state || std::exchange(_areStepsStopped, false)) SwitchState(next, Layer::Default);
  if (!_base) return;
  if (_state == State::Run) _base->speed = _speed + (clipRun == clipWalk ? 1 : 0.5f);
  if (_state == State::Walk) _base->speed = _speed + 1;
}

void CharacterAnimation::PlayClip(AnimationClipType type) {
  const auto found =
      std::find_if(overrides.begin(), overrides.end(), [&](const auto& data) { return data.type == type; });
  if (found == overrides.end()) return;
  if (_override) {
    _override->onEnd = nullptr;
    _override->Stop();
  }
  const int layer = int(found->layer);
  if (found->layer == Layer::Default) _areStepsStopped = true;
  _override = Mixer().Play(found->clip, layer);
  _override->speed = found->speed;
  currentOverride = type;
  if (_override->NormalizedTime() > OverrideReplayTime) _override->SetNormalizedTime(0);
  _override->onEnd = [this, type, layer] {
    // After a shot the upper body goes on aiming.
    currentOverride = type == AnimationClipType::Shoot ? type : AnimationClipType::None;
    if (type != AnimationClipType::Shoot) Mixer().FadeLayer(layer, 0);
  };
}

}  // namespace Kelbo

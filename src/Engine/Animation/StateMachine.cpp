/*
 * Decides from named parameters, all held as floats, which of a controller's states an object is
 * in, and plays that state's clip on layer 0 of a mixer. A frame first enters a state if there is
 * none, then takes at most one transition, sets the clip's speed and advances the mixer, so a
 * change shows at once. The present state is a pointer into the controller, which the machine
 * keeps alive.
 */
#include "Engine/Animation/StateMachine.h"

namespace Engine {
namespace {

bool UsesTrigger(const AnimationCondition& condition) {
  return condition.kind == AnimationCondition::Kind::Triggered;
}

}  // namespace

AnimationController& AnimationController::Add(State state) {
  if (Find(state.name)) throw ArgumentError("There is a state \"" + state.name + "\" already.");
  // Each state has its own allocation, so pointers to it hold while the list grows.
  _states.push_back(std::make_unique<State>(std::move(state)));
  return *this;
}

AnimationController& AnimationController::Add(Transition transition) {
  if (!Find(transition.to) || (!transition.from.empty() && !Find(transition.from)))
    throw MissingKeyError("A way from \"" + transition.from + "\" to \"" + transition.to +
                          "\" lacks a state.");
  _transitions.push_back(std::move(transition));
  return *this;
}

const AnimationController::State* AnimationController::Find(std::string_view name) const {
  for (const auto& state : _states)
    if (state->name == name) return state.get();
  return nullptr;
}

void StateMachine::SetController(std::shared_ptr<const AnimationController> controller) {
  if (controller == _controller) return;
  _controller = std::move(controller);
  _parameters.clear();
  StartAnew();
}

void StateMachine::SetFloat(const std::string& name, float value, float damping, float seconds) {
  float& present = _parameters[name];
  // Independent of the frame rate: a damping of 0.2 covers 63 percent of the way in 0.2 seconds,
  // in one step or in two of 0.1.
  present = damping > 0 ? Lerp(present, value, 1 - std::exp(-seconds / damping)) : value;
}

float StateMachine::GetFloat(const std::string& name) const {
  const auto found = _parameters.find(name);
  return found == _parameters.end() ? 0 : found->second;
}

const std::string& StateMachine::CurrentState() const {
  static const std::string none;
  if (_state) return _state->name;
  // Names the first state even before it has been entered, which lets Restart work ahead of the
  // first frame.
  return _controller && !_controller->_states.empty() ? _controller->_states.front()->name : none;
}

void StateMachine::Play(std::string_view name, float normalizedTime) {
  const auto* state = _controller ? _controller->Find(name) : nullptr;
  if (!state) throw MissingKeyError("There is no state \"" + std::string(name) + "\".");
  Enter(*state, 0, normalizedTime);
}

void StateMachine::Enter(const AnimationController::State& state, float fade, float normalizedTime) {
  _state = &state;
  _playing = nullptr;
  if (!state.clip) return Mixer().StopLayer(0, fade);
  _playing = Mixer().Play(state.clip, 0, fade);
  // The mixer hands back a known clip at its old time, so the time is set on each entry.
  _playing->SetNormalizedTime(normalizedTime);
}

void StateMachine::StartAnew() {
  _state = nullptr;
  _playing = nullptr;
  if (_mixer) _mixer->Reset();
}

void StateMachine::OnDisabled() {
  if (!keepsStateWhenDisabled) StartAnew();
}

void StateMachine::OnAnimate(float seconds) {
  if (!_controller || _controller->_states.empty()) return;
  if (!_state) Enter(*_controller->_states.front(), 0, 0);
  TakeTransition();
  // A speed parameter that was never set reads as 0 and holds the clip still.
  if (_playing)
    _playing->speed = _state->speed * (_state->speedParameter.empty() ? 1 : GetFloat(_state->speedParameter));
  Mixer().Advance(seconds * speed);
}

void StateMachine::TakeTransition() {
  for (const Transition& transition : _controller->_transitions) {
    if (!IsOpen(transition)) continue;
    // Only the way that is taken uses up its triggers; those of ways passed over stay set.
    for (const AnimationCondition& condition : transition.when)
      if (UsesTrigger(condition)) ResetTrigger(condition.parameter);
    return Enter(*_controller->Find(transition.to), transition.fade, 0);
  }
}

bool StateMachine::IsOpen(const Transition& transition) const {
  const auto& when = transition.when;
  if (transition.from.empty()) {
    // Only a trigger starts a state anew: any other condition would do so in every frame.
    if (transition.to == _state->name && std::none_of(when.begin(), when.end(), UsesTrigger)) return false;
  } else if (transition.from != _state->name) {
    return false;
  }
  // A state without a clip counts as at its end. A looping clip stays past 1 after its first run,
  // so from then on this no longer holds the way shut.
  if (transition.atEnd && _playing && _playing->NormalizedTime() < 1) return false;
  return std::all_of(transition.when.begin(), transition.when.end(),
                     [this](const AnimationCondition& condition) {
                       const float value = GetFloat(condition.parameter);
                       switch (condition.kind) {
                         case AnimationCondition::Kind::IsNot:
                           return value == 0;
                         case AnimationCondition::Kind::Above:
                           return value > condition.limit;
                         case AnimationCondition::Kind::Below:
                           return value < condition.limit;
                         // Is and Triggered test alike; they differ in that taking the transition
                         // resets a trigger.
                         default:
                           return value != 0;
                       }
                     });
}

}  // namespace Engine

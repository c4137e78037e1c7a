#pragma once

#include <map>
#include <optional>

#include "Engine/Animation/Animated.h"
#include "Engine/Animation/ClipMixer.h"

namespace Engine {

// What has to hold for a transition.
struct AnimationCondition {
  enum class Kind : uint8_t { Is, IsNot, Triggered, Above, Below };
  std::string parameter;
  Kind kind = Kind::Is;
  float limit = 0;

  static AnimationCondition Is(std::string name) { return {std::move(name), Kind::Is, 0}; }
  static AnimationCondition IsNot(std::string name) { return {std::move(name), Kind::IsNot, 0}; }
  static AnimationCondition Triggered(std::string name) { return {std::move(name), Kind::Triggered, 0}; }
  static AnimationCondition Above(std::string name, float limit) {
    return {std::move(name), Kind::Above, limit};
  }
  static AnimationCondition Below(std::string name, float limit) {
    return {std::move(name), Kind::Below, limit};
  }
};

// The states in which something can be, each with a clip, and the ways between
// them. Shared by all that behave alike.
class AnimationController : public Asset {
 public:
  struct State {
    std::string name;
    std::shared_ptr<const Clip> clip;  // none: at rest
    float speed = 1;
    std::string speedParameter;  // multiplies the speed
  };
  struct Transition {
    std::string from;  // empty: from any state
    std::string to;
    // All have to hold; a trigger is used up.
    std::vector<AnimationCondition> when;
    bool atEnd = false;  // only once the clip has run to its end
    float fade = 0.1f;
  };

  // The first one is where a machine starts.
  AnimationController& Add(State state);
  // Earlier ones go first. Both states must be there.
  AnimationController& Add(Transition transition);

 private:
  friend class StateMachine;
  const State* Find(std::string_view state) const;

  std::vector<std::unique_ptr<State>> _states;
  std::vector<Transition> _transitions;
};

// Plays a controller's clips on its object, as the parameters say. Parameters
// that the controller does not know are kept and do nothing.
class StateMachine : public Animated {
 public:
  StateMachine() = default;
  explicit StateMachine(std::shared_ptr<const AnimationController> controller) { SetController(controller); }

  float speed = 1;
  // Otherwise it starts anew each time it is switched on.
  bool keepsStateWhenDisabled = false;

  const std::shared_ptr<const AnimationController>& Controller() const { return _controller; }
  // Another one starts from its first state, with no parameters set.
  void SetController(std::shared_ptr<const AnimationController> controller);

  void SetBool(const std::string& name, bool value) { _parameters[name] = value; }
  void SetFloat(const std::string& name, float value) { _parameters[name] = value; }
  // Comes nearer by the frame's time; after `damping` seconds about two thirds are done.
  void SetFloat(const std::string& name, float value, float damping, float seconds);
  float GetFloat(const std::string& name) const;
  // Stays set until a transition uses it; setting it again adds nothing.
  void SetTrigger(const std::string& name) { SetBool(name, true); }
  void ResetTrigger(const std::string& name) { SetBool(name, false); }

  // Empty without a controller.
  const std::string& CurrentState() const;
  // Of the present state; grows by 1 with each loop.
  float NormalizedTime() const { return _playing ? _playing->NormalizedTime() : 0; }
  // Goes there at once, whatever the transitions say.
  void Play(std::string_view state, float normalizedTime = 0);
  // Starts the present state again from there.
  void Restart(float normalizedTime) { Play(CurrentState(), normalizedTime); }

  void OnAnimate(float seconds) override;
  void OnDisabled() override;

 private:
  using Transition = AnimationController::Transition;
  ClipMixer& Mixer() { return _mixer ? *_mixer : _mixer.emplace(Object()); }
  void Enter(const AnimationController::State& state, float fade, float normalizedTime);
  void StartAnew();
  void TakeTransition();
  bool IsOpen(const Transition& transition) const;

  std::shared_ptr<const AnimationController> _controller;
  const AnimationController::State* _state = nullptr;
  std::shared_ptr<ClipState> _playing;
  std::map<std::string, float> _parameters;
  std::optional<ClipMixer> _mixer;
};

}  // namespace Engine

/*
 * Gives older rules one interface, LegacyInstancePhysics, to move an instance by, whether it is a
 * sliding character, a character with a body, a loose thing, a kinematic one or a fixed one. The
 * instance classes hold the live state, and the PropertyFor classes next to them stand for the
 * kinds. How long a Move lasts differs: damping wears it off the sliding character, the character
 * with a body forgets it after a frame, and the kinematic thing after a physics step.
 * LegacyInstancePropertyPushable builds on the loose thing and changes its body. The stick is
 * separate and only supplies input.
 */
#pragma once

#include <memory>
#include <vector>

#include "Behaviours/CharacterController.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Quaternion.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
class CapsuleMover;
class Joystick;
class RigidBody;
}  // namespace Engine

// How instances moved before they could walk, be moving things or be pushed. Older
// games still have these kinds; nobody is offered them any more.
namespace Kelbo {

class InstanceAnimation;

// Declares the kinds of this file.
void RegisterLegacyPhysics(Engine::AssetStore& assets);

// What older rules tell an instance to do, whichever of the kinds it has.
class LegacyInstancePhysics : public InstanceProperty {
 public:
  // Taken from the transform unless a kind keeps its own. The sliding character does, as its
  // transform turns only with its next update.
  virtual Engine::Vector3 Forward() const { return GetTransform().Forward(); }
  // Zero is for a kind that tracks no speed, which is just the fixed one.
  virtual Engine::Vector3 Velocity() const { return {}; }
  virtual bool IsGrounded() const = 0;
  // The kinds treat velocity.y differently: the sliding character and the loose thing add it to
  // their vertical speed, the character with a body drops it, and the kinematic thing takes it as
  // it is.
  virtual void Move(Engine::Vector3 velocity) = 0;
  // On top of what others add; each source counts once. Only kinematic ones can do it.
  virtual void MoveAdditive(Engine::Vector3 velocity, const Engine::Component& source);
  virtual void Teleport(Engine::Vector3 position) = 0;
  // Only the loose thing weighs the impulse by its mass. The characters and the kinematic thing
  // take it as a velocity.
  virtual void Push(Engine::Vector3 impulse) = 0;
  virtual void Jump(float height) = 0;
  virtual void Rotate(const Engine::Quaternion& rotation) = 0;
  // Goes through Rotate unless overridden, so a kind that ignores Rotate ignores this too.
  virtual void SetForward(Engine::Vector3 direction);
};

// ---- A character that slides along what is solid, with a gravity of its own

// It rises, falls and stands under different gravities.
class LegacyGravity {
 public:
  LegacyGravity() = default;
  // Gravity has to be negative, or Jump finds no speed for a height. With -9.81 and 3 it pulls at
  // -9.81 on the way up and -29.43 on the way down, so a jump falls faster than it rises.
  LegacyGravity(float gravity, float fallMultiplier)
      : _jumpGravity(gravity), _fallGravity(gravity * fallMultiplier) {}

  // The speed that gets so high.
  float Jump(float height);
  // The vertical speed after so many seconds.
  float Update(bool isGrounded, float velocity, float seconds);

 private:
  // The pull while standing, and also the first one after construction, whatever the settings say.
  static constexpr float regularGravity = -9.81f;
  float _gravity = regularGravity;  // now
  float _jumpGravity = regularGravity;
  float _fallGravity = regularGravity;
};

struct LegacyLegacyCharacterSettings {
  // Speed lost per second, not a share of it: at 20, a walk at 5 ends after 0.25 seconds.
  Setting<Number> damping{"damping", "Damping", NumberBetween(0, 100, 20)};
  Setting<Number> gravity{"gravity", "Gravity", NumberBetween(0.1f, 100, 9.81f)};
};
class LegacyLegacyInstancePhysicsCharacter final : public LegacyInstancePhysics,
                                                   public LegacyLegacyCharacterSettings {
 public:
  static void Describe(Engine::Fields<LegacyLegacyInstancePhysicsCharacter>& f);

  Engine::Vector3 Forward() const override { return _forward; }
  // What is asked of the mover after damping and gravity, which need not be how fast it really
  // gets along.
  Engine::Vector3 Velocity() const override { return _velocity; }
  bool IsGrounded() const override;
  void Move(Engine::Vector3 velocity) override;
  void Teleport(Engine::Vector3 position) override;
  // Pushes add up, and damping wears off their sideways part. A later Move replaces that part at
  // once.
  void Push(Engine::Vector3 impulse) override { _velocity += impulse; }
  // Replaces the vertical speed, so the full height is reached even out of a fall. It does not ask
  // for ground; that is up to the caller.
  void Jump(float height) override { _velocity.y = _gravity.Jump(height); }
  // Changes only where it wants to look; UpdateProperty turns the transform.
  void Rotate(const Engine::Quaternion& rotation) override { _forward = rotation * _forward; }
  void SetForward(Engine::Vector3 direction) override;

  void OnInitialized() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void UpdateProperty(Game& game) override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnParameterUpdated() override;

 private:
  static constexpr float controllerRadius = 0.3f;
  static constexpr float fallMultiplier = 3;

  Engine::Ref<InstanceAnimation> _animation;
  Engine::Ref<Engine::CapsuleMover> _controller;
  // Both last from frame to frame. SetForward keeps _forward at length 1 and never lets it become
  // zero.
  Engine::Vector3 _velocity, _forward{0, 0, 1};
  LegacyGravity _gravity;
};
class LegacyLegacyPhysicsPropertyCharacter final
    : public PropertyFor<LegacyLegacyInstancePhysicsCharacter, LegacyLegacyCharacterSettings> {
 public:
  LegacyLegacyPhysicsPropertyCharacter();
};

// ---- A character with a body

struct LegacyCharacterSettings {
  // Comes from the assets when the kind is declared, not from a Setting.
  std::shared_ptr<CharacterControllerData> data;
};
class LegacyInstancePhysicsCharacter final : public LegacyInstancePhysics, public LegacyCharacterSettings {
 public:
  static void Describe(Engine::Fields<LegacyInstancePhysicsCharacter>& f);

  Engine::Vector3 Velocity() const override { return _controller->Velocity(); }
  bool IsGrounded() const override { return _controller->IsGrounded(); }
  // For one frame.
  void Move(Engine::Vector3 velocity) override { _velocityTarget = velocity; }
  void Teleport(Engine::Vector3 position) override { GetTransform().SetPosition(position); }
  void Push(Engine::Vector3 impulse) override { _controller->Move({impulse.x, impulse.z}); }
  void Jump(float height) override { _controller->Jump(height); }
  // Turning goes by direction, and SetForward passes on only x and z, so a tilt in the rotation is
  // lost.
  void Rotate(const Engine::Quaternion& rotation) override { SetForward(rotation * Forward()); }
  void SetForward(Engine::Vector3 direction) override { _controller->SetForward({direction.x, direction.z}); }

  void OnInitialized() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void UpdateProperty(Game& game) override;
  void FixedUpdateProperty(Game& game) override;
  void TogglePropertyEnabled(bool enabled) override;

 private:
  void Switch(bool isOn);

  Engine::Ref<InstanceAnimation> _animation;
  Engine::Ref<CharacterController> _controller;
  Engine::Ref<Engine::RigidBody> _rigidbody;
  // Filled by Move and emptied by UpdateProperty; the last Move before an update counts.
  Engine::Vector3 _velocityTarget;
};
class LegacyPhysicsPropertyCharacter final
    : public PropertyFor<LegacyInstancePhysicsCharacter, LegacyCharacterSettings> {
 public:
  LegacyPhysicsPropertyCharacter();
};

// ---- A loose thing

struct LegacyDynamicSettings {
  // OnParameterUpdated has wider limits of its own, 0.01 to 100000, for stored values outside this
  // range.
  Setting<Number> mass{"mass", "Weight", NumberBetween(0.1f, 1000, 1)};
  Setting<Number> drag{"drag", "Drag", NumberBetween(0, 100, 0)};
  Setting<bool> useGravity{"useGravity", "Falls down", Switch(true)};
  // When off, it locks turning about x and z but not about y, so the thing can still spin upright.
  // A change during play leaves the locks as they are.
  Setting<bool> canFallOver{"canFallOver", "Can fall over", Switch(true)};
};
class LegacyInstancePhysicsDynamic final : public LegacyInstancePhysics, public LegacyDynamicSettings {
 public:
  // Lets LegacyInstancePropertyPushable set locks and mass directly. There is no body before
  // OnInitialized.
  Engine::RigidBody& Body() const;
  Engine::Vector3 Velocity() const override;
  bool IsGrounded() const override;
  // Sideways; up and down it adds to how it falls.
  void Move(Engine::Vector3 velocity) override;
  void Teleport(Engine::Vector3 position) override;
  void Push(Engine::Vector3 impulse) override;
  void Jump(float height) override;
  void Rotate(const Engine::Quaternion& rotation) override;

  void OnInitialized() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnParameterUpdated() override;

 private:
  // A little more than 0, so that a thing resting slightly above the ground still counts as
  // standing.
  static constexpr float minGroundedDistance = 0.2f;
  Engine::Ref<Engine::RigidBody> _rigidBody;
};
class LegacyPhysicsPropertyDynamic final
    : public PropertyFor<LegacyInstancePhysicsDynamic, LegacyDynamicSettings> {
 public:
  LegacyPhysicsPropertyDynamic();
};

// ---- What nothing stops

class LegacyInstancePhysicsKinematic final : public LegacyInstancePhysics {
 public:
  Engine::Vector3 Velocity() const override;
  // It neither falls nor jumps, so it does not look for ground.
  bool IsGrounded() const override { return false; }
  // All of it for one physics step.
  void Move(Engine::Vector3 velocity) override { _velocity = velocity; }
  void MoveAdditive(Engine::Vector3 velocity, const Engine::Component& source) override;
  void Teleport(Engine::Vector3 position) override;
  // Takes the place of an earlier Move for the same step; the two do not add up.
  void Push(Engine::Vector3 impulse) override { Move(impulse); }
  void Jump(float) override {}
  // Kept for the next physics step. Of several turns before it only the last one counts.
  void Rotate(const Engine::Quaternion& rotation) override { _angularVelocity = rotation; }

  void OnInitialized() override;
  void FixedUpdateProperty(Game& game) override;

 private:
  struct Addition {
    const Engine::Component* source;  // only compared
    Engine::Vector3 velocity;
  };
  Engine::Ref<Engine::RigidBody> _rigidBody;
  Engine::Quaternion _angularVelocity;
  Engine::Vector3 _velocity;
  // Emptied in each physics step, so the pointers to sources are not kept beyond it.
  std::vector<Addition> _additiveVelocities;
};
class LegacyPhysicsPropertyKinematic final : public PropertyFor<LegacyInstancePhysicsKinematic> {
 public:
  LegacyPhysicsPropertyKinematic();
};

// ---- What never moves

class LegacyInstancePhysicsStatic final : public LegacyInstancePhysics {
 public:
  bool IsGrounded() const override { return true; }
  // Empty, so that rules can address a fixed thing like the others without effect. MoveAdditive is
  // not among these and throws.
  void Move(Engine::Vector3) override {}
  void Teleport(Engine::Vector3) override {}
  void Push(Engine::Vector3) override {}
  void Jump(float) override {}
  void Rotate(const Engine::Quaternion&) override {}
};
class LegacyPhysicsPropertyStatic final : public PropertyFor<LegacyInstancePhysicsStatic> {
 public:
  LegacyPhysicsPropertyStatic();
};

// ---- In which directions a loose thing can be pushed

struct PushableOptions {
  // Listed as WeightOf indexes them, from category 0 to 3.
  float lightWeight = 1, mediumWeight = 5, heavyWeight = 20, superHeavyWeight = 100;
  float WeightOf(MassCategory category) const;
};

struct LegacyPushableSettings {
  Setting<PushDirection> direction{"direction", "Moves", Choice(PushDirection::Free)};
  Setting<MassCategory> massCategory{"massCategory", "Weight", Choice(MassCategory::Light)};
  // No Setting: a game picks the category, and these numbers make a mass of it.
  PushableOptions options;
};
class LegacyInstancePropertyPushable final : public InstanceProperty, public LegacyPushableSettings {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyPushable>& f);
  void StartProperty(Game& game) override;

 private:
  // Filled through Describe, which requires the loose kind. StartProperty uses it without a check.
  Engine::Ref<LegacyInstancePhysicsDynamic> _physics;
};
class LegacyPropertyPushable final
    : public PropertyFor<LegacyInstancePropertyPushable, LegacyPushableSettings> {
 public:
  LegacyPropertyPushable();
};

// ---- The stick that older rules read

class LegacyGameJoystick final : public Engine::Component, public IJoystick {
 public:
  static constexpr int updateOrder = -10;
  // The live one; null if there is none.
  static LegacyGameJoystick* Instance();

  // ---- Set by the template
  Engine::Ref<Engine::Joystick> joystick;
  // Turns how far the stick is pushed, 0 to 1, into how strongly it steers. The default line
  // changes nothing.
  Engine::Curve responseCurve = Engine::Curve::Linear(0, 0, 1, 1);
  // It only reads a stick of the game's own screen, whose settings say whom it steers.
  bool isBorrowed = false;

  // This one has been through the curve; RawValue is only limited to length 1.
  Engine::Vector2 Value() const override { return _value; }
  Engine::Vector2 RawValue() const override { return _rawValue; }
  void EnableJoystick();
  void DisableJoystick();

  void OnCreated() override;
  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  void SetJoystickInteractivity(bool isInteractive);

  // False until OnCreated switches the stick on. While it is false OnUpdate leaves both values
  // alone.
  bool _controlsEnabled = false;
  Engine::Vector2 _rawValue, _value;
};

}  // namespace Kelbo

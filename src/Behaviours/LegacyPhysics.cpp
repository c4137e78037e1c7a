/*
 * Moves instances of older games in several ways that answer to the same calls: a sliding capsule,
 * a character with a body, a loose rigid body and a kinematic one. Calls such as Move either store
 * a velocity for the next frame or physics step, or go straight to the body. OnInitialized makes
 * the movers and bodies, so it has to run before a state is applied or play starts. The sliding
 * character and the loose thing are held still until StartProperty and again after StopProperty.
 * Pushing rules and the stick that older rules read are here as well.
 */
#include "Behaviours/LegacyPhysics.h"

#include <algorithm>
#include <cmath>

#include "Behaviours/CharacterBody.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Physics/CapsuleMover.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/LayerData.h"

namespace Kelbo {

using Engine::ForceMode;
using Engine::Quaternion;
using Engine::Vector2;
using Engine::Vector3;

namespace {

const Engine::Clock& Clock() { return Engine::App::Current().clock; }
Engine::PhysicsWorld& Physics() { return Engine::App::Current().System<Engine::PhysicsWorld>(); }

// Stored games come from strangers; physics stands no endless numbers.
float Within(float value, float least, float most) {
  // Clamping alone would let NaN through, as every comparison with it is false, so it is caught
  // first. Infinity needs no extra case: with limits 0 and 1000 it gives 1000.
  return std::isnan(value) ? least : std::clamp(value, least, most);
}

void Show(const Engine::Ref<InstanceAnimation>& animation, float speed, bool isGrounded) {
  if (animation) animation->UpdateAnimation(speed, isGrounded);
}

}  // namespace

// ---- What they share

void LegacyInstancePhysics::MoveAdditive(Vector3, const Engine::Component&) {
  // The answer of kinds that cannot sum several sources. It fails with the instance's name rather
  // than let one source quietly replace another.
  throw Engine::Error(GetInstance().Name() + " cannot be moved by several at once.");
}
void LegacyInstancePhysics::SetForward(Vector3 direction) {
  // FromTo gives the turn between the two directions, which the Rotate of the kind then carries
  // out. Both characters steer by a direction and override this instead.
  Rotate(Quaternion::FromTo(Forward(), direction));
}

// ---- The sliding character

float LegacyGravity::Jump(float height) {
  // The jump's own gravity holds for the way up, and the speed follows from v² = 2gh: gravity
  // -9.81 and height 2 give the root of 39.24, about 6.26. A negative height would put a negative
  // number under the root, so it counts as 0.
  _gravity = _jumpGravity;
  return std::sqrt(std::max(-2 * _jumpGravity * height, 0.0f));
}

float LegacyGravity::Update(bool isGrounded, float velocity, float seconds) {
  // Only downward speed picks a new gravity; on the way up the one set by Jump stays. On the
  // ground the speed goes back to 0 before gravity is added, so a step of 0.02 seconds leaves
  // about -0.196 each time instead of a growing fall. That small rest keeps the speed below 0, so
  // the next call comes through here again.
  if (velocity < 0) {
    _gravity = isGrounded ? regularGravity : _fallGravity;
    if (isGrounded) velocity = 0;
  }
  return velocity + _gravity * seconds;
}

void LegacyLegacyInstancePhysicsCharacter::Describe(Engine::Fields<LegacyLegacyInstancePhysicsCharacter>& f) {
  f.Require<AnimationProperty>(&LegacyLegacyInstancePhysicsCharacter::_animation);
}

LegacyLegacyPhysicsPropertyCharacter::LegacyLegacyPhysicsPropertyCharacter()
    : PropertyFor("176d1e79-48ab-4bcd-a923-6d1b98eb45f9", "Character (first)",
                  "How characters of the oldest games walk.") {
  SetHidden(true);
}

void LegacyLegacyInstancePhysicsCharacter::OnInitialized() {
  _controller = &Object().AddComponentWith<Engine::CapsuleMover>([](Engine::CapsuleMover& mover) {
    // The centre follows the mover's own skinWidth, so it stays 1 above the skin however thick
    // that is.
    mover.SetCenter({0, mover.skinWidth + 1, 0});
    mover.SetRadius(controllerRadius);
  });
  // Off until StartProperty; UpdateProperty returns at once while the mover is off.
  _controller->SetEnabled(false);
}

void LegacyLegacyInstancePhysicsCharacter::ApplyPropertyState(const PropertyState& state) {
  // The base call comes first, because the gravity is worked out from the settings it applies.
  InstanceProperty::ApplyPropertyState(state);
  OnParameterUpdated();
}
// Players set it as a positive number; it points down.
void LegacyLegacyInstancePhysicsCharacter::OnParameterUpdated() {
  // This replaces the whole LegacyGravity, so the present pull is the regular one again until the
  // next jump or fall. A setting of 20 gives -20 for jumps and -60 for falls.
  _gravity = LegacyGravity(-Within(gravity.Value(), 0, 1000), fallMultiplier);
}

void LegacyLegacyInstancePhysicsCharacter::StartProperty(Game&) {
  _controller->SetEnabled(true);
  // UpdateProperty turns the transform towards _forward, so without this the character would snap
  // to the default direction at the start.
  _forward = GetTransform().Forward();
}
void LegacyLegacyInstancePhysicsCharacter::StopProperty() { _controller->SetEnabled(false); }
void LegacyLegacyInstancePhysicsCharacter::TogglePropertyEnabled(bool) {
  // Presence decides here, not the argument, as it does for the body character and the loose
  // thing.
  _controller->SetEnabled(PresenceOf(GetInstance()).isMoved);
}

bool LegacyLegacyInstancePhysicsCharacter::IsGrounded() const { return _controller->IsGrounded(); }
void LegacyLegacyInstancePhysicsCharacter::Move(Vector3 velocity) {
  // Sideways speed is replaced, so calling twice does not make it faster, while the vertical part
  // adds to the fall or jump under way. Moving by (3, 0, 0) while falling at -5 gives (3, -5, 0).
  _velocity = {velocity.x, _velocity.y + velocity.y, velocity.z};
}
void LegacyLegacyInstancePhysicsCharacter::SetForward(Vector3 direction) {
  // Zero has no direction to look in, so the last one is kept.
  if (direction != Vector3::Zero) _forward = direction.Normalized();
}
void LegacyLegacyInstancePhysicsCharacter::Teleport(Vector3 position) {
  // The mover is off while the transform jumps and then gets its former state back, so a character
  // that was off stays off.
  const bool isOn = _controller->IsEnabled();
  _controller->SetEnabled(false);
  GetTransform().SetPosition(position);
  _controller->SetEnabled(isOn);
}

void LegacyLegacyInstancePhysicsCharacter::UpdateProperty(Game&) {
  if (!_controller->IsEnabled()) return;
  // Without time for physics the whole frame is skipped, damping and gravity included, so the
  // velocity is unchanged when it goes on.
  if (!Engine::App::Current().System<Engine::PhysicsWorld>().HasTimeToLook()) return;
  const float seconds = Clock().DeltaTime();
  // Damping takes off a fixed amount, not a share. At 20 and 0.02 seconds each axis loses 0.4 a
  // frame, so a speed of 3 is gone after 0.15 seconds.
  const float loss = Within(damping.Value(), 0, 1000) * seconds;
  _velocity.x = Engine::MoveTowards(_velocity.x, 0, loss);
  _velocity.z = Engine::MoveTowards(_velocity.z, 0, loss);
  // Done before the move, so that this frame's step already has the gravity in it.
  _velocity.y = _gravity.Update(IsGrounded(), _velocity.y, seconds);
  GetTransform().SetRotation(Quaternion::LookRotation(_forward));
  _controller->Move(_velocity * seconds);
  // The animation follows what the mover reports after the move, as _velocity is only what was
  // asked for.
  Show(_animation, _controller->Velocity().Length(), IsGrounded());
}

// ---- The character with a body

void LegacyInstancePhysicsCharacter::Describe(Engine::Fields<LegacyInstancePhysicsCharacter>& f) {
  f.Require<AnimationProperty>(&LegacyInstancePhysicsCharacter::_animation);
}

LegacyPhysicsPropertyCharacter::LegacyPhysicsPropertyCharacter()
    : PropertyFor("3abac2b2-644f-4590-b27c-8223affa15c8", "Character (older)",
                  "How characters of older games walk.") {
  SetHidden(true);
}

// Fills both references, which the methods below use without a check.
void LegacyInstancePhysicsCharacter::OnInitialized() { AddCharacterBody(Object(), _rigidbody, _controller); }
void LegacyInstancePhysicsCharacter::Switch(bool isOn) { SwitchCharacter(*_rigidbody, *_controller, isOn); }
void LegacyInstancePhysicsCharacter::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  // RegisterLegacyPhysics puts data on the kind.
  _controller->Initialize(*_rigidbody, data);
}
void LegacyInstancePhysicsCharacter::StartProperty(Game&) { Switch(true); }
void LegacyInstancePhysicsCharacter::StopProperty() { Switch(false); }
void LegacyInstancePhysicsCharacter::TogglePropertyEnabled(bool) {
  Switch(PresenceOf(GetInstance()).isMoved);
}

void LegacyInstancePhysicsCharacter::UpdateProperty(Game&) {
  // A target lasts for one frame. It is handed over and then cleared, so once rules no longer call
  // Move the controller is told to go nowhere. The vertical part is left out, as rising is up to
  // Jump.
  _controller->Move({_velocityTarget.x, _velocityTarget.z});
  _velocityTarget = {};
  Show(_animation, Velocity().Length(), IsGrounded());
}
void LegacyInstancePhysicsCharacter::FixedUpdateProperty(Game&) {
  // Forces do not move a kinematic body, so the controller's step is left out then.
  if (!_rigidbody->isKinematic) _controller->DoFixedUpdate();
}

// ---- The loose thing

LegacyPhysicsPropertyDynamic::LegacyPhysicsPropertyDynamic()
    : PropertyFor("0e0113e1-b8e3-4e04-b9f0-e3f62e1a3747", "Loose (older)",
                  "How things of older games fall.") {
  SetHidden(true);
}

void LegacyInstancePhysicsDynamic::OnInitialized() {
  _rigidBody = &Object().GetOrAdd<Engine::RigidBody>();
  // Kinematic until StartProperty, so that it does not fall before play.
  _rigidBody->isKinematic = true;
}
void LegacyInstancePhysicsDynamic::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  OnParameterUpdated();
}
void LegacyInstancePhysicsDynamic::OnParameterUpdated() {
  // Mass has to stay above 0, as forces are divided by it. A stored 0 or NaN becomes 0.01.
  _rigidBody->mass = Within(mass.Value(), 0.01f, 1e5f);
  _rigidBody->drag = Within(drag.Value(), 0, 1000);
  _rigidBody->useGravity = useGravity.Value();
  // In play, one that can be pushed turns as that says.
  if (!GetInstance().isStarted)
    _rigidBody->lockRotation.x = _rigidBody->lockRotation.z = !canFallOver.Value();
}
void LegacyInstancePhysicsDynamic::StartProperty(Game&) { _rigidBody->isKinematic = false; }
void LegacyInstancePhysicsDynamic::StopProperty() { _rigidBody->isKinematic = true; }
void LegacyInstancePhysicsDynamic::TogglePropertyEnabled(bool) {
  _rigidBody->isKinematic = !PresenceOf(GetInstance()).isMoved;
}

Engine::RigidBody& LegacyInstancePhysicsDynamic::Body() const { return *_rigidBody; }
Vector3 LegacyInstancePhysicsDynamic::Velocity() const { return _rigidBody->Velocity(); }
bool LegacyInstancePhysicsDynamic::IsGrounded() const {
  // Triggers are left out, as nothing can stand on them. The ray starts at the instance's position
  // and is only 0.2 long, so it finds ground just when that point is near the underside.
  const Engine::QueryFilter filter{.layers = LayerData::GetMask(LayerData::RaycastMask::Normal),
                                   .withTriggers = false};
  return Physics()
      .Raycast({GetTransform().Position(), Vector3::Down}, minGroundedDistance, filter)
      .has_value();
}
void LegacyInstancePhysicsDynamic::Move(Vector3 velocity) {
  // Each call adds velocity.y to the present vertical speed, so a rule that calls this every frame
  // with 1 gains 1 each time. With 0 the fall goes on undisturbed.
  _rigidBody->SetVelocity({velocity.x, velocity.y + Velocity().y, velocity.z});
}
void LegacyInstancePhysicsDynamic::Teleport(Vector3 position) { _rigidBody->SetPosition(position); }
void LegacyInstancePhysicsDynamic::Push(Vector3 impulse) {
  // An impulse is divided by the mass: 10 on a mass of 5 changes the speed by 2.
  _rigidBody->AddForce(impulse, ForceMode::Impulse);
}
void LegacyInstancePhysicsDynamic::Jump(float height) {
  // The same v² = 2gh as in LegacyGravity, but with the gravity of the world. VelocityChange
  // leaves the mass out, so light and heavy things jump equally high. Gravity that points up gives
  // 0 instead of the root of a negative number.
  const float speed = std::sqrt(std::max(-2 * Physics().gravity.y * height, 0.0f));
  _rigidBody->AddForce(Vector3::Up * speed, ForceMode::VelocityChange);
}
void LegacyInstancePhysicsDynamic::Rotate(const Quaternion& rotation) {
  _rigidBody->SetRotation(_rigidBody->Rotation() * rotation);
}

// ---- What nothing stops, and what never moves

LegacyPhysicsPropertyKinematic::LegacyPhysicsPropertyKinematic()
    : PropertyFor("5d81cedc-22d5-4460-a06f-888351fa17bc", "Moving (older)",
                  "How moving things of older games move.") {
  SetHidden(true);
}
LegacyPhysicsPropertyStatic::LegacyPhysicsPropertyStatic()
    : PropertyFor("52c3380b-6104-415c-88a9-f8d9dfcfccf6", "Fixed (older)", "Never moves.") {
  SetHidden(true);
}

void LegacyInstancePhysicsKinematic::OnInitialized() {
  _rigidBody = &Object().GetOrAdd<Engine::RigidBody>();
  // It has no start or stop that changes this, so gravity and forces never move it.
  _rigidBody->isKinematic = true;
  _rigidBody->useGravity = false;
}
Vector3 LegacyInstancePhysicsKinematic::Velocity() const { return _rigidBody->Velocity(); }
void LegacyInstancePhysicsKinematic::Teleport(Vector3 position) { _rigidBody->SetPosition(position); }

void LegacyInstancePhysicsKinematic::MoveAdditive(Vector3 velocity, const Engine::Component& source) {
  // A source that calls again before the next step replaces its own share. Two calls with (1, 0,
  // 0) from one source make 1, from two sources they make 2.
  const auto known = std::ranges::find(_additiveVelocities, &source, &Addition::source);
  if (known != _additiveVelocities.end())
    known->velocity = velocity;
  else
    _additiveVelocities.push_back({&source, velocity});
}

void LegacyInstancePhysicsKinematic::FixedUpdateProperty(Game&) {
  // All shares are summed into a single move: 2 from Move and 1 from a source make 3, which is
  // 0.06 units in a step of 0.02 seconds.
  for (const Addition& addition : _additiveVelocities) _velocity += addition.velocity;
  // The turn is meant for one whole step, so unlike the velocity it is not multiplied by the step.
  if (_angularVelocity != Quaternion::Identity) _rigidBody->TurnTo(_rigidBody->Rotation() * _angularVelocity);
  if (_velocity != Vector3::Zero)
    _rigidBody->MoveTo(_rigidBody->Position() + _velocity * Clock().physicsStep);
  // Everything is used up after one step. Whoever wants the thing to go on has to ask again.
  _velocity = {};
  _angularVelocity = {};
  _additiveVelocities.clear();
}

// ---- Pushing

float PushableOptions::WeightOf(MassCategory category) const {
  const float weights[] = {lightWeight, mediumWeight, heavyWeight, superHeavyWeight};
  // A stored category may lie outside the four weights; the clamp keeps the index in the table, so
  // 7 reads the last one.
  return weights[std::clamp(int(category), 0, 3)];
}

void LegacyInstancePropertyPushable::Describe(Engine::Fields<LegacyInstancePropertyPushable>& f) {
  f.Require<LegacyPhysicsPropertyDynamic>(&LegacyInstancePropertyPushable::_physics);
}

LegacyPropertyPushable::LegacyPropertyPushable()
    : PropertyFor("44917033-e94c-4437-9ef4-6321e4e31cae", "Pushable (older)",
                  "Where things of older games can be pushed.") {
  SetHidden(true);
}

// Writes over the mass and the turning locks that LegacyInstancePhysicsDynamic took from its own
// settings.
void LegacyInstancePropertyPushable::StartProperty(Game&) {
  Engine::RigidBody& body = _physics->Body();
  const PushDirection ways = direction.Value();
  // A ball has to roll, so it alone gets no turning lock at all.
  const bool isTurning = ways == PushDirection::Ball;
  // Up and down is never locked, so a pushed thing can still fall off an edge. Forward and back
  // locks x, side to side locks z, and the other ways lock neither.
  body.lockPosition = {ways == PushDirection::ForwardBack, false, ways == PushDirection::SideToSide};
  // A free one may spin, but not fall over.
  body.lockRotation = {!isTurning, !isTurning && ways != PushDirection::Free, !isTurning};
  body.mass = options.WeightOf(massCategory.Value());
}

// ---- The stick

class LegacyJoystickReference final : public ScriptableReference<LegacyGameJoystick> {};
static ScriptableReference<LegacyGameJoystick>& LiveJoystick() { return *StateOf<LegacyJoystickReference>(); }

LegacyGameJoystick* LegacyGameJoystick::Instance() { return LiveJoystick().Reference().Get(); }

void LegacyGameJoystick::OnCreated() {
  LiveJoystick().Initialize(this);
  EnableJoystick();
}
void LegacyGameJoystick::OnDestroyed() {
  // Another stick may be the live one by now, and its reference must stay.
  if (Instance() == this) LiveJoystick().Clear();
}
void LegacyGameJoystick::EnableJoystick() {
  _controlsEnabled = true;
  SetJoystickInteractivity(true);
}
void LegacyGameJoystick::DisableJoystick() {
  _controlsEnabled = false;
  // OnUpdate does nothing while the stick is off, so without this the last deflection would stay
  // and keep steering.
  _value = _rawValue = {};
  SetJoystickInteractivity(false);
}
void LegacyGameJoystick::SetJoystickInteractivity(bool isInteractive) {
  joystick->SetInteractable(isInteractive);
  joystick->isLockedToDefaultOffset = !isInteractive;
}
void LegacyGameJoystick::OnUpdate() {
  if (!_controlsEnabled) return;
  // Limited to length 1, so that a diagonal is no stronger than a straight push: (1, 1) becomes
  // about (0.71, 0.71).
  _rawValue = Vector2::ClampLength(joystick->Deflection(), 1);
  // The curve changes only the length and leaves the direction. One that gives 0.25 at 0.5 turns
  // (0.5, 0) into (0.25, 0).
  _value = _rawValue.Normalized() * responseCurve.Evaluate(_rawValue.Length());
}

void RegisterLegacyPhysics(Engine::AssetStore& assets) {
  assets.Declare<LegacyLegacyPhysicsPropertyCharacter>("LegacyLegacyCharacter");
  // The one kind here that needs something from the assets. The lambda holds assets by reference,
  // so it must not outlive it.
  assets.Declare<LegacyPhysicsPropertyCharacter>(
      "LegacyCharacter", [&](auto& kind) { kind.data = assets.Get<CharacterControllerData>(); });
  assets.Declare<LegacyPhysicsPropertyDynamic>("LegacyDynamic");
  assets.Declare<LegacyPhysicsPropertyKinematic>("LegacyKinematic");
  assets.Declare<LegacyPhysicsPropertyStatic>("LegacyStatic");
  assets.Declare<LegacyPropertyPushable>("LegacyPushable");
}

}  // namespace Kelbo

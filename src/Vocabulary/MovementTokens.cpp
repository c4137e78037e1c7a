/*
 * Registers the actions that move things, grouped as pushing, moving and walking. The first
 * parameter of each lambda is the property the action works on, and the remaining ones are the
 * arguments given in the rule. The lambdas forward to that property or to its instance and adapt
 * the arguments only where the property expects another form. None of them returns a value, so
 * these words act without giving a result.
 */
#include <algorithm>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/MovableProperties.h"
#include "Behaviours/NavigationProperties.h"
#include "Behaviours/PushableProperty.h"
#include "Vocabulary/Vocabulary.h"

// What the properties of moving things can be told to do.
namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;

// The first two words take the same arguments and differ only in the method they reach, AddForce
// or AddConstantForce, so swapping them would still compile.
void RegisterPushing(Vocabulary& words) {
  using Pushable = InstancePropertyPushable;
  words.Category("Push");
  words.Function({"ef6adc35-5a9e-4775-aeac-b990c8ab35c8", "AddForceActionDefinition.Once", "push"},
                 [](Pushable& pushable, Vector3 change) { pushable.AddForce(change); });
  words.Function(
      {"86edc7bf-30f7-4c79-aad7-3e325b71a935", "AddForceActionDefinition.Constant", "push a little"},
      [](Pushable& pushable, Vector3 force) { pushable.AddConstantForce(force); });
  words.Function({"21249e27-c02f-417e-b132-bbeeded571c7", "AddTorqueActionDefinition", "spin"},
                 [](Pushable& pushable, Vector3 change) { pushable.AddTorque(change); });
  words.Function({"941d0f6e-44ea-4d04-b2c3-1c053908a1bf", "SetVelocityActionDefinition", "set velocity"},
                 [](Pushable& pushable, Vector3 velocity) { pushable.SetVelocity(velocity); });
}

void RegisterMoving(Vocabulary& words) {
  using Movable = InstancePropertyMovable;
  words.Category("Move");
  words.Function({"6e540ae4-9315-477c-873a-8c6e0599e5ae", "MoveMovableActionDefinition", "move"},
                 [](Movable& movable, Vector3 velocity) { movable.Move(velocity); });
  words.Function({"21465dd7-7ce9-435a-afb3-9e5dffca8108", "RotateMovableActionDefinition", "rotate"},
                 [](Movable& movable, Vector3 degrees) { movable.Rotate(degrees); });
  // This word and the next go past the property's own methods, to its transform and its instance.
  // The argument here is a point to face, while "set rotation" takes angles.
  words.Function({"369675ad-c3f4-4233-800d-8be8e2f69cac", "LookAtActionDefinition", "look at"},
                 [](Movable& movable, Vector3 position) { movable.GetTransform().LookAt(position); });
  words.Function({"74866955-0b03-4447-877a-807bd6901961", "SetRotationActionDefinition", "set rotation"},
                 [](Movable& movable, Vector3 degrees) { movable.GetInstance().SetRotation(degrees); });
}

void RegisterWalking(Vocabulary& words) {
  using Controllable = InstancePropertyControllable;
  words.Category("Walk");
  words.Function({"b034012e-fa34-4372-9ba5-00cb13b9c666", "MoveControllableActionDefinition", "walk"},
                 [](Controllable& character, Vector3 velocity) {
                   // Walking happens on the ground plane, so z becomes the second component and
                   // the height is dropped: (3, 5, 4) turns into (3, 4).
                   character.Move({velocity.x, velocity.z});
                 });
  words.Function({"200bdba4-b047-48ad-81ce-8b76bf706a03", "CharacterLookAtActionDefinition", "turn towards"},
                 [](Controllable& character, Vector3 position) {
                   // The direction runs from the character to the target. Leaving out its height
                   // below keeps the character upright when the target is higher or lower. It is
                   // not normalised here, so its length grows with the distance.
                   const Vector3 way = position - character.GetTransform().Position();
                   character.SetForward({way.x, way.z});
                 });
  // A negative height is raised to 0 before it reaches the character.
  words.Function(
      {"1c37b166-0918-464c-8b63-4d991984e004", "JumpActionDefinition", "jump up"},
      [](Controllable& character, Number height) { character.Jump(std::max(height.value, 0.0f)); });
  // Works on the navigation property, unlike the other walking words, and passes on the whole
  // position, height included.
  words.Function({"e8c7771a-0040-4a65-847e-93a1a493c0ff", "GoToActionDefinition", "go to"},
                 [](InstancePropertyNavigation& walker, Vector3 target) { walker.SetDestination(target); });
}

}  // namespace

// Each of these calls names its own category before adding words, so a new word belongs after the
// Category call of its group.
void RegisterMovementTokens(Vocabulary& words) {
  RegisterPushing(words);
  RegisterMoving(words);
  RegisterWalking(words);
}

}  // namespace Kelbo

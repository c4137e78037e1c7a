#include "Behaviours/InstanceAnimation.h"

#include "Behaviours/OwnParts.h"
#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {
namespace {

// Units per second at which characters run as fast as they can.
constexpr float fullSpeed = 10;

Engine::Routine StopAfterFrame(Engine::SceneObject& object) {
  co_await Engine::Wait::EndOfFrame();
  if (auto* character = object.GetInChildren<CharacterAnimation>(true)) character->Destroy();
  if (auto* player = object.GetInChildren<Engine::ClipPlayer>(true)) player->Destroy();
}

}  // namespace

AnimationProperty::AnimationProperty()
    : PropertyFor("ca9833c7-8497-45dd-aae5-51af94163c3a", "Moves",
                  "A character moves its arms and legs when it walks, runs and jumps.") {}

void InstanceAnimation::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  _character = FindFirstOwn<CharacterAnimation>(GetInstance());
}

void InstanceAnimation::UpdateAnimation(float movementSpeed, bool isGrounded) {
  if (!_character) return;
  _character->isGrounded = isGrounded;
  _character->MoveSpeed = Engine::Clamp01(movementSpeed / fullSpeed);
}

void InstanceAnimation::PlayClip(AnimationClipType type) {
  if (_character) _character->PlayClip(type);
}

void AnimationDisabler::OnStart() { StartRoutine(StopAfterFrame(Object())); }

}  // namespace Kelbo

#pragma once

#include "Content/CharacterAnimation.h"
#include "Runtime/PropertyFor.h"

namespace Kelbo {

// Through it other behaviours move the character that the instance shows. Without
// a character nothing happens.
class InstanceAnimation final : public InstanceProperty {
 public:
  // In every frame: units per second, and whether it stands on something.
  void UpdateAnimation(float movementSpeed, bool isGrounded);
  void PlayClip(AnimationClipType type);

  void OnInstanceReloaded() override;

 private:
  Engine::Ref<CharacterAnimation> _character;
};

class AnimationProperty final : public PropertyFor<InstanceAnimation> {
 public:
  AnimationProperty();
};

// Stands on copies of characters that are only looked at: they keep still.
class AnimationDisabler final : public Engine::Component {
 public:
  void OnStart() override;
};

}  // namespace Kelbo

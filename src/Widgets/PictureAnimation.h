#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class RectTransform;
class Sprite;
}  // namespace Engine

namespace Kelbo {

using Pictures = std::vector<std::shared_ptr<Engine::Sprite>>;

enum class AnimSequence { Idle, Walk, Jump };

// A figure on the screen that stands, walks from edge to edge, or jumps.
class AnimateSprite final : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> image;
  AnimSequence animType = AnimSequence::Idle;
  Pictures idleSequence, walkSequence, jumpSequence;
  float animSpeed = 0.1f;  // seconds for each picture
  float moveSpeed = 3;     // pixels per second

  // A value that is no sequence stops the animation.
  void SetAnimation(AnimSequence anim);

  void OnCreated() override;
  void OnEnabled() override { SetAnimation(animType); }
  void OnUpdate() override;

 private:
  Engine::Routine _pictures;
  float _minScreen = 0, _maxScreen = 0;
};

// Plays its pictures in a loop while it is shown.
class UISpriteAnimation final : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> image;
  Pictures sprites;
  float animationSpeed = 0.1f;  // seconds for each picture

  void OnEnabled() override;
};

}  // namespace Kelbo

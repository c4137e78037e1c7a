/*
 * Shows lists of pictures in turn through one shared routine, at a fixed interval. The figure
 * keeps at most one such routine, replaced with each change of sequence, and moves itself in
 * `OnUpdate` while it walks. The simpler animation just starts the loop whenever it is enabled.
 */
#include "Widgets/PictureAnimation.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {
namespace {

// The list is taken by value, so a running loop is not disturbed by later changes to the
// component's pictures.
Engine::Routine Loop(Engine::Ref<Engine::Image> image, Pictures pictures, float seconds) {
  for (size_t i = 0; image && !pictures.empty(); i = (i + 1) % pictures.size()) {
    image->sprite = pictures[i];
    co_await Engine::Wait::Seconds(seconds);
  }
}

}  // namespace

void AnimateSprite::OnCreated() { _maxScreen = Engine::InterfaceSystem::Get().screen.Size().x; }

void AnimateSprite::SetAnimation(AnimSequence anim) {
  _pictures.Stop();
  animType = anim;
  const Pictures* sequences[] = {&idleSequence, &walkSequence, &jumpSequence};
  // The cast turns negative values into huge ones, so this single check catches both ends.
  if (size_t(anim) >= std::size(sequences)) return;
  if (anim == AnimSequence::Jump) Engine::RectTransform::GetOrAdd(image->Object()).SetAnchoredPosition({});
  // A hidden figure begins when it appears.
  if (IsLive()) _pictures = StartRoutine(Loop(image, *sequences[size_t(anim)], animSpeed));
}

void AnimateSprite::OnUpdate() {
  if (animType != AnimSequence::Walk) return;
  Engine::Transform& place = image->GetTransform();
  Engine::Vector3 position = place.Position();
  position.x += moveSpeed * Engine::App::Current().clock.DeltaTime();
  place.SetPosition(position);
  // It may still stand beyond the edge when it has already turned.
  const bool turnsLeft = position.x >= _maxScreen && moveSpeed > 0;
  // Turning depends on the direction as well: once 3 has become -3 at the right edge, the next
  // frame does not flip it back.
  if (!turnsLeft && !(position.x < _minScreen && moveSpeed < 0)) return;
  moveSpeed = -moveSpeed;
  place.SetLocalEuler({0, turnsLeft ? 180.0f : 0.0f, 0});
}

void UISpriteAnimation::OnEnabled() { StartRoutine(Loop(image, sprites, animationSpeed)); }

}  // namespace Kelbo

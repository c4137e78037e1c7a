#include "Widgets/UiAnimation.h"

#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/RectTweens.h"

namespace Kelbo {

using Engine::RectTweens;

namespace {

void Stop(Engine::Tween& fade, Engine::Tween& move) {
  if (!fade.IsPlaying()) return;
  fade.Kill();
  move.Kill();
}

}  // namespace

void UiAnimation::OnCreated() { _displayPosition = rect->AnchoredPosition(); }

void UiAnimation::Show() {
  Stop(_fadeOut, _moveOut);
  _isHiding = false;
  if (enterAnimation == UIEnterAnimation::SlideInUp) rect->SetAnchoredPosition(_displayPosition - offset);
  if (enterAnimation == UIEnterAnimation::SlideInDown) rect->SetAnchoredPosition(_displayPosition + offset);
  canvasGroup->alpha = doFade ? 0 : 1;
  _moveIn = RectTweens::Move(*rect, _displayPosition, showDuration).SetUnscaled();
  _fadeIn = RectTweens::Fade(*canvasGroup, 1, showDuration).SetUnscaled();
}

void UiAnimation::Hide(std::function<void()> callback) {
  _isHiding = true;
  Stop(_fadeIn, _moveIn);
  Engine::Vector2 target;
  if (exitAnimation == UIExitAnimation::SlideOutUp) target = _displayPosition + offset;
  if (exitAnimation == UIExitAnimation::SlideOutDown) target = _displayPosition - offset;
  _moveOut = RectTweens::Move(*rect, target, hideDuration).SetUnscaled();
  _fadeOut = RectTweens::Fade(*canvasGroup, doFade ? 0 : 1, hideDuration).SetUnscaled();
  _moveOut.OnComplete([this, callback = std::move(callback)] {
    _isHiding = false;
    if (callback) callback();
  });
}

}  // namespace Kelbo

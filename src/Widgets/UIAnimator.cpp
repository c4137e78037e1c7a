#include "Widgets/UIAnimator.h"

#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/RectTweens.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

using Engine::RectTransform;
using Engine::RectTweens;
using Engine::Sequence;
using Engine::Tween;
using Engine::Vector3;

namespace UIAnimations {

void Looped::Describe(Engine::Fields<Looped>& f) {
  f.Field("_duration", &Looped::duration).Field("_loopCount", &Looped::loopCount);
  f.Field("_loopType", &Looped::loopType).Field("_ease", &Looped::ease);
}

Sequence Looped::Animate(RectTransform& element, Callback onCompleted) const {
  Sequence sequence(element);
  AddTo(sequence, element);
  sequence.SetLoops(loopCount, loopType);
  if (onCompleted) sequence.OnComplete(std::move(onCompleted));
  return sequence;
}

void Hover::Describe(Engine::Fields<Hover>& f) { f.Base<Looped>().Field("_distance", &Hover::distance); }

void Hover::AddTo(Sequence& sequence, RectTransform& element) const {
  sequence.Append(RectTweens::MoveBy(element, distance, duration).SetEase(ease));
}

void Pulse::Describe(Engine::Fields<Pulse>& f) {
  f.Base<Looped>().Field("_scaleAmount", &Pulse::scaleAmount);
  f.Field("_delayBetweenPulse", &Pulse::delayBetweenPulse);
}

void Pulse::AddTo(Sequence& sequence, RectTransform& element) const {
  sequence.AppendInterval(delayBetweenPulse);
  sequence.Append(Tween::Scale(element.Object(), scaleAmount, duration).SetEase(ease));
}

void Rotate::Describe(Engine::Fields<Rotate>& f) {
  f.Base<Looped>().Field("_angle", &Rotate::angle).Field("_rotateMode", &Rotate::rotateMode);
  f.Field("_rotationAxis", &Rotate::rotationAxis).Field("_isFromTween", &Rotate::isFromTween);
}

void Rotate::AddTo(Sequence& sequence, RectTransform& element) const {
  const Vector3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  Tween turn = Tween::Rotation(element.Object(), axes[int(rotationAxis)] * angle, duration, rotateMode);
  if (isFromTween) turn.From();
  sequence.Append(turn.SetEase(ease));
}

void Scale::Describe(Engine::Fields<Scale>& f) {
  f.Base<Looped>().Field("_amount", &Scale::amount).Field("_isFromTween", &Scale::isFromTween);
}

void Scale::AddTo(Sequence& sequence, RectTransform& element) const {
  Tween scale = Tween::Scale(element.Object(), amount, duration);
  if (isFromTween) scale.From();
  sequence.Append(scale.SetEase(ease));
}

void SlideInOut::Describe(Engine::Fields<SlideInOut>& f) {
  f.Field("_entryDuration", &SlideInOut::entryDuration).Field("_entryPosition", &SlideInOut::entryPosition);
  f.Field("_entryEase", &SlideInOut::entryEase).Field("_stayDuration", &SlideInOut::stayDuration);
  f.Field("_exitDuration", &SlideInOut::exitDuration).Field("_exitPosition", &SlideInOut::exitPosition);
  f.Field("_exitEase", &SlideInOut::exitEase);
}

Sequence SlideInOut::Animate(RectTransform& element, Callback onCompleted) const {
  const Engine::Vector2 before = element.AnchoredPosition();
  Sequence sequence(element);
  sequence.Append(RectTweens::Move(element, entryPosition, entryDuration).SetEase(entryEase));
  sequence.AppendInterval(stayDuration);
  sequence.Append(RectTweens::Move(element, exitPosition, exitDuration).SetEase(exitEase));
  sequence.OnComplete([&element, before, onCompleted = std::move(onCompleted)] {
    element.SetAnchoredPosition(before);
    if (onCompleted) onCompleted();
  });
  return sequence;
}

}  // namespace UIAnimations

// ---- The player

void UIAnimator::PlayAnimation() {
  if (_sequence.IsPlaying())
    return Engine::Log::Warning("Animation on " + Object().name + " is already playing", this);
  _sequence = animation->Animate(*element);
}

void UIAnimator::OnEnabled() {
  const Engine::Transform& place = element->GetTransform();
  _original = {place.LocalPosition(), place.LocalScale(),   place.LocalRotation(), element->AnchorMin(),
               element->AnchorMax(),  element->OffsetMin(), element->OffsetMax()};
  if (playWhenEnabled) PlayAnimation();
}

void UIAnimator::OnStart() {
  if (playOnStart) PlayAnimation();
}

void UIAnimator::OnDisabled() {
  _sequence.Complete();
  _sequence.Kill();
  if (!element) return;
  Engine::Transform& place = element->GetTransform();
  place.SetLocalPosition(_original.position);
  place.SetLocalRotation(_original.rotation);
  place.SetLocalScale(_original.scale);
  element->SetAnchors(_original.anchorMin, _original.anchorMax);
  element->SetOffsets(_original.offsetMin, _original.offsetMax);
}

}  // namespace Kelbo

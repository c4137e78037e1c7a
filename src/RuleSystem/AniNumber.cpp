#include "RuleSystem/AniNumber.h"

#include <algorithm>

#include "Engine/Core/Errors.h"
#include "RuleSystem/EasingData.h"

namespace Kelbo {

Number AniNumber::NumberAnimation::ValueAt(Number now, Number from) const {
  const float length = endTime - startTime;
  const float progress = length == 0 ? 0 : Engine::Clamp01((now - startTime) / length);
  return from + ease->curve.Evaluate(progress) * (target - from);
}

void AniNumber::DropEnded(Number now) {
  auto running = _animations.begin();
  for (; running != _animations.end() && now > running->endTime; ++running)
    _value = running->ValueAt(running->endTime, _value);
  _animations.erase(_animations.begin(), running);
}

Number AniNumber::GetValue(Number now) {
  DropEnded(now);
  return _animations.empty() ? _value : _animations.front().ValueAt(now, _value);
}

Number AniNumber::GetFinalValue(Number now) {
  DropEnded(now);
  Number value = _value;
  for (const NumberAnimation& animation : _animations) value = animation.ValueAt(animation.endTime, value);
  return value;
}

void AniNumber::EnqueueAnimation(Number now, Number target, Number duration,
                                 std::shared_ptr<const EasingData> ease) {
  if (!ease) throw Engine::MissingObjectError("An animation needs an ease.");
  DropEnded(now);
  const Number start = _animations.empty() ? now : _animations.back().endTime;
  _animations.push_back({start, start + duration, target, std::move(ease)});
}

void AniNumber::ClearAnimations(Number now) {
  _value = GetValue(now);
  _animations.clear();
}

bool AniNumber::IsAnimating(Number now) {
  DropEnded(now);
  return !_animations.empty();
}

Number AniNumber::GetTimeRemaining(Number now) {
  DropEnded(now);
  return _animations.empty() ? Number() : Number(_animations.back().endTime - now);
}

std::shared_ptr<RuleObject> AniNumber::Clone() const { return std::make_shared<AniNumber>(*this); }

}  // namespace Kelbo

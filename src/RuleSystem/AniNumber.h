#pragma once

#include <memory>
#include <vector>

#include "Foundation/RuleObject.h"
#include "Storage/Number.h"

namespace Kelbo {

class EasingData;

// A number with a queue of eased animations, which play one after the other.
// `now` is the caller's clock in seconds; reading drops what has ended.
class AniNumber final : public RuleObject {
 public:
  AniNumber() = default;
  explicit AniNumber(Number value) : _value(value) {}

  // The settled value, before the animations that are queued.
  Number GetSettledValue() const { return _value; }
  void SetValue(Number value) { _value = value; }

  Number GetValue(Number now);
  // After all queued animations.
  Number GetFinalValue(Number now);
  void EnqueueAnimation(Number now, Number target, Number duration, std::shared_ptr<const EasingData> ease);
  // Keeps the value that is reached by now.
  void ClearAnimations(Number now);
  bool IsAnimating(Number now);
  Number GetTimeRemaining(Number now);
  size_t QueueLength() const { return _animations.size(); }

  std::string ToText() const override { return _value.ToText(); }
  std::shared_ptr<RuleObject> Clone() const override;

 private:
  struct NumberAnimation {
    Number startTime;
    Number endTime;
    Number target;
    std::shared_ptr<const EasingData> ease;
    Number ValueAt(Number now, Number from) const;
  };

  void DropEnded(Number now);

  std::vector<NumberAnimation> _animations;
  Number _value;
};

}  // namespace Kelbo

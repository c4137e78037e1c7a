#pragma once

#include <memory>

#include "RuleSystem/Autocompleter.h"
#include "RuleSystem/TokenFactory.h"

namespace Kelbo {

class Instance;
class RuntimeLibrary;
class SegmentFactory;

// What an open rule is edited with. Lives until another rule is opened.
struct RuleEditing {
  RuleEditing(std::shared_ptr<Rule> openRule, Engine::Ref<Instance> instance);

  const std::shared_ptr<Rule> rule;
  const std::shared_ptr<RuntimeLibrary> library;
  const std::shared_ptr<RuleProcessor> processor;
  const std::shared_ptr<Parser> parser;
  TokenFactory factory;
  Autocompleter autocompleter;

  // What may come next in a line of this segment.
  Tokens Offer(const Tokens& line, const Segment& segment);
  // A condition has to give a truth.
  static Autocompleter::Goal GoalOf(const Segment& segment);
  // Whether there is a "while" around the segment.
  bool IsInLoop(const Segment& segment) const;
  // What a page is made of, the plain line first.
  std::vector<std::shared_ptr<SegmentFactory>> SegmentKinds() const;
  static const SegmentFactory& KindOf(const Segment& block);

 private:
  void AddTouching(const std::shared_ptr<Token>& self);
};

}  // namespace Kelbo

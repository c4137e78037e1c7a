#pragma once

#include <memory>

#include "RuleSystem/Parser.h"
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

  // What may follow the words of a line, or of a condition, which has to give a value. In
  // brackets only these count: whatever stands around them may still come to fit.
  Tokens Offer(const Tokens& line, const Segment& segment, bool isCondition,
               const Autocompleter::Definitions& disallowed);
  // Whether there is a "while" around the segment.
  bool IsInLoop(const Segment& segment) const;
  // What a page is made of, the plain line first.
  std::vector<std::shared_ptr<SegmentFactory>> SegmentKinds() const;

 private:
  void AddWhatLeadsOn(const Tokens& line, Tokens& offered);
};

}  // namespace Kelbo

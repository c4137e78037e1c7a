#pragma once

#include <memory>

#include "RuleSystem/Parser.h"
#include "RuleSystem/TokenFactory.h"

namespace Kelbo {

class Instance;
class RuntimeLibrary;

// What an open rule is edited with. Lives until another rule is opened.
struct RuleEditing {
  RuleEditing(std::shared_ptr<Rule> openRule, Engine::Ref<Instance> instance);

  const std::shared_ptr<Rule> rule;
  const std::shared_ptr<RuntimeLibrary> library;
  const std::shared_ptr<RuleProcessor> processor;
  const std::shared_ptr<Parser> parser;
  TokenFactory factory;
  Autocompleter autocompleter;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <vector>

#include "Engine/Assets/Asset.h"

namespace Engine {
class Template;
}

// What the rule editor takes from designers.
namespace Kelbo {

class TokenDefinition;

// Words that it lists first, or last.
class TokenOrderSet final : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<TokenOrderSet>& f);
  std::vector<std::shared_ptr<TokenDefinition>> tokens;
};

// Views of expressions that designers add. The rule editor builds those that it shows by itself.
class RuleUILibrary final : public Engine::Asset {
 public:
  std::vector<std::shared_ptr<Engine::Template>> expressionViews;
};

}  // namespace Kelbo

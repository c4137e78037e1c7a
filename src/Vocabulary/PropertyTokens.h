#pragma once

#include "RuleSystem/Entry.h"

namespace Kelbo {

class ParameterType;
class Property;
class RuntimeLibrary;

// What a word for changing a setting changes; null for all other words.
const ParameterType* ChangedSetting(const Token& token);

// After an instance or the game: its component of one property, whose values the next
// word reads or writes.
class GetPropertyTokenDefinition final : public TokenDefinition {
 public:
  static void Describe(Engine::Fields<GetPropertyTokenDefinition>& f);

  Engine::Ref<RuntimeLibrary> library;
  // Offered after an instance of any entity, and wherever an entity has them. Those that
  // have words of their own come by themselves.
  std::vector<std::shared_ptr<Property>> possibleProperties;
  // Never offered.
  std::vector<std::shared_ptr<Property>> ignoreProperties;

  void Initialize() override;
  int GetPrecedence() const override { return int(Precedence::Function); }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
  void Evaluate(EvaluationContext& context, const Token& token) const override;

 private:
  bool IsApplicable(const Property& property) const;
};

}  // namespace Kelbo

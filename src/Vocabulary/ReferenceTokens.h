#pragma once

#include "RuleSystem/LiteralTokens.h"

// Words for things of the game: those that players pick, and those that a line finds
// where it runs.
namespace Kelbo {

class Property;

class EntityTokenDefinition final : public ValueTokenDefinition<Engine::Ref<Entity>> {
 public:
  static void Describe(Engine::Fields<EntityTokenDefinition>& f);
  using Value = Engine::Ref<Entity>;

  // The editor lists the entities that have one of these.
  std::vector<std::shared_ptr<Property>> includeProperties;

  // That of the very entity.
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  std::string ToText(const Value& value) const override;
  std::shared_ptr<Engine::Sprite> IconOf(const Value& value) const override;
  Engine::Value Write(const Value& value) const override;
  Value Read(const Engine::Value& stored, RuntimeLibrary& library) const override;
};

// Worlds are made anew at each restart, so a line keeps only the name of one.
struct WorldReference {
  std::string guid;
};
class WorldTokenDefinition final : public ValueTokenDefinition<WorldReference> {
 public:
  RuleType Type() const override;
  std::string ToText(const WorldReference& value) const override;
  Engine::Value Write(const WorldReference& value) const override;
  WorldReference Read(const Engine::Value& stored, RuntimeLibrary& library) const override;
  // Not the constant of its tokens.
  void Compile(CodeWriter& code, const Token& token) const override;
  void Evaluate(EvaluationContext& context, const Token& token) const override;
};

// The instance that runs the rule.
class CurrentInstanceTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override;
  // The editor knows whose rule it edits; a stored line does not.
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
  void Compile(CodeWriter& code, const Token& token) const override;
};

}  // namespace Kelbo

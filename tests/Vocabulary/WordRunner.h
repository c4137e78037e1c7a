#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/RuntimeEvaluator.h"
#include "RuleSystem/Token.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {

// Runs single words of the vocabulary with given operands.
class WordRunner {
 public:
  using Operands = std::vector<RuleValue>;

  explicit WordRunner(Engine::App& runningApp) : app(runningApp) {
    number = app.assets.Get<TokenDefinition>("NumberTokenDefinition");
    keep = std::static_pointer_cast<TokenDefinition>(
        Vocabulary(app.assets)
            .Function({"", "Keep", ""}, [this](const RuleValue& value) { kept = value; })
            .shared_from_this());
  }

  // Runs a line with one word after its operands; nothing if the page failed.
  std::optional<RuleValue> Run(const std::shared_ptr<Token>& token, Operands operands, Game& game) {
    StatementInstructionList page;
    const auto add = [&](std::shared_ptr<Token> next, int length) {
      page.instructions.push_back({{}, std::move(next), length});
    };
    for (RuleValue& operand : operands) add(std::make_shared<ValueToken>(*number, std::move(operand)), 1);
    const int length = int(operands.size()) + 1;
    add(token, length);
    const bool hasResult = token->Definition().HasResult();
    if (hasResult) add(std::static_pointer_cast<Token>(keep->CreateToken()), length + 1);
    page.code = CodeWriter::Write(page, {}, {});
    RuleInstructions rule;
    rule.pages.push_back(std::move(page));
    kept.reset();
    EvaluationContext context;
    RuntimeEvaluator().Evaluate(context, rule, 0, 0, nullptr, &game);
    return kept;
  }
  std::optional<RuleValue> Run(const std::string& entry, Operands operands, Game& game) {
    const auto definition = app.assets.Get<TokenDefinition>(entry);
    return Run(std::static_pointer_cast<Token>(definition->CreateToken()), std::move(operands), game);
  }

  Engine::App& app;
  std::shared_ptr<TokenDefinition> number, keep;
  std::optional<RuleValue> kept;

 private:
  class ValueToken final : public Token {
   public:
    ValueToken(const TokenDefinition& definition, RuleValue value)
        : Token(definition), _value(std::move(value)) {}
    std::string Name() const override { return ""; }
    std::string ValueString() const override { return ""; }
    const RuleValue* Constant() const override { return &_value; }

   private:
    RuleValue _value;
  };
};

}  // namespace Kelbo

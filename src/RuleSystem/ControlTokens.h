#pragma once

#include "RuleSystem/Entry.h"

// Blocks, loops, calls and the end of a line.
namespace Kelbo {

class JumpTokenDefinition final : public TokenDefinition {
 public:
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser&) const override {}
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  TokenPtr CreateToken() const override;
  bool HasResult() const override { return false; }
  void Compile(CodeWriter& code, const Token& token) const override;
};

class JumpIfFalseTokenDefinition final : public TokenDefinition {
 public:
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser&) const override {}
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  TokenPtr CreateToken() const override;
  bool HasResult() const override { return false; }
  void Compile(CodeWriter& code, const Token& token) const override;
};

// The start or the end of a scope of variables.
class BlockTokenDefinition final : public TokenDefinition {
 public:
  bool isStart = true;
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 0; }
  void RegisterWithParser(Parser&) const override {}
  RuleType EvaluateType(const IToken&, std::span<const RuleType>) const override { return RuleType::Any; }
  bool HasResult() const override { return false; }
  void Compile(CodeWriter& code, const Token& token) const override;
};

// What the two kinds of block share. They never run: the compiler puts jumps and
// scopes in their place.
class BlockStatementDefinition : public TokenDefinition {
 public:
  std::shared_ptr<JumpTokenDefinition> jump;
  std::shared_ptr<JumpIfFalseTokenDefinition> jumpIfFalse;
  std::shared_ptr<ConsumableTokenDefinition> endToken;
  std::shared_ptr<BlockTokenDefinition> blockStart;
  std::shared_ptr<BlockTokenDefinition> blockEnd;
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 1; }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
};
class IfTokenDefinition final : public BlockStatementDefinition {
 public:
  std::shared_ptr<ConsumableTokenDefinition> elseToken;
  void RegisterWithParser(Parser& parser) const override;
};
class WhileTokenDefinition final : public BlockStatementDefinition {
 public:
  void RegisterWithParser(Parser& parser) const override;
};

// Closes each line and keeps its value.
class SemicolonTokenDefinition final : public TokenDefinition {
 public:
  int GetPrecedence() const override { return int(Precedence::Postfix); }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  // The compiler closes lines; one more would shift the numbers of all later ones.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory&) const override { return {}; }
  void Compile(CodeWriter& code, const Token& token) const override;
};

class CallTokenDefinition final : public TokenDefinition {
 public:
  int GetPrecedence() const override { return int(Precedence::Function); }
  int ArgumentCount() const override { return 0; }
  bool Acts() const override { return true; }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  // One for each callable of the edited rule.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
  void Compile(CodeWriter& code, const Token& token) const override;
};

class ReturnTokenDefinition final : public TokenDefinition {
 public:
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 1; }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  // Only in callables.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
  // The value goes to whoever called; the line has none with which it could go on.
  bool HasResult() const override { return false; }
  void Compile(CodeWriter& code, const Token& token) const override;
};

class ReturnVoidTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::Void; }
  bool HasResult() const override { return false; }
  void Compile(CodeWriter& code, const Token& token) const override;
};

class BreakLoopTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::Void; }
  TokenPtr CreateToken() const override;
  bool HasResult() const override { return false; }
  void Compile(CodeWriter& code, const Token& token) const override;
};

// ---- Pieces that stand beside the lines' tokens

// The value of an earlier line.
class GetActionResultTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::Void; }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
  void Compile(CodeWriter& code, const Token& token) const override;
};
class GetArgumentTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::Void; }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory&) const override { return {}; }
  TokenPtr CreateToken() const override;
  void Compile(CodeWriter& code, const Token& token) const override;
};
// Stands in for retired entries.
class DeprecatedTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::Error; }
  TokenPtr CreateToken() const override;
  bool HasResult() const override { return false; }
  void Evaluate(EvaluationContext&, const Token&) const override {}
};

}  // namespace Kelbo

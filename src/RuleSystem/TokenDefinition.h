#pragma once

#include <memory>
#include <vector>

#include "Foundation/RuntimeBase.h"
#include "RuleSystem/IToken.h"

namespace Engine {
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class CodeWriter;
class EvaluationContext;
class Token;
class TokenCategoryID;

// An entry of the vocabulary: how its tokens parse, what type they have and what
// they do. One serves all tokens of its kind and keeps nothing of a run.
class TokenDefinition : public RuntimeBase, public ITokenDefinition {
 public:
  static void Describe(Engine::Fields<TokenDefinition>& f);

  std::string displayName;  // the text of its tokens
  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<TokenCategoryID> categoryId;
  // How the editor shows a token in a line and the entry in the library.
  std::shared_ptr<Engine::Template> lineButton;
  std::shared_ptr<Engine::Template> libraryButton;

  // Runs once per registration of all entries, after the parsers know them.
  virtual void Initialize() {}
  // Pops the operands, last first, and pushes the result, if any. Runs for each
  // token of each instance in each frame. Here it throws: markers never run.
  virtual void Evaluate(EvaluationContext& context, const Token& token) const;
  // Whether it can end its page or make it wait. Callables may not hold such a word.
  virtual bool CanWait() const { return false; }
  // Whether its tokens give a value.
  virtual bool HasResult() const { return true; }
  // Whether they do something. Words that only look for a value make no line by themselves.
  virtual bool Acts() const { return !HasResult(); }
  // Nothing can be done with what gives no value, so it takes the rest of the line:
  // "set speed 1 + 2" needs no bracket.
  int LastOperandPrecedence() const override { return HasResult() ? GetPrecedence() : 0; }
  // Writes what its tokens do, after their operands. Here it is a literal's value
  // or a call of `Evaluate`; entries that run often have something faster.
  virtual void Compile(CodeWriter& code, const Token& token) const;
  // A `SimpleToken` with the display name.
  TokenPtr CreateToken() const override;
  // One default token.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
};

}  // namespace Kelbo

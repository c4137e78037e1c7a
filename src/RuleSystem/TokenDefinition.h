#pragma once

#include <memory>
#include <vector>

#include "RuleSystem/IToken.h"
#include "Runtime/RuntimeBase.h"

namespace Engine {
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class EvaluationContext;
class Token;
class TokenCategoryID;

// An entry of the vocabulary: how its tokens parse, what type they have and what
// they do. One serves all tokens of its kind and keeps nothing of a run.
class TokenDefinition : public RuntimeBase, public ITokenDefinition {
 public:
  static void Describe(Engine::Fields<TokenDefinition>& f);

  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<TokenCategoryID> categoryId;
  // How the editor shows a token in a line and the entry in the library.
  std::shared_ptr<Engine::Template> lineButton;
  std::shared_ptr<Engine::Template> libraryButton;

  // Runs once per registration of all entries, after the parsers know them.
  virtual void Initialize() {}
  // Pops the operands, last first, and pushes the result, if any. Runs for each
  // token of each instance in each frame.
  virtual void Evaluate(EvaluationContext& context, const Token& token) const = 0;
  // One default token.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
};

}  // namespace Kelbo

#include "RuleSystem/TokenDefinition.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Foundation/ObjectID.h"
#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/RuleTokens.h"

namespace Kelbo {

void TokenDefinition::Describe(Engine::Fields<TokenDefinition>& f) {
  f.Base<RuntimeBase>()
      .Field("displayName", &TokenDefinition::displayName)
      .Field("icon", &TokenDefinition::icon)
      .Field("categoryId", &TokenDefinition::categoryId)
      .Field("lineButton", &TokenDefinition::lineButton)
      .Field("libraryButton", &TokenDefinition::libraryButton);
}

void TokenDefinition::Evaluate(EvaluationContext&, const Token&) const {
  throw Engine::Error("This token should not be evaluated");
}

void TokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  if (const RuleValue* value = token.Constant())
    code.Constant(*value);
  else
    code.Evaluate();
}

TokenPtr TokenDefinition::CreateToken() const { return std::make_shared<SimpleToken>(*this, displayName); }

std::vector<TokenPtr> TokenDefinition::CreatePossibleTokens(ITokenFactory&) const { return {CreateToken()}; }

}  // namespace Kelbo

#include "RuleSystem/TokenDefinition.h"

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Foundation/ObjectID.h"

namespace Kelbo {

void TokenDefinition::Describe(Engine::Fields<TokenDefinition>& f) {
  f.Base<RuntimeBase>()
      .Field("icon", &TokenDefinition::icon)
      .Field("categoryId", &TokenDefinition::categoryId)
      .Field("lineButton", &TokenDefinition::lineButton)
      .Field("libraryButton", &TokenDefinition::libraryButton);
}

std::vector<TokenPtr> TokenDefinition::CreatePossibleTokens(ITokenFactory&) const { return {CreateToken()}; }

}  // namespace Kelbo

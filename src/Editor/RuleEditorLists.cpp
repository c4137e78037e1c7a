#include "Editor/RuleEditorLists.h"

#include "Engine/Core/Fields.h"
#include "RuleSystem/TokenDefinition.h"

namespace Kelbo {

void TokenOrderSet::Describe(Engine::Fields<TokenOrderSet>& f) {
  f.Base<Engine::Asset>().Field("tokens", &TokenOrderSet::tokens);
}

}  // namespace Kelbo

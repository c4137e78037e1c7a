#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterReferenceTokens(Vocabulary&) {}

}  // namespace Kelbo

#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterTextTokens(Vocabulary&) {}

}  // namespace Kelbo

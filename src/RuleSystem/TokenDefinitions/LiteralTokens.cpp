#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterLiteralTokens(Vocabulary&) {}

}  // namespace Kelbo

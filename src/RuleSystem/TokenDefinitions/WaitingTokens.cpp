#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterWaitingTokens(Vocabulary&) {}

}  // namespace Kelbo

#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterControlTokens(Vocabulary&) {}

}  // namespace Kelbo

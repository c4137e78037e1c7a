#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterListTokens(Vocabulary&) {}

}  // namespace Kelbo

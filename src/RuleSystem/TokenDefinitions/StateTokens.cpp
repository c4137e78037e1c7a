#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterStateTokens(Vocabulary&) {}

}  // namespace Kelbo

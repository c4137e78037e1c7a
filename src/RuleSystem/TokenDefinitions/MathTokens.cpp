#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterMathTokens(Vocabulary&) {}

}  // namespace Kelbo

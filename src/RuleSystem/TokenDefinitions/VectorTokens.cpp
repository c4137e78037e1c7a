#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterVectorTokens(Vocabulary&) {}

}  // namespace Kelbo

#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterAnimationTokens(Vocabulary&) {}

}  // namespace Kelbo

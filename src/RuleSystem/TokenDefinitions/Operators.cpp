#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {

void RegisterOperators(Vocabulary&) {}

}  // namespace Kelbo

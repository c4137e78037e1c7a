#include "Catch/Buildings/Bridge.h"

namespace Kelbo {

void Bridge::Describe(Engine::Fields<Bridge>& f) { f.Base<Building>(); }

}  // namespace Kelbo

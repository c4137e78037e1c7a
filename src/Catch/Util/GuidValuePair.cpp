/*
 * Describes the guid and the value by name for Engine::Fields.
 */
#include "Catch/Util/GuidValuePair.h"

#include "Engine/Core/Fields.h"

namespace Kelbo {

void GuidValuePair::Describe(Engine::Fields<GuidValuePair>& f) {
  f.Field("guid", &GuidValuePair::guid).Field("value", &GuidValuePair::value);
}

}  // namespace Kelbo

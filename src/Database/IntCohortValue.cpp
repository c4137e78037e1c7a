/*
 * Describes the default number as a field of the asset.
 */
#include "Database/IntCohortValue.h"

#include "Engine/Core/Fields.h"

namespace Kelbo {

void IntCohortValue::Describe(Engine::Fields<IntCohortValue>& f) {
  f.Field("defaultValue", &IntCohortValue::defaultValue);
}

}  // namespace Kelbo

/*
 * Describes maxSize, which ScriptableCache hands to its Cache in OnLoaded.
 */
#include "Foundation/Cache.h"

#include "Engine/Core/Fields.h"

namespace Kelbo {

void ScriptableCacheBase::Describe(Engine::Fields<ScriptableCacheBase>& f) {
  f.Field("maxSize", &ScriptableCacheBase::maxSize);
}

}  // namespace Kelbo

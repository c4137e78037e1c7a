/*
 * Describes a theme as the fields of its ObjectID plus its identifier.
 */
#include "Tables/Theme.h"

#include "Engine/Core/Fields.h"

namespace Kelbo {

void Theme::Describe(Engine::Fields<Theme>& f) { f.Base<ObjectID>().Field("identifier", &Theme::identifier); }

}  // namespace Kelbo

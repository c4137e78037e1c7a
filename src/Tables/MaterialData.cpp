/*
 * Describes a pickable material: the fields of RuntimeBase come first, then its name, picture,
 * material and brightness.
 */
#include "Tables/MaterialData.h"

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void MaterialData::Describe(Engine::Fields<MaterialData>& f) {
  f.Base<RuntimeBase>()
      .Field("displayName", &MaterialData::displayName)
      .Field("icon", &MaterialData::icon)
      .Field("material", &MaterialData::material)
      .Field("light", &MaterialData::light);
}

}  // namespace Kelbo

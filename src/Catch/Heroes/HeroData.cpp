#include "Catch/Heroes/HeroData.h"

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void HeroData::Describe(Engine::Fields<HeroData>& f) {
  f.Field("guid", &HeroData::guid)
      .Field("heroName", &HeroData::heroName)
      .Field("icon", &HeroData::icon)
      .Field("quality", &HeroData::quality);
}

}  // namespace Kelbo

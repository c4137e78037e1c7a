#include "Tables/RegisterTables.h"

#include "Engine/Assets/AssetStore.h"
#include "Tables/AudioLibrary.h"
#include "Tables/ColorLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/IconLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/MenuButtonLibrary.h"
#include "Tables/TierLibrary.h"

namespace Kelbo {

void RegisterTables(Engine::AssetStore& assets) {
  assets.DeclareSingles<AudioLibrary, ColorLibrary, EffectsLibrary, IconLibrary>();
  assets.RegisterKind<ColorData>("ColorData");
  assets.RegisterKind<EffectAsset>("EffectAsset");
  assets.RegisterKind<MaterialData>("MaterialData");
  assets.RegisterKind<MenuButtonData>("MenuButtonData");
  assets.RegisterKind<MenuButtonLibrary>("MenuButtonLibrary");
  assets.RegisterKind<TierLibrary>("TierLibrary");
}

}  // namespace Kelbo

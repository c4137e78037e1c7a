/*
 * Registers the table classes with the asset store, each under a text name. Libraries and the
 * entries they share by pointer, such as ColorData in ColorLibrary, are registered separately.
 */
#include "Tables/RegisterTables.h"

#include "Engine/Assets/AssetStore.h"
#include "Tables/AudioLibrary.h"
#include "Tables/ColorLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/MenuButtonLibrary.h"
#include "Tables/TierLibrary.h"

namespace Kelbo {

void RegisterTables(Engine::AssetStore& assets) {
  assets.RegisterKind<AudioLibrary>("AudioLibrary");
  assets.RegisterKind<ColorData>("ColorData");
  assets.RegisterKind<ColorLibrary>("ColorLibrary");
  assets.RegisterKind<EffectAsset>("EffectAsset");
  assets.RegisterKind<EffectsLibrary>("EffectsLibrary");
  assets.RegisterKind<MaterialData>("MaterialData");
  assets.RegisterKind<MenuButtonData>("MenuButtonData");
  assets.RegisterKind<MenuButtonLibrary>("MenuButtonLibrary");
  // TierData needs no line of its own here: the library holds its tiers by value.
  assets.RegisterKind<TierLibrary>("TierLibrary");
}

}  // namespace Kelbo

#include "Editor/RegisterEditor.h"

#include <cmath>

#include "Behaviours/SkinKinds.h"
#include "Editor/FirstWorlds.h"
#include "Editor/PaletteData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/Sprite.h"
#include "Runtime/Entity.h"
#include "Runtime/LevelBuilderBase.h"
#include "Tables/AudioLibrary.h"

namespace Kelbo {
namespace {

// A cross, for what takes things away.
std::shared_ptr<Engine::Sprite> PaintEraser() {
  constexpr int size = 96;
  constexpr float arm = 30, width = 6;
  const auto picture = std::make_shared<Engine::Texture>(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const float right = float(x) - size / 2.0f, up = float(y) - size / 2.0f;
      const float along = std::max(std::abs(right), std::abs(up)) - arm;
      const float beside = std::abs(std::abs(right) - std::abs(up)) * 0.7f - width;
      Engine::Color color = Engine::InterfaceTheme::Get().danger;
      color.a = Engine::Clamp(0.5f - std::max(along, beside), 0.0f, 1.0f);
      picture->SetPixel(x, y, color.ToColor32());
    }
  return std::make_shared<Engine::Sprite>(picture);
}

// Whatever stands in a world can be placed; elements of the screen have other looks.
void RegisterPalette(Engine::AssetStore& assets) {
  EntityPaletteData& palette = *assets.Get<EntityPaletteData>();
  for (const auto& skin : assets.All<SkinProperty>()) palette.requiredProperties.push_back(skin);
  // One hears that it stands.
  const auto placed = assets.Get<AudioLibrary>()->GetAudio(AudioLibrary::AssetType::Sound, "Land");
  for (const auto& prototype : assets.All<Entity>())
    if (!prototype->spawnClip) prototype->spawnClip = placed;
  // Portals come with the worlds that they join; one placed by hand would lead nowhere.
  assets.Get<Entity>("Portal")->SetHidden(true);
  palette.deleteEntityPlaceholder = assets.Declare<Entity>("Eraser", [&](Entity& eraser) {
    eraser.guid = "4d6e0c1b-6b0e-4a39-8c1f-8d6f0f4f2f11";
    eraser.entityName = "Eraser";
    eraser.SetIcon(PaintEraser());
  });
}

void RegisterErasers(Engine::AssetStore& assets) {
  const auto eraser = assets.Get<EntityPaletteData>()->deleteEntityPlaceholder->GetIcon();
  for (const auto& piece : assets.Get<ErasingPieces>()->pieces) piece->icon = eraser;
}

}  // namespace

void RegisterEditor(Engine::AssetStore& assets) {
  if (assets.Get<EntityPaletteData>()->deleteEntityPlaceholder) return;
  RegisterFirstWorlds(assets);
  RegisterPalette(assets);
  RegisterErasers(assets);
}

}  // namespace Kelbo

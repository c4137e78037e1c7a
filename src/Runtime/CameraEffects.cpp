#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/Texture.h"
#include "Runtime/CameraManager.h"

namespace Kelbo {

void CameraFilterPreset::Describe(Engine::Fields<CameraFilterPreset>& f) {
  f.Field("name", &CameraFilterPreset::name)
      .Field("guid", &CameraFilterPreset::guid)
      .Field("icon", &CameraFilterPreset::icon)
      .Field("lutTexture", &CameraFilterPreset::lutTexture);
}

void CameraFilterPresetSO::Describe(Engine::Fields<CameraFilterPresetSO>& f) {
  f.Base<Engine::Asset>().Field("presets", &CameraFilterPresetSO::presets);
}

const CameraFilterPreset* CameraFilterPresetSO::GetFilter(std::string_view guid) const {
  for (const CameraFilterPreset& preset : presets)
    if (preset.guid == guid) return &preset;
  return nullptr;
}

CameraEffects::CameraEffects() : filterPresets(Engine::App::Current().assets.Get<CameraFilterPresetSO>()) {}

void CameraEffects::ApplyEffect(const VisualEffectData& effect) {
  const CameraFilterPreset* preset = filterPresets->GetFilter(effect.filter);
  Engine::RenderWorld::Get().grading.lookup = preset ? preset->lutTexture : nullptr;
}

void CameraEffects::ClearEffect() { Engine::RenderWorld::Get().grading.lookup = nullptr; }

void CameraEffects::ApplyColorAdjustments(const ColorAdjustmentsData& data) {
  auto& grading = Engine::RenderWorld::Get().grading;
  grading.adjusts = true;
  grading.postExposure = data.postExposure;
  grading.contrast = data.contrast;
  grading.filter = data.colorFilter;
  grading.hueShift = data.hueShift;
  grading.saturation = data.saturation;
}

void CameraEffects::ClearColorAdjustments() { Engine::RenderWorld::Get().grading.adjusts = false; }

}  // namespace Kelbo

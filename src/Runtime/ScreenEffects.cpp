#include "Runtime/ScreenEffects.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"

namespace Kelbo {
namespace {

CameraManager* FindCamera() { return StateOf<CameraManagerReference>()->Reference().Get(); }

void ShowSpeedlines(bool show) {
  if (auto* pass = Engine::RenderWorld::Get().FindScreenPass("AnimeSpeedLines")) pass->enabled = show;
}

}  // namespace

void ScreenEffect::Initialize(float startTime, std::string assetGuid) {
  _startTime = startTime;
  _assetGuid = std::move(assetGuid);
}

void ScreenEffectCameraShake::StartEffect() {
  if (CameraManager* camera = FindCamera()) camera->SetShake(duration, amplitude, frequency);
}
void ScreenEffectCameraShake::StopEffect() {
  if (CameraManager* camera = FindCamera()) camera->ClearShake();
}

void ScreenEffectSpeedlines::StartEffect() { ShowSpeedlines(true); }
void ScreenEffectSpeedlines::StopEffect() { ShowSpeedlines(false); }

void ScreenEffectAsset::Describe(Engine::Fields<ScreenEffectAsset>& f) {
  f.Base<Engine::Asset>()
      .Field("title", &ScreenEffectAsset::title)
      .Field("guid", &ScreenEffectAsset::guid)
      .Field("template", &ScreenEffectAsset::effectTemplate)
      .Field("thumbnail", &ScreenEffectAsset::thumbnail);
}

std::shared_ptr<ScreenEffectAsset> ScreenEffectsLibrary::GetEffectAsset(std::string_view guid) const {
  for (const auto& effect : effects)
    if (effect->guid == guid) return effect;
  Engine::Log::Error("Missing effect in ScreenEffectsLibrary, guid: " + std::string(guid));
  return nullptr;
}

// ---- ScreenEffectsManager

void ScreenEffectsManager::ApplyEffect(const ScreenEffectAsset& asset) {
  const float now = game->GetGame().Now();
  const auto running = std::ranges::find_if(
      _effects, [&](const auto& effect) { return effect && effect->AssetGuid() == asset.guid; });
  if (running != _effects.end()) {
    ScreenEffect& effect = **running;
    const float progress =
        effect.duration == 0 ? 1 : Engine::Clamp01((now - effect.StartTime()) / effect.duration);
    if (progress < restartAfterTimeNormalized) return;
    StopEffect(effect);
  }
  auto& effect = asset.effectTemplate->Instantiate<ScreenEffect>(overlayContainer.Get());
  effect.Initialize(now, asset.guid);
  _effects.emplace_back(&effect);
  effect.StartEffect();
}

void ScreenEffectsManager::StopEffect(ScreenEffect& effect) {
  effect.StopEffect();
  std::erase(_effects, Engine::Ref<ScreenEffect>(&effect));
  effect.Object().Destroy();
}

void ScreenEffectsManager::Clear() {
  std::erase(_effects, nullptr);
  while (!_effects.empty()) StopEffect(*_effects.back());
}

void ScreenEffectsManager::OnUpdate() {
  std::erase(_effects, nullptr);
  const float now = game->GetGame().Now();
  for (size_t i = _effects.size(); i-- > 0;) {
    ScreenEffect& effect = *_effects[i];
    // The time goes back with a checkpoint.
    const bool isDue = effect.StartTime() + effect.duration < now || effect.StartTime() > now;
    if (effect.duration > 0 && isDue) StopEffect(effect);
  }
}

}  // namespace Kelbo

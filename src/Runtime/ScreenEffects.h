#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Scene/Component.h"
#include "Foundation/IDataProvider.h"
#include "Foundation/ScriptableReference.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class GameController;

// Something that covers or shakes the whole screen for a while. As it is, it only
// shows its object.
class ScreenEffect : public Engine::Component {
 public:
  // Seconds of the game; 0 or less: until it is stopped.
  float duration = 0;

  float StartTime() const { return _startTime; }
  const std::string& AssetGuid() const { return _assetGuid; }
  void Initialize(float startTime, std::string assetGuid);
  virtual void StartEffect() {}
  virtual void StopEffect() {}

 private:
  float _startTime = 0;
  std::string _assetGuid;
};

class ScreenEffectOverlay final : public ScreenEffect {};

class ScreenEffectCameraShake final : public ScreenEffect {
 public:
  float amplitude = 1;
  float frequency = 1;
  void StartEffect() override;
  void StopEffect() override;
};

class ScreenEffectSpeedlines final : public ScreenEffect {
 public:
  void StartEffect() override;
  void StopEffect() override;
};

class ScreenEffectAsset final : public Engine::Asset, public IDataProvider {
 public:
  static void Describe(Engine::Fields<ScreenEffectAsset>& f);

  std::string title;
  std::string guid;
  std::shared_ptr<Engine::Template> effectTemplate;
  std::shared_ptr<Engine::Sprite> thumbnail;
  Engine::Color iconColor = Engine::Color::White;

  ThumbnailData Icon() const override { return ThumbnailData(thumbnail, iconColor); }
  std::string Title() const override { return title; }
};

// All that rules can show.
class ScreenEffectsLibrary final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  std::vector<std::shared_ptr<ScreenEffectAsset>> effects;
  // Null, with an error in the log, for an unknown one.
  std::shared_ptr<ScreenEffectAsset> GetEffectAsset(std::string_view guid) const;
};

// Runs screen effects by the time of the game.
class ScreenEffectsManager final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> overlayContainer;
  Engine::Ref<GameController> game;
  // How far an effect must have come, 0 to 1, before it may start again.
  float restartAfterTimeNormalized = 0.5f;

  // One that runs goes on, unless it is far enough to start again.
  void ApplyEffect(const ScreenEffectAsset& asset);
  void StopEffect(ScreenEffect& effect);
  void Clear();

  void OnUpdate() override;

 private:
  std::vector<Engine::Ref<ScreenEffect>> _effects;
};

}  // namespace Kelbo

#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"
#include "Runtime/World.h"
#include "Storage/LevelData.h"
#include "Tables/AudioLibrary.h"

namespace Engine {
class AudioSource;
class Light;
}  // namespace Engine

namespace Kelbo {

class CameraEffects;
class HorizonBuilder;
class LevelBuilderBase;
class LevelType;
class LevelTypeCollection;
class ScreenEffectsManager;

// Plays a world's ambience and music.
class RoomAudio final : public Engine::Component {
 public:
  RoomAudio();

  std::shared_ptr<AudioLibrary> audioLibrary;
  Engine::Ref<Engine::AudioSource> soundAmbience;
  Engine::Ref<Engine::AudioSource> soundMusic;
  // Leaves room for what happens in the game.
  float musicVolume = 0.65f;

  void Configure(const World& world);
  // Another clip plays at once while the sound is on, also after silence.
  void ConfigureSource(Engine::AudioSource& source, std::string_view clipName, AudioLibrary::AssetType type,
                       float volume);
  void Stop();
  void Pause();
  void Resume();

 private:
  bool _isOn = false;
};

// Holds the open game's worlds and shows one of them. The editor and its test
// play share one.
class RoomManager final : public Engine::Component {
 public:
  using Worlds = std::vector<std::shared_ptr<World>>;
  RoomManager();

  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> roomTransform;
  Engine::Ref<CameraEffects> effects;
  Engine::Ref<ScreenEffectsManager> screenEffects;
  std::vector<Engine::Ref<LevelBuilderBase>> levelBuilders;
  // For kinds without a builder of their own.
  Engine::Ref<LevelBuilderBase> defaultLevelBuilder;
  Engine::Ref<HorizonBuilder> horizonBuilder;
  Engine::Ref<RoomAudio> audio;
  Engine::Ref<Engine::Light> directionalLight;
  std::shared_ptr<LevelTypeCollection> levelTypeCollection;

  Engine::Event<World&> onWorldDeleted;

  // ---- Loading, in two phases
  std::shared_ptr<LevelBase> CreateLevel(const LevelData& data, RuntimeLibrary& library);
  void CreateWorlds(const std::vector<WorldData>& data);
  void CreateView(const ViewData& data) { _view.Initialize(data); }
  // The start world becomes current, or else the game's first one.
  void ReadFrom(const std::vector<WorldData>& data, RuntimeLibrary& library, std::string_view startWorldGuid);
  void ReadFrom(const ViewData& data, RuntimeLibrary& library) { _view.ReadFrom(data, library); }

  // ---- Worlds
  const Worlds& GetWorlds() const { return _worlds; }
  // Null where there is none.
  std::shared_ptr<World> GetWorld(std::string_view guid) const;
  // By the cell on the game's grid.
  std::shared_ptr<World> GetWorldAtPosition(Engine::Vector3 position) const;
  // Where a game begins: the nearest to the middle of the grid. Null without worlds.
  std::shared_ptr<World> GetFirstWorld() const;
  View& GetView() { return _view; }
  void AddWorld(std::shared_ptr<World> world);
  // All of them at once. The current one may be gone.
  void ReplaceWorlds(Worlds worlds);
  void RemoveWorld(const std::shared_ptr<World>& world);
  // Takes the place of the world with the same GUID, if there is one.
  void SaveWorld(std::shared_ptr<World> world);

  // ---- The current world
  const std::shared_ptr<World>& CurrentWorld() const { return _currentWorld; }
  // Null before the first world.
  LevelBuilderBase* CurrentBuilder() const { return _currentBuilder.Get(); }
  // Binds its builder, but shows nothing.
  void SetWorld(std::shared_ptr<World> world);
  void RenderWorld(std::shared_ptr<World> world);
  void ClearWorld();
  void ChangeWorld(std::shared_ptr<World> world);
  void RebuildLevel();

  // ---- How it looks and sounds
  void UpdateAudio(const World& world);
  // Its first camera filter, if it has one.
  void UpdateFilter(const World& world);
  void ToggleShadows(bool enable);
  // From 0, dark, to 1, the scene's own light.
  void SetAmbientLightIntensity(float intensity);

  void OnCreated() override;
  void OnDestroyed() override;

 private:
  LevelBuilderBase* GetLevelBuilder(const LevelType& levelType) const;

  Worlds _worlds;
  View _view;
  std::shared_ptr<World> _currentWorld;
  Engine::Ref<LevelBuilderBase> _currentBuilder;
  Engine::Color _ambientSky, _ambientEquator, _ambientGround;  // the scene's own
};

}  // namespace Kelbo

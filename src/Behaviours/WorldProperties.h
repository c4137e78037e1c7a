#pragma once

#include <memory>
#include <string_view>

#include "Behaviours/ParameterSetup.h"
#include "Runtime/PropertyFor.h"
#include "Runtime/WorldSettings.h"

// How a world looks, sounds and is made: what its world entity says. Each kind sets
// up the world that is current whenever its values change.
namespace Kelbo {

class LevelBase;
class RoomManager;

// Declares the kinds of this file.
void RegisterWorldProperties(Engine::AssetStore& assets);

// Whether it changes anything in a world with such a level.
bool HasEffectIn(const Property& property, const LevelBase& level);

class InstancePropertyWorldBase : public InstanceProperty {
 public:
  void ApplyPropertyState(const PropertyState& state) override;
  void OnParameterUpdated() override { ApplyToWorld(); }

 protected:
  // There is a current world.
  virtual void Apply(RoomManager& rooms) = 0;

 private:
  void ApplyToWorld();
};

// ---- Sound

void AmbientSounds(AudioParameterType& type);
void MusicPieces(AudioParameterType& type);

struct WorldAudioSettings {
  SharedSetting<Engine::AudioClip> audioClip{"audioClip", "Sound", AmbientSounds};
  Setting<Number> volume{"volume", "Loudness", NumberBetween(0, 1, 0.5f)};
  // Until a maker chooses, the world keeps the music that it came with.
  SharedSetting<Engine::AudioClip> music{"music", "Music", MusicPieces};
};
class InstancePropertyWorldAudio final : public InstancePropertyWorldBase, public WorldAudioSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldAudio final : public PropertyFor<InstancePropertyWorldAudio, WorldAudioSettings>,
                                 public IWorldAudio {
 public:
  PropertyWorldAudio();

  void SetAmbientSound(PropertyState& state, std::string_view clipName, float volume) const override;
  // It is heard while it is edited.
  void PrepareForEdit() override;
  void CleanAfterEdit() override;
};

// ---- Colours of the picture

struct WorldFilterSettings {
  SharedSetting<CameraFilterParameterType> filter{"filter", "Filter"};
  Setting<bool> isUsingCustomFilter{"isUsingCustomFilter", "Mix my own", Switch(false)};
  Setting<Number> postExposure{"postExposure", "Brightness", NumberBetween(-3, 3, 0)};
  Setting<Number> contrast{"contrast", "Contrast", NumberBetween(-100, 100, 0)};
  Setting<ColorData> color{"color", "Colour", ColorNamed("white")};
  Setting<Number> hue{"hue", "Rainbow shift", NumberBetween(-180, 180, 0)};
  Setting<Number> saturation{"saturation", "Colourful", NumberBetween(-100, 100, 0)};
};
class InstancePropertyWorldFilter final : public InstancePropertyWorldBase, public WorldFilterSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldFilter final : public PropertyFor<InstancePropertyWorldFilter, WorldFilterSettings> {
 public:
  PropertyWorldFilter();
};

// ---- Horizon

// The materials of one family, such as "sky/".
struct Materials {
  const char* family;
  const char* usual;
  void operator()(MaterialParameterType& type) const;
};

struct WorldHorizonSettings {
  Setting<MaterialData> horizon{"horizon", "Made of", Materials{"horizon/", "grass"}};
  Setting<Number> height{"height", "Height", NumberBetween(-20, 20, 0)};
};
class InstancePropertyWorldHorizon final : public InstancePropertyWorldBase, public WorldHorizonSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldHorizon final : public PropertyFor<InstancePropertyWorldHorizon, WorldHorizonSettings>,
                                   public IWorldHorizon {
 public:
  PropertyWorldHorizon();

  void SetHorizon(PropertyState& state, const HorizonSettings& settings) const override;
  std::shared_ptr<MaterialData> GetDefaultHorizon() const override;
};

// ---- Light

struct WorldLightSettings {
  Setting<Number> direction{"direction", "Comes from", NumberBetween(0, 360, 330)};
  Setting<Number> intensity{"intensity", "Brightness", NumberBetween(0, 2, 1)};
  Setting<ColorData> color{"color", "Colour", ColorNamed("white")};
  Setting<Number> ambientIntensity{"ambientIntensity", "Light in the shade", NumberBetween(0, 1, 1)};
  Setting<bool> renderShadows{"renderShadows", "Shadows", Switch(true)};
};
class InstancePropertyWorldLight final : public InstancePropertyWorldBase, public WorldLightSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldLight final : public PropertyFor<InstancePropertyWorldLight, WorldLightSettings> {
 public:
  PropertyWorldLight();
};

// ---- Tells rules where on the game's grid the world lies

struct WorldMetadataSettings {
  Setting<Engine::Vector3> location{"location", "Place", [](auto& type) { type.isReadOnly = true; }};
};
class InstancePropertyWorldMetadata final : public InstanceProperty, public WorldMetadataSettings {
  void StartProperty(Game& game) override;
};
class PropertyWorldMetadata final : public PropertyFor<InstancePropertyWorldMetadata, WorldMetadataSettings> {
 public:
  PropertyWorldMetadata();
};

// ---- Whether characters can find their way

struct WorldNavMeshSettings {
  SharedSetting<bool> generate{"generate", "Find paths", Switch(true)};
};
class InstancePropertyWorldNavMesh final : public InstancePropertyWorldBase, public WorldNavMeshSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldNavMesh final : public PropertyFor<InstancePropertyWorldNavMesh, WorldNavMeshSettings> {
 public:
  PropertyWorldNavMesh();
};

// ---- Of levels that are built by chance

struct WorldSeedSettings {
  SharedSetting<Number> seed{"seed", "Number", NumberBetween(0, 1000, 0)};
};
class InstancePropertyWorldSeed final : public InstancePropertyWorldBase, public WorldSeedSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldSeed final : public PropertyFor<InstancePropertyWorldSeed, WorldSeedSettings>,
                                public IWorldSeed {
 public:
  PropertyWorldSeed();
  void SetSeed(PropertyState& state, int number) const override { seed.In(state).Set(Number(number)); }
};

// ---- Sky

struct WorldSkySettings {
  Setting<MaterialData> sky{"sky", "Sky", Materials{"sky/", "day"}};
  Setting<bool> isUsingCustomColors{"isUsingCustomColors", "Mix my own", Switch(false)};
  Setting<ColorData> colorTop{"colorTop", "High up", ColorNamed("blue")};
  Setting<ColorData> colorBottom{"colorBottom", "Low down", ColorNamed("white")};
};
class InstancePropertyWorldSky final : public InstancePropertyWorldBase, public WorldSkySettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldSky final : public PropertyFor<InstancePropertyWorldSky, WorldSkySettings> {
 public:
  PropertyWorldSky();

  // As somebody builds a world: the sunlight becomes that of the sky, unless it was changed.
  void UpdateInstance(const Instance& instance, const PropertyState& state) override;
};

// ---- How a top-down level is dressed

void AllThemes(ThemeParameterType& type);

struct WorldThemeSettings {
  SharedSetting<Theme> theme{"theme", "Style", AllThemes};
};
class InstancePropertyWorldTheme final : public InstancePropertyWorldBase, public WorldThemeSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldTheme final : public PropertyFor<InstancePropertyWorldTheme, WorldThemeSettings>,
                                 public IWorldTheme {
 public:
  PropertyWorldTheme();

  void SetTheme(PropertyState& state, std::string_view identifier) const override;
};

// ---- Whether one can fall off the level's edge

struct WorldWallsSettings {
  SharedSetting<bool> wallsEnabled{"wallsEnabled", "Walls"};
};
class InstancePropertyWorldWalls final : public InstancePropertyWorldBase, public WorldWallsSettings {
  void Apply(RoomManager& rooms) override;
};
class PropertyWorldWalls final : public PropertyFor<InstancePropertyWorldWalls, WorldWallsSettings>,
                                 public IWorldWalls {
 public:
  PropertyWorldWalls();

  void SetWallsEnabled(PropertyState& state, bool enabled) const override;
};

// ---- An entity that is a world has the settings that every world needs

class InstancePropertyWorld final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorld>& f);

 private:
  Engine::Ref<InstancePropertyWorldFilter> _worldFilter;
  Engine::Ref<InstancePropertyWorldTheme> _worldTheme;
  Engine::Ref<InstancePropertyWorldHorizon> _worldHorizon;
  Engine::Ref<InstancePropertyWorldAudio> _worldAudio;
  Engine::Ref<InstancePropertyWorldWalls> _worldWalls;
  Engine::Ref<InstancePropertyWorldLight> _worldLight;
  Engine::Ref<InstancePropertyWorldMetadata> _worldMetadata;
};
class PropertyWorld final : public PropertyFor<InstancePropertyWorld> {
 public:
  PropertyWorld();
};

}  // namespace Kelbo

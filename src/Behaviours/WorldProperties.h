#pragma once

#include <memory>
#include <string>

#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Runtime/WorldSettings.h"

namespace Engine {
class AssetStore;
class AudioClip;
}  // namespace Engine

// How a world looks, sounds and is made: what its world entity says. Each kind sets
// up the world that is current whenever its values change.
namespace Kelbo {

class AudioParameterType;
class BoolParameterType;
class CameraFilterParameterType;
class ColorData;
class ColorParameterType;
class LevelBase;
class MaterialData;
class MaterialParameterType;
class NumberParameterType;
class RoomManager;
class Theme;
class ThemeParameterType;
class VectorParameterType;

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

class InstancePropertyWorldAudio final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldAudio>& f);

 private:
  void Apply(RoomManager& rooms) override;
  std::shared_ptr<Engine::AudioClip> _audioClip, _music;
  InstanceParameter<Number> _volume;
};
class PropertyWorldAudio final : public PropertyOf<PropertyWorldAudio, InstancePropertyWorldAudio>,
                                 public IWorldAudio {
 public:
  static void Describe(Engine::Fields<PropertyWorldAudio>& f);
  PropertyWorldAudio();

  void SetAmbientSound(PropertyState& state, std::string_view clipName, float volume) const override;
  // It is heard while it is edited.
  void PrepareForEdit() override;
  void CleanAfterEdit() override;

 private:
  std::shared_ptr<AudioParameterType> _audioClip, _music;
  std::shared_ptr<NumberParameterType> _volume;
};

class InstancePropertyWorldFilter final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldFilter>& f);

 private:
  void Apply(RoomManager& rooms) override;
  std::string _filter;
  InstanceParameter<bool> _isUsingCustomFilter;
  InstanceParameter<Number> _postExposure, _contrast, _hue, _saturation;
  InstanceParameter<std::shared_ptr<ColorData>> _color;
};
class PropertyWorldFilter final : public PropertyOf<PropertyWorldFilter, InstancePropertyWorldFilter> {
 public:
  static void Describe(Engine::Fields<PropertyWorldFilter>& f);
  PropertyWorldFilter();

 private:
  std::shared_ptr<CameraFilterParameterType> _filter;
  std::shared_ptr<BoolParameterType> _isUsingCustomFilter;
  std::shared_ptr<NumberParameterType> _postExposure, _contrast, _hue, _saturation;
  std::shared_ptr<ColorParameterType> _color;
};

class InstancePropertyWorldHorizon final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldHorizon>& f);

 private:
  void Apply(RoomManager& rooms) override;
  InstanceParameter<std::shared_ptr<MaterialData>> _horizon;
  InstanceParameter<Number> _height;
};
class PropertyWorldHorizon final : public PropertyOf<PropertyWorldHorizon, InstancePropertyWorldHorizon>,
                                   public IWorldHorizon {
 public:
  static void Describe(Engine::Fields<PropertyWorldHorizon>& f);
  PropertyWorldHorizon();

  void SetHorizon(PropertyState& state, const HorizonSettings& settings) const override;
  std::shared_ptr<MaterialData> GetDefaultHorizon() const override;

 private:
  std::shared_ptr<MaterialParameterType> _horizon;
  std::shared_ptr<NumberParameterType> _height;
};

class InstancePropertyWorldLight final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldLight>& f);

 private:
  void Apply(RoomManager& rooms) override;
  InstanceParameter<Number> _direction, _intensity, _ambientIntensity;
  InstanceParameter<std::shared_ptr<ColorData>> _color;
  InstanceParameter<bool> _renderShadows;
};
class PropertyWorldLight final : public PropertyOf<PropertyWorldLight, InstancePropertyWorldLight> {
 public:
  static void Describe(Engine::Fields<PropertyWorldLight>& f);
  PropertyWorldLight();

 private:
  std::shared_ptr<NumberParameterType> _direction, _intensity, _ambientIntensity;
  std::shared_ptr<ColorParameterType> _color;
  std::shared_ptr<BoolParameterType> _renderShadows;
};

// Tells rules where on the game's grid the world lies.
class InstancePropertyWorldMetadata final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldMetadata>& f);
  void StartProperty(Game& game) override;

 private:
  InstanceParameter<Engine::Vector3> _location;
};
class PropertyWorldMetadata final : public PropertyOf<PropertyWorldMetadata, InstancePropertyWorldMetadata> {
 public:
  static void Describe(Engine::Fields<PropertyWorldMetadata>& f);
  PropertyWorldMetadata();

 private:
  std::shared_ptr<VectorParameterType> _location;
};

// Whether characters can find their way.
class InstancePropertyWorldNavMesh final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldNavMesh>& f);

 private:
  void Apply(RoomManager& rooms) override;
  bool _generate = false;
};
class PropertyWorldNavMesh final : public PropertyOf<PropertyWorldNavMesh, InstancePropertyWorldNavMesh> {
 public:
  static void Describe(Engine::Fields<PropertyWorldNavMesh>& f);
  PropertyWorldNavMesh();

 private:
  std::shared_ptr<BoolParameterType> _generate;
};

// Of levels that are built by chance.
class InstancePropertyWorldSeed final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldSeed>& f);

 private:
  void Apply(RoomManager& rooms) override;
  Number _seed;
};
class PropertyWorldSeed final : public PropertyOf<PropertyWorldSeed, InstancePropertyWorldSeed> {
 public:
  static void Describe(Engine::Fields<PropertyWorldSeed>& f);
  PropertyWorldSeed();

  void SetSeed(PropertyState& state, int seed) const;

 private:
  std::shared_ptr<NumberParameterType> _seed;
};

class InstancePropertyWorldSky final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldSky>& f);

 private:
  void Apply(RoomManager& rooms) override;
  InstanceParameter<std::shared_ptr<MaterialData>> _sky;
  InstanceParameter<bool> _isUsingCustomColors;
  InstanceParameter<std::shared_ptr<ColorData>> _colorTop, _colorBottom;
};
class PropertyWorldSky final : public PropertyOf<PropertyWorldSky, InstancePropertyWorldSky> {
 public:
  static void Describe(Engine::Fields<PropertyWorldSky>& f);
  PropertyWorldSky();

 private:
  std::shared_ptr<MaterialParameterType> _sky;
  std::shared_ptr<BoolParameterType> _isUsingCustomColors;
  std::shared_ptr<ColorParameterType> _colorTop, _colorBottom;
};

// How a top-down level is dressed.
class InstancePropertyWorldTheme final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldTheme>& f);

 private:
  void Apply(RoomManager& rooms) override;
  std::shared_ptr<Theme> _theme;
};
class PropertyWorldTheme final : public PropertyOf<PropertyWorldTheme, InstancePropertyWorldTheme>,
                                 public IWorldTheme {
 public:
  static void Describe(Engine::Fields<PropertyWorldTheme>& f);
  PropertyWorldTheme();

  void SetTheme(PropertyState& state, std::string_view identifier) const override;

 private:
  std::shared_ptr<ThemeParameterType> _theme;
};

// Whether one can fall off the level's edge.
class InstancePropertyWorldWalls final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<InstancePropertyWorldWalls>& f);

 private:
  void Apply(RoomManager& rooms) override;
  bool _wallsEnabled = false;
};
class PropertyWorldWalls final : public PropertyOf<PropertyWorldWalls, InstancePropertyWorldWalls>,
                                 public IWorldWalls {
 public:
  static void Describe(Engine::Fields<PropertyWorldWalls>& f);
  PropertyWorldWalls();

  void SetWallsEnabled(PropertyState& state, bool enabled) const override;

 private:
  std::shared_ptr<BoolParameterType> _wallsEnabled;
};

// An entity that is a world has the settings that every world needs.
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
class PropertyWorld final : public PropertyOf<PropertyWorld, InstancePropertyWorld> {
 public:
  PropertyWorld();
};

}  // namespace Kelbo

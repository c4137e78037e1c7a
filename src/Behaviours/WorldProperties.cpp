#include "Behaviours/WorldProperties.h"

#include "Behaviours/ParameterSetup.h"
#include "Engine/Rendering/Light.h"
#include "Foundation/Collections.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Levels.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RoomManager.h"
#include "Tables/ColorLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/Theme.h"

namespace Kelbo {
namespace {

Engine::App& App() { return Engine::App::Current(); }

RoomManager* FindRooms() { return App().assets.Get<RoomManagerReference>()->Reference().Get(); }

template <class TType>
auto& ValueOf(PropertyState& state, const TType& type) {
  return dynamic_cast<ParameterValue<typename TType::ValueType>&>(*state.GetParameter(type));
}

// What is shown anew only shows a change.
template <class T>
void Change(RoomManager& rooms, T& setting, const T& wanted) {
  if (setting == wanted) return;
  setting = wanted;
  rooms.RenderWorld(rooms.CurrentWorld());
}

// The materials of one family.
auto MaterialOf(std::string family, std::string usual) {
  return [=](MaterialParameterType& type) {
    for (const auto& material : App().assets.All<MaterialData>())
      if (material->name.starts_with(family)) type.materials.push_back(material);
    type.defaultValue = App().assets.Find<MaterialData>(family + usual);
    if (!type.defaultValue) type.defaultValue = FirstOrDefault(type.materials, nullptr);
    type.isPerInstance = true;
  };
}

}  // namespace

template <class... Levels>
static bool IsAny(const LevelBase& level) {
  return (... || dynamic_cast<const Levels*>(&level));
}

bool HasEffectIn(const Property& property, const LevelBase& level) {
  if (dynamic_cast<const PropertyWorldWalls*>(&property)) return IsAny<VoxelLevel, TopDownLevel>(level);
  if (dynamic_cast<const PropertyWorldHorizon*>(&property)) return IsAny<ILevelWithHorizon>(level);
  if (dynamic_cast<const PropertyWorldTheme*>(&property)) return IsAny<TopDownLevel>(level);
  if (dynamic_cast<const PropertyWorldSeed*>(&property)) return IsAny<ILevelWithSeed>(level);
  return true;
}

void InstancePropertyWorldBase::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  ApplyToWorld();
}
void InstancePropertyWorldBase::ApplyToWorld() {
  if (RoomManager* rooms = FindRooms(); rooms && rooms->CurrentWorld()) Apply(*rooms);
}

// ---- Sound

void PropertyWorldAudio::Describe(Engine::Fields<PropertyWorldAudio>& f) {
  f.Base<Property>()
      .Bind("audioClip", &PropertyWorldAudio::_audioClip)
      .Bind("volume", &PropertyWorldAudio::_volume)
      .Bind("music", &PropertyWorldAudio::_music);
}
void InstancePropertyWorldAudio::Describe(Engine::Fields<InstancePropertyWorldAudio>& f) {
  f.Bind("audioClip", &InstancePropertyWorldAudio::_audioClip)
      .Bind("volume", &InstancePropertyWorldAudio::_volume)
      .Bind("music", &InstancePropertyWorldAudio::_music);
}

PropertyWorldAudio::PropertyWorldAudio() {
  guid = "6e209558-f747-4439-8ead-904e58264bc3";
  handlerName = "World sound";
  description = "What is heard all the time.";
  _audioClip = AddParameter<AudioParameterType>("audioClip", "Sound", [](auto& type) {
    type.audioType = AudioLibrary::AssetType::Ambience;
    type.defaultValue = App().assets.template Get<AudioLibrary>()->noAudioClip;
  });
  _volume = AddParameter<NumberParameterType>("volume", "Loudness", NumberBetween(0, 1, 0.5f));
  // Until a maker chooses, the world keeps the music that it came with.
  _music = AddParameter<AudioParameterType>(
      "music", "Music", [](auto& type) { type.audioType = AudioLibrary::AssetType::Music; });
}

void PropertyWorldAudio::SetAmbientSound(PropertyState& state, std::string_view clipName,
                                         float volume) const {
  const auto library = App().assets.Get<AudioLibrary>();
  ValueOf(state, *_volume).SetWithoutNotify(volume);
  ValueOf(state, *_audioClip).Set(library->GetAudio(_audioClip->audioType, clipName));
}
void PropertyWorldAudio::PrepareForEdit() {
  if (const RoomManager* rooms = FindRooms(); rooms && rooms->audio) rooms->audio->Resume();
}
void PropertyWorldAudio::CleanAfterEdit() {
  if (const RoomManager* rooms = FindRooms(); rooms && rooms->audio) rooms->audio->Stop();
}

void InstancePropertyWorldAudio::Apply(RoomManager& rooms) {
  World& world = *rooms.CurrentWorld();
  world.SetAmbientSound(_audioClip ? _audioClip->name : "", _volume.Value());
  if (_music) world.SetMusic(_music->name);
  rooms.UpdateAudio(world);
}

// ---- Colours of the picture

void PropertyWorldFilter::Describe(Engine::Fields<PropertyWorldFilter>& f) {
  f.Base<Property>()
      .Bind("filter", &PropertyWorldFilter::_filter)
      .Bind("isUsingCustomFilter", &PropertyWorldFilter::_isUsingCustomFilter)
      .Bind("postExposure", &PropertyWorldFilter::_postExposure)
      .Bind("contrast", &PropertyWorldFilter::_contrast)
      .Bind("hue", &PropertyWorldFilter::_hue)
      .Bind("saturation", &PropertyWorldFilter::_saturation)
      .Bind("color", &PropertyWorldFilter::_color);
}
void InstancePropertyWorldFilter::Describe(Engine::Fields<InstancePropertyWorldFilter>& f) {
  f.Bind("filter", &InstancePropertyWorldFilter::_filter)
      .Bind("isUsingCustomFilter", &InstancePropertyWorldFilter::_isUsingCustomFilter)
      .Bind("postExposure", &InstancePropertyWorldFilter::_postExposure)
      .Bind("contrast", &InstancePropertyWorldFilter::_contrast)
      .Bind("hue", &InstancePropertyWorldFilter::_hue)
      .Bind("saturation", &InstancePropertyWorldFilter::_saturation)
      .Bind("color", &InstancePropertyWorldFilter::_color);
}

PropertyWorldFilter::PropertyWorldFilter() {
  guid = "8da3922b-2ff6-415d-bbca-d7a35bac05cf";
  handlerName = "World colours";
  description = "Shows the whole picture in other colours.";
  _filter = AddParameter<CameraFilterParameterType>("filter", "Filter");
  _isUsingCustomFilter = AddParameter<BoolParameterType>("isUsingCustomFilter", "Mix my own", Switch(false));
  _postExposure = AddParameter<NumberParameterType>("postExposure", "Brightness", NumberBetween(-3, 3, 0));
  _contrast = AddParameter<NumberParameterType>("contrast", "Contrast", NumberBetween(-100, 100, 0));
  _color = AddParameter<ColorParameterType>("color", "Colour", ColorNamed("white"));
  _hue = AddParameter<NumberParameterType>("hue", "Rainbow shift", NumberBetween(-180, 180, 0));
  _saturation = AddParameter<NumberParameterType>("saturation", "Colourful", NumberBetween(-100, 100, 0));
}

void InstancePropertyWorldFilter::Apply(RoomManager& rooms) {
  World& world = *rooms.CurrentWorld();
  const bool isCustom = _isUsingCustomFilter.Value();
  world.SetVisualEffects({});
  if (!isCustom) world.SetVisualEffects({{.Version = 0, .filter = _filter}});
  rooms.UpdateFilter(world);
  if (!rooms.effects) return;
  if (!isCustom) return rooms.effects->ClearColorAdjustments();
  rooms.effects->ClearEffect();
  rooms.effects->ApplyColorAdjustments({.postExposure = _postExposure.Value(),
                                        .contrast = _contrast.Value(),
                                        .colorFilter = ColorOf(_color.Value()),
                                        .hueShift = _hue.Value(),
                                        .saturation = _saturation.Value()});
}

// ---- Horizon

void PropertyWorldHorizon::Describe(Engine::Fields<PropertyWorldHorizon>& f) {
  f.Base<Property>()
      .Bind("horizon", &PropertyWorldHorizon::_horizon)
      .Bind("height", &PropertyWorldHorizon::_height);
}
void InstancePropertyWorldHorizon::Describe(Engine::Fields<InstancePropertyWorldHorizon>& f) {
  f.Bind("horizon", &InstancePropertyWorldHorizon::_horizon)
      .Bind("height", &InstancePropertyWorldHorizon::_height);
}

PropertyWorldHorizon::PropertyWorldHorizon() {
  guid = "37c427c4-193c-4012-bbf9-0495e11db8a6";
  handlerName = "Horizon";
  description = "What lies around the level, as far as one can see.";
  _horizon = AddParameter<MaterialParameterType>("horizon", "Made of", MaterialOf("horizon/", "grass"));
  _height = AddParameter<NumberParameterType>("height", "Height", NumberBetween(-20, 20, 0));
}

void PropertyWorldHorizon::SetHorizon(PropertyState& state, const HorizonSettings& settings) const {
  ValueOf(state, *_horizon).Set(settings.horizon);
  ValueOf(state, *_height).Set(settings.height);
}
std::shared_ptr<MaterialData> PropertyWorldHorizon::GetDefaultHorizon() const {
  return _horizon->defaultValue;
}

void InstancePropertyWorldHorizon::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<ILevelWithHorizon*>(rooms.CurrentWorld()->Level().get());
  if (!level) return;
  level->horizon = {_horizon.Value(), _height.Value()};
  if (rooms.horizonBuilder) rooms.horizonBuilder->Rebuild(level->horizon);
}

// ---- Light

void PropertyWorldLight::Describe(Engine::Fields<PropertyWorldLight>& f) {
  f.Base<Property>()
      .Bind("direction", &PropertyWorldLight::_direction)
      .Bind("intensity", &PropertyWorldLight::_intensity)
      .Bind("color", &PropertyWorldLight::_color)
      .Bind("ambientIntensity", &PropertyWorldLight::_ambientIntensity)
      .Bind("renderShadows", &PropertyWorldLight::_renderShadows);
}
void InstancePropertyWorldLight::Describe(Engine::Fields<InstancePropertyWorldLight>& f) {
  f.Bind("direction", &InstancePropertyWorldLight::_direction)
      .Bind("intensity", &InstancePropertyWorldLight::_intensity)
      .Bind("color", &InstancePropertyWorldLight::_color)
      .Bind("ambientIntensity", &InstancePropertyWorldLight::_ambientIntensity)
      .Bind("renderShadows", &InstancePropertyWorldLight::_renderShadows);
}

PropertyWorldLight::PropertyWorldLight() {
  guid = "b5fcb439-aa88-4746-95ec-3d6beb5ce2ab";
  handlerName = "Sunlight";
  description = "How bright it is, and where shadows fall.";
  _direction = AddParameter<NumberParameterType>("direction", "Comes from", NumberBetween(0, 360, 330));
  _intensity = AddParameter<NumberParameterType>("intensity", "Brightness", NumberBetween(0, 2, 1));
  _color = AddParameter<ColorParameterType>("color", "Colour", ColorNamed("white"));
  _ambientIntensity =
      AddParameter<NumberParameterType>("ambientIntensity", "Light in the shade", NumberBetween(0, 1, 1));
  _renderShadows = AddParameter<BoolParameterType>("renderShadows", "Shadows", Switch(true));
}

void InstancePropertyWorldLight::Apply(RoomManager& rooms) {
  if (const auto& sun = rooms.directionalLight) {
    sun->intensity = _intensity.Value();
    sun->color = ColorOf(_color.Value());
    const Engine::Vector3 angles = sun->GetTransform().Euler();
    sun->GetTransform().SetEuler({angles.x, _direction.Value(), angles.z});
  }
  rooms.ToggleShadows(_renderShadows.Value());
  rooms.SetAmbientLightIntensity(_ambientIntensity.Value());
}

// ---- Place on the grid

void PropertyWorldMetadata::Describe(Engine::Fields<PropertyWorldMetadata>& f) {
  f.Base<Property>().Bind("location", &PropertyWorldMetadata::_location);
}
void InstancePropertyWorldMetadata::Describe(Engine::Fields<InstancePropertyWorldMetadata>& f) {
  f.Bind("location", &InstancePropertyWorldMetadata::_location);
}

PropertyWorldMetadata::PropertyWorldMetadata() {
  guid = "90c2fd94-723b-4ed3-96e4-2abd183bd801";
  handlerName = "World place";
  description = "Where this world lies among the game's worlds.";
  _location = AddParameter<VectorParameterType>("location", "Place", [](auto& type) {
    type.isPerInstance = true;
    type.isReadOnly = true;
  });
}

void InstancePropertyWorldMetadata::StartProperty(Game& game) {
  const auto world = game.CurrentWorld();
  if (world) _location.SetValue(Engine::Vector3(float(world->Position().x), float(world->Position().y), 0));
}

// ---- Paths

void PropertyWorldNavMesh::Describe(Engine::Fields<PropertyWorldNavMesh>& f) {
  f.Base<Property>().Bind("generate", &PropertyWorldNavMesh::_generate);
}
void InstancePropertyWorldNavMesh::Describe(Engine::Fields<InstancePropertyWorldNavMesh>& f) {
  f.Bind("generate", &InstancePropertyWorldNavMesh::_generate);
}

PropertyWorldNavMesh::PropertyWorldNavMesh() {
  guid = "65e2318b-a094-44f9-807f-133a39413cce";
  handlerName = "Paths";
  description = "Lets characters find their way around walls.";
  _generate =
      AddParameter<BoolParameterType>("generate", "Find paths", [](auto& type) { type.defaultValue = true; });
}

void InstancePropertyWorldNavMesh::Apply(RoomManager&) {
  if (const auto& rebuilder = App().assets.Get<NavigationRebuilderReference>()->Reference())
    rebuilder->SetRebuildEnabled(_generate);
}

// ---- Levels by chance

void PropertyWorldSeed::Describe(Engine::Fields<PropertyWorldSeed>& f) {
  f.Base<Property>().Bind("seed", &PropertyWorldSeed::_seed);
}
void InstancePropertyWorldSeed::Describe(Engine::Fields<InstancePropertyWorldSeed>& f) {
  f.Bind("seed", &InstancePropertyWorldSeed::_seed);
}

PropertyWorldSeed::PropertyWorldSeed() {
  guid = "4d9e02e8-4eed-411d-a25e-e93bc46acf81";
  handlerName = "World dice";
  description = "Another number builds another level.";
  _seed = AddParameter<NumberParameterType>("seed", "Number", [](auto& type) { type.maxValue = 1000; });
}

void PropertyWorldSeed::SetSeed(PropertyState& state, int seed) const {
  ValueOf(state, *_seed).Set(Number(seed));
}

void InstancePropertyWorldSeed::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<ILevelWithSeed*>(rooms.CurrentWorld()->Level().get());
  if (level) Change(rooms, level->seed, _seed.ToInt());
}

// ---- Sky

void PropertyWorldSky::Describe(Engine::Fields<PropertyWorldSky>& f) {
  f.Base<Property>()
      .Bind("sky", &PropertyWorldSky::_sky)
      .Bind("isUsingCustomColors", &PropertyWorldSky::_isUsingCustomColors)
      .Bind("colorTop", &PropertyWorldSky::_colorTop)
      .Bind("colorBottom", &PropertyWorldSky::_colorBottom);
}
void InstancePropertyWorldSky::Describe(Engine::Fields<InstancePropertyWorldSky>& f) {
  f.Bind("sky", &InstancePropertyWorldSky::_sky)
      .Bind("isUsingCustomColors", &InstancePropertyWorldSky::_isUsingCustomColors)
      .Bind("colorTop", &InstancePropertyWorldSky::_colorTop)
      .Bind("colorBottom", &InstancePropertyWorldSky::_colorBottom);
}

PropertyWorldSky::PropertyWorldSky() {
  guid = "b3098024-8d06-4eef-b968-e11d9dc723ec";
  handlerName = "Sky";
  description = "What is above everything.";
  _sky = AddParameter<MaterialParameterType>("sky", "Sky", MaterialOf("sky/", "day"));
  _isUsingCustomColors = AddParameter<BoolParameterType>("isUsingCustomColors", "Mix my own", Switch(false));
  _colorTop = AddParameter<ColorParameterType>("colorTop", "High up", ColorNamed("blue"));
  _colorBottom = AddParameter<ColorParameterType>("colorBottom", "Low down", ColorNamed("white"));
}

void InstancePropertyWorldSky::Apply(RoomManager&) {
  const auto& cameras = App().assets.Get<CameraManagerReference>()->Reference();
  if (!cameras) return;
  if (_isUsingCustomColors.Value())
    cameras->SetSkyboxColors(ColorOf(_colorTop.Value()), ColorOf(_colorBottom.Value()));
  else
    cameras->SetSkyboxMaterial(_sky.Value() ? _sky.Value()->material : nullptr);
}

// ---- Theme

void PropertyWorldTheme::Describe(Engine::Fields<PropertyWorldTheme>& f) {
  f.Base<Property>().Bind("theme", &PropertyWorldTheme::_theme);
}
void InstancePropertyWorldTheme::Describe(Engine::Fields<InstancePropertyWorldTheme>& f) {
  f.Bind("theme", &InstancePropertyWorldTheme::_theme);
}

PropertyWorldTheme::PropertyWorldTheme() {
  guid = "9029b082-de5a-41f4-95f6-6a4cc36f1c74";
  handlerName = "World style";
  description = "What the ground and the walls are made of.";
  _theme = AddParameter<ThemeParameterType>("theme", "Style", [](auto& type) {
    type.themes = App().assets.template All<Theme>();
    type.defaultValue = FirstOrDefault(type.themes, nullptr);
  });
}

void PropertyWorldTheme::SetTheme(PropertyState& state, std::string_view identifier) const {
  ValueOf(state, *_theme).Set(_theme->GetTheme(identifier));
}

void InstancePropertyWorldTheme::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<TopDownLevel*>(rooms.CurrentWorld()->Level().get());
  if (level && _theme) Change(rooms, level->theme, _theme->identifier);
}

// ---- Walls

void PropertyWorldWalls::Describe(Engine::Fields<PropertyWorldWalls>& f) {
  f.Base<Property>().Bind("wallsEnabled", &PropertyWorldWalls::_wallsEnabled);
}
void InstancePropertyWorldWalls::Describe(Engine::Fields<InstancePropertyWorldWalls>& f) {
  f.Bind("wallsEnabled", &InstancePropertyWorldWalls::_wallsEnabled);
}

PropertyWorldWalls::PropertyWorldWalls() {
  guid = "d66e8d7d-4641-49ac-9681-5eaea048a062";
  handlerName = "Walls around";
  description = "Nobody can fall off the edge of the level.";
  _wallsEnabled = AddParameter<BoolParameterType>("wallsEnabled", "Walls");
}

void PropertyWorldWalls::SetWallsEnabled(PropertyState& state, bool enabled) const {
  ValueOf(state, *_wallsEnabled).Set(enabled);
}

void InstancePropertyWorldWalls::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<ILevelWithWalls*>(rooms.CurrentWorld()->Level().get());
  if (level) Change(rooms, level->wallsEnabled, _wallsEnabled);
}

// ---- All of them

PropertyWorld::PropertyWorld() {
  guid = "99f76c72-203a-41ac-bce2-48be0d37a3a0";
  handlerName = "World";
  description = "Makes this a world.";
}
void InstancePropertyWorld::Describe(Engine::Fields<InstancePropertyWorld>& f) {
  f.Require<PropertyWorldFilter>(&InstancePropertyWorld::_worldFilter)
      .Require<PropertyWorldTheme>(&InstancePropertyWorld::_worldTheme)
      .Require<PropertyWorldHorizon>(&InstancePropertyWorld::_worldHorizon)
      .Require<PropertyWorldAudio>(&InstancePropertyWorld::_worldAudio)
      .Require<PropertyWorldWalls>(&InstancePropertyWorld::_worldWalls)
      .Require<PropertyWorldLight>(&InstancePropertyWorld::_worldLight)
      .Require<PropertyWorldMetadata>(&InstancePropertyWorld::_worldMetadata);
}

void RegisterWorldProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyWorldAudio>("WorldAudio");
  assets.Declare<PropertyWorldFilter>("WorldFilter");
  assets.Declare<PropertyWorldHorizon>("WorldHorizon");
  assets.Declare<PropertyWorldLight>("WorldLight");
  assets.Declare<PropertyWorldMetadata>("WorldMetadata");
  assets.Declare<PropertyWorldNavMesh>("WorldNavMesh");
  assets.Declare<PropertyWorldSeed>("WorldSeed");
  assets.Declare<PropertyWorldSky>("WorldSky");
  assets.Declare<PropertyWorldTheme>("WorldTheme");
  assets.Declare<PropertyWorldWalls>("WorldWalls");
  assets.Declare<PropertyWorld>("World");
}

}  // namespace Kelbo

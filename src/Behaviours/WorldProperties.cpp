#include "Behaviours/WorldProperties.h"

#include "Behaviours/ParameterSetup.h"
#include "Behaviours/ShowWhile.h"
#include "Engine/Rendering/Light.h"
#include "Foundation/Collections.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RoomManager.h"
#include "Tables/ColorLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/Theme.h"

namespace Kelbo {
namespace {

Engine::App& App() { return Engine::App::Current(); }

RoomManager* FindRooms() { return StateOf<RoomManagerReference>()->Reference().Get(); }

// What is shown anew only shows a change.
template <class T>
void Change(RoomManager& rooms, T& setting, const T& wanted) {
  if (setting == wanted) return;
  setting = wanted;
  rooms.RenderWorld(rooms.CurrentWorld());
}

}  // namespace

bool HasEffectIn(const Property& property, const LevelBase& level) {
  if (dynamic_cast<const PropertyWorldWalls*>(&property)) return level.type->traits.hasWalls;
  if (dynamic_cast<const PropertyWorldHorizon*>(&property))
    return dynamic_cast<const ILevelWithHorizon*>(&level);
  if (dynamic_cast<const PropertyWorldTheme*>(&property)) return dynamic_cast<const ILevelWithTheme*>(&level);
  if (dynamic_cast<const PropertyWorldSeed*>(&property)) return dynamic_cast<const ILevelWithSeed*>(&level);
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

PropertyWorldAudio::PropertyWorldAudio()
    : PropertyFor("6e209558-f747-4439-8ead-904e58264bc3", "World sound", "What is heard all the time.") {}

void AmbientSounds(AudioParameterType& type) {
  type.audioType = AudioLibrary::AssetType::Ambience;
  type.defaultValue = App().assets.Get<AudioLibrary>()->noAudioClip;
}
void MusicPieces(AudioParameterType& type) { type.audioType = AudioLibrary::AssetType::Music; }

void PropertyWorldAudio::SetAmbientSound(PropertyState& state, std::string_view clipName,
                                         float loudness) const {
  const auto library = App().assets.Get<AudioLibrary>();
  volume.In(state).SetWithoutNotify(loudness);
  audioClip.In(state).Set(library->GetAudio(audioClip.Type().audioType, clipName));
}
void PropertyWorldAudio::PrepareForEdit() {
  if (const RoomManager* rooms = FindRooms(); rooms && rooms->audio) rooms->audio->Resume();
}
void PropertyWorldAudio::CleanAfterEdit() {
  if (const RoomManager* rooms = FindRooms(); rooms && rooms->audio) rooms->audio->Stop();
}

void InstancePropertyWorldAudio::Apply(RoomManager& rooms) {
  World& world = *rooms.CurrentWorld();
  world.SetAmbientSound(audioClip.Value() ? audioClip.Value()->name : "", volume.Value());
  if (music.Value()) world.SetMusic(music.Value()->name);
  rooms.UpdateAudio(world);
}

// ---- Colours of the picture

PropertyWorldFilter::PropertyWorldFilter()
    : PropertyFor("8da3922b-2ff6-415d-bbca-d7a35bac05cf", "World colours",
                  "Shows the whole picture in other colours.") {
  ShowWhile(*this, isUsingCustomFilter, {true}, postExposure, contrast, color, hue, saturation);
  ShowWhile(*this, isUsingCustomFilter, {false}, filter);
}

void InstancePropertyWorldFilter::Apply(RoomManager& rooms) {
  World& world = *rooms.CurrentWorld();
  const bool isCustom = isUsingCustomFilter.Value();
  world.SetVisualEffects({});
  if (!isCustom) world.SetVisualEffects({{.Version = 0, .filter = filter.Value()}});
  rooms.UpdateFilter(world);
  if (!rooms.effects) return;
  if (!isCustom) return rooms.effects->ClearColorAdjustments();
  rooms.effects->ClearEffect();
  rooms.effects->ApplyColorAdjustments({.postExposure = postExposure.Value(),
                                        .contrast = contrast.Value(),
                                        .colorFilter = ColorOf(color.Value()),
                                        .hueShift = hue.Value(),
                                        .saturation = saturation.Value()});
}

// ---- Horizon

// Where nothing lies around the level, nothing can be higher or lower.
class HasHorizon final : public PropertyConditionComparer {
 public:
  bool TestCondition(const RuleValue& value) const override {
    const auto chosen = value.GetValue<std::shared_ptr<MaterialData>>();
    return chosen && chosen->material;
  }
};

PropertyWorldHorizon::PropertyWorldHorizon()
    : PropertyFor("37c427c4-193c-4012-bbf9-0495e11db8a6", "Horizon",
                  "What lies around the level, as far as one can see.") {
  ShowIf(*this, std::make_shared<HasHorizon>(), horizon, height);
}

void Materials::operator()(MaterialParameterType& type) const {
  const std::string names = family;
  for (const auto& material : App().assets.All<MaterialData>())
    if (material->name.starts_with(names)) type.materials.push_back(material);
  type.defaultValue = App().assets.Find<MaterialData>(names + usual);
  if (!type.defaultValue) type.defaultValue = FirstOrDefault(type.materials, nullptr);
}

void PropertyWorldHorizon::SetHorizon(PropertyState& state, const HorizonSettings& settings) const {
  horizon.In(state).Set(settings.horizon);
  height.In(state).Set(settings.height);
}
std::shared_ptr<MaterialData> PropertyWorldHorizon::GetDefaultHorizon() const {
  return horizon.Type().defaultValue;
}

void InstancePropertyWorldHorizon::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<ILevelWithHorizon*>(rooms.CurrentWorld()->Level().get());
  if (!level) return;
  level->horizon = {horizon.Value(), height.Value()};
  if (rooms.horizonBuilder) rooms.horizonBuilder->Rebuild(level->horizon);
}

// ---- Light

PropertyWorldLight::PropertyWorldLight()
    : PropertyFor("b5fcb439-aa88-4746-95ec-3d6beb5ce2ab", "Sunlight",
                  "How bright it is, and where shadows fall.") {}

void InstancePropertyWorldLight::Apply(RoomManager& rooms) {
  if (const auto& sun = rooms.directionalLight) {
    sun->intensity = intensity.Value();
    sun->color = ColorOf(color.Value());
    const Engine::Vector3 angles = sun->GetTransform().Euler();
    sun->GetTransform().SetEuler({angles.x, direction.Value(), angles.z});
  }
  rooms.ToggleShadows(renderShadows.Value());
  rooms.SetAmbientLightIntensity(ambientIntensity.Value());
}

// ---- Place on the grid

PropertyWorldMetadata::PropertyWorldMetadata()
    : PropertyFor("90c2fd94-723b-4ed3-96e4-2abd183bd801", "World place",
                  "Where this world lies among the game's worlds.") {}

void InstancePropertyWorldMetadata::StartProperty(Game& game) {
  const auto world = game.CurrentWorld();
  if (world) location.SetValue(Engine::Vector3(float(world->Position().x), float(world->Position().y), 0));
}

// ---- Paths

PropertyWorldNavMesh::PropertyWorldNavMesh()
    : PropertyFor("65e2318b-a094-44f9-807f-133a39413cce", "Paths",
                  "Lets characters find their way around walls.") {}

void InstancePropertyWorldNavMesh::Apply(RoomManager&) {
  if (const auto& rebuilder = StateOf<NavigationRebuilderReference>()->Reference())
    rebuilder->SetRebuildEnabled(generate.Value());
}

// ---- Levels by chance

PropertyWorldSeed::PropertyWorldSeed()
    : PropertyFor("4d9e02e8-4eed-411d-a25e-e93bc46acf81", "World dice",
                  "Another number builds another level.") {}

void InstancePropertyWorldSeed::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<ILevelWithSeed*>(rooms.CurrentWorld()->Level().get());
  if (level) Change(rooms, level->seed, seed.Value().ToInt());
}

// ---- Sky

PropertyWorldSky::PropertyWorldSky()
    : PropertyFor("b3098024-8d06-4eef-b968-e11d9dc723ec", "Sky", "What is above everything.") {
  ShowWhile(*this, isUsingCustomColors, {true}, colorTop, colorBottom);
  ShowWhile(*this, isUsingCustomColors, {false}, sky);
}

void PropertyWorldSky::UpdateInstance(const Instance& instance, const PropertyState& state) {
  PropertyFor::UpdateInstance(instance, state);
  const auto chosen = sky.In(state).Get();
  PropertyState* sun = instance.GetEntity().GetPropertyState<PropertyWorldLight>();
  const auto kind = sun ? std::dynamic_pointer_cast<PropertyWorldLight>(sun->GetProperty()) : nullptr;
  if (isUsingCustomColors.In(state).Get() || !chosen || !kind) return;
  auto &bright = kind->intensity.In(*sun), &shade = kind->ambientIntensity.In(*sun);
  const bool isOfSomeSky = std::ranges::any_of(sky.Type().materials, [&](const auto& each) {
    return bright.Get() == each->light && shade.Get() == each->light;
  });
  if (!isOfSomeSky || bright.Get() == chosen->light) return;
  bright.Set(chosen->light);
  shade.Set(chosen->light);
  kind->UpdateInstance(instance, *sun);
}

void InstancePropertyWorldSky::Apply(RoomManager&) {
  const auto& cameras = StateOf<CameraManagerReference>()->Reference();
  if (!cameras) return;
  if (isUsingCustomColors.Value())
    cameras->SetSkyboxColors(ColorOf(colorTop.Value()), ColorOf(colorBottom.Value()));
  else
    cameras->SetSkyboxMaterial(sky.Value() ? sky.Value()->material : nullptr);
}

// ---- Theme

PropertyWorldTheme::PropertyWorldTheme()
    : PropertyFor("9029b082-de5a-41f4-95f6-6a4cc36f1c74", "World style",
                  "What the ground and the walls are made of.") {}

void AllThemes(ThemeParameterType& type) {
  type.themes = App().assets.All<Theme>();
  type.defaultValue = FirstOrDefault(type.themes, nullptr);
}

void PropertyWorldTheme::SetTheme(PropertyState& state, std::string_view identifier) const {
  theme.In(state).Set(theme.Type().GetTheme(identifier));
}

void InstancePropertyWorldTheme::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<ILevelWithTheme*>(rooms.CurrentWorld()->Level().get());
  if (level && theme.Value()) Change(rooms, level->theme, theme.Value()->identifier);
}

// ---- Walls

PropertyWorldWalls::PropertyWorldWalls()
    : PropertyFor("d66e8d7d-4641-49ac-9681-5eaea048a062", "Walls around",
                  "Nobody can fall off the edge of the level.") {}

void PropertyWorldWalls::SetWallsEnabled(PropertyState& state, bool enabled) const {
  wallsEnabled.In(state).Set(enabled);
}

void InstancePropertyWorldWalls::Apply(RoomManager& rooms) {
  auto* level = dynamic_cast<ILevelWithWalls*>(rooms.CurrentWorld()->Level().get());
  if (level) Change(rooms, level->wallsEnabled, wallsEnabled.Value());
}

// ---- All of them

PropertyWorld::PropertyWorld()
    : PropertyFor("99f76c72-203a-41ac-bce2-48be0d37a3a0", "World", "Makes this a world.") {}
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

#include "Runtime/RoomManager.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Math/Vector3Int.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Foundation/Collections.h"
#include "Foundation/SceneObjectUtils.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/CameraManager.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/CloudCollections.h"
#include "Storage/RuntimeErrors.h"

namespace Kelbo {

// ---- RoomAudio

RoomAudio::RoomAudio() : audioLibrary(Engine::App::Current().assets.Get<AudioLibrary>()) {}

void RoomAudio::Configure(const World& world) {
  if (soundAmbience)
    ConfigureSource(*soundAmbience, world.AmbientSound(), AudioLibrary::AssetType::Ambience,
                    world.AmbientVolume());
  if (soundMusic) ConfigureSource(*soundMusic, world.Music(), AudioLibrary::AssetType::Music, musicVolume);
}

void RoomAudio::ConfigureSource(Engine::AudioSource& source, std::string_view clipName,
                                AudioLibrary::AssetType type, float volume) {
  source.volume = volume;
  if ((source.clip ? std::string_view(source.clip->name) : "") == clipName) return;
  source.clip = audioLibrary->GetAudio(type, clipName);
  if (_isOn)
    source.Play();
  else
    source.Stop();
}

void RoomAudio::Stop() {
  _isOn = false;
  for (const auto& source : {soundAmbience, soundMusic})
    if (source) source->Stop();
}
void RoomAudio::Pause() {
  _isOn = false;
  for (const auto& source : {soundAmbience, soundMusic})
    if (source) source->Pause();
}
void RoomAudio::Resume() {
  _isOn = true;
  for (const auto& source : {soundAmbience, soundMusic})
    if (source) Kelbo::Resume(*source);
}

// ---- RoomManager

RoomManager::RoomManager() : levelTypeCollection(Engine::App::Current().assets.Get<LevelTypeCollection>()) {}

void RoomManager::OnCreated() {
  StateOf<RoomManagerReference>()->Initialize(this);
  const auto& environment = Engine::RenderWorld::Get().environment;
  _ambientSky = environment.ambientSky;
  _ambientEquator = environment.ambientEquator;
  _ambientGround = environment.ambientGround;
}

// The next game takes the light that it finds for full daylight.
void RoomManager::OnDestroyed() {
  auto& world = Engine::RenderWorld::Get();
  world.environment.ambientSky = _ambientSky;
  world.environment.ambientEquator = _ambientEquator;
  world.environment.ambientGround = _ambientGround;
  world.environment.sky = nullptr;
  world.grading = {};
  StateOf<RoomManagerReference>()->Clear();
}

// ---- Loading

std::shared_ptr<LevelBase> RoomManager::CreateLevel(const LevelData& data, RuntimeLibrary& library) {
  auto type = levelTypeCollection->GetLevelType(data.typeGuid);
  if (!type) throw MissingRuntimeElementException(Engine::Class::Of<LevelType>(), data.typeGuid);
  std::shared_ptr<LevelBase> level = type->factory();
  level->guid = data.guid;
  level->type = std::move(type);
  level->RestoreFromCache(data, library);
  return level;
}

void RoomManager::CreateWorlds(const std::vector<WorldData>& data) {
  _currentWorld = nullptr;
  StorageHelper::Initialize(_worlds, data);
}

void RoomManager::ReadFrom(const std::vector<WorldData>& data, RuntimeLibrary& library,
                           std::string_view startWorldGuid) {
  StorageHelper::Unread<WorldData> unread;
  StorageHelper::ReadFromData(_worlds, data, library, unread);
  for (const auto& [place, world] : unread)
    library.unread.push_back(
        {std::string(CloudCollections::RoomCollection), world.guid, Engine::ToValue(world)});
  if (_worlds.empty()) return;
  auto start = GetWorld(startWorldGuid);
  SetWorld(start ? start : GetFirstWorld());
}

// ---- Worlds

std::shared_ptr<World> RoomManager::GetWorld(std::string_view guid) const {
  return Find(_worlds, [&](const auto& world) { return world->Guid() == guid; });
}

std::shared_ptr<World> RoomManager::GetWorldAtPosition(Engine::Vector3 position) const {
  const auto cell = Engine::Vector3Int::Round(position);
  return Find(_worlds,
              [&](const auto& world) { return world->Position() == Engine::Vector2Int(cell.x, cell.y); });
}

std::shared_ptr<World> RoomManager::GetFirstWorld() const {
  // Of equally near ones, the next to the right and then the one ahead.
  const auto distance = [](const auto& world) {
    const int64_t x = world->Position().x, y = world->Position().y;
    return std::tuple(std::hypot(double(x), double(y)), -x, -y);
  };
  return _worlds.empty() ? nullptr : *std::ranges::min_element(_worlds, {}, distance);
}

void RoomManager::AddWorld(std::shared_ptr<World> world) {
  _worlds.push_back(world);
  if (!_currentWorld) SetWorld(std::move(world));
}

void RoomManager::ReplaceWorlds(Worlds worlds) {
  _worlds = std::move(worlds);
  if (std::ranges::find(_worlds, _currentWorld) == _worlds.end()) _currentWorld = nullptr;
}

void RoomManager::RemoveWorld(const std::shared_ptr<World>& world) {
  const std::shared_ptr<World> removed = world;  // may be an element of the list
  std::erase(_worlds, removed);
  if (_currentWorld == removed) _currentWorld = nullptr;
  onWorldDeleted(*removed);
}

void RoomManager::SaveWorld(std::shared_ptr<World> world) {
  auto found = std::ranges::find_if(_worlds, [&](const auto& each) { return each->Guid() == world->Guid(); });
  if (found == _worlds.end())
    _worlds.push_back(std::move(world));
  else
    *found = std::move(world);
}

// ---- The current world

LevelBuilderBase* RoomManager::GetLevelBuilder(const LevelType& levelType) const {
  for (const auto& builder : levelBuilders)
    if (builder && builder->levelType.get() == &levelType) return builder.Get();
  return defaultLevelBuilder.Get();
}

void RoomManager::SetWorld(std::shared_ptr<World> world) {
  _currentWorld = std::move(world);
  const Engine::Ref<LevelBuilderBase> builder = GetLevelBuilder(*_currentWorld->Level()->type);
  // Nobody else would take away what the other kind shows.
  if (_currentBuilder && _currentBuilder != builder) _currentBuilder->Clear();
  _currentBuilder = builder;
  if (_currentBuilder) _currentBuilder->Initialize(*_currentWorld);
}

void RoomManager::RenderWorld(std::shared_ptr<World> world) {
  SetWorld(std::move(world));
  RebuildLevel();
  UpdateAudio(*_currentWorld);
  UpdateFilter(*_currentWorld);
}

void RoomManager::ClearWorld() {
  if (_currentBuilder) _currentBuilder->Clear();
  if (horizonBuilder) horizonBuilder->Clear();
}

void RoomManager::ChangeWorld(std::shared_ptr<World> world) {
  if (_currentWorld) SaveWorld(_currentWorld);
  ClearWorld();
  RenderWorld(std::move(world));
}

void RoomManager::RebuildLevel() {
  if (_currentBuilder) _currentBuilder->Rebuild();
}

// ---- How it looks and sounds

void RoomManager::UpdateAudio(const World& world) {
  if (audio) audio->Configure(world);
}

void RoomManager::UpdateFilter(const World& world) {
  if (effects && !world.VisualEffects().empty()) effects->ApplyEffect(world.VisualEffects().front());
}

void RoomManager::ToggleShadows(bool enable) {
  if (directionalLight) directionalLight->castsShadows = enable;
}

void RoomManager::SetAmbientLightIntensity(float intensity) {
  auto& environment = Engine::RenderWorld::Get().environment;
  const Engine::Color black(0, 0, 0);
  const float share = Engine::Clamp(intensity, 0.0f, 1.0f);
  environment.ambientSky = Engine::Color::Lerp(black, _ambientSky, share);
  environment.ambientEquator = Engine::Color::Lerp(black, _ambientEquator, share);
  environment.ambientGround = Engine::Color::Lerp(black, _ambientGround, share);
}

}  // namespace Kelbo

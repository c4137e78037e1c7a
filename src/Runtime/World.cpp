#include "Runtime/World.h"

#include <algorithm>

#include "Runtime/LevelBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/WorldSettings.h"

namespace Kelbo {

void World::SetAmbientSound(std::string clipName, float volume) {
  _ambientSound = std::move(clipName);
  _ambientVolume = volume;
}

std::vector<std::shared_ptr<Entity>> World::GetPerWorldEntities() const {
  std::vector<std::shared_ptr<Entity>> entities;
  for (const auto& entity : {_worldEntity, _cameraEntity})
    if (entity) entities.push_back(entity);
  return entities;
}

// Where a level is built by chance its maker can throw the dice again, also in games that are older than
// these dice.
static void AddDice(Entity& worldEntity, const LevelBase& level, RuntimeLibrary& library) {
  const auto* built = dynamic_cast<const ILevelWithSeed*>(&level);
  if (!built || worldEntity.HasProperty<IWorldSeed>()) return;
  for (const auto& property : library.GetRuntimes<Property>())
    if (const auto* dice = dynamic_cast<const IWorldSeed*>(property.get()))
      return dice->SetSeed(worldEntity.AddProperty(property), built->seed);
}

void World::Initialize(const WorldData& data) {
  _guid = data.guid;
  InitializeInstances(data.instances);
}

void World::ReadFrom(const WorldData& data, RuntimeLibrary& library) {
  _worldEntity = library.entities.GetByGuid(data.entityGuid);
  _cameraEntity = library.entities.GetByGuid(data.cameraGuid);
  _position = data.position;
  _music = data.music;
  _ambientSound = data.ambientSound;
  _ambientVolume = data.ambientVolume;
  _visualEffects = data.visualEffects;
  _level = library.GetRuntime<LevelBase>(data.levelGuid);
  if (_worldEntity) AddDice(*_worldEntity, *_level, library);
  ReadInstances(data.instances, library);
}

void World::WriteTo(WorldData& data) const {
  data.guid = _guid;
  data.entityGuid = _worldEntity ? _worldEntity->guid : "";
  data.cameraGuid = _cameraEntity ? _cameraEntity->guid : "";
  data.position = _position;
  data.music = _music;
  data.ambientSound = _ambientSound;
  data.ambientVolume = _ambientVolume;
  data.visualEffects = _visualEffects;
  data.levelGuid = _level ? _level->guid : "";
  WriteInstances(data.instances);
}

void World::Reset(const ScriptableCheckpoint& replayCheckpoint, RuntimeLibrary& library) {
  const auto& worlds = replayCheckpoint.Worlds();
  auto stored = std::ranges::find(worlds, _guid, &WorldData::guid);
  if (stored == worlds.end())
    throw Engine::MissingObjectError("The start of the run has no world " + _guid + ".");
  Initialize(*stored);
  ReadFrom(*stored, library);
  const auto& levels = replayCheckpoint.Levels();
  auto level = std::ranges::find_if(levels, [&](const auto& each) { return each->guid == _level->guid; });
  if (level == levels.end())
    throw Engine::MissingObjectError("The start of the run has no level " + _level->guid + ".");
  _level->RestoreFromCache(**level, library);
}

}  // namespace Kelbo

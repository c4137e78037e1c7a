#include "Runtime/WorldTemplate.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Sprite.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/World.h"
#include "Runtime/WorldSettings.h"
#include "Storage/GameData.h"
#include "Storage/LevelData.h"

namespace Kelbo {

// ---- LevelTemplate

void LevelTemplate::Describe(Engine::Fields<LevelTemplate>& f) {
  f.Base<Engine::Asset>()
      .Field("type", &LevelTemplate::type)
      .Field("level", &LevelTemplate::level)
      .Field("blocks", &LevelTemplate::blocks)
      .Field("music", &LevelTemplate::music)
      .Field("ambientSound", &LevelTemplate::ambientSound)
      .Field("ambientVolume", &LevelTemplate::ambientVolume);
}

void LevelTemplate::Initialize(const LevelBase& source) {
  type = source.type;
  level = source.Serialize()->ToDocument();
}

// A game that lacks one gets it.
static int PlaceOf(const std::string& block, std::vector<std::string>& blocks) {
  const auto place = std::ranges::find(blocks, block) - blocks.begin();
  if (place == std::ssize(blocks)) blocks.push_back(block);
  return int(place);
}

void LevelTemplate::UseBlocksOfGame(LevelData& data) const {
  const auto game = StateOf<CurrentGame>()->GetGameData();
  auto* voxels = dynamic_cast<VoxelLevelData*>(&data);
  if (!game || !voxels || blocks.empty()) return;
  std::vector<int> places;
  for (const std::string& block : blocks) places.push_back(PlaceOf(block, game->blocks));
  for (VoxelData& cell : voxels->voxels.voxels) cell.type = places.at(size_t(cell.type));
}

std::shared_ptr<LevelBase> LevelTemplate::CreateLevel(RuntimeLibrary& library) const {
  std::shared_ptr<LevelBase> created = type->factory();
  created->guid = Engine::NewGuid();
  created->type = type;
  const auto data = type->documentConverter(level);
  UseBlocksOfGame(*data);
  created->RestoreFromCache(*data, library);
  return created;
}

// ---- WorldTemplate

void WorldTemplate::Describe(Engine::Fields<WorldTemplate>& f) {
  f.Base<Engine::Asset>()
      .Field("worldPrototype", &WorldTemplate::worldPrototype)
      .Field("cameraPrototype", &WorldTemplate::cameraPrototype)
      .Field("title", &WorldTemplate::title)
      .Field("description", &WorldTemplate::description)
      .Field("thumbnail", &WorldTemplate::thumbnail)
      .Field("levels", &WorldTemplate::levels)
      .Field("things", &WorldTemplate::things);
}

// More of these would change what the game asks for: a door that waits for all coins may stand
// before the new world.
static bool AreAllWanted(const Entity& thing, const EntityLibrary& entities) {
  for (const auto& [guid, entity] : entities)
    for (const auto& state : entity->Properties()) {
      const auto* kind = dynamic_cast<const IObjectives*>(state->GetProperty().get());
      if (kind && kind->WantsAllOf(thing, *state)) return true;
    }
  return false;
}

std::vector<InstanceData> WorldTemplate::MakeThings(RuntimeLibrary& library) const {
  std::vector<InstanceData> made = things;
  std::erase_if(made, [&](const InstanceData& thing) {
    const auto own = library.entities.GetByPrototypeGuid(thing.entityGuid);
    return own && AreAllWanted(*own, library.entities);
  });
  for (InstanceData& thing : made) {
    auto entity = library.entities.GetByPrototypeGuid(thing.entityGuid);
    if (!entity) {
      const auto prototype = library.GetRuntime<Entity>(thing.entityGuid);
      entity = SaveManager::CloneEntity(*prototype, library);
      entity->UpdateGeneratedIcon(prototype->GetIcon());
    }
    thing.guid = Engine::NewGuid();
    thing.entityGuid = entity->guid;
  }
  return made;
}

std::shared_ptr<World> WorldTemplate::CreateWorld(Engine::Vector2Int position,
                                                  RuntimeLibrary& library) const {
  if (levels.empty()) {
    Engine::Log::Error("World template \"" + title + "\" has no level.", this);
    return nullptr;
  }
  const auto& source = *levels[size_t(Engine::App::Current().random.Range(0, int(levels.size())))];
  const auto level = source.CreateLevel(library);
  const auto worldEntity = worldPrototype->Clone();
  const auto cameraEntity = cameraPrototype->Clone();
  cameraEntity->ValidateParameterValues();
  level->InjectDataInto(*worldEntity);
  if (PropertyState* state = worldEntity->GetPropertyState<IWorldAudio>())
    state->GetProperty<IWorldAudio>()->SetAmbientSound(*state, source.ambientSound, source.ambientVolume);
  library.AddCustomRuntime(level);
  library.entities.AddEntity(worldEntity);
  library.entities.AddEntity(cameraEntity);

  WorldData data;
  data.guid = Engine::NewGuid();
  data.entityGuid = worldEntity->guid;
  data.cameraGuid = cameraEntity->guid;
  data.position = position;
  data.music = source.music;
  data.ambientSound = source.ambientSound;
  data.ambientVolume = source.ambientVolume;
  data.levelGuid = level->guid;
  data.instances = MakeThings(library);
  auto world = std::make_shared<World>();
  world->Initialize(data);
  world->ReadFrom(data, library);
  return world;
}

void WorldTemplateCollection::Describe(Engine::Fields<WorldTemplateCollection>& f) {
  f.Base<Engine::Asset>().Field("templates", &WorldTemplateCollection::templates);
}

}  // namespace Kelbo
